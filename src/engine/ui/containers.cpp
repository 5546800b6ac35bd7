/*
 * Measures and places the children of rows, columns, grids, wrapping lines and padding. The
 * content methods work out a container's need from the needs of its visible children; arrange then
 * divides the real size and gives the children their rectangles. Heights depend on widths, so
 * widths are settled first. Measuring and arranging go through the same helpers and must stay
 * alike, or children would be placed at sizes other than those they were measured for.
 */
#include "engine/ui/containers.h"

#include <algorithm>
#include <numeric>

namespace kv {
namespace {

float gaps(std::size_t count, float gap) {
    // Three children with a gap of 8 need 16. The check also covers zero, where the unsigned count
    // - 1 would wrap around.
    return count > 1 ? static_cast<float>(count - 1) * gap : 0;
}

float sum(std::span<const float> lengths) {
    return std::accumulate(lengths.begin(), lengths.end(), 0.0f);
}

// When the children need more than there is, left_over is negative and the lead is 0, so they run
// over at the end and not at the start.
float lead(Align align, float left_over) {
    return left_over <= 0 || align == Align::start ? 0
           : align == Align::end                   ? left_over
                                                   : left_over / 2;
}

}  // namespace

// --- what containers share ---

std::vector<Control*> Container::placed() const {
    std::vector<Control*> found;
    found.reserve(children().size());
    for (const auto& node : children())
        if (node->kinds() & CONTROL)
            if (auto* child = static_cast<Control*>(node.get()); child->visible())
                found.push_back(child);
    return found;
}

float Container::widest() const {
    float width = 0;
    for (Control* child : placed()) width = std::max(width, child->needed_width());
    return width;
}

// A child that fills the whole room gets all of it, even beyond its need; any other gets its need,
// cut to the room.
float Container::width_in(Control& child, float room) {
    return child.sizing().x == Fill::whole ? room : std::min(room, child.needed_width());
}

Rect Container::fitted(Control& child, const Rect& room) {
    const float width = width_in(child, room.size.x);
    const float height = child.sizing().y == Fill::whole
                             ? room.size.y
                             : std::min(room.size.y, child.needed_height(width));
    // The part of the spare room that goes before the child: with a room of 100, a length of 40
    // and a share of 0.5 it starts at 30. The entries must follow the order of Fill.
    constexpr float SHARE_BEFORE[] = {0, 0, 0.5f, 1};  // by Fill
    const Vec2 before{SHARE_BEFORE[static_cast<int>(child.sizing().x)],
                      SHARE_BEFORE[static_cast<int>(child.sizing().y)]};
    const Vec2 size{width, height};
    return {room.at + before * (room.size - size), size};
}

// Room 80 and needs of 50 and 10, both expanding by 1: the first round gives 40 each, too little
// for the first, which keeps 50; the second round leaves 30 for the other. If nothing expands, the
// needs come back as they are and may not fill the room.
std::vector<float> Container::share(std::span<const Need> needs, float room) {
    std::vector<float> lengths;
    for (const Need& need : needs) lengths.push_back(need.length);

    // Those whose share is too small for them keep their need; the others share the rest anew.
    std::vector<bool> expands(needs.size());
    for (std::size_t i = 0; i < needs.size(); ++i) expands[i] = needs[i].expand > 0;
    for (bool again = true; again;) {
        again = false;
        float left = room, ratios = 0;
        for (std::size_t i = 0; i < needs.size(); ++i)
            expands[i] ? ratios += needs[i].expand : left -= needs[i].length;
        for (std::size_t i = 0; i < needs.size(); ++i) {
            if (!expands[i]) continue;
            // The ratios cannot be zero here, as this child's own positive ratio is among them. A
            // negative remainder falls below the need and is replaced by it.
            lengths[i] = left * needs[i].expand / ratios;
            if (lengths[i] >= needs[i].length) continue;
            lengths[i] = needs[i].length;
            expands[i] = false;
            // Ends for certain, since each further round has at least one child fewer that
            // expands.
            again = true;
        }
    }
    return lengths;
}

// --- row and column ---

void Sequence::set_gap(float gap) {
    if (std::exchange(gap_, gap) != gap) content_changed();
}

void Sequence::set_align(Align align) {
    if (std::exchange(align_, align) != align) content_changed();
}

std::vector<float> Row::widths(const std::vector<Control*>& children, float room) const {
    std::vector<Need> needs;
    for (Control* child : children)
        needs.push_back({child->needed_width(), child->sizing().expand_x});
    return share(needs, room - gaps(children.size(), gap_));
}

float Row::content_width() {
    const auto children = placed();
    float width = gaps(children.size(), gap_);
    for (Control* child : children) width += child->needed_width();
    return width;
}

// Shares out the width just as arrange does, so that a text that wraps is measured at the width it
// will get.
float Row::content_height(float width) {
    const auto children = placed();
    const auto lengths = widths(children, width);
    float height = 0;
    for (std::size_t i = 0; i < children.size(); ++i)
        height = std::max(height, children[i]->needed_height(width_in(*children[i], lengths[i])));
    return height;
}

void Row::arrange() {
    const auto children = placed();
    const auto lengths = widths(children, size().x);
    // Once a child expands, the lengths use up the room and nothing is left for the alignment to
    // shift.
    float x = lead(align_, size().x - sum(lengths) - gaps(children.size(), gap_));
    for (std::size_t i = 0; i < children.size(); ++i) {
        place(*children[i], fitted(*children[i], {{x, 0}, {lengths[i], size().y}}));
        x += lengths[i] + gap_;
    }
}

float Column::content_height(float width) {
    const auto children = placed();
    float height = gaps(children.size(), gap_);
    for (Control* child : children) height += child->needed_height(width_in(*child, width));
    return height;
}

// Widths come first here too: a child's height is asked at the width it will have, and only then
// is the height shared.
void Column::arrange() {
    const auto children = placed();
    std::vector<Need> needs;
    for (Control* child : children)
        needs.push_back(
            {child->needed_height(width_in(*child, size().x)), child->sizing().expand_y});
    const float room = size().y - gaps(children.size(), gap_);
    const auto lengths = share(needs, room);
    float y = lead(align_, room - sum(lengths));
    for (std::size_t i = 0; i < children.size(); ++i) {
        place(*children[i], fitted(*children[i], {{0, y}, {size().x, lengths[i]}}));
        y += lengths[i] + gap_;
    }
}

// --- grid ---

void Grid::set_columns(int columns) {
    if (std::exchange(columns_, columns) != columns) content_changed();
}

// A column needs as much as its widest child and expands by the greatest ratio in it. Children
// fill the grid row by row, so child 4 of a grid with 3 columns stands in column 1. There must be
// at least one column, as the count divides.
std::vector<float> Grid::widths(const std::vector<Control*>& children, float room) const {
    std::vector<Need> needs(columns_);
    for (std::size_t i = 0; i < children.size(); ++i) {
        Need& need = needs[i % columns_];
        need.length = std::max(need.length, children[i]->needed_width());
        need.expand = std::max(need.expand, children[i]->sizing().expand_x);
    }
    return share(needs, room - gaps(needs.size(), gaps_.x));
}

std::vector<Container::Need> Grid::row_needs(const std::vector<Control*>& children,
                                             std::span<const float> widths) const {
    // Rounded up for a last row that is not full: 7 children in 3 columns make (7 + 2) / 3 = 3
    // rows.
    std::vector<Need> needs((children.size() + columns_ - 1) / columns_);
    for (std::size_t i = 0; i < children.size(); ++i) {
        Need& need = needs[i / columns_];
        const float width = width_in(*children[i], widths[i % columns_]);
        need.length = std::max(need.length, children[i]->needed_height(width));
        need.expand = std::max(need.expand, children[i]->sizing().expand_y);
    }
    return needs;
}

float Grid::content_width() {
    // With nothing to divide, share falls back to the need even for columns that expand.
    const auto lengths = widths(placed(), 0);  // no room: what each column needs
    return sum(lengths) + gaps(lengths.size(), gaps_.x);
}

float Grid::content_height(float width) {
    const auto children = placed();
    const auto needs = row_needs(children, widths(children, width));
    float height = gaps(needs.size(), gaps_.y);
    for (const Need& need : needs) height += need.length;
    return height;
}

void Grid::arrange() {
    const auto children = placed();
    const auto columns = widths(children, size().x);
    const auto needs = row_needs(children, columns);
    const auto rows = share(needs, size().y - gaps(needs.size(), gaps_.y));
    Vec2 at{0, 0};
    for (std::size_t i = 0; i < children.size(); ++i) {
        const std::size_t column = i % columns_, row = i / columns_;
        // At the start of a row, at.y still holds the top of the row before, so that row's height
        // and one gap lead to the new one.
        if (column == 0) at = {0, row == 0 ? 0 : at.y + rows[row - 1] + gaps_.y};
        place(*children[i], fitted(*children[i], {at, {columns[column], rows[row]}}));
        at.x += columns[column] + gaps_.x;
    }
}

// --- wrap ---

float Wrap::lay(float width, bool placing) {
    Vec2 at{0, 0};
    float height = 0;
    std::vector<std::pair<Control*, Rect>> line;
    const auto end_line = [&] {
        for (const auto& [child, rect] : line)
            if (placing) place(*child, rect.moved({0, (height - rect.size.y) / 2}));
        line.clear();
    };
    for (Control* child : placed()) {
        const Vec2 need = child->measure();
        // With a width of 100 and gaps of 8, children of 60 and 30 end at 98 and share a line; a
        // third would start at 106 and goes to the next. The first check lets a child wider than
        // the whole width stay at the start of its line.
        if (at.x > 0 && at.x + need.x > width) {
            end_line();
            at = {0, at.y + height + gaps_.y};
            height = 0;
        }
        line.emplace_back(child, Rect{at, need});
        at.x += need.x + gaps_.x;
        height = std::max(height, need.y);
    }
    // The last line is still open after the loop and would otherwise not be placed.
    end_line();
    return at.y + height;
}

// --- padding ---

float Padding::content_width() { return widest() + inset().sum().x; }

float Padding::content_height(float width) {
    const Vec2 margins = inset().sum();
    float height = 0;
    // Measured at the width within the margins, which is the room that arrange gives.
    for (Control* child : placed())
        height = std::max(height, child->needed_height(width_in(*child, width - margins.x)));
    return height + margins.y;
}

void Padding::arrange() {
    for (Control* child : placed()) place(*child, fitted(*child, area().shrunk(inset())));
}

}  // namespace kv
