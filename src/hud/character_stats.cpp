/*
 * Shows a character's numbers from constant tables that pair a caption with the way to read the
 * value. The constructors make one tile or line for each table entry, and the show methods walk
 * the same tables again, so both sides are matched by index alone and must keep one order. A null
 * UserInfo puts a dash in place of every value. StatTable also looks for its icons at each show
 * until the skills are read, and chooses between one and two columns by the measured width of its
 * rows.
 */
#include "hud/character_stats.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/tables.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/actor_info.h"

namespace kv {
namespace {

constexpr auto UNKNOWN = "—";

// Pointers to members let one entry read both the character's number and what the symbols add to
// it.
struct BaseStat {
    const char* name;
    std::int32_t UserInfo::*value;
    std::int8_t HennaInfo::*bonus;
};
constexpr BaseStat BASE_STATS[]{
    {"STR", &UserInfo::str, &HennaInfo::str}, {"DEX", &UserInfo::dex, &HennaInfo::dex},
    {"CON", &UserInfo::con, &HennaInfo::con}, {"INT", &UserInfo::int_, &HennaInfo::int_},
    {"WIT", &UserInfo::wit, &HennaInfo::wit}, {"MEN", &UserInfo::men, &HennaInfo::men}};

// Its picture is that of a skill or one of the interface. Until there is one, a sign stands for it.
struct Stat {
    const char* name;
    int skill;
    const char *picture, *sign;
    // A function and not a pointer to a member, since the fields may differ in type and the speed
    // comes from two of them.
    std::int64_t (*value)(const UserInfo& who);
    bool grouped = false;  // its digits
};

// Each field gives a function of its own, whose address can stand in the tables and be compared,
// as StatTable::show does to find the karma.
template <auto FIELD>
std::int64_t plain(const UserInfo& who) {
    return who.*FIELD;
}
// Rounded to the nearest whole number: 125 times 1.1 is 137.5 and shows as 138.
std::int64_t speed(const UserInfo& who) { return std::llround(who.run_spd * who.move_mult); }

// An entry with a skill number takes that skill's icon and leaves the picture empty; one with
// skill 0 names a picture of the interface instead.
constexpr Stat ATTACK[]{{"Физ. атака", 1068, "", "⚔", plain<&UserInfo::patk>},
                        {"Маг. атака", 1059, "", "✦", plain<&UserInfo::matk>},
                        {"Скор. атаки", 1086, "", "»", plain<&UserInfo::patk_spd>},
                        {"Скор. каста", 1085, "", "»", plain<&UserInfo::matk_spd>},
                        {"Точность", 1240, "", "◎", plain<&UserInfo::accuracy>},
                        {"Крит. атака", 1242, "", "✸", plain<&UserInfo::crit>}};
constexpr Stat DEFENCE[]{{"Физ. защита", 1040, "", "▣", plain<&UserInfo::pdef>},
                         {"Маг. защита", 1036, "", "◈", plain<&UserInfo::mdef>},
                         {"Уклонение", 1087, "", "↯", plain<&UserInfo::evasion>},
                         {"Дальн. атаки", 113, "", "↦", plain<&UserInfo::patk_range>}};
constexpr Stat OTHERS[]{
    {"Скорость", 1204, "", "»", speed},
    {"SP", 0, "ZrUI.WindowIcon.MainSkill_small", "SP", plain<&UserInfo::sp>, true},
    {"PvP", 0, "zrmeta_ostrel.flags.pvp", "⚔", plain<&UserInfo::pvp>, true},
    {"PK", 0, "zrmeta_ostrel.flags.pk", "☠", plain<&UserInfo::pk>, true},
    {"Карма", 0, "ZrUI_CH3.dialog.warningicon", "!", plain<&UserInfo::karma>},
    {"Рекомендации", 0, "zrmeta_ostrel.achievements", "★", plain<&UserInfo::rec_have>},
    {"Ячейки инв.", 0, "ZrUI.WindowIcon.MainInventory_small", "▦",
     plain<&UserInfo::inventory_limit>}};

struct Group {
    const char* title;
    std::span<const Stat> stats;
};
constexpr Group GROUPS[]{{"Атака", ATTACK}, {"Защита", DEFENCE}, {"Прочее", OTHERS}};

// Goes through the groups in the same nested order as the constructor of StatTable, so that entry
// i belongs to lines_[i]. The pointers lead into the constant tables and stay valid.
std::vector<const Stat*> all_stats() {
    std::vector<const Stat*> all;
    for (const Group& group : GROUPS)
        for (const Stat& stat : group.stats) all.push_back(&stat);
    return all;
}

std::string symbols_text(const I18n& i18n, const HennaInfo& henna) {
    const int count = static_cast<int>(henna.symbols.size());
    std::string bonuses;
    // Bonuses of zero are left out, and the others keep their sign: +1 and -2 become "STR+1,
    // CON-2".
    for (const BaseStat& stat : BASE_STATS)
        if (const int bonus = henna.*stat.bonus)
            bonuses += (bonuses.empty() ? "" : ", ") + (stat.name + fill("%+d", bonus));
    // The second number is never below the first: three symbols with slots at 0 read 3/3.
    return i18n.t("Тату %d/%d: %s", count, std::max(henna.slots, count),
                  bonuses.empty() ? i18n.t("нет бонусов") : bonuses);
}

}  // namespace

void make_section(Node& lines, const char* title) {
    auto& row = lines.make<Row>();
    row.make<Label>(title, 17, GOLD);
    auto& line = row.make<ColourRect>(GOLD.with_alpha(0.35f));
    line.set_min_size({0, 1});
    line.set_sizing({.y = Fill::centre, .expand_x = 1});
}

// --- the base ---

BaseStats::BaseStats() : Column(6) {
    constexpr int COLUMNS = 3;
    auto& grid = make<Grid>(COLUMNS);
    // The tiles are made in the order of BASE_STATS, by which show finds them again.
    for (const BaseStat& stat : BASE_STATS) {
        auto& lines = expand(grid.make<Panel>(UiStyle::panel(0.35f, 6))).make<Column>(0);
        const auto line = [&lines](const char* text, float size, Colour colour) {
            auto& label = lines.make<Label>(text, size, colour);
            label.set_align(Align::centre);
            label.set_translates(false);
            return &label;
        };
        line(stat.name, 14, DIM);
        Label* value = line(UNKNOWN, 22, TEXT);
        tiles_.push_back({value, line(" ", 13, GOOD)});
    }
    symbols_ = &make<Paragraph>("", 15, DIM);
}

void BaseStats::show(const UserInfo* who, const HennaInfo& henna) {
    const auto& i18n = service<I18n>();
    for (std::size_t i = 0; i < tiles_.size(); ++i) {
        const BaseStat& stat = BASE_STATS[i];
        // Read from the henna alone, so a bonus shows even while the character himself is not
        // known.
        const int bonus = henna.*stat.bonus;
        tiles_[i].value->set_text(who ? std::to_string(who->*stat.value) : UNKNOWN);
        tiles_[i].bonus->set_text(bonus ? i18n.t("тату %s", fill("%+d", bonus)) : " ");
        // A bonus of zero gets BAD as well, which cannot be seen, as its text is a mere space.
        tiles_[i].bonus->set_colour(bonus > 0 ? GOOD : BAD);
    }
    symbols_->set_text(who ? symbols_text(i18n, henna) : "");
}

// --- the table ---

constexpr float MARGIN = 10, BETWEEN = 16;

StatTable::StatTable() {
    for (const Group& group : GROUPS) {
        auto& lines = make<Panel>(UiStyle::panel(0.35f, MARGIN)).make<Column>(6);
        make_section(lines, group.title);
        // One column to begin with; fit decides on the second when the width is known.
        auto& grid = lines.make<Grid>(1, Vec2(BETWEEN, 4));
        grids_.push_back(&grid);
        for (const Stat& stat : group.stats) {
            auto& row = expand(grid.make<Row>());
            auto& icon = row.make<IconSlot>(nullptr, 34);
            // The sign lies inside the icon's slot, and find_icons hides it once a picture is
            // there.
            auto& glyph = icon.make<Label>(stat.sign, 16, GOLD);
            glyph.set_align(Align::centre);
            glyph.set_translates(false);
            expand(row.make<Label>(stat.name, 16, DIM));
            lines_.push_back({&icon, &glyph, &row.make<Label>(UNKNOWN, 18, TEXT)});
        }
    }
    resized.connect(*this, &StatTable::fit);
}

// Two side by side, where that cuts no name.
void StatTable::fit() {
    // The widest row of all the groups decides for all of them, so that their columns change
    // together.
    float widest = 0;
    for (const Grid* grid : grids_)
        for_each_control(*grid, [&](Control& row) { widest = std::max(widest, row.measure().x); });
    // Two rows, the panel's margin on both sides and the gap between: a widest row of 200 needs 2
    // * (200 + 10) + 16 = 436.
    const bool fits = 2 * (widest + MARGIN) + BETWEEN <= size().x;
    for (Grid* grid : grids_) grid->set_columns(fits ? 2 : 1);
}

// The largest table is left to the worker that reads it in the background.
void StatTable::find_icons() {
    auto& data = service<GameData>();
    // Asked again at each show until the skills are read. After that the flag keeps the icons from
    // being looked up a second time.
    if (has_icons_ || !service<Tables>().is_read(data.table_path("skills"))) return;
    has_icons_ = true;
    const auto stats = all_stats();
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        const Stat& stat = *stats[i];
        const auto icon =
            stat.skill ? data.skill_icon(stat.skill) : service<UiStyle>().tex(stat.picture);
        lines_[i].icon->picture.set_texture(icon);
        // Where no icon is found, the sign stays.
        lines_[i].glyph->set_visible(!icon);
    }
}

void StatTable::show(const UserInfo* who) {
    find_icons();
    const auto stats = all_stats();
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        Label& value = *lines_[i].value;
        const std::int64_t number = who ? stats[i]->value(*who) : 0;
        value.set_text(!who                ? UNKNOWN
                       : stats[i]->grouped ? group_digits(number)
                                           : std::to_string(number));
        // The karma's line is known by the address of its function and not by its caption or
        // place, so the tables may be reordered freely.
        const bool sinner = who && who->karma > 0 && stats[i]->value == plain<&UserInfo::karma>;
        value.set_colour(sinner ? BAD : TEXT);
    }
    // New numbers may have made the rows wider, so the columns are settled only after all the
    // texts are set.
    fit();
}

}  // namespace kv
