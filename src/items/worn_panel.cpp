/*
 * Lays out what the character wears and the strip of symbols, and fills both from data that
 * callers pass to `show`. The panel makes its cells once, in the constructor, and afterwards only
 * changes what they display, so a cell's index stays tied to its place. The strip works likewise,
 * but a press on a symbol reads the character's current `HennaInfo` again and opens a dialog from
 * the game tables.
 */
#include "items/worn_panel.h"

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "net/actor_info.h"
#include "world/own_character.h"

namespace kv {
namespace {

constexpr Vec2 PANEL{264, 540};
// The small row fits between the places of the body: the rings end at 350 + 64 = 414, this row
// takes 424 to 464, and the brooch row starts at 476.
constexpr float CELL = 64, DECO_CELL = 40, DECO_TOP = 424;

}  // namespace

WornPanel::WornPanel() {
    set_min_size(PANEL);
    // Cells are made in the order of `BodyPlace`, so that `places_[i]` is the place with the value
    // i; `ready` and `show` rely on it.
    for (int i = 0; i < static_cast<int>(BodyPlace::COUNT); ++i) {
        places_.push_back(&make<ItemPlace>(CELL));
        places_.back()->set_position(form(static_cast<BodyPlace>(i)).at);
    }
    for (int i = 0; i < DECO; ++i) {
        deco_.push_back(&make<ItemPlace>(DECO_CELL));
        // Spreads the cells over the full width: (264 - 40) / 5 = 44.8, which rounds to 0, 45, 90,
        // 134, 179 and 224, and the last one ends at 264.
        const float step = (PANEL.x - DECO_CELL) / (DECO - 1);
        deco_.back()->set_position({std::round(static_cast<float>(i) * step), DECO_TOP});
    }
}

std::vector<ItemPlace*> WornPanel::cells() const {
    std::vector<ItemPlace*> all = places_;
    all.insert(all.end(), deco_.begin(), deco_.end());
    return all;
}

void WornPanel::ready() {
    for (int i = 0; i < static_cast<int>(BodyPlace::COUNT); ++i)
        places_[i]->set_empty_picture(
            fill("ui/inv_meta/slot_%s.png", form(static_cast<BodyPlace>(i)).key));
}

void WornPanel::show(const WornItemsByPlace& worn) {
    for (int i = 0; i < static_cast<int>(BodyPlace::COUNT); ++i) {
        const auto place = static_cast<BodyPlace>(i);
        const auto& [item, covered] = worn.at(place);
        places_[i]->show_item(item, covered, form(place).label);
    }
    // Cells without an item are given null, which clears what an earlier call put there. Items
    // beyond the sixth get no cell.
    for (std::size_t i = 0; i < deco_.size(); ++i)
        deco_[i]->show_item(i < worn.deco.size() ? worn.deco[i] : nullptr);
}

// --- symbols ---

namespace {

struct Stat {
    const char* key;
    // A pointer to the member lets one loop read all six numbers; `key` finds the same stat in the
    // table of symbols.
    std::int8_t HennaInfo::*bonus;
};
constexpr Stat STATS[]{{"int", &HennaInfo::int_}, {"str", &HennaInfo::str},
                       {"con", &HennaInfo::con},  {"men", &HennaInfo::men},
                       {"dex", &HennaInfo::dex},  {"wit", &HennaInfo::wit}};

// Gives "INT+4" for 4 and "STR-2" for -2. Zero gives "", which callers take as a sign to leave the
// stat out.
std::string bonus_text(const Stat& stat, std::int64_t bonus) {
    return bonus ? text::upper(stat.key) + fill("%+d", bonus) : "";
}

}  // namespace

HennaStrip::HennaStrip() : Row(6) {
    make<Label>("Тату", 17, GOLD);
    for (int i = 0; i < SYMBOLS; ++i)
        cells_.push_back(&make<ItemCell>(44.0f, [this, i] { open(i); }));
    bonuses_ = &expand(make<Label>("", 14, TEXT));
    bonuses_->set_min_size({84, 0});  // for two of them
}

void HennaStrip::show(const HennaInfo& henna) {
    for (std::size_t i = 0; i < cells_.size(); ++i) {
        const bool drawn = i < henna.symbols.size();
        // With two slots and one symbol, the first cell shows it, the second is empty but enabled,
        // and the third is disabled and faded.
        const bool offered = drawn || static_cast<int>(i) < henna.slots;
        cells_[i]->set_disabled(!offered);
        cells_[i]->tint = {1, 1, 1, offered ? 1.0f : 0.35f};
        const Value& symbol =
            drawn ? service<GameData>().entry("henna", henna.symbols[i].id) : Value();
        cells_[i]->show({.id = saturated<std::int32_t>(symbol["dye"].as_int()),
                         .grey = drawn && !henna.symbols[i].active});
    }
    std::string bonuses;
    // Two stats stand on a line. `shown` has already been raised when its parity is tested: the
    // second text sees 2 and gets a blank, the third sees 3 and gets a line break.
    for (int shown = 0; const Stat& stat : STATS)
        if (const std::string text = bonus_text(stat, henna.*stat.bonus); !text.empty())
            bonuses += (shown++ == 0 ? "" : shown % 2 ? "\n" : " ") + text;
    // Symbols whose bonuses are all zero leave the text empty; the word for "none" is kept for a
    // character without symbols.
    if (bonuses.empty() && henna.symbols.empty())
        bonuses_->set_text("нет");
    else
        bonuses_->set_text(as_is(bonuses));
}

void HennaStrip::open(std::size_t i) {
    const HennaInfo& henna = service<OwnCharacter>().henna;
    // An offered cell without a symbol can be pressed too, and ends here.
    if (i >= henna.symbols.size()) return;
    const auto& [id, active] = henna.symbols[i];
    auto& data = service<GameData>();
    const Value& symbol = data.entry("henna", id);
    const auto dye = saturated<std::int32_t>(symbol["dye"].as_int());

    // Made by the module, so `form` refers to an object that outlives this call; the button's
    // handler, which captures it by reference, depends on that. The name hides the function
    // `form(BodyPlace)` here.
    auto& form = module_of(*this)->make<ModalFrame>(520.0f);
    auto& head = form.box.make<Row>(12);
    head.make<IconSlot>(data.item_icon(dye), 60.0f);
    const auto& i18n = service<I18n>();
    // Without a dye in the table there is no item name to adapt, so the symbol's number stands in.
    const std::string name = dye > 0
                                 ? text::replace(data.item_name(dye), "Dye of", i18n.t("Символ"))
                                 : i18n.t("Символ #%d", id);
    expand(head.make<Paragraph>(as_is(name), 22, GOLD));

    std::string bonuses;
    for (const Stat& stat : STATS)
        if (const std::string text = bonus_text(stat, symbol[stat.key].as_int()); !text.empty())
            bonuses += (bonuses.empty() ? "" : ", ") + text;
    // "?" means that the table has no such symbol, while an empty list means that it is known but
    // adds nothing.
    form.box.make<Paragraph>(Phrase("Бонус: %s", symbol.is_null() ? "?" : bonuses), 20, TEXT);
    if (!active) form.box.make<Paragraph>("Не действует для вашего класса", 18, BAD);
    form.box.make<Row>(0, Align::centre)
        .make<PushButton>(
            "OK", [&form] { form.close(); }, Vec2(160, 56));
}

}  // namespace kv
