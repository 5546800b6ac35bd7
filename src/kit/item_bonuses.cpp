/*
 * Works out what an item gives as a rare one or as part of an armour set, given what the player
 * wears, and writes it as coloured runs of text. item_bonuses() lets view_of() choose the set to
 * tell of: base_set() finds the most fitting one, and view_of() may exchange it for its rare or
 * normal form. Description then lists the parts and bonuses, bright where they count and grey
 * where they don't. What is in force is decided by active_set() alone, which needs every part of a
 * set to be worn.
 */
#include "kit/item_bonuses.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/armour_sets.h"
#include "kit/palette.h"

namespace kv {
namespace {

using Kind = ArmourSet::Kind;
constexpr std::size_t CHEST = 0;  // among the parts

bool holds(const ArmourSet::Items& items, std::int32_t item) {
    return std::ranges::find(items, item) != items.end();
}

bool holds(const ArmourSet& set, std::int32_t item) {
    return holds(set.shields, item) ||
           std::ranges::any_of(set.parts, [&](const auto& part) { return holds(part, item); });
}

// The first that the player wears; 0 for none.
std::int32_t first_worn(const ArmourSet::Items& items, const WornItems& worn) {
    // Goes by the order of `items`, not of what is worn, so the set's list decides between several
    // matches.
    const auto found = std::ranges::find_if(items, [&](auto item) { return holds(worn, item); });
    return found == items.end() ? 0 : *found;
}

const ArmourSet* set_of(int id) {  // null for none
    const auto found = std::ranges::find(ARMOUR_SETS, id, &ArmourSet::id);
    return found == ARMOUR_SETS.end() ? nullptr : &*found;
}

// The set whose bonus is in force; null for none.
const ArmourSet* active_set(const WornItems& worn) {
    const auto complete = [&](const ArmourSet& set) {
        return std::ranges::all_of(set.parts, [&](const ArmourSet::Items& part) {
            // A part without items is one that the set does not have, and must not keep it from
            // being complete.
            return part.empty() || first_worn(part, worn) != 0;
        });
    };
    // If several sets are complete, the first in the table wins.
    const auto found = std::ranges::find_if(ARMOUR_SETS, complete);
    return found == ARMOUR_SETS.end() ? nullptr : &*found;
}

// The item belongs to the set or to one of its other forms.
bool in_family(const ArmourSet& set, std::int32_t item) {
    return std::ranges::any_of(std::array{set.id, set.normal, set.rare, set.mixed}, [&](int id) {
        // An id that is not in the table gives null, and that form is passed over.
        const ArmourSet* form = set_of(id);
        return form && holds(*form, item);
    });
}

// The set that says most about an item while the player wears those; null for none.
const ArmourSet* base_set(std::int32_t item, const WornItems& worn) {
    const ArmourSet* active = active_set(worn);
    // A complete set comes before all else, even if only another form of it holds the item.
    if (active && in_family(*active, item)) return active;
    const auto first = [&](auto suits) -> const ArmourSet* {
        const auto found = std::ranges::find_if(
            ARMOUR_SETS, [&](const ArmourSet& set) { return holds(set, item) && suits(set); });
        return found == ARMOUR_SETS.end() ? nullptr : &*found;
    };
    // Next comes a set that the player has begun, judged by the chest: if two sets share the same
    // gloves, the one whose chest is worn is told of.
    if (const auto* begun =
            first([&](const ArmourSet& set) { return first_worn(set.parts[CHEST], worn) != 0; }))
        return begun;
    // Without such a chest, a rare item prefers a rare set and any other item a normal one;
    // failing that, the first set that holds it will do.
    const Kind kind = rare_item(item) ? Kind::rare : Kind::normal;
    if (const auto* own = first([&](const ArmourSet& set) { return set.kind == kind; })) return own;
    return first([](const ArmourSet&) { return true; });
}

// What is told of a set of armour.
struct View {
    const ArmourSet* set = nullptr;    // null: nothing
    const ArmourSet* mixed = nullptr;  // of a rare set
    bool rare = false;
};

View view_of(std::int32_t item, const WornItems& worn) {
    const ArmourSet* base = base_set(item, worn);
    if (!base) return {};
    if (rare_item(item)) {
        if (base->kind == Kind::rare) return {base, set_of(base->mixed), true};
        // Someone who wears the chest of a normal set is told how the rare item counts there,
        // rather than about the rare set.
        const bool wears_normal =
            base->kind == Kind::normal && first_worn(base->parts[CHEST], worn) != 0;
        const ArmourSet* rare = wears_normal ? nullptr : set_of(base->rare);
        if (rare) return {rare, set_of(rare->mixed), true};
    }
    // Reached by items that are not rare, and by rare ones for which no rare form was chosen. A
    // base that names a normal form gives way to it; if that is not in the table, nothing is told.
    return {base->normal ? set_of(base->normal) : base};
}

struct Part {
    std::int32_t item;
    // The order of the states is that of LOOKS, which is indexed with them.
    enum State { missing, half, worn } state;  // half: only the mixed form has it
};

std::vector<Part> parts_of(const View& view, const WornItems& worn) {
    std::vector<Part> parts;
    const ArmourSet* rare_form = set_of(view.set->rare);
    for (std::size_t i = 0; i < view.set->parts.size(); ++i) {
        // The same index is used in the other form below, so the parts of related sets must be in
        // the same order.
        const auto& own = view.set->parts[i];
        if (own.empty()) continue;
        // A rare set looks for substitutes in its mixed form, at any part. A normal set accepts
        // one only for the chest, from its rare form.
        const ArmourSet* others = view.rare ? view.mixed : i == CHEST ? rare_form : nullptr;
        // The set's own item is preferred. A substitute is listed under its own id, and if neither
        // is worn, the first item of the part stands for what is missing.
        if (const auto item = first_worn(own, worn))
            parts.push_back({item, Part::worn});
        else if (const auto other = others ? first_worn(others->parts[i], worn) : 0)
            parts.push_back({other, view.rare ? Part::half : Part::worn});
        else
            parts.push_back({own.front(), Part::missing});
    }
    return parts;
}

class Description {
public:
    Description(const Node& from, const WornItems& worn, float size)
        : i18n_(from.service<I18n>()), data_(from.service<GameData>()), worn_(worn), size_(size) {}

    void add_rare_item(const RareItem& item) {
        constexpr Colour RARE = Colour::hex(0xf0c25a);
        add_line(i18n_.t("★ Редкий предмет (Rare)"), RARE);
        add_bonus(i18n_.t("Особый бонус:"), item.bonus, true);
    }

    void add_set(const View& view) {
        const auto& [set, mixed, rare] = view;
        add_parts(view);
        const ArmourSet* active = active_set(worn_);
        // For a set that is not rare, the bonus is also in force when the complete set is a mixed
        // one that names this as its normal form.
        const bool mixed_on = mixed && active == mixed,
                   on = active == set || (!rare && active && active->kind == Kind::mixed &&
                                          active->normal == set->id);
        add_bonus(i18n_.t("Бонус комплекта:"), set->bonus, on);
        // At most one of these three is added: the bonus of the mixed form, that of a complete
        // rare set built on this one, or the hint that rare parts count.
        if (mixed)
            add_bonus(i18n_.t("С обычными частями - бонус обычного комплекта:"), mixed->bonus,
                      mixed_on);
        else if (!rare && active && active->kind == Kind::rare && active->normal == set->id)
            add_bonus(i18n_.t("Надет полный редкий комплект:"), active->bonus, true);
        else if (!rare && set->takes_rare)
            add_line(i18n_.t("Редкие (Rare) части тоже засчитываются."), MISSING);
        // The shield adds its bonus only on top of a complete set, so both must be worn for it to
        // light up.
        if (!set->shields.empty())
            add_bonus(i18n_.t("Со щитом «%s»:", name(set->shields.front())), set->shield_bonus,
                      (on || mixed_on) && first_worn(set->shields, worn_) != 0);
        // Tests the first character, so an empty text adds no line. The line stays grey, because
        // the levels of enchantment are not looked at here.
        if (*set->enchanted_bonus)
            add_line(i18n_.t("Все части +6 и выше:") + " " + i18n_.t(set->enchanted_bonus),
                     MISSING);
    }

    std::vector<TextRun> runs;

private:
    static constexpr Colour MISSING = Colour::hex(0x8a8a8a);

    void add(std::string text, Colour colour) {
        runs.push_back({.text = std::move(text), .colour = colour, .size = size_});
    }
    void add_line(const std::string& text, Colour colour) {
        // The break goes before a line and not after it, so the text neither begins nor ends with
        // an empty one.
        add((runs.empty() ? "" : "\n") + text, colour);
    }
    void add_bonus(const std::string& label, const char* bonus, bool on) {
        // Without a bonus the label is left out as well.
        if (!*bonus) return;
        add_line(label, on ? GOLD : MISSING);
        add(" " + i18n_.t(bonus), on ? GOOD : MISSING);
    }

    void add_parts(const View& view) {
        constexpr std::pair<const char*, Colour> LOOKS[]{
            {"○ ", MISSING}, {"◐ ", Colour::hex(0xb49a62)}, {"● ", GOLD}};
        const auto parts = parts_of(view, worn_);
        // Only parts in state `worn` are counted: three worn, one half and one missing give (3/5).
        // Parts that the set does not have are in neither number.
        add_line(
            i18n_.t("Комплект: %s", name(view.set->parts[CHEST].front())) +
                fill(" (%d/%d)", std::ranges::count(parts, Part::worn, &Part::state), parts.size()),
            GOLD);
        for (const auto& [item, state] : parts) {
            const auto& [mark, colour] = LOOKS[state];
            add_line(mark + name(item), colour);
        }
    }

    std::string name(std::int32_t item) const {
        const std::string name = data_.item(item).name;
        // An item without a name in the data is shown by its number, 57 as "#57".
        return name.empty() ? fill("#%d", item) : name;
    }

    const I18n& i18n_;
    GameData& data_;
    const WornItems& worn_;
    const float size_;
};

}  // namespace

WornItems worn_items(const Items& inventory) {
    WornItems worn;
    // An item kind that is worn twice is listed twice, which does no harm, as the list is only
    // searched.
    for (const auto& [obj, item] : inventory)
        if (item.equipped) worn.push_back(item.id);
    return worn;
}

const char* set_bonus(const WornItems& worn) {
    const ArmourSet* set = active_set(worn);
    return set ? set->bonus : "";
}

bool has_bonuses(std::int32_t item) {
    return rare_item(item) ||
           std::ranges::any_of(ARMOUR_SETS, [&](const auto& set) { return holds(set, item); });
}

std::vector<TextRun> item_bonuses(const Node& from, std::int32_t item, const WornItems& worn,
                                  float size) {
    Description description(from, worn, size);
    // Both may apply: a rare item that belongs to a set gets its own bonus first, then the set's
    // lines below.
    if (const RareItem* rare = rare_item(item)) description.add_rare_item(*rare);
    if (const View view = view_of(item, worn); view.set) description.add_set(view);
    // A member of a local object is not moved out by a plain return, so without std::move the runs
    // would be copied.
    return std::move(description.runs);
}

}  // namespace kv
