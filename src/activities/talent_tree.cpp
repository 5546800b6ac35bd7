/*
 * Keeps learned and drafted talent levels in one map by cell and judges each step by the sums of
 * the draft. take brings in what read has parsed from the server, raise and lower change only the
 * draft, and wishes turns the difference into text for a request. Callers have to ask can_raise or
 * can_lower first, because raise and lower don't check the rules. Free points aren't stored but
 * follow from points and the draft.
 */
#include "activities/talent_tree.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/base/text.h"

namespace kv {

// --- the rules ---

int TalentTree::row_cap(int row) {
    constexpr std::array CAPS{8, 8, 8, 3, 1, 1};
    // The clamp keeps any row inside the table: row 0 gets the cap of row 1, which is 8.
    return CAPS[static_cast<std::size_t>(std::clamp(row, 1, ROWS) - 1)];
}

const TalentTree::Talent* TalentTree::at(Cell cell) const {
    const auto found = talents_.find(cell);
    return found == talents_.end() ? nullptr : &found->second;
}

void TalentTree::define(Cell cell, Talent talent) {
    // A cell that is there already keeps its levels and draft, so defining the same talents again
    // loses nothing.
    if (cell.exists()) talents_.try_emplace(cell, talent);
}

int TalentTree::spent() const {
    int points = 0;
    for (const auto& [cell, talent] : talents_) points += talent.draft - talent.learned;
    return points;
}

int TalentTree::points_in_row(Cell wanted) const {
    int points = 0;
    for (const auto& [cell, talent] : talents_)
        if (cell.block == wanted.block && cell.row() == wanted.row()) points += talent.draft;
    return points;
}

int TalentTree::points_in_block(int block) const {
    int points = 0;
    for (const auto& [cell, talent] : talents_)
        if (cell.block == block) points += talent.draft;
    return points;
}

// A row opens when the one above is full.
bool TalentTree::can_raise(Cell cell) const {
    const Talent* talent = at(cell);
    const int row = cell.row();
    // Row 4 opens once row 3 of the block holds 8 drafted points, and takes 3 itself. Row 1 has
    // none above, so that lookup is skipped.
    return talent && talent->draft < talent->max && free_points() >= 1 &&
           points_in_row(cell) < row_cap(row) &&
           (row == 1 || points_in_row({cell.block, cell.slot - COLUMNS}) >= row_cap(row - 1));
}

bool TalentTree::can_lower(Cell cell) const {
    const Talent* talent = at(cell);
    if (!talent || talent->draft <= talent->learned) return false;
    const int row = cell.row();
    // A point may leave only while the next row is empty or this one holds more than its cap.
    // Taking one of 8 from row 1 with a point in row 2 would leave row 2 filled but shut.
    return row == ROWS || points_in_row({cell.block, cell.slot + COLUMNS}) == 0 ||
           points_in_row(cell) > row_cap(row);
}

void TalentTree::discard() {
    for (auto& [cell, talent] : talents_) talent.draft = talent.learned;
}

void TalentTree::forget() {
    for (auto& [cell, talent] : talents_) talent.draft = talent.learned = 0;
}

// --- with the server ---

std::optional<TalentTree::Line> TalentTree::read(std::string_view text) {
    constexpr std::string_view START = "Ability ";
    const auto colon = text.find(':');
    if (!text.starts_with(START) || colon == text.npos) return {};
    const auto head = text::split(text.substr(START.size(), colon - START.size()), ",");
    if (head.size() < 3 || (head[0] != "A" && head[0] != "B")) return {};

    const auto number = [](const std::string& field) {
        return saturated<std::int32_t>(leading_int(field));
    };
    const auto level = [](const std::string& field) {  // whose sums fit into an int, too
        return saturated<std::int16_t>(leading_int(field));
    };
    Line line{head[0][0], number(head[1]), {}};
    for (const std::string& row : text::split(text.substr(colon + 1), ";", text::Empty::drop)) {
        constexpr std::size_t SLOT = 1, SKILL = 2, LEVELS = 3, LEAST = 5;
        const auto fields = text::split(text::trim(row), ",");
        // A short row is skipped and the others still count. From "7,3,5,2/5,true" come slot 3,
        // skill 5, learned 2 and max 5.
        if (fields.size() < LEAST) continue;
        const auto levels = text::split(fields[LEVELS], "/");
        line.rows.push_back({number(fields[SLOT]), number(fields[SKILL]), level(levels[0]),
                             levels.size() > 1 ? level(levels[1]) : 0});
    }
    return line;
}

void TalentTree::take(const Line& line, Draft draft) {
    for (const auto& [slot, skill, learned, max] : line.rows) {
        const Cell cell{line.block, slot};
        if (!cell.exists()) continue;
        Talent& talent = talents_[cell];
        const int wish = draft == Draft::kept ? talent.draft : learned;
        // Holds the draft between learned and max: with 2 of 5 learned, a wish of 7 becomes 5 and
        // one of 1 becomes 2.
        talent = {skill, learned, max, std::max(std::min(wish, max), learned)};
    }
    // A draft that costs more than the points is dropped in every block, not just in this one.
    if (spent() > points) discard();
}

std::string TalentTree::wishes() const {
    std::string wishes;
    for (const auto& [cell, talent] : talents_)
        if (talent.draft > talent.learned)
            wishes += fmt::format("{}{}@{}", wishes.empty() ? "" : ",", talent.skill, talent.draft);
    return wishes;
}

}  // namespace kv
