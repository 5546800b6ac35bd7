/*
 * Shows the auction's lists as rows: packages, purchase orders, the player's own offers and
 * favourites, plus a page that explains orders. Each view tells by is_wanted() which tab and trade
 * it belongs to, and refresh() builds its content from the state kept in auction_. The three lists
 * that come from the server share fill_from_list(), which hands every row to the add_ method for
 * its kind; favourites have a store of their own. Presses open a sheet, switch the tab or send a
 * request through auction_.
 */
#include "auction/lists.h"

#include "auction/lot_grid.h"
#include "auction/lot_sheet.h"
#include "auction/order_form.h"
#include "auction/order_sheet.h"
#include "auction/package_sheet.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/items.h"
#include "kit/stat_bar.h"

namespace kv {

using Tab = AuctionWindow::Tab;
using Trade = AuctionWindow::Trade;

// --- rows ---

AuctionRows::AuctionRows(AuctionWindow& window)
    : AuctionView(window), list_(make<List>(Phrase(), 6.0f)) {
    list_.move_to(0);
}

// An answer of the wrong type counts as empty, so rows meant for another tab are not shown under
// this one. The caller then has to put up its own message when this returns false.
bool AuctionRows::fill_from_list(bool fits) {
    const auto& rows = auction_.list.rows;
    const bool any = fits && !rows.empty();
    // A row holds one kind of offer, so just one of the three tests succeeds. A kind that the view
    // doesn't override ends in the empty base method and makes no row.
    list_.renew(any ? rows : std::vector<AuctionRow>(), [this](const AuctionRow& row) {
        if (const auto* lot = std::get_if<AuctionLot>(&row)) add_lot(*lot);
        if (const auto* package = std::get_if<AuctionPackage>(&row)) add_package(*package);
        if (const auto* order = std::get_if<AuctionOrder>(&row)) add_order(*order);
    });
    list_.set_visible(any);
    if (any) show_something();
    return any;
}

// Returns the inside of the pressable row, for the caller to fill from left to right: icons first,
// then texts, then price or button.
Row& AuctionRows::add_row(std::function<void()> when_pressed) {
    return list_.rows.make<ListRow>(std::move(when_pressed), 72.0f).content;
}

void AuctionRows::add_icon(Row& row, const AuctionItem& item, float size) {
    auto& cell = row.make<ItemCell>(size);
    // The cell lets presses through, so that touching the icon works like touching the rest of the
    // row.
    cell.catches = Catch::ignore;
    cell.show({.id = item.item,
               .count = item.amount,
               .enchant = item.enchant,
               .pile = rough_price(*this, static_cast<double>(item.amount))});
}

void AuctionRows::add_icons(Row& row, const AuctionPackage& package) {
    // Seven items give four icons and "+3"; four items give four icons and no label.
    constexpr std::size_t SHOWN = 4;
    for (std::size_t i = 0; i < std::min(SHOWN, package.items.size()); ++i)
        add_icon(row, package.items[i], 50);
    if (package.items.size() > SHOWN)
        row.make<Label>(as_is("+" + std::to_string(package.items.size() - SHOWN)), 18, DIM);
}

// The column is returned so that a caller can put more under the two lines, as the order rows do
// with a count or a progress bar.
Column& AuctionRows::add_text(Row& row, Phrase title, Phrase note) {
    auto& texts = expand(row.make<Column>(2, Align::centre));
    texts.make<Label>(std::move(title), 18, GOLD).set_ellipsis(true);
    texts.make<Label>(std::move(note), 15, TEXT).set_ellipsis(true);
    return texts;
}

void AuctionRows::add_button(Row& row, Phrase text, const char* order,
                             std::function<void()> when_pressed) {
    // Whether it is grey is decided as the button is made, so the row has to be built again to
    // show that a request has begun or ended.
    row.make<PushButton>(std::move(text), std::move(when_pressed), Vec2(110, 52), 18.0f)
        .set_disabled(auction_.requests.is_ordered(order));
}

std::string AuctionRows::time_left_of(std::int64_t expires) const {
    const auto now = static_cast<std::int64_t>(tree().clock().unix_time());
    return service<I18n>().t("до снятия: %s", time_left(*this, expires, now));
}

// --- packages on sale ---

bool PackageList::is_wanted(Tab tab, Trade trade) const {
    return tab == AuctionWindow::BUY && trade == Trade::packages;
}

void PackageList::refresh() {
    // The window keeps one list for all tabs, and its type tells whose it is. Until a list of
    // packages is there, the message below stands in.
    if (fill_from_list(auction_.list.type == "pkg")) return;
    show_nothing("Комплектов пока нет. Соберите свой: «Продать» → «Комплект».",
                 "Выставить свой комплект", [this] {
                     window_.show_tab(AuctionWindow::SELL);
                     window_.show_trade(Trade::packages);
                 });
}

void PackageList::add_package(const AuctionPackage& package) {
    // The package is copied into the handler, because the list it came from may be replaced while
    // the row still exists.
    auto& row = add_row([this, package] { window_.open_sheet<PackageSheet>(package); });
    add_icons(row, package);
    const auto& i18n = service<I18n>();
    std::string note = i18n.t("Комплект: %d предм.", package.items.size()) + "   " + package.seller;
    if (package.mine) note += "  (" + i18n.t("ваш") + ")";
    add_text(row, as_is(package_title(*this, package)),
             as_is(note + "   " + time_left_of(package.expires)));
    row.make<Label>(as_is(rough_price(*this, static_cast<double>(package.price)) + " " +
                          currency_word(*this, MONEY)),
                    19, GOLD);
}

// --- what others look for ---

std::int64_t count_fitting(const Node& from, const AuctionOrder& order) {
    // Adds up the pieces and not the stacks: two fitting stacks of 30 and 12 count as 42.
    std::int64_t count = 0;
    for (const auto& [obj, item] : inventory(from))
        if (fits(order, item)) count += item.count;
    return count;
}

// Orders have a tab to themselves, so the chosen trade doesn't matter here.
bool OrderList::is_wanted(Tab tab, Trade) const { return tab == AuctionWindow::ORDERS; }

void OrderList::refresh() {
    if (fill_from_list(auction_.list.type == "orders")) return;
    show_nothing("Заявок скупки нет. Создайте свою - игроки сдадут вам предмет по вашей цене.",
                 "Создать заявку скупки", [this] { order_from_query(window_); });
}

void OrderList::add_order(const AuctionOrder& order) {
    // Shared by the row and its "Сдать" button, so both lead to the same sheet, and nothing is
    // handed over by the press alone.
    const auto open = [this, order] { window_.open_sheet<OrderSheet>(order); };
    auto& row = add_row(open);
    add_icon(row, {order.item, 0, 1});
    const std::string wanted =
        service<I18n>().t("Нужно: %s из %s", group_digits(order.left), group_digits(order.total));
    auto& texts =
        add_text(row, as_is(order_title(*this, order)),
                 as_is(wanted + "   " + order.buyer + "   " + time_left_of(order.expires)));
    // The player's own order counts as 0 without going through the inventory, and the line appears
    // only when something fits.
    if (const std::int64_t own = order.mine ? 0 : count_fitting(*this, order); own > 0)
        texts.make<Label>(Phrase("У вас подходящих: %s", group_digits(own)), 14, GOOD);
    row.make<Label>(Phrase("%s за 1 шт", rough_price(*this, static_cast<double>(order.unit_price))),
                    19, GOLD);
    // The player's own order can be cancelled right from the row; the request's name makes the
    // button grey while a cancellation is under way.
    if (order.mine)
        add_button(row, "Отменить", "order_cancel", [this, order] { auction_.cancel(order); });
    else
        row.make<PushButton>("Сдать", open, Vec2(110, 52), 18.0f);
}

// --- the player's own ---

bool OwnList::is_wanted(Tab tab, Trade) const { return tab == AuctionWindow::OWN; }

void OwnList::refresh() {
    if (fill_from_list(auction_.list.type == "my")) return;
    // Without the extended auction the message offers no button and doesn't speak of packages or
    // orders.
    if (!auction_.config.extended) return show_nothing("У вас нет лотов на аукционе");
    show_nothing(
        "Пока пусто. Выставьте предмет или комплект на «Продать» либо создайте заявку скупки.",
        "Продать", [this] { window_.show_tab(AuctionWindow::SELL); });
}

void OwnList::add_lot(const AuctionLot& lot) {
    auto& row = add_row([this, lot] { window_.open_lot(lot); });
    add_icon(row, lot);
    // The price of a lot sold in batches isn't that of the whole, so the total has to be worked
    // out and may be missing. Otherwise lot.price already covers the whole lot.
    const auto whole = lot.in_batches ? cost_of(lot, lot.amount) : std::optional(lot.price);
    std::string price;
    if (whole) price = group_digits(*whole) + " " + currency_word(*this, lot.currency);
    // Left out for a single piece sold whole, where it would repeat the total. If the total is
    // missing, this is the only price shown.
    if (lot.in_batches || lot.amount > 1)
        price += "  (" + service<I18n>().t("%s за 1 шт", exact_unit_price(lot)) + ")";
    add_text(row, as_is(lot_title(*this, lot)), as_is(price + "   " + time_left_of(lot.expires)));
    // Goes through the function shared with the lot's sheet, which may ask the player first,
    // whereas packages and orders below are withdrawn at once.
    add_button(row, "Снять", "refund", [this, lot] { take_back(window_, lot); });
}

void OwnList::add_package(const AuctionPackage& package) {
    auto& row = add_row([this, package] { window_.open_sheet<PackageSheet>(package); });
    add_icons(row, package);
    add_text(row, {"Комплект: %s", package_title(*this, package)},
             as_is(group_digits(package.price) + " " + currency_word(*this, MONEY) + "   " +
                   time_left_of(package.expires)));
    add_button(row, "Снять", "pkg_refund", [this, package] { auction_.take_back(package); });
}

void OwnList::add_order(const AuctionOrder& order) {
    auto& row = add_row([this, order] { window_.open_sheet<OrderSheet>(order); });
    add_icon(row, {order.item, 0, 1});
    // What has been bought so far: of 100 wanted with 35 left, 65 are done, and the bar below
    // stands at 65 of 100.
    const std::int64_t done = order.total - order.left;
    auto& texts = add_text(
        row, {"Скупка: %s", order_title(*this, order)},
        as_is(service<I18n>().t("Куплено %s из %s · по %s кест за 1 шт", group_digits(done),
                                group_digits(order.total), group_digits(order.unit_price)) +
              "   " + time_left_of(order.expires)));
    auto& bar = texts.make<StatBar>(GOLD);
    bar.set_min_size({0, 8});
    bar.set_text("-");
    bar.set_value(static_cast<double>(done), static_cast<double>(order.total));
    add_button(row, "Отменить", "order_cancel", [this, order] { auction_.cancel(order); });
}

// --- favourites ---

bool FavouriteList::is_wanted(Tab tab, Trade) const { return tab == AuctionWindow::FAVOURITES; }

// Reads auction_.favourites and not the server's last list, so there is no type to check and
// fill_from_list() isn't used.
void FavouriteList::refresh() {
    const auto& favourites = auction_.favourites;
    list_.set_visible(!favourites.empty());
    if (favourites.empty())
        return show_nothing("Избранное пусто: отметьте предмет звёздочкой в карточке лота");
    show_something();
    list_.renew(favourites, [this](const AuctionFavourite& favourite) {
        // Only the item's number is kept in the handlers; both searching and removing go by it.
        const auto search = [this, item = favourite.item] { window_.search_item(item); };
        auto& row = add_row(search);
        add_icon(row, {favourite.item, 0, 1});
        const auto& i18n = service<I18n>();
        // A zero means no condition. Least enchant 3 and price 500 read "от +3, до 500 ... за 1
        // шт"; with both at zero only "любая цена" is left. A currency of 0 leaves its word out.
        std::string note =
            favourite.least_enchant > 0 ? i18n.t("от +%d", favourite.least_enchant) + ", " : "";
        note += favourite.most_price > 0
                    ? i18n.t("до %s %s за 1 шт", group_digits(favourite.most_price),
                             favourite.currency ? currency_word(*this, favourite.currency) : "")
                    : i18n.t("любая цена");
        add_text(row, as_is("★ " + item_name(*this, favourite.item)), as_is(note));
        row.make<PushButton>("Искать", search, Vec2(110, 52), 18.0f);
        // The request's name is the same for all favourites, so while one is being changed the
        // buttons built in every row are grey.
        add_button(row, "Удалить", "fav",
                   [this, item = favourite.item] { auction_.remove_favourite(item); });
    });
}

// --- how orders work ---

OrderIntroduction::OrderIntroduction(AuctionWindow& window)
    : AuctionView(window), text_(make<Paragraph>("", 18, TEXT)) {
    make<PushButton>("Новая заявка скупки", [this] {
        window_.open_sheet<OrderForm>();
    }).set_sizing({.x = Fill::centre});
}

bool OrderIntroduction::is_wanted(Tab tab, Trade trade) const {
    return tab == AuctionWindow::SELL && trade == Trade::orders;
}

// The text is put together here and not in the constructor because the days and the limit come
// from the auction's rules, which are read anew at each refresh.
void OrderIntroduction::refresh() {
    const auto& i18n = service<I18n>();
    const AuctionConfig& rules = auction_.config;
    text_.set_text(as_is(
        i18n.t("Укажите предмет, заточку не ниже, количество и цену за 1 шт.") + "\n" +
        i18n.t("Сумма заявки списывается сразу и ждёт продавцов. Отмена или конец срока (%d дн.) "
               "вернут остаток.",
               rules.sale_days) +
        "\n" + i18n.t("Не больше %d заявок на персонажа.", rules.most_orders)));
}

}  // namespace kv
