/*
 * Shows the store of another player in a goods window and answers with a purchase or a sale. Each
 * store message replaces the goods: `lines_` keeps them as they would be sent back, and the rows
 * for show_store() are built in the same loop, so a row number means the same in both. What the
 * player chooses is read by count_changed() for the total and by send() for the answer.
 */
#include "trade/store_visit.h"

#include <algorithm>
#include <utility>

#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "kit/body_masks.h"
#include "net/net.h"
#include "trade/player_name.h"

namespace kv {

StoreVisit::StoreVisit() : GoodsWindow("Лавка") {
    window.dock({1, 0}, {12, 12});
    money.set_wrap(true);
}

void StoreVisit::ready() {
    auto& net = service<Net>();
    net.on(*this, &StoreVisit::take_selling);
    net.on(*this, &StoreVisit::take_buying);
    net.on(*this, &StoreVisit::take_workshop);
    if (auto* stores = module<StoresFace>(*this))
        stores->store_closed.connect(*this, &StoreVisit::take_closed);
    service<I18n>().changed.connect(*this, &StoreVisit::show_terms);
}

void StoreVisit::take_selling(const SellingStore& store) {
    // Both exchanges hand back the old value while storing the new one, so the goods and the owner
    // can still be compared below.
    const auto before = std::exchange(lines_, {});
    const bool other = std::exchange(owner_, store.owner) != store.owner;
    kind_ = StoreKind::selling;
    money_ = store.money;
    std::vector<Line> lines;
    for (const auto& line : store.lines) {
        service<BodyMasks>().remember(line.id, line.body);
        lines_.push_back({line.obj, line.id, line.enchant, line.count, line.price});
        const Phrase terms("Цена: %s   в лавке: %s", group_digits(line.price),
                           group_digits(line.count));
        lines.push_back(
            {{.id = line.id, .enchant = line.enchant, .note = terms, .note_colour = GOLD},
             line.count,
             store.all_at_once});
    }
    // This has to be worked out before show_store() puts the new goods in the window. It turns
    // true when a store that sells all at once replaces what an open window showed: another owner,
    // or other goods. If owner 7 comes while the store of owner 5 is open, it is true, and a
    // repeat of the same goods keeps it so. If the window was closed, it is false.
    sells_unasked_ =
        is_open() && store.all_at_once && (sells_unasked_ || other || lines_ != before);
    all_at_once_ = store.all_at_once;
    show_store({"Продажа: %s", player_name(*this, owner_)}, std::move(lines));
    if (sells_unasked_) choose_nothing();
}

void StoreVisit::take_buying(const BuyingStore& store) {
    kind_ = StoreKind::buying;
    sells_unasked_ = false;
    owner_ = store.owner;
    lines_.clear();
    std::vector<Line> lines;
    for (const auto& line : store.lines) {
        // The count stays 0 until send() puts in the chosen one.
        lines_.push_back({line.obj, line.id, line.enchant, 0, line.price});
        const Phrase terms("Цена: %s   нужно: %s   у вас: %s", group_digits(line.price),
                           group_digits(line.wanted), group_digits(line.owned));
        // If 10 are wanted and the player owns 3, he can sell 3. A negative number counts as none.
        const std::int32_t most = std::max(0, std::min(line.wanted, line.owned));
        lines.push_back(
            {{.id = line.id, .enchant = line.enchant, .note = terms, .note_colour = GOLD},
             most,
             most == 0,
             line.obj});
    }
    show_store({"Покупка: %s", player_name(*this, owner_)}, std::move(lines));
}

void StoreVisit::take_closed(std::int32_t owner) {
    // The signal names whichever owner has closed, so other stores leave this window alone.
    if (owner == owner_) close();
}

void StoreVisit::show_terms() {
    const auto& i18n = service<I18n>();
    const auto* stores = module<StoresFace>(*this);
    std::string text = stores ? stores->store_text(owner_) : "";
    if (!text.empty()) text += "\n";
    if (kind_ == StoreKind::buying)
        text += i18n.t("Покупатель платит за ваши предметы.");
    else
        text += (all_at_once_ ? i18n.t("Только всё целиком.") + " " : "") +
                i18n.t("Ваша кеста: %s", group_digits(money_));
    // The text is already translated when it is set, so a change of language has to build it anew.
    money.set_text(as_is(text));
}

void StoreVisit::show_store(Phrase title, std::vector<Line> lines) {
    window.bar.title.set_text(std::move(title));
    show_terms();
    action.set_text(kind_ == StoreKind::selling ? "Купить" : "Продать");
    show(std::move(lines), "Пусто");
}

void StoreVisit::count_changed() {
    const auto goods = chosen();
    std::int64_t total = 0;
    for (const auto& [line, count] : goods)
        total = saturated_sum(total, saturated_product(lines_[line].price, count));
    sum.set_text("Итого: %s", group_digits(total));
    sum.set_colour(kind_ == StoreKind::selling && total > money_ ? BAD : TEXT);
    action.set_disabled(goods.empty() && !sells_unasked_);
}

void StoreVisit::send() {
    StorePurchase purchase{owner_, {}};
    StoreSale sale{owner_, {}};
    // Both answers are filled, and the kind of store decides which one is sent. The prices are
    // those the store showed.
    for (const auto& [number, count] : chosen()) {
        StoreSale::Line line = lines_[number];
        line.count = count;
        purchase.lines.push_back({line.obj, count, line.price});
        sale.lines.push_back(line);
    }
    const bool buys = kind_ == StoreKind::selling;
    log::print("[store] {} {}: {}", buys ? "sell" : "buy", owner_, chosen_items());
    buys ? service<Net>().send(purchase) : service<Net>().send(sale);
    close();
}

}  // namespace kv
