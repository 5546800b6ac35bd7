/*
 * Builds the window in which the player sets up automatic use of potions and shots, with one line
 * for each entry of SUPPLIES. A line keeps no copy of the state: its controls write to AutoUse or
 * to the settings, and renew() reads both back into the icon, the name, the switch and the
 * threshold. Change signals from AutoUse, the settings and the language lead to renew_, so a line
 * shows the stored state rather than what was last tapped. A tap on an icon opens a popup with the
 * items in the bag that fit, and its choice goes back to AutoUse.
 */
#include "skills/auto_window.h"

#include "core/i18n.h"
#include "engine/ui/popup.h"
#include "engine/ui/slider.h"
#include "engine/ui/ui.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "skills/auto_use.h"
#include "skills/shortcut_bar.h"

namespace kv {
namespace {

// Which one of the player's items is to be used.
class SupplyMenu : public Popup {
public:
    SupplyMenu(AutoUse& use, const Supply& supply) : use_(use), supply_(supply) {}

    void ready() override {
        constexpr float CELL = 64;
        auto& column = panel_.make<Column>();
        column.make<Label>(Phrase("%s: выберите предмет", service<I18n>().t(supply_.name)), 18,
                           GOLD);
        auto& row = column.make<Row>(6);
        const Items& bag = inventory(*this);
        // Only items the player owns get a cell, so the row may stay empty. The check below the
        // loop then puts a sentence in its place.
        for (const std::int32_t item : supply_.items) {
            const std::int64_t count = count_owned(bag, item);
            if (count == 0) continue;
            auto& cell = row.make<ItemCell>(CELL, [this, item] { choose(item); });
            cell.show({.id = item, .count = count});
            cell.set_tooltip(item_name(*this, item));
            cell.set_on(item == use_.item(supply_));
        }
        if (row.children().empty())
            row.make<Label>("Нет подходящих предметов в инвентаре", 16, DIM);
        // Item 0 is no real item here: AutoUse::choose takes it as a wish for the best one.
        column.make<PushButton>(
            "Лучший автоматически", [this] { choose(0); }, Vec2(0, 48), 16);
    }

    // Puts the panel 8 to the right of the cell, level with its top, then pushes it back inside
    // the screen less a border of 8. A cell that ends at x = 100 gives x = 108, unless the panel
    // would run over the right edge.
    void stand_beside(const Control& cell) {
        constexpr float GAP = 8;
        const Rect place = cell.screen_rect();
        const Rect room = Rect{{0, 0}, cell.ui().size()}.shrunk(GAP);
        const Vec2 at{place.end().x + GAP, place.at.y};
        panel_.set_position(Rect{at, panel_.measure()}.clamped_into(room).at);
    }

private:
    void press_beside() override { free(); }
    void choose(std::int32_t item) {
        free();
        use_.choose(supply_, item);
    }

    AutoUse& use_;
    const Supply& supply_;
    // Made together with the menu, so it is there when ready() fills it.
    Sheet& panel_ = sheet_.make<Sheet>();
};

}  // namespace

class AutoWindow::Line : public Row {
public:
    Line(AutoUse& use, const Supply& supply) : Row(12), use_(use), supply_(supply) {
        icon_.set_tooltip("Выбрать предмет");
        auto& texts = expand(make<Column>(0, Align::centre));
        texts.make<Label>(supply.title, 20, supply.colour).set_ellipsis(true);
        name_ = &texts.make<Label>("", 15, DIM);
        name_->set_ellipsis(true);
        // A threshold belongs to potions only. For other supplies limit_ and percent_ stay null,
        // which is why renew() stops before it touches them.
        if (supply.is_potion()) add_limit();
        toggle_ = &make<PushButton>(
            "", [this] { use_.toggle(supply_); }, Vec2(110, 58));
    }

    void renew() {
        // The item may be one the player does not own. With a count of 0 its icon turns grey and a
        // notice replaces its name, but the switch still shows whether the supply is on.
        const std::int32_t item = use_.item(supply_);
        const std::int64_t count = count_owned(inventory(*this), item);
        icon_.show({.id = item, .count = count, .grey = count == 0});
        name_->set_text(count ? as_is(item_name(*this, item)) : "нет в инвентаре");
        const bool on = use_.is_on(supply_);
        toggle_->set_on(on);
        toggle_->set_text(on ? "Вкл" : "Выкл");
        if (!limit_) return;
        const auto percent = service<SettingsUi>().value(AutoPotions::limit_key(supply_)).as_int();
        limit_->set_value(static_cast<double>(percent));
        percent_->set_text("< %d%%", percent);
    }

private:
    // The slider writes the percentage to the settings and leaves the label alone. The label
    // follows when value_changed brings renew() around.
    void add_limit() {
        limit_ = &make<Slider>(5, 100, 5);
        limit_->set_min_size({200, 56});
        limit_->changed.connect(*this, [this](double percent) {
            service<SettingsUi>().set_value(AutoPotions::limit_key(supply_),
                                            static_cast<int>(percent));
        });
        percent_ = &make<Label>("", 18, GOLD);
        percent_->set_min_size({70, 0});
    }

    void open_menu() { make<SupplyMenu>(use_, supply_).stand_beside(icon_); }

    AutoUse& use_;
    const Supply& supply_;
    // This initialiser runs before the constructor's body, so the icon becomes the first child of
    // the row and stands left of the texts.
    ItemCell& icon_ = make<ItemCell>(68.0f, [this] { open_menu(); });
    Label *name_, *percent_ = nullptr;
    Slider* limit_ = nullptr;
    PushButton* toggle_;
};

AutoWindow::AutoWindow() : WindowModule("Автоиспользование") {}

void AutoWindow::ready() {
    register_window("autouse");
    window.set_min_size({800, 680});
    // The shortcut bar owns the AutoUse that the lines work on, so it has to exist before this
    // window gets ready.
    auto& use = module<ShortcutBar>(*this)->model().auto_use;
    auto& rows = expand(window.body.make<ScrollArea>(), 1, 1).make<Column>(6);
    for (const Supply& supply : SUPPLIES) lines_.push_back(&rows.make<Line>(use, supply));
    rows.make<Paragraph>(
        "Касание иконки - выбрать предмет. Шоты тратит сервер; банки пьются ниже порога. "
        "Удержание ярлыка шота, банки или баффа на панели - меню, пункт «Авто вкл».",
        16, DIM);

    use.changed.connect(*this, [this] { renew_(); });
    // The key is ignored: a change of any setting asks for a renewal, the thresholds among them.
    service<SettingsUi>().value_changed.connect(*this, [this](const std::string&) { renew_(); });
    service<I18n>().changed.connect(*this, [this] { renew_(); });
}

void AutoWindow::open() {
    // Renewed directly, not through renew_, so the lines are up to date before the window opens.
    renew();
    WindowModule::open();
}

void AutoWindow::renew() {
    for (Line* line : lines_) line->renew();
}

}  // namespace kv
