/*
 * Shows two prices for one piece of an item, the average of past sales and the cheapest lot now,
 * each on a button that puts it into the price field. ask() forgets the old prices and sends the
 * questions; the answers come later through the auction's signals. Each take_ method keeps only
 * what fits the item asked for last; those for lots and history then have show() build the buttons
 * anew, while take_orders passes the best order on through `wanted`.
 */
#include "auction/market_box.h"

#include <cmath>

#include "auction/price_texts.h"
#include "auction/sums.h"
#include "engine/base/numbers.h"

namespace kv {

// The comma in row_'s initialiser makes the label before the row, so the label comes first in the
// column and row_ is bound to the row alone.
MarketBox::MarketBox(Auction& auction, PriceField& field)
    : auction_(auction),
      field_(field),
      row_((make<Label>("Цены рынка за 1 шт - касание подставит цену", 15, DIM), make<Row>())) {
    auction_.lots_probed.connect(*this, &MarketBox::take_lots);
    auction_.orders_probed.connect(*this, &MarketBox::take_orders);
    auction_.history_changed.connect(*this, &MarketBox::take_history);
    auction_.history_failed.connect(*this, [this](const Phrase&) {
        average_.known = true;
        show();
    });
    auction_.requests.gave_up.connect(*this, [this](const std::string& question) {
        if (question == "probe_lots") least_.known = true;
        show();
    });
    set_visible(false);
}

void MarketBox::ask(std::int32_t item, int enchant, Enchant match, bool orders) {
    item_ = item, enchant_ = enchant, match_ = match;
    average_ = least_ = {};
    auction_.ask_history(item, enchant);
    auction_.probe_lots(item, enchant);
    if (orders) auction_.probe_orders(item);
    set_visible(true);
    show();
}

void MarketBox::take_lots(const AuctionList& list) {
    double least = INFINITY;
    for (const AuctionRow& row : list.rows) {
        const auto* lot = std::get_if<AuctionLot>(&row);
        if (!lot || lot->item != item_ || lot->mine || lot->currency != MONEY) continue;
        // With enchant_ at 3, `exactly` keeps only +3 lots, while `at_least` keeps +3, +4 and up.
        if (match_ == Enchant::exactly ? lot->enchant != enchant_ : lot->enchant < enchant_)
            continue;
        least = std::min(least, unit_price(*lot));
    }
    // INFINITY still here means that no lot fitted; it has no integer value, so it becomes 0. A
    // real price is rounded up: 3.2 gives 4.
    least_ = {true, std::isfinite(least) ? saturated<std::int64_t>(std::ceil(least)) : 0};
    show();
}

void MarketBox::take_orders(const AuctionList& list) {
    const AuctionOrder* best = nullptr;
    for (const AuctionRow& row : list.rows) {
        const auto* order = std::get_if<AuctionOrder>(&row);
        // An order for +3 or better is also met by a +5 piece. The strict > keeps the first of
        // equally paid orders.
        if (order && order->item == item_ && order->least_enchant <= enchant_ && !order->mine &&
            order->left > 0 && (!best || order->unit_price > best->unit_price))
            best = order;
    }
    if (best) wanted.emit(*best);
}

void MarketBox::take_history() {
    const auto& history = auction_.history;
    if (!history || history->item != item_ || history->enchant != enchant_) return;
    average_ = {true, history->sales > 0 ? history->average : 0};
    show();
}

void MarketBox::show() {
    row_.free_children();
    const auto add = [this](const Price& price, const char* waiting, const char* found,
                            const char* none) {
        const Phrase text = !price.known      ? Phrase(waiting)
                            : price.value > 0 ? Phrase(found, short_price(*this, price.value))
                                              : Phrase(none);
        // The value is copied into the button, but pieces() is asked at the press: 25 for one
        // piece, with 4 pieces, puts 100 into the field.
        auto& button = expand(row_.make<PushButton>(
            text,
            [this, value = price.value] { field_.set_value(saturated_product(value, pieces())); },
            Vec2(0, 52), 16.0f));
        button.set_ellipsis(true);
        button.set_disabled(price.value <= 0);
    };
    add(average_, "В среднем: загрузка...", "Продавали в среднем: %s", "Продаж за 30 дней не было");
    add(least_, "Сейчас: загрузка...", "Дешевле всего сейчас: %s", "Таких лотов сейчас нет");
}

}  // namespace kv
