/*
 * Shows what a merchant sells or buys, reckons the sum while the player chooses, and sends the
 * deal. Both server lists end in `show_wares`, which keeps the wares in `list_` and the direction
 * in `selling_` for `count_changed` and `send`. The lines are shown in the order of `list_.wares`,
 * so the numbers from `chosen` lead back to the wares.
 */
#include "trade/shop_window.h"

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "kit/body_masks.h"
#include "net/net.h"

namespace kv {

ShopWindow::ShopWindow() : GoodsWindow("Покупка") {
    window.bar.title.set_tooltip("Нажмите на предмет - его характеристики");
}

void ShopWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &ShopWindow::take_offers);
    net.on(*this, &ShopWindow::take_demand);
}

void ShopWindow::take_offers(const BuyList& offers) { show_wares(offers, false); }
void ShopWindow::take_demand(const SellList& demand) { show_wares(demand, true); }

void ShopWindow::show_wares(WareList list, bool selling) {
    list_ = std::move(list);
    selling_ = selling;
    window.bar.title.set_text(selling ? "Продажа" : "Покупка");
    action.set_text(selling ? "Продать" : "Купить");
    money.set_text("Кеста: %s", group_digits(list_.money));

    std::vector<Line> lines;
    for (const Ware& ware : list_.wares) {
        service<BodyMasks>().remember(ware.id, ware.body);
        const std::string price = group_digits(ware.price);
        ItemRow::Line item{.id = ware.id, .enchant = ware.enchant};
        if (selling) {
            item.note = {"Цена: %s   есть: %s", price, group_digits(ware.count)};
            // What the player has limits a sale. A purchase sets no such limit here and is held
            // back by the money in `count_changed`.
            lines.push_back({.item = item, .most = ware.count, .obj = ware.obj});
        } else {
            item.note = {"Цена: %s", price};
            item.note_colour = GOLD;
            lines.push_back({item});
        }
    }
    show(std::move(lines), selling ? "Нечего продать" : "Список пуст");
}

void ShopWindow::count_changed() {
    std::int64_t total = 0;
    const auto goods = chosen();
    for (const auto& [line, count] : goods)
        total = saturated_sum(total, saturated_product(list_.wares[line].price, count));
    const bool too_much = !selling_ && total > list_.money;
    sum.set_text("Итого: %s", group_digits(total));
    sum.set_colour(too_much ? BAD : TEXT);
    action.set_disabled(goods.empty() || too_much);
}

void ShopWindow::send() {
    // Both requests are filled in one pass, and `selling_` decides which is sent.
    BuyRequest buy{.list = list_.list};
    SellRequest sell;
    for (const auto& [line, count] : chosen()) {
        const Ware& ware = list_.wares[line];
        buy.lines.push_back({ware.id, count});
        sell.lines.push_back({ware.obj, ware.id, count});
    }
    log::print("[shop] {} list {}: {}", selling_ ? "sell" : "buy", selling_ ? 0 : list_.list,
               chosen_items());
    selling_ ? service<Net>().send(sell) : service<Net>().send(buy);
    close();
}

}  // namespace kv
