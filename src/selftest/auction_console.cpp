#include "selftest/auction_console.h"

#include <algorithm>
#include <ranges>

#include "auction/auction_window.h"
#include "auction/lot_sheet.h"
#include "auction/order_sheet.h"
#include "auction/package_sheet.h"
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

std::string word(const Fields& fields, std::size_t i) { return i < fields.size() ? fields[i] : ""; }
std::int64_t number(const Fields& fields, std::size_t i) {
    return strict_int(word(fields, i)).value_or(0);
}

template <class T>
const T* record_at(const AuctionWindow& window, std::int64_t index) {
    for (const AuctionRow& row : window.auction.list.rows)
        if (const auto* record = std::get_if<T>(&row); record && index-- == 0) return record;
    return nullptr;
}
const AuctionLot* lot_numbered(const AuctionWindow& window, std::int64_t id) {
    for (const AuctionRow& row : window.auction.list.rows)
        if (const auto* lot = std::get_if<AuctionLot>(&row); lot && lot->id == id) return lot;
    return nullptr;
}

// Yes to the question in front, if there is one.
void confirm_question(AuctionWindow& window) {
    for (const auto& child : window.children() | std::views::reverse)
        if (auto* question = dynamic_cast<ModalFrame*>(child.get());
            question && question->visible() && !dynamic_cast<AuctionSheet*>(question))
            if (auto* yes = question->find_below<PushButton>()) return yes->press();
}

void buy(AuctionWindow& window) {
    auto* sheet = window.find_below<LotSheet>();
    Button* button =
        sheet ? find_button(*sheet, "=" + window.service<I18n>().t("Купить")) : nullptr;
    if (button) button->press();
    confirm_question(window);
}

void sell(AuctionWindow& window, const Fields& fields) {
    Auction& auction = window.auction;
    for (const auto& [obj, item] : inventory(window)) {
        if (item.id != number(fields, 1) || item.equipped) continue;
        const auto currency = saturated<std::int32_t>(number(fields, 4));
        if (auction.sellable_in_batches.contains(obj))
            auction.sell_in_batches(obj, number(fields, 2), currency, number(fields, 3));
        else if (auction.sellable.contains(obj))
            auction.sell(obj, currency, number(fields, 3));
        else
            continue;
        return;
    }
}

void ask_first_page(AuctionWindow& window) {
    window.query.page = 0;
    window.ask_list();
}

void tell_state(const AuctionWindow& window) {
    const Auction& auction = window.auction;
    std::string lots, owned;
    std::int64_t packages = 0, orders = 0;
    for (const AuctionRow& row : auction.list.rows) {
        packages += row.index() == 1;
        orders += row.index() == 2;
        if (const auto* lot = std::get_if<AuctionLot>(&row))
            lots += fmt::format("{}{}:{}+{}x{}@{}/{}", lots.empty() ? "" : ", ", lot->id, lot->item,
                                lot->enchant, lot->amount, lot->price, lot->batch);
    }
    OrderedMap<std::int32_t, std::int64_t> counts;
    for (const auto& [obj, item] : inventory(window)) counts[item.id] += item.count;
    for (const auto& [id, count] : counts)
        owned += fmt::format("{}{}: {}", owned.empty() ? "" : ", ", id, count);
    log::print("[auc-live] open={} tab={} page={}/{} total={} lots=[{}] favs={}", window.is_open(),
               static_cast<int>(window.tab()), auction.list.page, auction.list.pages,
               auction.list.total, lots, auction.favourites.size());
    log::print("[auc-live] inv {{{}}}", owned);
    log::print("[auc-live] new_view={} features={} wt={} pkgs={} orders={} mine={}",
               window.service<SettingsUi>().value("auction_view").as_text() != "old",
               window.service<UiFeatures>().enabled("auction"), auction.config.extended, packages,
               orders, auction.list.rows.size());
}

void photograph(AuctionWindow& window, const std::string& name) {
    const std::string folder = window.service<Config>().hook("TYV_AUC_SHOTS");
    if (!folder.empty() && !name.empty()) shot(window, folder + "/" + name + ".png");
}

struct Command {
    std::string_view name;
    void (*run)(AuctionWindow& window, const Fields& fields);
};
constexpr Command COMMANDS[]{
    {"open",
     [](AuctionWindow& window, const Fields& fields) {
         window.open();
         if (window.is_open())
             window.show_tab(static_cast<AuctionWindow::Tab>(
                 std::clamp<std::int64_t>(number(fields, 1), 0, AuctionWindow::ORDERS)));
     }},
    {"tab",
     [](AuctionWindow& window, const Fields& fields) {
         window.show_tab(static_cast<AuctionWindow::Tab>(
             std::clamp<std::int64_t>(number(fields, 1), 0, AuctionWindow::ORDERS)));
     }},
    {"cat",
     [](AuctionWindow& window, const Fields& fields) {
         window.query.category = word(fields, 1);
         ask_first_page(window);
     }},
    {"search",
     [](AuctionWindow& window, const Fields& fields) {
         std::string wanted;
         for (std::size_t i = 1; i < fields.size(); ++i) wanted += (i > 1 ? "," : "") + fields[i];
         window.query.text = text::replace(wanted, "_", " ");
         ask_first_page(window);
     }},
    {"page",
     [](AuctionWindow& window, const Fields& fields) {
         const std::int64_t page = number(fields, 1);
         if (page < 0 || page >= window.auction.list.pages || page == window.query.page) return;
         window.query.page = page;
         window.ask_list();
     }},
    {"grade",
     [](AuctionWindow& window, const Fields& fields) {
         window.query.grade = word(fields, 1);
         ask_first_page(window);
     }},
    {"sort",
     [](AuctionWindow& window, const Fields& fields) {
         window.query.sort = word(fields, 1);
         ask_first_page(window);
     }},
    {"lot",
     [](AuctionWindow& window, const Fields& fields) {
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
         auto* sheet = window.find_below<LotSheet>();
         auto* amount = sheet ? sheet->template find_below<AmountPicker>() : nullptr;
         if (!amount) return;
         amount->set_value(number(fields, 1));
         amount->changed.emit();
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
         if (const auto* lot = lot_numbered(window, number(fields, 1))) take_back(window, *lot);
         confirm_question(window);
     }},
    {"fav",
     [](AuctionWindow& window, const Fields& fields) {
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
         auto* sheet = window.find_below<LotSheet>();
         const std::string name = "=" + window.service<I18n>().t("История цен");
         if (Button* button = sheet ? find_button(*sheet, name) : nullptr) button->press();
     }},
    {"spam",
     [](AuctionWindow& window, const Fields& fields) {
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
         window.show_tab(AuctionWindow::BUY);
         window.show_trade(word(fields, 1) == "pkg" ? AuctionWindow::Trade::packages
                                                    : AuctionWindow::Trade::items);
     }},
    {"smode",
     [](AuctionWindow& window, const Fields& fields) {
         window.show_tab(AuctionWindow::SELL);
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
         if (toast && toast->visible()) toast->press();
     }},
    {"dump", [](AuctionWindow& window, const Fields&) { tell_state(window); }},
    {"shot",
     [](AuctionWindow& window, const Fields& fields) { photograph(window, word(fields, 1)); }},
};

}  // namespace

void drive_auction(AuctionWindow& window, const std::string& command) {
    const Fields fields = text::split(command, ",");
    const auto* found = std::ranges::find(COMMANDS, fields[0], &Command::name);
    if (found != std::end(COMMANDS)) found->run(window, fields);
}

}  // namespace kv
