/*
 * Turns the server's "AUC:" lines into the state of the auction, and the player's wishes into
 * commands. The lines of an answer gather in staged_, and its "end" line moves them to the public
 * members and tells the listeners, so nobody sees half an answer. Questions and orders go out
 * through requests, which knows what is still awaited. The answer to a list question doesn't say
 * who asked, so asked_ remembers the lists sent and commit_list works out to whom each one
 * belongs.
 */
#include "auction/auction.h"

#include <fmt/format.h>
#include <algorithm>

#include "auction/item_search.h"
#include "auction/sums.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"

namespace kv {
namespace {

template <class... A>
std::string command(fmt::format_string<A...> pattern, A&&... values) {
    return AuctionRequests::COMMAND + fmt::format(pattern, std::forward<A>(values)...);
}

// Field 0 is the kind of the line, so reading starts at 1. Numbers may be split by bars or commas:
// "sell|11,12|13" adds 11, 12 and 13. Zeros and words that aren't numbers are skipped, and further
// lines add to the same set.
void read_objects(std::set<std::int32_t>& objects, const std::vector<std::string>& fields) {
    for (std::size_t i = 1; i < fields.size(); ++i)
        for (const std::string& part : text::split(fields[i], ",", text::Empty::drop))
            if (const auto obj = strict_int(text::trim(part)); obj && *obj != 0)
                objects.insert(saturated<std::int32_t>(*obj));
}

// A package has no single item and gives 0, so it can't match a search for an item above 0.
std::int32_t item_of(const AuctionRow& row) {
    if (const auto* lot = std::get_if<AuctionLot>(&row)) return lot->item;
    const auto* order = std::get_if<AuctionOrder>(&row);
    return order ? order->item : 0;
}

// KINDS is indexed by the position of the row's type in the variant, so its order has to follow
// that of AuctionRow: lots, packages, orders. A further type of row needs an entry here, or the
// index runs past the end.
Auction::OwnCounts count_own(const std::vector<AuctionRow>& rows) {
    constexpr std::int64_t Auction::OwnCounts::*KINDS[]{
        &Auction::OwnCounts::lots, &Auction::OwnCounts::packages, &Auction::OwnCounts::orders};
    Auction::OwnCounts counts;
    for (const AuctionRow& row : rows) ++(counts.*KINDS[row.index()]);
    return counts;
}

}  // namespace

void Auction::ready() {
    requests.sent.connect(*this, &Auction::remember_list);
    requests.orders_changed.connect(*this, [this] { last_line_.clear(); });
    requests.gave_up.connect(*this, [this](const std::string& question) {
        if (question == "hist") history_failed.emit(AuctionRequests::NO_ANSWER);
    });
}

// --- what the server tells ---

void Auction::take_line(const std::string& line) {
    constexpr std::string_view MARK = "AUC:";
    if (!line.starts_with(MARK)) return;
    // Compares with the line before and stores the new one in the same step. It matters for "end":
    // a second "end|sellable" straight after the first would commit the emptied staging and wipe
    // out what was just received. Sending a command clears last_line_, so an equal "end" that
    // answers a new question counts again.
    const bool is_repeated = std::exchange(last_line_, line) == line;
    const auto fields = text::split(line.substr(MARK.size()), "|");
    const auto field = [&fields](std::size_t i) { return i < fields.size() ? fields[i] : ""; };
    const std::string kind = text::trim(fields[0]);
    const auto add_row = [this](auto row) {
        if (row) staged_.list.rows.push_back(std::move(*row));
    };
    if (kind == "cfg") {
        config = read_config(std::move(config), fields);
        configured.emit();
    } else if (kind == "list") {
        begin_list(fields);
    } else if (kind == "lot") {
        add_row(read_lot(field(1)));
    } else if (kind == "pkg") {
        add_row(read_package(field(1)));
    } else if (kind == "order") {
        add_row(read_order(field(1)));
    } else if (kind == "fav") {
        constexpr std::size_t MOST = 20;
        // Created at the first "fav" line even if no entry can be read, which tells an empty list
        // of favourites from none sent. The limit holds for all the lines of one answer together.
        auto& staged = staged_.favourites ? *staged_.favourites : staged_.favourites.emplace();
        for (std::size_t i = 1; i < fields.size() && staged.size() < MOST; ++i)
            if (const auto favourite = read_favourite(fields[i])) staged.push_back(*favourite);
    } else if (kind == "sell") {
        read_objects(staged_.sellable, fields);
    } else if (kind == "sellb") {
        read_objects(staged_.sellable_in_batches, fields);
    } else if (kind == "hist") {
        const auto count = [&field](std::size_t i) {
            return std::max<std::int64_t>(auction_number(field(i)), 0);
        };
        const auto id = [&field](std::size_t i) {
            return field(i).empty() ? 0 : saturated<std::int32_t>(auction_number(field(i)));
        };
        // Missing counts become 0 and an empty currency becomes MONEY. This line has to come
        // before the "sale" lines, which are dropped while there is no history to add them to.
        staged_.history = {id(1),
                           id(2),
                           count(3),
                           count(4),
                           count(5),
                           count(6),
                           field(7).empty() ? MONEY : saturated<std::int32_t>(count(7))};
    } else if (kind == "sale") {
        constexpr std::size_t MOST = 20;
        const auto sale = read_sale(field(1));
        if (sale && staged_.history && staged_.history->last.size() < MOST)
            staged_.history->last.push_back(*sale);
    } else if (kind == "end") {
        if (!is_repeated) commit(text::trim(field(1)));  // else nothing would be left
    } else if (kind == "res") {
        take_result(fields);
    } else if (kind == "alert") {
        if (const auto lot = read_lot(field(1))) favourite_came.emit(*lot);
    }
}

// Starts a fresh list, so rows left from one that never ended are gone. Missing or too small
// numbers take the least value: "list|all" alone means page 0 of 1, with a total of 0.
void Auction::begin_list(const std::vector<std::string>& fields) {
    const auto number = [&fields](std::size_t i, std::int64_t least) {
        return std::clamp<std::int64_t>(i < fields.size() ? auction_number(fields[i]) : least,
                                        least, INT32_MAX);
    };
    staged_.list = {.type = fields.size() > 1 ? text::trim(fields[1]) : "",
                    .page = number(2, 0),
                    .pages = number(3, 1),
                    .total = number(4, 0)};
    if (staged_.list.type == "mine") staged_.list.type = "my";
}

void Auction::commit(const std::string& name) {
    // Goes its own way, because the question to end may be the player's list or one of the probes,
    // and the name doesn't tell which.
    if (name == "list") return commit_list();
    requests.end(name);
    // The answer to "open" may come without favourites, and then the old ones stay. An answer to
    // "fav" without any means that there are none, and clears them.
    if (name == "fav" || (name == "open" && staged_.favourites)) commit_favourites();
    if (name == "sellable") {
        sellable = std::exchange(staged_.sellable, {});
        sellable_in_batches = std::exchange(staged_.sellable_in_batches, {});
        sellable_changed.emit();
    }
    if (name == "hist") {
        // An answer without a "hist" line still yields a history: the empty one that ask_history
        // prepared for the item and enchantment asked about.
        history = std::exchange(staged_.history, {}).value_or(no_sales_);
        history_changed.emit();
    }
}

void Auction::remember_list(const std::string& asker, const std::string& command) {
    last_line_.clear();
    const auto words = text::split(command, " ");
    // The first word is COMMAND and "list" written together, so this test relies on COMMAND having
    // no blank in it.
    if (words[0] != std::string(AuctionRequests::COMMAND) + "list") return;
    // The probes put the item last: probe_lots(57, 3) sends "list all 0 all any 3 -1 0 0 0
    // price_asc 57", which is remembered as type "all" and item 57. In the player's own list the
    // last word is search text, even if it is a number, so the item is 0.
    const std::int64_t item = asker == "list" ? 0 : leading_int(words.back());
    asked_.push_back(
        {asker, command, words[1], saturated<std::int32_t>(item), tree().clock().awake_ms()});
}

// An empty list fits any item, as it has no row to tell otherwise. Else one row with the item is
// enough.
bool Auction::AskedList::fits(const AuctionList& list) const {
    return type == list.type && (item == 0 || list.rows.empty() ||
                                 std::ranges::find(list.rows, item, item_of) != list.rows.end());
}

void Auction::commit_list() {
    constexpr std::int64_t LATEST_MS = 15'000;
    // Older questions are forgotten, so that a late list isn't taken for the answer to one of
    // them.
    std::erase_if(asked_, [now = tree().clock().awake_ms()](const AskedList& asked) {
        return now - asked.sent_ms > LATEST_MS;
    });
    AuctionList now = std::exchange(staged_.list, {.type = ""});
    // The list that the player waits for comes first. What was asked before it stays unanswered.
    const auto wanted = std::ranges::find_if(asked_, [this, &now](const AskedList& asked) {
        return (now.type.empty() || asked.type == now.type) && asked.asker == "list" &&
               requests.awaits("list", asked.command);
    });
    if (wanted != asked_.end()) {
        now.type = wanted->type;
        asked_.erase(asked_.begin(), wanted + 1);
        requests.end("list");
        return show(std::move(now));
    }
    if (now.type.empty()) now.type = "all";
    // The item decides first, then the type alone, each time starting with the oldest question. An
    // answered one stays in asked_, marked, so that a second copy of its list can be recognised
    // below.
    auto answered = std::ranges::find_if(
        asked_, [&now](const AskedList& asked) { return !asked.answered && asked.fits(now); });
    if (answered == asked_.end())
        answered = std::ranges::find_if(asked_, [&now](const AskedList& asked) {
            return !asked.answered && asked.type == now.type;
        });
    if (answered != asked_.end()) {
        answered->answered = true;
        // False for a probe that end_probes has dropped; its list then falls through to the checks
        // below.
        if (requests.awaits(answered->asker, answered->command)) {
            requests.end(answered->asker);
            return (answered->asker == "probe_lots" ? lots_probed : orders_probed).emit(now);
        }
    }
    // Nobody waits for this list. It may be the price of an item, late or once more.
    const bool is_price = std::ranges::any_of(
        asked_, [&now](const AskedList& asked) { return asked.item > 0 && asked.fits(now); });
    // The player waits for another type by now, so this list belongs to a view already left.
    // Showing it would put the wrong rows there until the right ones come.
    const bool is_left = requests.awaits("list") && now.type != wanted_type_;
    if (!is_price && !is_left) show(std::move(now));
}

void Auction::show(AuctionList now) {
    list = std::move(now);
    // Counted just when all the rows are on one page. With more pages the numbers would be too
    // small, so own is left empty, which means unknown.
    if (list.type == "my")
        own = list.pages <= 1 ? std::optional(count_own(list.rows)) : std::nullopt;
    listed.emit();
}

void Auction::commit_favourites() {
    favourites = std::exchange(staged_.favourites, {}).value_or(std::vector<AuctionFavourite>());
    favourites_changed.emit();
}

bool Auction::is_favourite(std::int32_t item) const {
    return std::ranges::find(favourites, item, &AuctionFavourite::item) != favourites.end();
}

bool Auction::Result::changes_own() const {
    constexpr std::string_view ORDERS[]{"sell",         "pkg_sell",   "refund",
                                        "order_cancel", "pkg_refund", "order_new"};
    return good && std::ranges::find(ORDERS, order) != std::end(ORDERS);
}

void Auction::take_result(std::vector<std::string> fields) {
    // "res|buy|ok|0|text", or all of it in one field.
    if (fields.size() == 2) {
        // The single field is split at semicolons, and whatever lies beyond the fifth piece is put
        // back together, because the text may have semicolons itself: "buy;ok;0;Done; thanks"
        // keeps "Done; thanks" as its text.
        fields = text::split("res;" + fields[1], ";");
        for (std::size_t i = 5; i < fields.size(); ++i) fields[4] += ";" + fields[i];
        fields.resize(std::min<std::size_t>(fields.size(), 5));
    }
    // Makes the fields read below exist even if the line was cut short; they are then empty, and
    // an empty outcome counts as failure.
    fields.resize(std::max<std::size_t>(fields.size(), 4));
    const std::string outcome = text::trim(fields[2]);
    const bool good = outcome == "ok" || outcome == "1";
    std::string words;
    for (std::size_t i = 4; i < fields.size(); ++i) words += (i > 4 ? " " : "") + fields[i];
    words = text::trim(words);
    const Result result{text::trim(fields[1]), good,
                        !words.empty() ? as_is(words)
                        : good         ? "Готово"
                                       : "Не получилось"};
    requests.settle(result.order);
    // The counts are out of date after such an order. They come back with the next "my" list that
    // fits on one page.
    if (result.changes_own()) own.reset();
    if (result.order == "hist" && !good) {
        // The question ends before the listeners hear of it, so one that asks again at once
        // doesn't have its new question ended.
        requests.end("hist");
        history_failed.emit(result.text);
    }
    settled.emit(result);
    if (result.order == "list" && !good) forget_list();
}

// The server has refused it.
void Auction::forget_list() {
    requests.end("list");
    // Without this a later list could be matched with the refused question. The probes stay, since
    // they were not refused.
    std::erase_if(asked_, [](const AskedList& asked) { return asked.asker == "list"; });
    list_refused.emit();
}

// --- questions ---

void Auction::open() { requests.ask("open", command("open")); }

void Auction::ask_list(const AuctionQuery& query) {
    // Kept for commit_list, which uses it to tell a list the player has left from the one awaited.
    wanted_type_ = query.type;
    std::string text = search_text(query.text);
    // Text below the least length is sent as "-": with a least length of 3, "ab" becomes "-". The
    // text stands last in the command, behind the fields of fixed place.
    if (static_cast<std::int64_t>(text::length(text)) < config.shortest_query) text = "-";
    requests.ask("list",
                 command("list {} {} {} {} {} {} {} {} {} {} {}", query.type, query.page,
                         query.category, query.grade, query.least_enchant, query.most_enchant,
                         query.currency, query.least_price, query.most_price, query.sort, text));
}

void Auction::ask_sellable() { requests.ask("sellable", command("sellable")); }
void Auction::ask_favourites() { requests.ask("fav", command("fav")); }

void Auction::ask_history(std::int32_t item, int enchant) {
    // Cleared at once, so the sales of the item before aren't taken for those of this one while
    // the answer is on its way.
    history.reset();
    no_sales_ = {item, enchant};
    requests.ask("hist", command("hist {} {}", item, enchant));
}

// Sorted by rising price, so the cheapest lots come on the first page; probe_orders sorts the
// other way, for the highest offers.
void Auction::probe_lots(std::int32_t item, int least_enchant) {
    requests.ask("probe_lots", command("list all 0 all any {} -1 0 0 0 price_asc {}",
                                       std::max(least_enchant, 0), item));
}

void Auction::probe_orders(std::int32_t item) {
    requests.ask("probe_orders", command("list orders 0 all any -1 -1 0 0 0 price_desc {}", item));
}

// Their entries in asked_ stay, so a price that arrives late is still recognised and doesn't
// replace the list on the screen.
void Auction::end_probes() {
    requests.drop("probe_lots");
    requests.drop("probe_orders");
}

// --- orders ---

bool Auction::buy(const AuctionLot& lot, std::int64_t count) {
    // As in the orders below, the checks come first and requests.order last, so an order that
    // fails them sends nothing and answers false.
    return !lot.mine && cost_of(lot, count) &&
           requests.order("buy",
                          command("buy {} {} {} {}", lot.id, count, lot.price, lot.currency));
}

bool Auction::take_back(const AuctionLot& lot) {
    return requests.order("refund", command("refund {}", lot.id));
}

bool Auction::sell(std::int32_t obj, std::int32_t currency, std::int64_t price) {
    return price > 0 && price <= LARGEST_PRICE &&
           requests.order("sell", command("sell {} {} {}", obj, currency, price));
}

bool Auction::sell_in_batches(std::int32_t obj, std::int64_t count, std::int32_t currency,
                              std::int64_t unit_price) {
    // Filed under "sell" like the sale of a single object, although the command is "sellb", so
    // both share one name in requests.
    return unit_price <= LARGEST_PRICE && listing_sum(count, unit_price, currency) &&
           requests.order("sell", command("sellb {} {} {} 1 {}", obj, count, currency, unit_price));
}

bool Auction::buy(const AuctionPackage& package) {
    return !package.mine &&
           requests.order("pkg_buy", command("pkg_buy {} {}", package.id, package.price));
}

bool Auction::take_back(const AuctionPackage& package) {
    return requests.order("pkg_refund", command("pkg_refund {}", package.id));
}

bool Auction::sell_package(const Picks& picks, std::int64_t price) {
    // cmp_greater compares the unsigned size with the configured number by value, whatever the
    // sign of the latter.
    if (price <= 0 || price > LARGEST_PACKAGE_PRICE || picks.empty() ||
        std::cmp_greater(picks.size(), config.package_items))
        return false;
    std::string items;
    for (const auto& [obj, count] : picks) {
        // One bad pick refuses the whole package; nothing has been sent by then. Two of object 11
        // and one of object 12 for 500 become "pkg_sell 500 11:2,12:1".
        if (obj == 0 || count <= 0) return false;
        items += fmt::format("{}{}:{}", items.empty() ? "" : ",", obj, count);
    }
    return requests.order("pkg_sell", command("pkg_sell {} {}", price, items));
}

bool Auction::make_order(std::int32_t item, int least_enchant, std::int64_t count,
                         std::int64_t unit_price) {
    return item > 0 && order_sum(count, unit_price) &&
           requests.order("order_new", command("order_new {} {} {} {}", item,
                                               std::max(least_enchant, 0), count, unit_price));
}

bool Auction::fill(const AuctionOrder& order, std::int32_t obj, std::int64_t count) {
    // No more than the order still lacks can be delivered. The unit price goes along in the
    // command, as it stands in the order given.
    return !order.mine && obj != 0 && count > 0 && count <= order.left &&
           order_sum(count, order.unit_price) &&
           requests.order("order_fill", command("order_fill {} {} {} {}", order.id, obj, count,
                                                order.unit_price));
}

bool Auction::cancel(const AuctionOrder& order) {
    return requests.order("order_cancel", command("order_cancel {}", order.id));
}

bool Auction::add_favourite(const AuctionFavourite& favourite) {
    // A negative limit becomes 0, and with 0 the currency is sent as 0 too, whatever the favourite
    // holds.
    const std::int64_t most = std::max<std::int64_t>(favourite.most_price, 0);
    return requests.order(
        "fav", command("fav_add {} {} {} {}", favourite.item, std::max(favourite.least_enchant, 0),
                       most, most > 0 ? favourite.currency : 0));
}

bool Auction::remove_favourite(std::int32_t item) {
    // Uses the same name as adding, so the two share one place in requests.
    return requests.order("fav", command("fav_del {}", item));
}

}  // namespace kv
