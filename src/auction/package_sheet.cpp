/*
 * Shows one package of the auction and offers its single action: taking it back when it is the
 * player's own, buying it whole otherwise. The constructor fills the sheet once; refresh() renews
 * only the order button. The button and the question in buy() work on package_, the sheet's own
 * copy, so the caller's record need not live on.
 */
#include "auction/package_sheet.h"

#include "auction/auction_window.h"
#include "auction/price_texts.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/info_row.h"
#include "kit/items.h"

namespace kv {

// The heading reads items[0], so the package must hold at least one item; read_package() gives
// nothing for an empty one.
PackageSheet::PackageSheet(AuctionWindow& window, const AuctionPackage& package)
    : AuctionSheet(window, "Комплект"), package_(package) {
    const auto& i18n = window.service<I18n>();
    make_head(package.items[0].item, as_is(package_title(window, package)),
              as_is(i18n.t("Комплект: %d предм.", package.items.size()) + "   " +
                    i18n.t("покупается только целиком")));
    auto& halves = body_.make<Row>(24);
    auto& content = expand(halves.make<Column>(4));
    // Of things, not of people: other languages have two words, so there are two texts.
    content.make<Label>(Phrase("Состав%s", ""), 17, DIM);
    for (const AuctionItem& item : package.items) {
        std::string name = item_name(window, item.item, item.enchant);
        // Either augmentation option is enough for the mark, and an amount is written only from 2
        // up.
        if (item.aug1 || item.aug2) name = "◆ " + name;
        if (item.amount > 1) name += "   x" + group_digits(item.amount);
        content.make<ItemRow>(ItemRow::Line{.id = item.item, .name = name});
    }
    auto& facts = expand(halves.make<Column>(4));
    const auto add = [&facts](const char* name, Phrase value, Colour colour = TEXT) {
        facts.make<InfoRow>(name, std::move(value), colour, 160.0f);
    };
    const std::string seller = package.seller.empty() ? "-" : package.seller;
    add("Продавец", package.mine ? Phrase("%s  (ваш комплект)", seller) : as_is(seller));
    const auto now = static_cast<std::int64_t>(window.tree().clock().unix_time());
    // Worked out once, in unix seconds like expires; refresh() does not count it down.
    add("До снятия", as_is(time_left(window, package.expires, now)));
    add("Цена за всё", {"%s кест", group_digits(package.price)}, GOLD);
    const std::string bars = bar_text(window, package.price, MONEY, auction_.config);
    if (!bars.empty()) facts.make<Paragraph>(as_is(bars), 16, Colour::hex(0xffcf6a));
    // An empty bag leaves the row out instead of showing 0.
    if (const Items& bag = inventory(window); !bag.empty())
        add("У вас", {"%s кест", group_digits(count_owned(bag, MONEY))});
    facts.make<Paragraph>(
        Phrase("Налог с продажи %s%% платит продавец", percent_text(auction_.config.sale_tax)), 16,
        DIM);
    // Reads package_ and not the parameter, because the click comes after the constructor has
    // returned.
    make_order_button(package.mine ? "pkg_refund" : "pkg_buy", [this] {
        if (package_.mine)
            auction_.take_back(package_);
        else
            buy();
    });
}

// The button has a shortened price, cut and not rounded: 1 999 999 reads "1.9кк". The question in
// buy() then names every digit.
void PackageSheet::refresh() {
    if (package_.mine)
        show_order("Снять с продажи", true);
    else
        show_order(
            {"Купить комплект за %s", rough_price(window_, static_cast<double>(package_.price))},
            true);
}

void PackageSheet::buy() {
    std::string question =
        service<I18n>().t("Купить комплект (%d предм.) за %s кест?\n%s", package_.items.size(),
                          group_digits(package_.price), package_title(*this, package_));
    const std::string bars = bar_text(*this, package_.price, MONEY, auction_.config);
    if (!bars.empty()) question += "\n" + bars;
    // Only a yes buys; any other answer leaves everything as it was.
    ask_yes_no(*this, {.text = as_is(question), .yes = "Купить", .no = "Отмена"}, [this](bool yes) {
        if (yes) auction_.buy(package_);
    });
}

}  // namespace kv
