/*
 * Gathers the pages of an exchange list from the server, lets the player search it, choose an
 * offer and an amount, and sends the request. Pages collect in `coming_` and replace `offers_` as
 * a whole once the last one is there. `labels_` and `payable_` run parallel to
 * `offers_.exchanges`, and `found_` leads from a row of the filtered list back to those numbers,
 * so the names must be renewed before the list is drawn. A change of choice, amount or bag ends in
 * `show_details`, which also decides whether the button works. `send` sets `busy_`; a new list, a
 * change of the bag or a timeout clears it.
 */
#include "trade/exchange_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/text_field.h"
#include "kit/bag.h"
#include "kit/body_masks.h"
#include "kit/deed_button.h"
#include "kit/item_info.h"
#include "kit/item_texts.h"
#include "kit/items.h"
#include "kit/social.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/wear_stage.h"
#include "world/world.h"

namespace kv {

constexpr float ALONE = 1.15f, BESIDE_STAGE = 0.85f;  // widths of the list

// `send` narrows the amount to 32 bits, which relies on MOST fitting there.
constexpr int MOST = 999'999, MOST_WORN = 100;  // at once

ExchangeWindow::ExchangeWindow() : WindowModule("Обмен", GameWindow::Size::screen) {
    summary_ = &window.bar.head.make<Label>("", 18, DIM);
    build_list(expand(list_column_, ALONE, 1));
    build_details(expand(columns_.make<Column>(), 1, 1));
}

void ExchangeWindow::build_list(Node& column) {
    search_ = &column.make<TextField>("Поиск по названию");
    search_->set_min_size({0, 52});
    search_->set_clear_button(true);
    search_->changed.connect(*this, [this] {
        constexpr double PAUSE = 0.15;  // while the player goes on typing
        // Each keystroke drops the pending search, so three letters typed 0.1 s apart cause one
        // search, 0.15 s after the last.
        search_soon_.stop();
        search_soon_ = after(PAUSE, [this] { search(); });
    });
    list_ = &column.make<List>();
}

void ExchangeWindow::build_details(Node& column) {
    details_ = &column.make<List>(Phrase(), 6.0f);
    auto& amounts = column.make<Wrap>(Vec2(6));  // a second line, where the window is narrow
    amounts.make<Label>("Кол-во", 18, DIM);
    amount_ = &amounts.make<AmountPicker>(1, AmountPicker::NO_END, std::initializer_list{1, 10});
    amount_->field().set_min_size({88, 56});  // six digits: the list needs the room
    amount_->least = 1;
    amount_->limit = [] { return MOST; };
    amount_->changed.connect(*this, &ExchangeWindow::amount_changed);
    amounts.make<PushButton>(
        "Макс",
        [this] {
            // -1 means that nothing is chosen and must not reach the index below.
            if (chosen_ < 0) return;
            // `most` gives 0 when the player can't pay even once, but the picker starts at 1.
            amount_->set_value(std::max<std::int64_t>(1, most(offers_.exchanges[chosen_])));
            show_details();
        },
        Vec2(80, 56), 18);
    auto& foot = column.make<Row>(12);
    status_ = &expand(foot.make<Label>("", 18, DIM));
    status_->set_ellipsis(true);
    action_ = &foot.make<DeedButton>(
        "Обменять", [this] { send(); }, Vec2(200, 60));
}

void ExchangeWindow::ready() {
    service<Net>().packet.connect(*this, &ExchangeWindow::hear);
    service<Bag>().changed.connect(*this, [this] {
        // A closed window needs no renewal: `show_offers` builds both sides afresh when it opens.
        if (is_open()) renew_();
    });
    service<I18n>().changed.connect(*this, [this] {
        if (!is_open()) return;
        // The labels hold translated text and the search looks through them, so they are renewed
        // before the list.
        name_offers();
        show_list();
        show_details();
    });
    // Without a world `stage_` stays null, and its users check for that. The signals are connected
    // above, so the rest works either way.
    if (!tree().find_service<World>()) return;
    constexpr float NARROWEST = 260;
    stage_ = &columns_.make<WearStage>(*this);
    stage_->set_min_size({NARROWEST, 0});
    stage_->set_visible(false);
    // Made last, the stage would stand after the details; this puts it between them and the list.
    stage_->move_to(1);
}

void ExchangeWindow::close() {
    if (stage_) stage_->clear();
    WindowModule::close();
}

// --- the server's words ---

void ExchangeWindow::hear(ByteView body) {
    constexpr std::size_t LEAST = 21;  // bytes of a page
    // The length is checked before reading, so a shorter packet of this kind is passed over.
    if (is<ExchangePage>(body) && body.size() >= LEAST) take_page(read<ExchangePage>(body));
    if (is_open() && is<ShowBoard>(body))
        after(0.15, [this] { raise_module(*this); });  // it would cover this one
}

// Adds one page to the list under way. Page 1, or a page of another list, drops what has been
// gathered, so a list sent again from the start isn't doubled.
void ExchangeWindow::take_page(ExchangePage page) {
    // Bounds the memory if the last page never comes. It is checked before a page is added, so the
    // total can exceed it by one page.
    constexpr std::size_t MOST_EXCHANGES = 100'000;
    auto& gathered = coming_.exchanges;
    if (page.number <= 1 || page.list != coming_.list || gathered.size() > MOST_EXCHANGES)
        gathered.clear();
    coming_.list = page.list;
    std::ranges::move(page.exchanges, std::back_inserter(gathered));
    // The exchange leaves `coming_` empty for the next list.
    if (page.last) show_offers(std::exchange(coming_, {}));
}

// Replaces the offers and draws everything anew. `again` means that the open window gets the same
// list once more: then the search text stays, and so does the choice if that offer is still there.
void ExchangeWindow::show_offers(Offers offers) {
    const bool again = is_open() && offers.list == offers_.list;
    std::optional<Exchange> before;  // offers may share an id
    // Copied before `offers_` is overwritten, because the old number may point to another offer
    // afterwards.
    if (again && chosen_ >= 0) before = offers_.exchanges[chosen_];
    offers_ = std::move(offers);
    for (const Exchange& exchange : offers_.exchanges)
        for (const auto& product : exchange.products)
            service<BodyMasks>().remember(product.id, product.body);
    name_offers();
    busy_ = false;
    const auto count = static_cast<int>(offers_.exchanges.size());
    if (is_gm(*this))
        summary_->set_text("список %d · %d поз.", offers_.list, count);
    else
        summary_->set_text("%d поз.", count);

    log::print("[multisell] список {}: {} записей", offers_.list, count);

    // An empty `before` equals no exchange, so the choice becomes -1. Otherwise it follows the
    // offer: if it was number 4 and one above it has gone, it is now 3.
    const auto same = std::ranges::find(offers_.exchanges, before);
    chosen_ =
        same == offers_.exchanges.end() ? -1 : static_cast<int>(same - offers_.exchanges.begin());
    if (!again) search_->set_text("");
    if (chosen_ < 0) amount_->set_value(1);
    if (!is_open() && count > 0) chosen_ = 0;  // else a press meant for another list would pay
    action_->rest();
    open();
    // `search` also scrolls to the top, which suits only a new list.
    again ? show_list() : search();
    show_details();
    after(0.1, [this] {  // the page that led here may come once more
        if (is_open()) raise_module(*this);
    });
}

// The rows are rebuilt only if some offer has become payable or stopped being so. With a price of
// 5, going from 100 pieces to 90 changes nothing in the list, while the details still show the new
// count.
void ExchangeWindow::renew() {
    busy_ = false;
    if (payable() != payable_) show_list();
    show_details();
}

// --- the list ---

void ExchangeWindow::name_offers() {
    // Label i belongs to exchange i; `show_list` and `add_row` index by that.
    labels_.clear();
    for (const Exchange& exchange : offers_.exchanges) labels_.push_back(label(exchange));
}

// Names an offer by its first product: five of it and two more products give the name, "x5" and "и
// ещё 2". An offer without products shows its id instead.
std::string ExchangeWindow::label(const Exchange& exchange) const {
    if (exchange.products.empty()) return "#" + std::to_string(exchange.id);
    const auto& first = exchange.products[0];
    std::string label = item_name(*this, first.id, first.enchant);
    if (first.count > 1) label += " x" + group_digits(first.count);
    const auto others = exchange.products.size() - 1;
    return others > 0 ? service<I18n>().t("%s и ещё %d", label, others) : label;
}

std::string ExchangeWindow::price(const Exchange& exchange) const {
    // While still empty, the text also tells that no comma is due; left empty, it means that
    // nothing is asked.
    std::string price;
    for (const auto& item : exchange.ingredients)
        price += (price.empty() ? "" : ", ") + group_digits(item.count) + " " +
                 item_name(*this, item.id, item.enchant);
    return price.empty() ? service<I18n>().t("бесплатно") : price;
}

void ExchangeWindow::search() {
    list_->scroll_to({0, 0});
    show_list();
}

void ExchangeWindow::show_list() {
    // A search still waiting would only repeat this one.
    search_soon_.stop();
    // Kept so that `renew` can compare it with the state after a change of the bag.
    payable_ = payable();
    const std::string wanted = text::lower(text::trim(search_->text()));
    found_.clear();
    // Both sides are in lower case, so the case of letters doesn't matter. A blank search fits
    // every label, since an empty string is found at position 0.
    for (int i = 0; i < static_cast<int>(labels_.size()); ++i)
        if (text::lower(labels_[i]).find(wanted) != std::string::npos) found_.push_back(i);
    std::vector<Exchange> shown;
    for (const int number : found_) shown.push_back(offers_.exchanges[number]);
    list_->when_empty = labels_.empty() ? "Список пуст" : "Ничего не найдено";
    // Row i of the filtered list isn't offer i: with `found_` = {2, 7}, row 1 is offer 7. The
    // callback holds its own copy of the numbers, so a later search can't shift them.
    list_->renew(std::move(shown),
                 [this, numbers = found_](const Exchange& exchange, std::size_t i) {
                     add_row(exchange, numbers[i]);
                 });
}

// `number` counts within `offers_`, not within the visible rows. The colour of the price is for
// one exchange, whatever amount is picked.
void ExchangeWindow::add_row(const Exchange& exchange, int number) {
    const ItemRow::Line line{.id = exchange.products.empty() ? 0 : exchange.products[0].id,
                             .name = labels_[number],
                             .note = {"Цена: %s", price(exchange)},
                             .note_colour = payable_[number] ? GOLD : BAD};
    list_->rows.make<ItemRow>(line, [this, number] { choose(number); }).set_on(number == chosen_);
}

void ExchangeWindow::choose(int number) {
    chosen_ = number;
    amount_->set_value(1);
    details_->scroll_to({0, 0});
    // Switches the marks on the existing rows instead of rebuilding them. It relies on the rows
    // standing in the order of `found_`, one for each entry.
    for (std::size_t i = 0; const auto& row : list_->rows.children())
        static_cast<Button&>(*row).set_on(found_[i++] == chosen_);
    show_details();
}

// --- the chosen one ---

void ExchangeWindow::amount_changed() {
    // Cuts back a typed number that is too large before the details multiply by it.
    if (amount_->value() > MOST) amount_->set_value(MOST);
    show_details();
}

// What can be worn, on the player himself.
void ExchangeWindow::show_on_player() {
    if (!stage_) return;
    std::vector<OfferedItem> items;
    if (chosen_ >= 0)
        for (const auto& product : offers_.exchanges[chosen_].products)
            items.push_back({product.id, product.body});
    const bool seen = can_try_on(*this, items);
    stage_->set_visible(seen);
    // The list gives up width only while the stage is visible.
    expand(list_column_, seen ? BESIDE_STAGE : ALONE, 1);
    if (seen) stage_->try_on(items);
}

void ExchangeWindow::show_details() {
    show_on_player();
    details_->rows.free_children();
    status_->set_text("");
    // Nothing chosen leaves the details empty and the button off.
    if (chosen_ < 0) return action_->set_disabled(true);
    const Exchange& exchange = offers_.exchanges[chosen_];
    details_->rows.make<Label>("Получаете", 20, GOLD);
    for (const auto& product : exchange.products) add_product(product);
    details_->rows.make<Label>("Отдаёте", 20, GOLD);
    if (exchange.ingredients.empty()) details_->rows.make<Label>("ничего", 18, DIM);
    for (const auto& ingredient : exchange.ingredients) add_ingredient(ingredient);

    // The button depends on the chosen amount, but the status names the largest possible one: with
    // 3 chosen and enough for 7 it says 7.
    const bool enough = can_pay(exchange, amount());
    action_->set_disabled(!enough || busy_);
    status_->set_colour(busy_ ? DIM : enough ? GOOD : BAD);
    if (busy_)
        status_->set_text("Отправлено…");
    else if (enough)
        status_->set_text("Хватает на %s", group_digits(most(exchange)));
    else
        status_->set_text("Не хватает предметов");
}

std::string ExchangeWindow::times(std::int32_t count) const {
    // A count of 300 and an amount of 4 show 1200.
    return "x" + group_digits(saturated_product(count, amount()));
}

void ExchangeWindow::add_product(const Exchange::Product& product) {
    details_->rows.make<ItemRow>(ItemRow::Line{
        .id = product.id, .enchant = product.enchant, .right = as_is(times(product.count))});
    // Ids of 0 or less have no item description to show.
    if (product.id <= 0 || !has_details(*this, product.id)) return;
    const Sides below_the_name{66, 0, 0, 8};
    write_item_info(details_->rows.make<Padding>(below_the_name).make<Column>(4), product.id);
}

void ExchangeWindow::add_ingredient(const Exchange::Ingredient& ingredient) {
    ItemRow::Line line{.id = ingredient.id,
                       .enchant = ingredient.enchant,
                       .right = as_is(times(ingredient.count))};
    // Only real items get a count of what the player has; for other ids the row shows just the
    // price.
    if (ingredient.id > 0) {
        const std::int64_t have = count_owned(inventory(*this), ingredient.id);
        line.note = {"есть %s", group_digits(have)};
        line.note_colour = have >= saturated_product(ingredient.count, amount()) ? GOOD : BAD;
    }
    details_->rows.make<ItemRow>(std::move(line));
}

// Fame and the like are the server's to count.
bool ExchangeWindow::can_pay(const Exchange& exchange, std::int64_t amount) const {
    // Ids of 0 or less count as paid, so they never block the button. With no ingredients the
    // answer is true: a free exchange can be paid.
    return std::ranges::all_of(exchange.ingredients, [&](const auto& item) {
        return item.id <= 0 ||
               count_owned(inventory(*this), item.id) >= saturated_product(item.count, amount);
    });
}

std::vector<bool> ExchangeWindow::payable() const {
    std::vector<bool> payable;
    for (const Exchange& exchange : offers_.exchanges) payable.push_back(can_pay(exchange, 1));
    return payable;
}

// The scarcest ingredient decides: prices of 30 and 4 with 100 and 9 owned allow 3 and 2, so the
// answer is 2. The cap stands when nothing countable is asked, and `count > 0` also keeps the
// division from zero.
std::int64_t ExchangeWindow::most(const Exchange& exchange) const {
    const bool worn = std::ranges::any_of(exchange.products, [](auto& item) { return item.body; });
    std::int64_t most = worn ? MOST_WORN : MOST;
    for (const auto& item : exchange.ingredients)
        if (item.id > 0 && item.count > 0)
            most = std::min(most, count_owned(inventory(*this), item.id) / item.count);
    return most;
}

void ExchangeWindow::send() {
    constexpr double LONGEST_WAIT = 3;  // seconds
    // One request at a time: a second press before the answer sends nothing.
    if (chosen_ < 0 || busy_) return;
    const Exchange& exchange = offers_.exchanges[chosen_];
    service<Net>().send(ExchangeRequest{offers_.list, exchange.id,
                                        static_cast<std::int32_t>(amount()), exchange.mark_a,
                                        exchange.mark_b});
    log::print("[multisell] обмен: список {}, запись {} x{}", offers_.list, exchange.id, amount());
    // Set before the redraw, which shows the waiting state and turns the button off.
    busy_ = true;
    show_details();
    // The number ties the timer to its own request. If request 1 is answered after 1 s and request
    // 2 goes out at 2 s, the first timer fires at 3 s, sees that 1 isn't 2 and leaves the newer
    // wait alone.
    after(LONGEST_WAIT, [this, request = ++requests_] {
        if (!busy_ || request != requests_) return;
        busy_ = false;
        if (is_open()) show_details();
    });
}

}  // namespace kv
