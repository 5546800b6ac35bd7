/*
 * Shows a merchant's things in a grid, lets the player pick one for each place of wear and asks
 * the server for a try-on. `send` copies the picks into `asked_for_`, and `take_start` dresses the
 * character from that copy, so picks made meanwhile don't alter it. A refusal empties the copy,
 * and a start that finds it empty is ignored. `waiting_` holds the button back after a request,
 * for three seconds at most.
 */
#include "trade/preview_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/ui/ui.h"
#include "figures/appearance.h"
#include "kit/bag.h"
#include "kit/deed_button.h"
#include "kit/fitting_text.h"
#include "kit/items.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/own_character.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr std::size_t IN_A_ROW = 6;

}  // namespace

PreviewWindow::PreviewWindow() : WindowModule("Примерка") {
    window.set_min_size({560, 560});
    window.dock({0, 0.5f}, {12, 0});  // beside the player's character
    money_ = &window.bar.head.make<Label>("", 18, DIM);
    window.body.make<Paragraph>(
        "Выберите вещи (по одной на слот) - они будут видны на персонаже несколько секунд.", 18,
        DIM);
    cells_ = &window.body.make<List>("Нет вещей для примерки.", 8.0f);
    status_ = &window.body.make<Label>("", 18, TEXT);
    status_->set_ellipsis(true);
    auto& foot = window.body.make<Row>(12);
    sum_ = &expand(foot.make<Label>("", 20, TEXT));
    foot.make<PushButton>("Сброс", [this] {
        picked_.clear();
        redraw();
    });
    action_ = &foot.make<DeedButton>(
        "Примерить", [this] { send(); }, Vec2(180, 56));
}

void PreviewWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &PreviewWindow::take_list);
    net.on(*this, &PreviewWindow::take_start);
    net.on(*this, &PreviewWindow::take_message);
    service<I18n>().changed.connect(*this, &PreviewWindow::redraw);
    service<Bag>().changed.connect(*this, [this] {  // the fee is paid
        // The list brings the first sum of money; from then on the bag is the source. The count is
        // clamped to fit the 32-bit field.
        list_.money = saturated<std::int32_t>(count_owned(inventory(*this), MONEY));
        show_sum_();
    });
}

// --- what the server says ---

void PreviewWindow::take_list(const PreviewList& list) {
    list_ = list;
    // Picks from the previous list must not be sent with the number of this one.
    picked_.clear();
    status_->set_text("");
    cells_->scroll_to({0, 0});
    redraw();
    open();
}

void PreviewWindow::take_start(const PreviewStart&) {
    // Nothing was asked for, or a refusal has already dropped it.
    if (asked_for_.empty()) return;
    waiting_.stop();
    status_->set_text("Примерка началась.");
    status_->set_colour(GOOD);
    // An earlier dressing may still be retrying and would compete with the new one.
    if (dressing_) dressing_->cancel();
    if (auto* world = tree().find_service<World>()) dressing_ = dress(*world, asked_for_);
    show_sum_();
}

// Whatever the server tells of the player until he is dressed would have him keep his own things.
Flow PreviewWindow::dress(World& world, std::vector<OfferedItem> items) {
    constexpr std::int64_t LONGEST_WAIT_MS = 3000;
    auto& entities = world.entities;
    // Tries again until `dress_player` succeeds or the time is up. `items` is a copy held by the
    // coroutine, so clearing `asked_for_` meanwhile doesn't touch it.
    co_await until(
        [&] {
            return entities.figures.dress_player(entities.own, player_dressed_in(*this, items),
                                                 ride_of(service<OwnCharacter>().info));
        },
        LONGEST_WAIT_MS);
}

void PreviewWindow::take_message(const MessageNumber& message) {
    constexpr std::int32_t NOT_NOW = 1306, REFUSALS[]{279, 1036, 1065, 1368};
    const bool refused = std::ranges::count(REFUSALS, message.id) > 0;
    // Both kinds of message drop the try-on, but only the refusals end the wait at once. After
    // NOT_NOW the button stays off until the timer runs out.
    if (refused || message.id == NOT_NOW) asked_for_.clear();
    if (!refused) return;
    waiting_.stop();
    show_sum_();
}

// --- the things ---

std::uint32_t PreviewWindow::place_of(const PreviewList::Item& item) const {
    return worn_at(*this, {item.id, item.body});
}

bool PreviewWindow::is_picked(const PreviewList::Item& item) const {
    // The place alone isn't enough: another thing worn there may be the picked one.
    const auto* picked = picked_.find(place_of(item));
    return picked && *picked == item.id;
}

void PreviewWindow::pick(const PreviewList::Item& item) {
    // A second press takes the thing off again. Picking B where A is already picked for the same
    // place replaces A, since the place is the key.
    if (is_picked(item))
        picked_.erase(place_of(item));
    else
        picked_.set(place_of(item), item.id);
    status_->set_text(as_is(item_name(*this, item.id)));
    status_->set_colour(TEXT);
    redraw();
}

void PreviewWindow::add_cell(Node& row, const PreviewList::Item& item) {
    constexpr float SIDE = 76, FONT = 14, LEAST = 8;
    auto& column = row.make<Column>(2);
    auto& cell = column.make<ItemCell>(SIDE, [this, item] { pick(item); });
    const std::string price = group_digits(item.price);
    cell.show({.id = item.id});
    cell.set_tooltip(item_name(*this, item.id) + " - " + price);
    const bool picked = is_picked(item);
    cell.set_on(picked);
    if (picked) cell.make<Label>("✓", 18, GOOD).set_align(Align::end, Align::start);
    // A long price gets a smaller font, between 14 and 8, to fit the width of the cell.
    const float font = fitting_size(ui().fonts(), price, SIDE, FONT, LEAST);
    column.make<Label>(as_is(price), font, picked ? GOLD : DIM).set_align(Align::centre);
}

void PreviewWindow::redraw() {
    cells_->renew(list_.items, [this](const PreviewList::Item& item, std::size_t i) {
        // Things 0, 6, 12 and so on begin a new row, and each cell goes into the newest one.
        if (i % IN_A_ROW == 0) cells_->rows.make<Row>(8);
        add_cell(*cells_->rows.children().back(), item);
    });
    show_sum();
}

void PreviewWindow::show_sum() {
    money_->set_text("Кеста: %s", group_digits(list_.money));
    std::int64_t sum = 0;
    // `picked_` holds no prices, so the sum is taken from the list. It saturates rather than
    // overflows.
    for (const auto& item : list_.items)
        if (is_picked(item)) sum = saturated_sum(sum, item.price);
    sum_->set_text("Цена: %s", group_digits(sum));
    sum_->set_colour(sum > list_.money ? BAD : TEXT);
    // A sum equal to the money is still affordable; only a larger one turns the button off.
    action_->set_disabled(waiting_.running() || picked_.empty() || sum > list_.money);
}

void PreviewWindow::send() {
    constexpr double LONGEST_WAIT = 3;
    if (waiting_.running() || picked_.empty()) return;
    PreviewRequest request{list_.list, {}};
    asked_for_.clear();
    for (const auto& [place, id] : picked_) {
        // The server gets only the kinds, while the copy also keeps the place each one is worn at,
        // which dressing needs.
        request.items.push_back(id);
        asked_for_.push_back({id, place});
    }
    service<Net>().send(request);
    status_->set_text("Отправлено серверу...");
    status_->set_colour(DIM);
    // If no answer comes, this looks at the button again after the wait.
    waiting_ = after(LONGEST_WAIT, [this] { show_sum_(); });
    // Comes after the timer has started, so the button is drawn as off.
    redraw();
    if (auto* world = tree().find_service<World>())  // the files come meanwhile
        world->entities.figures.prepare(
            service<Appearance>().player_files(player_dressed_in(*this, asked_for_)));
}

}  // namespace kv
