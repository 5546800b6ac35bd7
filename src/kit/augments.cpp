/*
 * Turns the numbers of augmentation options into lines for the player. `augment_option` finds an
 * option's row in the text table, `parts_of` cuts it at the semicolons, and `is_skill` decides
 * whether a part becomes a `SkillPart`, with its name and description from the game data, or a
 * stat with a signed number. Nothing is cached: each call searches and splits anew.
 */
#include "kit/augments.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/augment_options.h"

namespace kv {
namespace {

struct Word {
    std::string_view key, text;
};
constexpr Word STATS[]{{"pAtk", "Физ. Атк."},
                       {"mAtk", "Маг. Атк."},
                       {"pDef", "Физ. Защ."},
                       {"mDef", "Маг. Защ."},
                       {"maxHp", "Макс. HP"},
                       {"maxMp", "Макс. MP"},
                       {"maxCp", "Макс. CP"},
                       {"regHp", "Восст. HP"},
                       {"regMp", "Восст. MP"},
                       {"regCp", "Восст. CP"},
                       {"accCombat", "Точность"},
                       {"rEvas", "Уклонение"},
                       {"baseCrit", "Шанс Крит. Атк."},
                       {"STR", "СИЛ"},
                       {"CON", "ВЫН"},
                       {"INT", "ИНТ"},
                       {"MEN", "ДУХ"},
                       {"DEX", "ЛВК"},
                       {"WIT", "МДР"}};
constexpr Word TRIGGERS[]{{"ATTACK", "при физ. атаке"},
                          {"CRIT", "при крит. атаке"},
                          {"OFFENSIVE_MAGICAL_SKILL_USE", "при атакующей магии"}};

// A key without an entry is shown as it is, so a new stat in the table still appears, only
// untranslated.
template <std::size_t N>
std::string worded(const I18n& i18n, const Word (&words)[N], std::string_view key) {
    const Word* known = std::ranges::find(words, key, &Word::key);
    return known == std::end(words) ? std::string(key) : i18n.t(known->text);
}

std::vector<std::string> parts_of(std::int32_t option) {
    return text::split(augment_option(option), ";", text::Empty::drop);
}

// The digit tells skills from stats that begin with the same letter: "S3123.4" is a skill, "STR=1"
// is not.
bool is_skill(std::string_view part) {
    return part.size() > 1 && (part[0] == 'S' || part[0] == 'T') && '0' <= part[1] &&
           part[1] <= '9';
}

// "S3123.4", or "T3080.4.ATTACK.1"
class SkillPart {
public:
    // Expects a part that `is_skill` has accepted: it reads the first character without a check.
    SkillPart(const Node& from, std::string_view part)
        : by_chance_(part[0] == 'T'), fields_(text::split(part.substr(1), ".")) {
        // "S3123.4" yields only two fields; the empty ones added here let `title` read the trigger
        // and the chance by index.
        fields_.resize(4);
        const auto number = [&](int field) { return saturated<int>(leading_int(fields_[field])); };
        skill_ = from.service<GameData>().skill(number(0), number(1));
    }

    std::string name() const {
        std::string_view name = skill_.name;
        if (constexpr std::string_view MARK = "Item Skill:"; name.starts_with(MARK))
            name.remove_prefix(MARK.size());
        const std::string trimmed = text::trim(name);
        // A skill without a usable name appears by its number, as "#3123".
        return trimmed.empty() ? "#" + fields_[0] : trimmed;
    }

    std::string title(const I18n& i18n) const {
        if (by_chance_)
            return i18n.t("Шанс (%s, %s%%): %s", worded(i18n, TRIGGERS, fields_[2]), fields_[3],
                          name());
        return i18n.t(skill_.operate == "passive" ? "Пассивное: %s" : "Активное: %s", name());
    }

    // Without what the title says already; "" when there is nothing to tell.
    std::string story() const {
        std::string story = text::trim(skill_.desc);
        // Each mark is tried once, in this order, so "Активно: Шанс: ..." loses both.
        for (const std::string_view mark : {"Активно:", "Пассивно:", "Шанс:",  // untranslated
                                            "Active:", "Passive:", "Chance:"})
            if (story.starts_with(mark)) story = text::trim(story.substr(mark.size()));
        return story == "none" ? "" : story;
    }

private:
    bool by_chance_;
    std::vector<std::string> fields_;  // skill, level, and upon what it comes with which chance
    SkillData skill_;
};

// "15.450" becomes "+15.45".
std::string gain(std::string_view value) {
    std::string text = fmt::format("{:+.2f}", leading_real(value));
    // Two decimals are always printed, so the dot stops the search and zeros before it survive:
    // "+10.00" becomes "+10." and then "+10".
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

}  // namespace

// A binary search over the text itself, which works only while the rows stand by rising numbers.
// Each round takes the row around the middle and drops it together with the half that can't hold
// the option. With rows 1, 14 and 99001, a search for 99001 may meet 14 first and go on with what
// follows it. The result is a view into the table, not a copy.
std::string_view augment_option(std::int32_t option) {
    for (std::string_view rows = AUGMENT_OPTIONS; !rows.empty();) {
        // Steps back from the middle to the start of its row. When no line break is found, npos +
        // 1 wraps round to 0, the start of the first row.
        const std::size_t start = rows.rfind('\n', rows.size() / 2) + 1,  // 0 without one
            end = std::min(rows.find('\n', start), rows.size());
        const std::string_view row = rows.substr(start, end - start);
        const std::int64_t number = leading_int(row);
        if (number == option) return row.substr(row.find(' ') + 1);
        // Leaves out the line break next to the dropped row. `end + 1` would pass the end after
        // the last row, and `start - 1` would wrap below zero at the first, hence both guards.
        rows = number < option ? rows.substr(std::min(end + 1, rows.size()))
                               : rows.substr(0, start > 0 ? start - 1 : 0);
    }
    return {};
}

std::vector<std::string> augment_lines(const Node& from, std::int32_t option) {
    if (option == 0) return {};
    const auto& i18n = from.service<I18n>();
    const auto parts = parts_of(option);
    // An option that the table lacks still gives a line, with its number, so that the player sees
    // that something is there.
    if (parts.empty()) return {i18n.t("Неизвестный эффект (опция %d)", option)};
    std::vector<std::string> lines;
    // Stats are gathered into one line, which comes after all skills wherever they stand in the
    // row: "S9045.1;pDef=15.45" ends with the defence, as +15.45.
    std::string stats;
    for (const std::string& part : parts) {
        if (is_skill(part)) {
            const SkillPart skill(from, part);
            lines.push_back(skill.title(i18n));
            if (const auto story = skill.story(); !story.empty()) lines.push_back("    " + story);
            continue;
        }
        const std::size_t sign = part.find('=');
        if (!stats.empty()) stats += ", ";
        stats += worded(i18n, STATS, part.substr(0, sign)) + " " + gain(part.substr(sign + 1));
    }
    if (!stats.empty()) lines.push_back(stats);
    return lines;
}

// The lines of the first option come before those of the second; an option of 0 adds none.
std::vector<std::string> augment_lines(const Node& from, const ItemRecord& item) {
    auto lines = augment_lines(from, item.aug1);
    std::ranges::move(augment_lines(from, item.aug2), std::back_inserter(lines));
    return lines;
}

// Gives the bare name, without the kind or chance that `title` adds.
std::string augment_skill(const Node& from, std::int32_t option) {
    const auto parts = parts_of(option);
    const auto skill = std::ranges::find_if(parts, is_skill);
    return skill == parts.end() ? "" : SkillPart(from, *skill).name();
}

}  // namespace kv
