/*
 * Turns an item id into the translated texts of its card. The functions look the item up through
 * services found from the node and keep nothing between calls. Two tables at the top pick names by
 * weapon type and by armour place, and a third sets which stats are told and in what order. The
 * last function gathers facts, stats, bonuses and story, then drops a story that the bonuses
 * already tell.
 */
#include "kit/item_texts.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/armour_sets.h"
#include "kit/body_masks.h"

namespace kv {
namespace {

struct Stat {
    const char *key, *name;
    bool is_gain = false;  // shown with its sign
};
// The stat lines follow this order, not that of the item's own map. A stat whose key is not listed
// here is left out of the text.
constexpr Stat STATS[]{{"patt", "Физ. Атк."},
                       {"matt", "Маг. Атк."},
                       {"speed", "Скор. Атк."},
                       {"critical", "Шанс Крит. Атк."},
                       {"shield_pdef", "Физ. Защ. щита"},
                       {"shield_rate", "Шанс блока"},
                       {"pdef", "Физ. Защ."},
                       {"mdef", "Маг. Защ."},
                       {"mpbonus", "Макс. MP", true},
                       {"avoid_mod", "Уклонение", true},
                       {"mp_consume", "Расход MP"},
                       {"weapon shot_count", "Заряды души"},
                       {"spell shot_count", "Заряды духа"}};

// The index is the weapon type. A null name, as at 9, makes weapon_kind() say "Оружие".
constexpr const char* WEAPONS[]{nullptr,       "Меч",     "Дубина", "Кинжал",
                                "Копьё",       "Кастеты", "Лук",    "Магический предмет",
                                "Парные мечи", nullptr,   "Удочка"};  // by `ItemData::weapon_type`
constexpr int SWORD = 1, BLUNT = 2;

// Where armour is worn: as the items' table has it, and as the server does.
struct Place {
    // A pair has two bits: with 0x6 for earrings, a mask of 0x2, 0x4 or 0x6 fits the same place.
    int slot;
    std::uint32_t bits;
    const char* name;
};
// No two places share a bit, so a mask other than zero fits inside one of them at most.
constexpr Place PLACES[]{{0, 0x1, "Нижнее бельё"},
                         {1, 0x6, "Серьга"},
                         {3, 0x8, "Ожерелье"},
                         {4, 0x30, "Кольцо"},
                         {6, 0x40, "Шлем"},
                         {9, 0x200, "Перчатки"},
                         {10, 0x400, "Верх"},
                         {11, 0x800, "Низ"},
                         {12, 0x1000, "Обувь"},
                         {13, 0x2000, "Плащ"},
                         {15, 0x8000, "Цельная броня"},
                         {16, 0x20000, "Костюм"},
                         {17, 0x40000, "Аксессуар"},
                         {18, 0x10000, "Аксессуар"},
                         {19, 0x80000, "Аксессуар"}};
constexpr int SHIELD_HAND = 8, CLOAK = 13, BOTH_HANDS = 14, COSTUME = 16;  // slots

std::string weapon_kind(const I18n& i18n, const ItemData& item) {
    // Type 0 is no weapon to name. A shield is told by its slot, and the empty text for others
    // makes item_facts() skip the kind.
    if (item.weapon_type == 0) return item.slot == SHIELD_HAND ? i18n.t("Щит") : "";
    // The test for above zero has to stay: cmp_less takes a negative type as less than the size,
    // and it would then index before the array.
    const bool known = item.weapon_type > 0 && std::cmp_less(item.weapon_type, std::size(WEAPONS));
    const char* name = known ? WEAPONS[item.weapon_type] : nullptr;
    // Type 1 in slot 14 reads "Меч (двуручное)". Types other than swords and blunts get no such
    // note, even in that slot.
    const bool two_handed =
        item.slot == BOTH_HANDS && (item.weapon_type == SWORD || item.weapon_type == BLUNT);
    return i18n.t(name ? name : "Оружие") + (two_handed ? " " + i18n.t("(двуручное)") : "");
}

// The server's word counts for more than the table's. But what the table calls a costume or an
// accessory may be worn in many places.
const char* armour_kind(const ItemData& item, std::uint32_t mask) {
    const Place* listed = std::ranges::find(PLACES, item.slot, &Place::slot);
    // A mask fits if it has no bit outside the place. A mask of 0x4400 fits none, as 0x4000
    // belongs to no place, so the table's slot decides. Zero would fit everywhere and is ruled out
    // first.
    const Place* worn = std::ranges::find_if(
        PLACES, [&](const Place& place) { return mask != 0 && (mask & ~place.bits) == 0; });
    // Slot 16 with mask 0x2000 stays "Костюм" instead of turning into "Плащ", but with mask 0x400
    // it becomes "Верх".
    const bool stays = item.slot >= COSTUME && worn != std::end(PLACES) &&
                       (worn->slot == CLOAK || worn->slot >= COSTUME);
    const Place* place = worn == std::end(PLACES) || stays ? listed : worn;
    return place == std::end(PLACES) ? "Броня" : place->name;
}

}  // namespace

std::string item_grade(const Node& from, std::int32_t id) {
    std::string grade = text::upper(from.service<GameData>().item(id).grade);
    return grade == "NONE" ? "" : grade;
}

std::string item_kind(const Node& from, std::int32_t id) {
    const auto& i18n = from.service<I18n>();
    const ItemData item = from.service<GameData>().item(id);
    if (item.type == "weapon") return weapon_kind(i18n, item);
    if (item.type == "armor") return i18n.t(armour_kind(item, from.service<BodyMasks>().of(id)));
    return "";
}

std::string item_facts(const Node& from, std::int32_t id) {
    const auto& i18n = from.service<I18n>();
    const ItemData item = from.service<GameData>().item(id);
    // Grade and weight are held back for things here. The kind needs no such test, since
    // item_kind() gives "" for them.
    const bool is_thing = item.type == "etc";
    std::vector<std::string> facts;
    if (const std::string grade = item_grade(from, id); !is_thing && !grade.empty())
        facts.push_back(i18n.t("Грейд: %s", grade));
    if (auto kind = item_kind(from, id); !kind.empty()) facts.push_back(std::move(kind));
    if (!is_thing && item.weight > 0) facts.push_back(i18n.t("Вес: %d", item.weight));
    return fmt::format("{}", fmt::join(facts, "   "));
}

std::string item_stats(const Node& from, std::int32_t id) {
    const auto& i18n = from.service<I18n>();
    Value::Map stats = from.service<GameData>().item(id).stats;
    // The stats of a rare item are laid over those of the table before the lines are made, so both
    // go through the same names and order.
    if (const RareItem* rare = rare_item(id))
        for (const auto& [key, value] : rare->stats) stats.set(key, value);
    std::vector<std::string> lines;
    for (const auto& [key, name, is_gain] : STATS)
        if (const Value* value = stats.find(key)) {
            const std::int64_t number = value->as_int();
            // A gain of 5 reads ": +5". A negative one brings its own minus, and zero gets no
            // sign.
            lines.push_back(i18n.t(name) + fill(is_gain && number > 0 ? ": +%d" : ": %d", number));
        }
    return fmt::format("{}", fmt::join(lines, "\n"));
}

std::string item_story(const Node& from, std::int32_t id) {
    const RareItem* rare = rare_item(id);
    return rare && rare->hides_story ? "" : text::trim(from.service<GameData>().item(id).desc);
}

bool has_details(const Node& from, std::int32_t id) {
    return has_bonuses(id) || !item_stats(from, id).empty() || !item_story(from, id).empty();
}

ItemTexts item_texts(const Node& from, std::int32_t id, const WornItems& worn) {
    // The order must be that of the members of ItemTexts: two of them are plain strings side by
    // side, and swapping them would still compile.
    ItemTexts texts{item_facts(from, id), item_stats(from, id), item_bonuses(from, id, worn),
                    item_story(from, id)};
    std::string said;
    for (const TextRun& run : texts.bonuses) said += run.text;
    // The runs are joined first, so a story split over several of them is still found. An empty
    // story is found at once, and clearing it changes nothing.
    if (said.find(texts.story) != said.npos) texts.story.clear();
    return texts;
}

}  // namespace kv
