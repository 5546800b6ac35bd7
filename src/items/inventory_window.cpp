/*
 * Shows what is worn beside a bag with tabs, and lets items be tapped, dragged, put on, thrown
 * away or assigned to the shortcut bar. Changes in the bag and the language come through
 * refresh_soon, which spaces the work out, while opening, tabs and sorting refresh at once. The
 * places report to drag_: a tap shows the card, a release ends in drop. Assigning from the card
 * hides the window, and come_back watches the bar until it can be shown again.
 */
#include "items/inventory_window.h"

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_area.h"
#include "faces/shortcuts.h"
#include "items/bag_footer.h"
#include "items/item_card.h"
#include "items/item_drag.h"
#include "items/worn_panel.h"
#include "kit/bag.h"
#include "kit/item_time.h"
#include "kit/items.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "world/own_character.h"

namespace kv {
namespace {

// In the order of BagTab, since the index of the tab is cast to it. HINTS is read by the same
// index.
const std::vector<std::string> TABS{"Всё", "Экипировка", "Расходники", "Квест"};
constexpr const char* HINTS[]{
    "Здесь появится всё, что у вас есть.", "Здесь появятся оружие, доспехи и украшения.",
    "Здесь появятся зелья, свитки и другие припасы.", "Здесь появятся предметы для квестов."};
// In the order of BagOrder. Its size also limits the saved setting and tells next_order where to
// start over.
constexpr const char* ORDERS[]{"Обычный", "Тип", "Грейд", "Имя"};

}  // namespace

InventoryWindow::InventoryWindow() : WindowModule("Инвентарь", GameWindow::Size::screen) {
    auto& columns = expand(window.body.make<Row>(16), 1, 1);
    make_worn(columns.make<ScrollArea>().make<Column>());  // on a low screen it is higher than that
    make_bag(expand(columns.make<Column>()));

    drag_ = &make<ItemDrag>();
    card_ = &make<ItemCard>();  // beyond what is no window, so the bag never covers it
    card_->to_bar.connect(*this, &InventoryWindow::assign);
    drag_->tapped.connect(*card_, &ItemCard::show);
    drag_->dropped.connect(*this, &InventoryWindow::drop);
    // While an item is dragged the window is faint and the card hidden, so that what lies behind
    // can be seen and hit. The bar is told of the item at once, and drop decides whether that
    // assignment is used or cancelled.
    drag_->lifted.connect(*this, [this](const ItemRecord& item) {
        window.tint.a = 0.3f;
        card_->set_visible(false);
        auto* bar = module<ShortcutsFace>(*this);
        if (!bar) return;
        const std::string name = item_name(*this, item.id);
        bar->cancel_assignment();  // a large button may wait for any, but not for each that is
                                   // moved
        bar->assign({.type = Shortcut::ITEM, .id = item.obj}, name);
        constexpr double WHILE_DRAGGING = 30;
        bar->hint({"Отпустите на ячейке панели: «%s»", name}, WHILE_DRAGGING);
        drag_->keep_clear(bar->panel());
    });
    // The worn places are watched once, here. Those of the bag are watched by show_bag as it makes
    // them.
    for (ItemPlace* place : worn_->cells()) drag_->watch(*place);

    // It belongs to the module and not to the window, because it must stay visible while assign
    // hides the window.
    banner_ = &make<Panel>();
    banner_->dock({0.5f, 0}, {0, 31});  // above the hint of the bar
    banner_->set_min_size({660, 0});
    auto& line = banner_->make<Row>();
    banner_text_ = &expand(line.make<Paragraph>("", 20, GOLD));
    line.make<PushButton>("Отмена", [this] {
        // This only tells the bar. come_back sees on a later frame that nothing is being assigned
        // and brings the window back.
        if (auto* bar = module<ShortcutsFace>(*this)) bar->cancel_assignment();
    });
    banner_->set_visible(false);
}

void InventoryWindow::make_worn(Column& column) {
    worn_ = &column.make<WornPanel>();
    henna_ = &column.make<HennaStrip>();
}

void InventoryWindow::make_bag(Column& column) {
    auto& head = column.make<Row>();
    expand(head.make<Tabs>(TABS, [this](int tab) {
        tab_ = static_cast<BagTab>(tab);
        area_->scroll_to({0, 0});
        refresh();
    }));
    // Its text is set by refresh, which knows the order and the language.
    order_button_ = &head.make<PushButton>(
        "", [this] { next_order(); }, Vec2(150, 52), 18.0f);
    area_ = &expand(column.make<ScrollArea>(), 1, 1);
    auto& all = area_->make<Column>(0);
    hint_ = &all.make<Paragraph>("", 18, DIM);
    grid_ = &all.make<Wrap>(Vec2(6));
    footer_ = &column.make<BagFooter>();
}

void InventoryWindow::ready() {
    register_window("inventory");
    const auto order = service<SettingsUi>().value("inv_sort").as_int();
    // The setting may hold any number, but order_ is used as an index: 9 becomes 3, and -1 becomes
    // 0.
    order_ = static_cast<BagOrder>(std::clamp<std::int64_t>(order, 0, std::size(ORDERS) - 1));
    service<Bag>().changed.connect(*this, &InventoryWindow::refresh_soon);
    service<I18n>().changed.connect(*this, &InventoryWindow::refresh_soon);
    auto& own = service<OwnCharacter>();
    own.renewed.connect(*this, [this](const UserInfo&) { refresh_soon(); });
    own.henna_changed.connect(*this, [this, &own] { henna_->show(own.henna); });
    // These changes need only the footer, not a whole refresh.
    own.changed.connect(*this, [this](OwnCharacter::Change) {
        if (is_open()) footer_->refresh();
    });
    constexpr double TIMES = 30;  // seconds
    every(TIMES, [this] { renew_times(); });
}

std::optional<float> InventoryWindow::worn_end() const {
    if (!is_open()) return std::nullopt;
    return worn_->screen_rect().end().x;
}

// --- open and closed ---

void InventoryWindow::open() {
    WindowModule::open();
    service<Bag>().renew();
    refresh();
}

void InventoryWindow::close() {
    WindowModule::close();
    // The card is not inside the window, so it has to be hidden by itself.
    card_->set_visible(false);
}

void InventoryWindow::toggle() {
    auto* bar = module<ShortcutsFace>(*this);
    // The window is only out of the way, so toggling it ends the assignment, and come_back then
    // shows it.
    if (assigning_ && bar) return bar->cancel_assignment();
    WindowModule::toggle();
}

// --- what it shows ---

void InventoryWindow::next_order() {
    // After the last order comes the first: (3 + 1) % 4 is 0.
    order_ = static_cast<BagOrder>((static_cast<int>(order_) + 1) % std::size(ORDERS));
    service<SettingsUi>().set_value("inv_sort", static_cast<int>(order_));
    refresh();
}

// However much changes, it costs one refresh in a while.
void InventoryWindow::refresh_soon() {
    // The first call plans the refresh, and those that follow before it runs are covered by it.
    if (std::exchange(refresh_waits_, true)) return;
    const std::int64_t wait = next_refresh_ms_ - service<Clock>().ms();
    const auto run = [this] {
        // Cleared even if the window is closed, or no later change could plan a refresh again.
        refresh_waits_ = false;
        if (is_open()) refresh();
    };
    // With the next refresh allowed at 1300 ms and the clock at 1100, it waits 0.2 seconds. If the
    // pause is already over it is still deferred, so that several changes in a row share it.
    wait > 0 ? static_cast<void>(after(static_cast<double>(wait) / 1000, run)) : defer(run);
}

void InventoryWindow::refresh() {
    constexpr std::int64_t PAUSE_MS = 300;
    next_refresh_ms_ = service<Clock>().ms() + PAUSE_MS;
    if (drag_->dragging()) return;  // its end refreshes
    const auto& own = service<OwnCharacter>();
    order_button_->set_text({"⇅ %s", service<I18n>().t(ORDERS[static_cast<int>(order_)])});
    worn_->show(worn_by_place(inventory(*this), own.info.paperdoll_obj));
    henna_->show(own.henna);
    show_bag();
    footer_->refresh();
    if (card_->visible()) card_->refresh();
}

void InventoryWindow::show_bag() {
    const auto items = sorted_bag(*this, inventory(*this), tab_, order_);
    hint_->set_text(HINTS[static_cast<int>(tab_)]);
    hint_->set_visible(items.empty());
    // Places are never removed, only hidden: after 40 items, a tab with 25 leaves 15 hidden places
    // for later. Each is watched once, when it is made.
    while (cells_.size() < items.size()) {
        cells_.push_back(&grid_->make<ItemPlace>());
        drag_->watch(*cells_.back());
    }
    for (std::size_t i = 0; i < cells_.size(); ++i) {
        cells_[i]->set_visible(i < items.size());
        if (i < items.size()) cells_[i]->show_item(items[i]);
    }
}

void InventoryWindow::renew_times() {
    if (!is_open() || !service<ItemTime>().any()) return;
    for (ItemPlace* place : worn_->cells()) place->renew_time(inventory(*this));
    // Hidden places may still hold an item from an earlier list, so they are passed over.
    for (ItemPlace* place : cells_)
        if (place->visible()) place->renew_time(inventory(*this));
}

// --- to the shortcut bar, onto the body, away ---

void InventoryWindow::assign(const ItemRecord& item) {
    auto* bar = module<ShortcutsFace>(*this);
    if (!bar) return;
    const std::string name = item_name(*this, item.id);
    bar->assign({.type = Shortcut::ITEM, .id = item.obj}, name);
    banner_text_->set_text("Коснитесь ячейки панели ярлыков для «%s»", name);
    banner_->set_visible(true);
    window.set_visible(false);
    // Set before come_back, which clears it as soon as the bar is done, and that may be at once.
    assigning_ = true;
    raise_module(*this);
    come_back();
}

void InventoryWindow::come_back() {
    auto* bar = module<ShortcutsFace>(*this);
    // Asks once a frame. The wait ends when the shortcut is placed, when it is cancelled, or when
    // there is no bar.
    if (bar && bar->is_assigning()) return next_frame([this] { come_back(); });
    constexpr double PAUSE = 0.7;  // to see the new shortcut
    banner_->set_visible(false);
    assigning_ = false;
    after(PAUSE, [this] {
        // assigning_ is already false during the pause, so the player may have opened the window
        // himself.
        if (is_open()) return;
        window.set_visible(true);  // below what has opened since it closed
        refresh();
    });
}

// Ends a drag. The bar has the first claim on the item, then the ground and the space beside the
// window, then the body. Without a position nothing is done with the item, but the window is
// restored and the assignment cancelled.
void InventoryWindow::drop(std::int32_t obj, std::optional<Vec2> screen) {
    window.tint.a = 1;
    refresh_soon();
    const bool on_ground = screen && drag_->on_ground(*screen);
    const bool on_body = screen && worn_->screen_rect().contains(*screen);
    const ItemRecord* item = service<Bag>().find(obj);
    auto* bar = module<ShortcutsFace>(*this);
    // The player may have thought better of the shortcut, while he went on dragging. The belt can
    // be seen through the body, which comes first for what it can wear.
    const bool for_bar = bar && bar->is_assigning() && item && screen && !on_ground &&
                         !(on_body && item->body && !item->equipped);
    // If the bar takes the press, the shortcut is made and the item stays where it is. Otherwise
    // the assignment begun when the item was lifted has to be cancelled, or the bar would go on
    // waiting.
    if (for_bar && bar->press_at(*screen)) return;
    if (bar) bar->cancel_assignment();
    if (!item || !is_open() || !screen) return;
    if (!item->equipped) {
        // Within the module but outside its window counts as throwing the item away, just as on
        // the ground. The card asks before it does so.
        const bool beside =
            screen_rect().contains(*screen) && !window.screen_rect().contains(*screen);
        if (on_ground || beside) return card_->ask_drop(obj);
        if (item->body && on_body) service<Bag>().use(obj);
    } else if (!on_body && area_->screen_rect().contains(*screen)) {
        // For a worn item, use takes it off. That happens only over the list of the bag, and a
        // release elsewhere leaves it on.
        service<Bag>().use(obj);
    }
}

}  // namespace kv
