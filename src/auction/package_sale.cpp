/*
 * Puts several items from the bag up for sale as one package at one price. The choice lives in
 * window.picks, which maps each item's obj to a count and belongs to the window, so the sheet
 * edits it in place and tells the window to redraw. Removing an item or losing one from the bag
 * goes through renew(), which rebuilds the list; show_sum() then writes the texts and ends in
 * refresh(), which sets the button or closes the sheet when no picks are left.
 */
#include "auction/package_sale.h"

#include <algorithm>
#include <utility>

#include "auction/auction_window.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "kit/number_field.h"

namespace kv {

// Brings the picks in line with the bag and tells whether any had to shrink. Of 5 picked with 3
// left, 3 stay; an item that is gone is dropped. Both return true.
bool forget_lost_picks(AuctionWindow& window) {
    bool lost = false;
    // The old picks are moved out first, so that the map can be filled again while they are walked
    // through.
    for (const auto& [obj, count] : std::exchange(window.picks, {})) {
        const ItemRecord* item = inventory(window).find(obj);
        const std::int64_t left = item ? std::min<std::int64_t>(count, item->count) : 0;
        lost |= left < count;
        if (item) window.picks[obj] = left;
    }
    return lost;
}

void open_package_sale(AuctionWindow& window) {
    // The result is not needed, as no sheet shows the old counts yet. It has to run before the
    // check for emptiness, since it may drop the last pick.
    forget_lost_picks(window);
    if (window.picks.empty()) return window.say("Отметьте предметы комплекта в сумке", BAD);
    window.open_sheet<PackageSale>();
}

// price_, note_ and the order button are made before show_sum(), which uses all three.
PackageSale::PackageSale(AuctionWindow& window) : AuctionSheet(window, "Комплект на аукцион") {
    auto& halves = body_.make<Row>(24);
    content_ = &expand(halves.make<Column>(4));
    auto& price = expand(halves.make<Column>());
    price.make<Label>("Цена за весь комплект", 17, DIM);
    price_ = &price.make<PriceField>(LARGEST_PACKAGE_PRICE);
    price_->changed.connect(*this, &PackageSale::show_sum);
    note_ = &price.make<Paragraph>("", 16, DIM);
    make_order_button("pkg_sell", [this] { ask(); });
    add_content(*content_);
    show_sum();
}

void PackageSale::add_content(Column& parent) {
    parent.make<Label>(
        Phrase("Состав (%d из %d)", window_.picks.size(), auction_.config.package_items), 17, DIM);
    for (const auto& [obj, count] : window_.picks) {
        const ItemRecord* item = inventory(window_).find(obj);
        if (!item) continue;
        auto& row = parent.make<Row>();
        row.make<IconSlot>(window_.service<GameData>().item_icon(item->id));
        auto& name =
            expand(row.make<Label>(as_is(item_name(window_, item->id, item->enchant)), 17, TEXT));
        name.set_ellipsis(true);
        // Only a stack gets a field for its count, which starts at the picked number and can go up
        // to what the bag holds.
        if (item->count > 1) {
            auto& field = row.make<NumberField>(count, item->count);
            field.set_min_size({110, 52});
            // renew() is not called here, because it would free the very field that is being typed
            // in. The count is written back as it is, even a 0; is_possible() then keeps the
            // button off.
            field.changed.connect(*this, [this, &field, obj = obj] {
                window_.picks[obj] = field.value();
                window_.refresh();
                show_sum();
            });
        }
        row.make<PushButton>("✕", [this, obj = obj] { remove(obj); });
    }
}

void PackageSale::remove(std::int32_t obj) {
    window_.picks.erase(obj);
    // If that was the last pick, renew() ends in refresh(), which closes the sheet.
    renew();
}

void PackageSale::take_bag() {
    // What is just being sold has left it, too.
    if (auction_.requests.is_ordered("pkg_sell") || !forget_lost_picks(window_)) return;
    // An open question names items and counts that no longer hold, and its handler has its own
    // copy of them.
    if (question_) question_->free();
    renew();
}

void PackageSale::renew() {
    window_.refresh();
    content_->free_children();
    add_content(*content_);
    // Comes last because it may dismiss the sheet.
    show_sum();
}

bool PackageSale::is_possible() const {
    const std::int64_t price = price_->value();
    // Each count is checked against the bag as it is now, since a field can leave 0 in the picks
    // and a stack can shrink.
    const bool items_fit = std::ranges::all_of(window_.picks, [this](const auto& pick) {
        const ItemRecord* item = inventory(window_).find(pick.key);
        return item && pick.value >= 1 && pick.value <= item->count;
    });
    return !window_.picks.empty() && items_fit &&
           std::cmp_less_equal(window_.picks.size(), auction_.config.package_items) && price > 0 &&
           payable(price, MONEY, auction_.config) &&
           !limit_of(window_, Own::packages, auction_).reached;
}

void PackageSale::show_sum() {
    const std::int64_t price = price_->value();
    const auto& i18n = window_.service<I18n>();
    std::string note = price > 0 ? bar_text(window_, price, MONEY, auction_.config) : "";
    if (!note.empty()) note += "\n";
    note += i18n.t("Выставление бесплатно. Срок: %d дн., потом комплект вернётся.",
                   auction_.config.sale_days);
    const AuctionLimit limit = limit_of(window_, Own::packages, auction_);
    note_->set_text(as_is(note + "\n" + limit.text));
    note_->set_colour(limit.reached ? BAD : DIM);
    // 0 stands for a price not yet entered, a negative one for a wrong entry; neither has proceeds
    // to show.
    if (price == 0)
        say_sum("Введите цену за весь комплект", DIM);
    else if (price < 0)
        say_sum("Неверная цена", BAD);
    else
        say_sum(as_is(i18n.t("Цена комплекта: %s кест", group_digits(price)) + " · " +
                      proceeds_text(window_, price, auction_.config)),
                GOLD);
    refresh();
}

void PackageSale::refresh() {
    if (window_.picks.empty()) return dismiss();  // taken out, or just sold
    if (!is_possible()) return show_order("Выставить комплект", false);
    const std::int64_t price = price_->value();
    // The second figure is the price less the tax: 1000 with a tax of 50 shows 950.
    show_order({"Выставить за %s - получите %s", short_price(window_, price),
                short_price(window_, price - sale_tax(price, auction_.config.sale_tax))},
               true);
}

void PackageSale::ask() {
    if (!is_possible()) return;
    const std::int64_t price = price_->value();
    std::string names;
    for (const auto& [obj, count] : window_.picks) {
        // May be dereferenced because is_possible() has just found each pick in the bag.
        const ItemRecord& item = *inventory(*this).find(obj);
        names += (names.empty() ? "" : ", ") + item_name(*this, item.id, item.enchant);
        if (count > 1) names += " x" + group_digits(count);
    }
    const std::string question =
        service<I18n>().t("Выставить комплект за %s кест?\n%s", group_digits(price), names) + "\n" +
        proceeds_text(*this, price, auction_.config);
    // Kept so that take_bag() can close it. Price and picks are copied into the handler, so
    // exactly what the question lists is put up for sale.
    question_ = ask_yes_no(*this, {.text = as_is(question), .yes = "Выставить", .no = "Отмена"},
                           [this, price, picks = window_.picks](bool yes) {
                               if (yes) auction_.sell_package(picks, price);
                           });
}

}  // namespace kv
