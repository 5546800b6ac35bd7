/*
 * Drives the auction window by short text commands, so that it can be tried without a hand on the
 * mouse. A command is split at its commas: the first field picks an entry of COMMANDS, and the
 * rest are its arguments, counted from 1. The entries call the window's methods or press its
 * buttons and fill its fields as a player would. What came of it is told by "dump" in the log and
 * by "shot" in a picture.
 */
#include "selftest/auction_console.h"

#include <fmt/ranges.h>
#include <algorithm>
#include <array>
#include <filesystem>
#include <ranges>

#include "auction/auction_window.h"
#include "auction/filter_sheet.h"
#include "auction/lot_sheet.h"
#include "auction/order_form.h"
#include "auction/order_sheet.h"
#include "auction/package_sale.h"
#include "auction/package_sheet.h"
#include "auction/sell_sheet.h"
#include "auction/toast.h"
#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "kit/ui_features.h"
#include "selftest/buttons.h"

namespace kv {
namespace {

using Fields = std::vector<std::string>;

// A field that is not there reads as an empty text, so commands need not check how many they were
// given.
std::string word(const Fields& fields, std::size_t i) { return i < fields.size() ? fields[i] : ""; }
// A missing field or one that is no whole number counts as 0. So "lot" alone means the first lot.
std::int64_t number(const Fields& fields, std::size_t i) {
    return strict_int(word(fields, i)).value_or(0);
}

// Numbers out of range go to the nearest tab: "tab,99" shows ORDERS. This relies on ORDERS being
// the last of them.
AuctionWindow::Tab tab_of(const Fields& fields) {
    return static_cast<AuctionWindow::Tab>(
        std::clamp<std::int64_t>(number(fields, 1), 0, AuctionWindow::ORDERS));
}

template <class T>
const T* record_at(const AuctionWindow& window, std::int64_t index) {
    // Only records of the wanted type are counted, since the index goes down just for those. In a
    // list of lot, package, lot the index 1 is the second lot. A negative index or one past the
    // end gives null.
    for (const AuctionRow& row : window.auction.list.rows)
        if (const auto* record = std::get_if<T>(&row); record && index-- == 0) return record;
    return nullptr;
}
// The pointer leads into the list itself and holds only until the rows change.
const AuctionLot* lot_numbered(const AuctionWindow& window, std::int64_t id) {
    for (const AuctionRow& row : window.auction.list.rows)
        if (const auto* lot = std::get_if<AuctionLot>(&row); lot && lot->id == id) return lot;
    return nullptr;
}

// Yes to the question in front, if there is one.
void confirm_question(AuctionWindow& window) {
    // Goes from the last child to the first, so the question added last is answered. The sheets
    // are passed over because they may be modal frames too, and their first button would not be an
    // answer. The first button of a question is taken for its yes.
    for (const auto& child : window.children() | std::views::reverse)
        if (auto* question = dynamic_cast<ModalFrame*>(child.get());
            question && question->visible() && !dynamic_cast<AuctionSheet*>(question))
            if (auto* yes = question->find_below<PushButton>()) return yes->press();
}

// An order may go out at once or ask first. Confirming after the press covers both, as it does
// nothing where no question is shown.
void give_order(AuctionWindow& window) {
    if (auto* sheet = window.sheet()) sheet->press_order();
    confirm_question(window);
}

// Does nothing unless a lot is open and belongs to somebody else.
void buy(AuctionWindow& window) {
    const auto* sheet = dynamic_cast<LotSheet*>(window.sheet());
    if (sheet && !sheet->is_own()) give_order(window);
}

// Walks the tree in depth and lets each later find replace the earlier one, so the result is the
// last field in the order of the children, or null if there is none.
TextField* last_field(Node& below) {
    TextField* last = dynamic_cast<TextField*>(&below);
    for (const auto& child : below.children())
        if (TextField* later = last_field(*child)) last = later;
    return last;
}

// "sell,ITEM,COUNT,PRICE,CURRENCY"
void sell(AuctionWindow& window, const Fields& fields) {
    // "sell,1864,5,300,57" offers 5 of item 1864 at a price of 300 in currency 57.
    const Auction& auction = window.auction;
    // Worn items are left out, and so are those that the auction takes neither singly nor in
    // batches. Of several stacks the first in the bag is used.
    const auto is_meant = [&](const auto& entry) {
        return entry.value.id == number(fields, 1) && !entry.value.equipped &&
               (auction.sellable.contains(entry.key) ||
                auction.sellable_in_batches.contains(entry.key));
    };
    const Items& bag = inventory(window);
    const auto sold = std::find_if(bag.begin(), bag.end(), is_meant);
    if (sold == bag.end()) return;
    open_sale(window, sold->key);
    AuctionSheet& sheet = *window.sheet();
    // A sheet without a picker for the amount leaves the count of the command unused.
    if (auto* amount = sheet.find_below<AmountPicker>()) amount->pick(number(fields, 2));
    // Set before the price is announced, so that what listens to the price finds the right
    // currency. A number too large for 32 bits stops at the limit instead of wrapping round.
    window.sale_currency = saturated<std::int32_t>(number(fields, 4));
    // The price is the last field of the sheet. A new field after it would be filled in its place.
    TextField& price = *last_field(sheet);
    price.set_text(std::to_string(number(fields, 3)));
    price.changed.emit();
    give_order(window);
}

// A changed filter or order makes a different list, in which the old page may not exist, so it
// starts again from page 0.
void ask_first_page(AuctionWindow& window) {
    window.query.page = 0;
    window.ask_list();
}

template <class T>
bool is(const AuctionSheet& sheet) {
    // The pointer turns into true where the cast succeeds. As a plain function for each type, this
    // can stand in the table below.
    return dynamic_cast<const T*>(&sheet);
}
std::string kind_of(const AuctionSheet* sheet) {
    constexpr std::pair<const char*, bool (*)(const AuctionSheet&)> KINDS[]{
        {"lot", is<LotSheet>},       {"pkg", is<PackageSheet>},     {"order", is<OrderSheet>},
        {"sell", is<SellSheet>},     {"pkg_sell", is<PackageSale>}, {"order_new", is<OrderForm>},
        {"filters", is<FilterSheet>}};
    for (const auto& [name, is_one] : KINDS)
        if (sheet && is_one(*sheet)) return name;
    return "";
}

// Writes the state in three lines of the log. A lot reads as id:item+enchant, amount, price and
// batch, such as 12:1864+0x5@300/1.
void tell_state(const AuctionWindow& window) {
    const Auction& auction = window.auction;
    const AuctionList& list = auction.list;
    std::vector<std::string> lots, favourites, orders, questions, owned;
    std::array<int, std::variant_size_v<AuctionRow>> kinds{};
    for (const AuctionRow& row : list.rows) {
        // Counted by the place of the type in the variant. Further down kinds[1] is printed as
        // packages and kinds[2] as orders, so the order of the types in AuctionRow matters here.
        ++kinds[row.index()];
        if (const auto* lot = std::get_if<AuctionLot>(&row))
            lots.push_back(fmt::format("{}:{}+{}x{}@{}/{}", lot->id, lot->item, lot->enchant,
                                       lot->amount, lot->price, lot->batch));
    }
    for (const auto& [item, enchant, price, currency] : auction.favourites)
        favourites.push_back(fmt::format("{}+{}@{}/{}", item, enchant, price, currency));
    // These have to be the very names under which the requests are kept; one that differs would
    // never show as pending.
    for (const char* name : {"buy", "refund", "fav", "sell", "pkg_buy", "pkg_refund", "pkg_sell",
                             "order_new", "order_fill", "order_cancel"})
        if (auction.requests.is_ordered(name)) orders.emplace_back(name);
    for (const char* name :
         {"open", "list", "sellable", "fav", "hist", "probe_lots", "probe_orders"})
        if (auction.requests.awaits(name)) questions.emplace_back(name);
    // Stacks of the same item are added up: 3 and 4 of one id are told as 7.
    OrderedMap<std::int32_t, std::int64_t> counts;
    for (const auto& [obj, item] : inventory(window)) counts[item.id] += item.count;
    for (const auto& [id, count] : counts) owned.push_back(fmt::format("{}: {}", id, count));

    log::print(
        "[auc-live] open={} tab={} page={}/{} total={} lots=[{}] favs=[{}] pending=[{}] reads=[{}] "
        "status='{}' sheet={}",
        window.is_open(), static_cast<int>(window.tab()), list.page, list.pages, list.total,
        fmt::join(lots, ", "), fmt::join(favourites, ", "), fmt::join(orders, ", "),
        fmt::join(questions, ", "), window.said(), kind_of(window.sheet()));
    log::print("[auc-live] inv {{{}}}", fmt::join(owned, ", "));
    // Any value of the setting other than "old" counts as the new view, an empty one too.
    log::print("[auc-live] new_view={} features={} wt={} pkgs={} orders={} mine={}",
               window.service<SettingsUi>().value("auction_view").as_text() != "old",
               window.service<UiFeatures>().enabled("auction"), auction.config.extended, kinds[1],
               kinds[2], list.rows.size());
}

// Without a folder in the hook no pictures are taken. The shot is not waited for, so it may be
// finished only after the command has returned.
void photograph(AuctionWindow& window, const std::string& name) {
    const std::string folder = window.service<Config>().hook("TYV_AUC_SHOTS");
    if (folder.empty()) return;
    window.service<Engine>().files.make_folders(std::filesystem::absolute(folder).string());
    shot(window, folder + "/" + name + ".png", "[auc-live] снимок ");
}

struct Command {
    std::string_view name;
    void (*run)(AuctionWindow& window, const Fields& fields);
    // Such a command is dropped when its first argument is empty, rather than run with an empty
    // text.
    bool needs_word = false;
};
constexpr Command COMMANDS[]{
    {"open", [](AuctionWindow& window, const Fields& fields) { window.open_at(tab_of(fields)); }},
    {"tab", [](AuctionWindow& window, const Fields& fields) { window.show_tab(tab_of(fields)); }},
    {"cat",
     [](AuctionWindow& window, const Fields& fields) { window.choose_category(word(fields, 1)); },
     true},
    {"search",
     [](AuctionWindow& window, const Fields& fields) {
         // Puts back the commas at which the command was split and turns underscores into spaces:
         // "search,red_bow,+3" looks for "red bow,+3". Without arguments the search is emptied.
         std::string wanted;
         for (std::size_t i = 1; i < fields.size(); ++i) wanted += (i > 1 ? "," : "") + fields[i];
         // Takes the first text field in the window for the search, so it must stay ahead of any
         // other.
         auto& field = *window.find_below<TextField>();
         field.set_text(text::replace(wanted, "_", " "));
         field.submitted.emit();
     }},
    {"page",
     [](AuctionWindow& window, const Fields& fields) {
         // Pages count from 0. One outside the list is ignored, and so is any page while the list
         // has none.
         const std::int64_t page = number(fields, 1);
         if (page >= 0 && page < window.auction.list.pages) window.turn_to(page);
     }},
    {"grade",
     [](AuctionWindow& window, const Fields& fields) {
         window.query.grade = word(fields, 1);
         ask_first_page(window);
     },
     true},
    {"sort",
     [](AuctionWindow& window, const Fields& fields) {
         window.query.sort = word(fields, 1);
         ask_first_page(window);
     },
     true},
    {"lot",
     [](AuctionWindow& window, const Fields& fields) {
         // The sheet gets a copy, because the rows may be replaced while it is open.
         if (const auto* lot = record_at<AuctionLot>(window, number(fields, 1)))
             window.open_lot(AuctionLot(*lot));
     }},
    {"lotid",
     [](AuctionWindow& window, const Fields& fields) {
         if (const auto* lot = lot_numbered(window, number(fields, 1)))
             window.open_lot(AuctionLot(*lot));
     }},
    {"count",
     [](AuctionWindow& window, const Fields& fields) {
         // Works only on an open lot that has a picker for its amount; otherwise nothing happens.
         auto* sheet = dynamic_cast<LotSheet*>(window.sheet());
         auto* amount = sheet ? sheet->template find_below<AmountPicker>() : nullptr;
         if (amount) amount->pick(number(fields, 1));
     }},
    {"buy", [](AuctionWindow& window, const Fields&) { buy(window); }},
    {"buy2",
     [](AuctionWindow& window, const Fields&) {
         buy(window);
         buy(window);  // refused: the first one is under way
     }},
    {"sell", sell},
    {"refund",
     [](AuctionWindow& window, const Fields& fields) {
         // Only a lot in the list as it is now can be taken back, so the tab that shows it has to
         // be loaded first.
         const auto* lot = lot_numbered(window, number(fields, 1));
         if (!lot) return;
         take_back(window, *lot);
         confirm_question(window);
     }},
    {"fav",
     [](AuctionWindow& window, const Fields& fields) {
         // "fav,ITEM,PRICE,CURRENCY": the enchant is always 0 here.
         window.auction.add_favourite({saturated<std::int32_t>(number(fields, 1)), 0,
                                       number(fields, 2),
                                       saturated<std::int32_t>(number(fields, 3))});
     }},
    {"unfav",
     [](AuctionWindow& window, const Fields& fields) {
         window.auction.remove_favourite(saturated<std::int32_t>(number(fields, 1)));
     }},
    {"hist",
     [](AuctionWindow& window, const Fields&) {
         auto* sheet = dynamic_cast<LotSheet*>(window.sheet());
         const std::string name = "=" + window.service<I18n>().t("История цен");
         // Looks below the open lot only, so a button with the same label elsewhere in the window
         // is not pressed.
         if (Button* button = sheet ? find_button(*sheet, name) : nullptr) button->press();
     }},
    {"spam",
     [](AuctionWindow& window, const Fields& fields) {
         // Asks for the list many times in a row without waiting. The count is kept from 1 to
         // 1000, so "spam" alone asks once.
         for (std::int64_t i = std::clamp<std::int64_t>(number(fields, 1), 1, 1000); i > 0; --i)
             window.ask_list();
     }},
    {"old",
     [](AuctionWindow& window, const Fields&) {
         const std::string name = "=" + window.service<I18n>().t("Старый вид");
         if (Button* button = find_button(window, name)) button->press();
     }},
    {"bmode",
     [](AuctionWindow& window, const Fields& fields) {
         // The tab comes first, as the kind of trade is chosen within it. A tab that is already
         // open is not shown again.
         if (window.tab() != AuctionWindow::BUY) window.show_tab(AuctionWindow::BUY);
         window.show_trade(word(fields, 1) == "pkg" ? AuctionWindow::Trade::packages
                                                    : AuctionWindow::Trade::items);
     }},
    {"smode",
     [](AuctionWindow& window, const Fields& fields) {
         if (window.tab() != AuctionWindow::SELL) window.show_tab(AuctionWindow::SELL);
         // Any word other than "pkg" and "order", or none at all, means single items.
         window.show_trade(word(fields, 1) == "pkg"     ? AuctionWindow::Trade::packages
                           : word(fields, 1) == "order" ? AuctionWindow::Trade::orders
                                                        : AuctionWindow::Trade::items);
     }},
    {"pkg",
     [](AuctionWindow& window, const Fields& fields) {
         if (const auto* package = record_at<AuctionPackage>(window, number(fields, 1)))
             window.open_sheet<PackageSheet>(AuctionPackage(*package));
     }},
    {"order",
     [](AuctionWindow& window, const Fields& fields) {
         if (const auto* order = record_at<AuctionOrder>(window, number(fields, 1)))
             window.open_sheet<OrderSheet>(AuctionOrder(*order));
     }},
    {"toast",
     [](AuctionWindow& window, const Fields&) {
         auto* toast = window.find_below<AuctionToast>();
         // A toast that is hidden stays in the tree, so being found is not enough to press it.
         if (toast && toast->visible()) toast->press();
     }},
    {"dump", [](AuctionWindow& window, const Fields&) { tell_state(window); }},
    {"shot",
     [](AuctionWindow& window, const Fields& fields) { photograph(window, word(fields, 1)); },
     true},
};

}  // namespace

void drive_auction(AuctionWindow& window, const std::string& command) {
    const Fields fields = text::split(command, ",");
    const auto* found = std::ranges::find(COMMANDS, fields[0], &Command::name);
    // An unknown name and a missing word both end quietly here, with nothing in the log.
    if (found == std::end(COMMANDS) || (found->needs_word && word(fields, 1).empty())) return;
    found->run(window, fields);
}

}  // namespace kv
