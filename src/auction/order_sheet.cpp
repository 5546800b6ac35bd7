/*
 * Shows one purchase order and lets the player either cancel it, if it is his own, or sell items
 * to it. For another's order, offer() lists the fitting items of the bag and picks one in obj_;
 * count() and most() then say how many go. show_total() writes the sum and the proceeds and ends
 * in refresh(), which sets the button, and sell() asks before it fills the order. Each news of the
 * bag goes through take_bag(), which keeps the choice while it still fits.
 */
#include "auction/order_sheet.h"

#include <algorithm>

#include "auction/auction_window.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/info_row.h"
#include "kit/items.h"

namespace kv {

// choice_ and the order button must exist before offer(), which fills the one and sets the other.
// For his own order offer() is not called here, so note_ and amount_ stay null. The progress is
// what is no longer wanted: total 100 with 70 left reads as 30 of 100.
OrderSheet::OrderSheet(AuctionWindow& window, const AuctionOrder& order, std::int32_t obj)
    : AuctionSheet(window, "Заявка скупки"), order_(order), obj_(obj) {
    make_head(
        order.item, as_is(order_title(window, order)),
        {"Куплено %s из %s", group_digits(order.total - order.left), group_digits(order.total)});
    auto& halves = body_.make<Row>(24);
    add_facts(expand(halves.make<Column>(4)));
    choice_ = &expand(halves.make<Column>());
    make_order_button(order.mine ? "order_cancel" : "order_fill", [this] {
        if (order_.mine)
            auction_.cancel(order_);
        else
            sell();
    });
    if (order.mine)
        say_sum({"В резерве %s кест - при отмене вернутся",
                 group_digits(order_sum(order.left, order.unit_price).value_or(0))},
                TEXT);
    else
        offer();
}

void OrderSheet::add_facts(Column& parent) {
    const auto add = [&parent](const char* name, Phrase value, Colour colour = TEXT) {
        parent.make<InfoRow>(name, std::move(value), colour, 160.0f);
    };
    const std::string buyer = order_.buyer.empty() ? "-" : order_.buyer;
    add("Покупатель", order_.mine ? Phrase("%s  (ваша заявка)", buyer) : as_is(buyer));
    add("Цена за 1 шт", {"%s кест", group_digits(order_.unit_price)}, GOLD);
    add("Нужно ещё", {"%s шт", group_digits(order_.left)});
    // 0 means that any enchant will do, so the row is left out.
    if (order_.least_enchant > 0) add("Заточка", {"не ниже +%d", order_.least_enchant});
    const auto now = static_cast<std::int64_t>(window_.tree().clock().unix_time());
    add("До снятия", as_is(time_left(window_, order_.expires, now)));
}

// --- what the player has ---

void OrderSheet::offer() {
    // This frees the picker and the note as well, so both pointers are cleared at once; count()
    // would otherwise read a freed picker. With amount_ null it returns most().
    choice_->free_children();
    amount_ = nullptr;
    note_ = nullptr;
    std::vector<const ItemRecord*> fitting;
    for (const auto& [obj, item] : inventory(window_))
        if (fits(order_, item)) fitting.push_back(&item);
    // The least enchanted comes first, so that the default choice is a +0 rather than a +5. obj
    // settles ties and keeps the order the same each time the list is built.
    std::ranges::sort(fitting, {},
                      [](const ItemRecord* item) { return std::pair(item->enchant, item->obj); });
    if (fitting.empty()) {
        // With 0 is_possible() fails and the button goes off. It returns through refresh() and not
        // show_total(), since note_ is null here.
        obj_ = 0;
        const auto& i18n = window_.service<I18n>();
        std::string wanted = item_name(window_, order_.item);
        if (order_.least_enchant > 0)
            wanted += " " + i18n.t("с заточкой не ниже +%d", order_.least_enchant);
        choice_->make<Paragraph>(
            Phrase("В сумке нет подходящих: нужен %s, без аугментации, не надетый.", wanted), 18,
            BAD);
        say_sum("Сдать нечего", DIM);
        return refresh();
    }
    // An earlier choice, or the one the sheet was opened with, stays as long as it fits; otherwise
    // the first of the sorted list is taken.
    if (std::ranges::find(fitting, obj_, &ItemRecord::obj) == fitting.end())
        obj_ = fitting.front()->obj;

    choice_->make<Label>("Что сдать", 17, DIM);
    for (const ItemRecord* item : fitting) {
        std::string name = item_name(window_, item->id, item->enchant);
        if (item->count > 1) name += "   x" + group_digits(item->count);
        choice_
            ->make<ItemRow>(ItemRow::Line{.id = item->id, .name = name},
                            [this, obj = item->obj] { choose(obj); })
            .set_on(item->obj == obj_);
    }
    // A single piece needs no picker. Where there is one, it starts at the full amount.
    if (most() > 1) {
        choice_->make<Label>(Phrase("Сколько сдать (до %s)", group_digits(most())), 17, DIM);
        amount_ = &choice_->make<AmountPicker>(most(), most());
        amount_->call_all("Всё");
        amount_->least = 1;
        // Worked out anew at each call, so the limit follows the bag.
        amount_->limit = [this] { return most(); };
        amount_->changed.connect(*this, &OrderSheet::show_total);
    }
    note_ = &choice_->make<Paragraph>("", 16, DIM);
    show_total();
}

void OrderSheet::choose(std::int32_t obj) {
    obj_ = obj;
    // The whole list is built anew because another item may have another most(), and may need a
    // picker where the last one did not.
    offer();
}

std::int64_t OrderSheet::most() const {
    const ItemRecord* item = inventory(window_).find(obj_);
    // 20 in the bag with 8 still wanted gives 8. An item that has left the bag gives 0, and no
    // count from 1 up passes then.
    return item ? std::min<std::int64_t>(item->count, order_.left) : 0;
}

bool OrderSheet::is_possible() const {
    // Also checks that the sum can be formed; show_total(), refresh() and sell() take the value of
    // order_sum() only after this has passed.
    return obj_ != 0 && count() >= 1 && count() <= most() && order_sum(count(), order_.unit_price);
}

// Needs note_, so it may be called only after an offer() that found something fitting.
void OrderSheet::show_total() {
    if (!is_possible()) {
        note_->set_text("");
        say_sum({"Укажите количество от 1 до %s", group_digits(most())}, BAD);
    } else {
        const std::int64_t sum = *order_sum(count(), order_.unit_price);
        const double tax = auction_.config.sale_tax;
        const auto& i18n = window_.service<I18n>();
        std::string note = i18n.t("Налог с продажи %s%%: %s кест", percent_text(tax),
                                  group_digits(sale_tax(sum, tax)));
        const std::string bars = bar_text(window_, sum, MONEY, auction_.config);
        if (!bars.empty()) note += "\n" + bars;
        note_->set_text(as_is(note));
        say_sum(as_is(i18n.t("Итого: %s шт за %s кест", group_digits(count()), group_digits(sum)) +
                      " · " + proceeds_text(window_, sum, auction_.config)),
                GOLD);
    }
    refresh();
}

// --- orders ---

void OrderSheet::refresh() {
    // His own order comes first: it has no chosen item, so is_possible() would turn the button
    // off.
    if (order_.mine) return show_order("Отменить заявку", true);
    if (!is_possible()) return show_order("Сдать", false);
    const std::int64_t sum = *order_sum(count(), order_.unit_price);
    // What he gets is the sum less the tax: 10 pieces at 50 with a tax of 25 show 475.
    show_order({"Сдать %s шт - получите %s", group_digits(count()),
                short_price(window_, sum - sale_tax(sum, auction_.config.sale_tax))},
               true);
}

void OrderSheet::take_bag() {
    if (order_.mine) return;
    const ItemRecord* item = inventory(window_).find(obj_);
    const bool is_left = item && fits(order_, *item);
    // While the chosen item still fits, only the figures are renewed and the entered amount stays.
    // Otherwise the list is built anew and another item chosen.
    is_left ? show_total() : offer();
}

void OrderSheet::sell() {
    const ItemRecord* item = inventory(*this).find(obj_);
    // Looked up again at the press: the bag may have changed, and the name in the question needs
    // the item itself.
    if (!item || !is_possible()) return;
    const std::int64_t pieces = count(), sum = *order_sum(pieces, order_.unit_price);
    const std::string question =
        service<I18n>().t("Сдать %s\n%s шт по %s кест за 1 шт?\nИтого %s кест",
                          item_name(*this, item->id, item->enchant), group_digits(pieces),
                          group_digits(order_.unit_price), group_digits(sum));
    // The answer's handler holds its own copies of the item and the count, so a later choice in
    // the sheet does not change what was agreed to.
    ask_yes_no(*this,
               {.text = as_is(question + "\n" + proceeds_text(*this, sum, auction_.config)),
                .yes = "Сдать",
                .no = "Отмена"},
               [this, pieces, obj = obj_](bool yes) {
                   if (yes) auction_.fill(order_, obj, pieces);
               });
}

}  // namespace kv
