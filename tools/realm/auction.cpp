/*
 * Keeps an auction house in memory and answers its clients in lines of chat. A request comes as a
 * bypass command, is split into words and goes to `obey`, which hands it to the function for that
 * order; replies leave through `say`. All offers are `AuctionRow`s in one `House`: lots, packages
 * and orders of buyers. Goods leave the bag when they are put on sale and money leaves it when an
 * order is made, so each offer is covered while its owner is away. Timers play the other side of
 * the trade, with `find_buyer` and `find_seller`.
 */
#include "auction/auction.h"

#include <fmt/format.h>
#include <algorithm>
#include <memory>

#include "auction/sums.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/server_message.h"
#include "realm/bag.h"
#include "realm/daylight.h"
#include "realm/world.h"
#include "sampleworld/chance.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

// In seconds, as `unix_now` counts; `PAGE` is the number of rows that one answer to "list" holds.
constexpr std::int64_t DAY = 86'400, PAGE = 24;
constexpr double TAX = 5;  // percent
constexpr int LOTS = 2500, ORDERS = 60, PACKAGES = 30;

// What the auction knows of a kind of item.
struct Known {
    std::string name;  // in both tongues, in lower case
    std::string type, grade;
    int slot = 0;
};

// The three kinds of offer share one vector and one counter, so a number belongs to one row only.
// A pointer from `find` leads into `rows` and is good only until a row is added or removed.
// `items` is indexed by the number of the item.
struct House {
    std::vector<AuctionRow> rows;  // sellers and buyers by name
    std::vector<Known> items;
    std::int64_t last_id = 0;

    House();
    template <class T>
    T* find(std::int64_t id) {
        // Only rows of the wanted kind count: the number of a lot, asked for as a package, finds
        // nothing.
        for (AuctionRow& row : rows)
            if (auto* record = std::get_if<T>(&row); record && record->id == id) return record;
        return nullptr;
    }
    template <class T>
    void remove(const T& record) {
        // The number is copied into the condition. `record` might lie in `rows` itself, where
        // erasing shifts the others over it.
        std::erase_if(rows, [id = record.id](const AuctionRow& row) {
            const auto* other = std::get_if<T>(&row);
            return other && other->id == id;
        });
    }
};

// One more than the last item, as numbers start at 1 and place 0 stays empty.
House::House() : items(sample::LAST_ITEM + 1) {
    const auto russian = sample::items(sample::Tongue::russian),
               english = sample::items(sample::Tongue::english);
    for (int id = 1; id <= sample::LAST_ITEM; ++id) {
        const std::string key = std::to_string(id);
        // Both tables must have each number up to `LAST_ITEM`, since what is found is used without
        // a check.
        const Value &a = *russian.find(key), &b = *english.find(key);
        // Both names stand in one text, so a search finds the item in either tongue. Type, grade
        // and slot come from the English table alone.
        items[id] = {text::lower(a["name"].as_text() + " " + b["name"].as_text()),
                     b["type"].as_text(), text::upper(b["grade"].as_text()),
                     static_cast<int>(b["slot"].as_int())};
    }
    constexpr const char* SELLERS[]{"Rorik", "Tamsin", "Ysolde", "Corwin", "Halvard", "Edda"};
    // Each call draws with the next `turn`. A draw put in between therefore shifts all goods that
    // are made after it.
    auto any = [turn = 0u](auto count) mutable {  // below that
        return static_cast<std::int32_t>(sample::chance(++turn) * static_cast<float>(count));
    };
    for (int i = 0; i < LOTS; ++i) {
        AuctionLot lot;
        lot.item = 1 + any(sample::LAST_ITEM);
        const bool pile = items[lot.item].type == "etc";
        // Draws of 0 to 6 all become 0 and 7 to 11 become 1 to 5, so most single things are plain.
        // Piles have no enchantment.
        lot.enchant = pile ? 0 : std::max(0, any(12) - 6);
        lot.amount = pile ? 1 + any(500) : 1;
        // Every second turn, and only if the item is a pile.
        lot.in_batches = pile && i % 2;
        lot.currency = MONEY;
        // From the usual price to three times as much, in quarters. Multiplying comes first to
        // keep the fraction as long as possible: a usual price of 10 and a draw of 3 give 10 * 7 /
        // 4 = 17.
        const std::int64_t each = price_of(lot.item, lot.enchant) * (4 + any(9)) / 4;
        // A lot in batches asks the price of a piece, any other lot the price of everything: 20
        // pieces at 17 each ask 340.
        lot.price = lot.in_batches ? each : each * lot.amount;
        lot.id = ++last_id;
        lot.seller = SELLERS[any(std::size(SELLERS))];
        lot.expires = unix_now() + DAY * (1 + any(13));
        rows.emplace_back(lot);
    }
    for (int i = 0; i < ORDERS; ++i) {
        // The first order is for a fixed item, so one order doesn't depend on the draw.
        const std::int32_t item = i == 0 ? 17 : 1 + any(sample::LAST_ITEM);
        rows.emplace_back(AuctionOrder{.id = ++last_id,
                                       .item = item,
                                       .left = 100,
                                       .total = 100,
                                       .unit_price = std::max(worth(item), 3) * 2,
                                       .buyer = SELLERS[any(std::size(SELLERS))],
                                       .expires = unix_now() + DAY * 9});
    }
    for (int i = 0; i < PACKAGES; ++i) {
        AuctionPackage package{.id = ++last_id,
                               .seller = SELLERS[any(std::size(SELLERS))],
                               .expires = unix_now() + DAY * 5};
        // Two to six items, so a package isn't empty; `traits_of` relies on its first one. Each
        // adds three times its worth, but at least 9.
        for (int n = 2 + any(5); n > 0; --n) {
            package.items.push_back({1 + any(sample::LAST_ITEM), 0, 1});
            package.price += std::max(worth(package.items.back().item), 3) * 3;
        }
        rows.emplace_back(package);
    }
}

// --- what it says ---

void say(const Actor& player, const std::string& line) {
    // All replies are chat from the speaker "UI", marked by "AUC:" in front.
    constexpr std::int32_t ALOUD = 0;
    player.say(CreatureSay{0, ALOUD, "UI", "AUC:" + line});
}

// Success in buying is sent as "res|buy|ok|0|", with an empty text at the end.
void answer(const Actor& player, const char* order, bool good, const char* text) {
    say(player, fmt::format("res|{}|{}|0|{}", order, good ? "ok" : "no", text));
}

// The fields have no names, so only their order tells them apart, and the fixed zeros have to keep
// their places. `mine` depends on who is asking, which is why it isn't part of the lot.
std::string line_of(const AuctionLot& lot, bool mine) {
    return fmt::format("lot|{};{};{};{};{};{};{};{};{};0;0;0;{};{};{};{}", lot.id, lot.item,
                       lot.enchant, lot.amount, lot.currency, lot.price, lot.batch,
                       lot.in_batches ? 1 : 0, lot.seller, lot.expires, mine ? 1 : 0, lot.aug1,
                       lot.aug2);
}
std::string line_of(const AuctionPackage& package, bool mine) {
    // Semicolons already divide the package, so its items are divided by commas and their parts by
    // colons, as in "5:0:1:0:0,9:3:1:0:0".
    std::string items;
    for (const AuctionItem& item : package.items)
        items += fmt::format("{}{}:{}:{}:{}:{}", items.empty() ? "" : ",", item.item, item.enchant,
                             item.amount, item.aug1, item.aug2);
    return fmt::format("pkg|{};{};{};0;{};{};{}", package.id, package.seller, package.price,
                       package.expires, mine ? 1 : 0, items);
}
std::string line_of(const AuctionOrder& order, bool mine) {
    return fmt::format("order|{};{};{};{};{};{};{};0;{};{}", order.id, order.item,
                       order.least_enchant, order.left, order.total, order.unit_price, order.buyer,
                       order.expires, mine ? 1 : 0);
}

const std::string& owner_of(const AuctionRow& row) {
    if (const auto* order = std::get_if<AuctionOrder>(&row)) return order->buyer;
    if (const auto* package = std::get_if<AuctionPackage>(&row)) return package->seller;
    // The last kind is taken for granted: `std::get` throws if the row is anything else, so a new
    // kind of offer needs its own line above.
    return std::get<AuctionLot>(row).seller;
}

// --- what is looked for ---

using Words = std::vector<std::string>;

// A word that is missing or no number gives -1. As ids start at 1, such a request finds no row.
std::int64_t number(const Words& words, std::size_t i) {
    return i < words.size() ? strict_int(words[i]).value_or(-1) : -1;
}

// What the three kinds have in common for filtering and sorting.
struct Traits {
    std::int32_t item, enchant, currency;
    double price;  // of a piece
    std::int64_t id;
};
Traits traits_of(const AuctionRow& row) {
    // Lots are compared by the price of a piece, so that a large pile doesn't look dear beside a
    // single thing.
    if (const auto* lot = std::get_if<AuctionLot>(&row))
        return {lot->item, lot->enchant, lot->currency, unit_price(*lot), lot->id};
    if (const auto* order = std::get_if<AuctionOrder>(&row))
        return {order->item, order->least_enchant, MONEY, static_cast<double>(order->unit_price),
                order->id};
    // A package stands under its first item, but with the price of the whole. It must have at
    // least one item.
    const auto& package = std::get<AuctionPackage>(row);
    return {package.items[0].item, package.items[0].enchant, MONEY,
            static_cast<double>(package.price), package.id};
}

bool is_in(const std::string& category, const Known& item, const AuctionRow& row) {
    constexpr int FIRST_JEWEL = 1, LAST_JEWEL = 5;  // places on the body
    const auto* lot = std::get_if<AuctionLot>(&row);
    // Jewels are armour by type, and only their place on the body, 1 to 5, sets them apart.
    const bool jewel = item.type == "armor" && item.slot >= FIRST_JEWEL && item.slot <= LAST_JEWEL;
    if (category == "weapon") return item.type == "weapon";
    if (category == "armor") return item.type == "armor" && !jewel;
    if (category == "jewelry") return jewel;
    if (category == "materials" || category == "other") return item.type == "etc";
    // "stack" takes only lots sold in batches. Any category that isn't known here lets everything
    // through.
    return category != "stack" || (lot && lot->in_batches);
}

// "list TYPE PAGE CATEGORY GRADE ENCHANT.. CURRENCY PRICE.. SORT TEXT"
void list(const House& house, const Actor& player, const Words& words) {
    // A shorter request gets no answer at all, not even an end.
    if (words.size() < 12) return;
    const std::string &type = words[1], &sort = words[10];
    const bool own = type == "my";
    // Compared with `row.index()` below, so these numbers must follow the order of the kinds
    // within `AuctionRow`.
    const std::size_t kind = type == "pkg" ? 1 : type == "orders" ? 2 : 0;
    std::string wanted = words[11];
    // The search text was split at its blanks as well and is put together again here.
    for (std::size_t i = 12; i < words.size(); ++i) wanted += " " + words[i];
    wanted = text::lower(wanted);

    std::vector<const AuctionRow*> found;
    for (const AuctionRow& row : house.rows) {
        // `id` is the number of the item; that of the row is `number_of_row`.
        const auto [id, enchant, currency, price, number_of_row] = traits_of(row);
        const Known& item = house.items[id];
        // Reads two neighbouring words as least and most. A most of 0 or less sets no limit: "3 0"
        // lets through everything from 3 on, "3 5" only 3 to 5.
        const auto within = [&words](double value, std::size_t from) {
            const auto least = static_cast<double>(number(words, from)),
                       most = static_cast<double>(number(words, from + 1));
            return value >= least && (most <= 0 || value <= most);
        };
        // The player's own rows are shown whatever their kind, and none of the other filters
        // applies to them. For the rest, a search text of "-" means none, and a number must be
        // exactly that of the item, so that 17 doesn't also bring 170.
        const bool fits =
            own ? owner_of(row) == player.info.name
                : row.index() == kind && is_in(words[3], item, row) &&
                      (words[4] == "any" || item.grade == words[4]) && within(enchant, 5) &&
                      (words[7] == "0" || std::to_string(currency) == words[7]) &&
                      within(price, 8) &&
                      (wanted == "-" ||
                       (strict_int(wanted) ? wanted == std::to_string(id)
                                           : item.name.find(wanted) != std::string::npos));
        if (fits) found.push_back(&row);
    }
    // Everything is sorted upwards, and a minus sign turns the order round for the newest and the
    // dearest. An unknown order means cheapest first. Rows with equal keys stay as they are in the
    // house, so pages don't change between two requests for that reason.
    std::ranges::stable_sort(found, {}, [&sort](const AuctionRow* row) {
        const Traits traits = traits_of(*row);
        if (sort == "new") return -static_cast<double>(traits.id);
        return sort == "price_desc" ? -traits.price : traits.price;
    });
    const auto total = std::ssize(found);
    // Rounded up: 25 rows need (25 + 23) / 24 = 2 pages. An empty result still has one page.
    const std::int64_t pages = std::max<std::int64_t>(1, (total + PAGE - 1) / PAGE);
    // Brings a page that is missing, negative or too high to the nearest one there is. The reply
    // names the page that is really shown.
    const std::int64_t page = std::clamp<std::int64_t>(number(words, 2), 0, pages - 1);
    say(player, fmt::format("list|{}|{}|{}|{}", type, page, pages, total));
    for (auto i = page * PAGE; i < std::min(total, (page + 1) * PAGE); ++i)
        std::visit(
            [&](const auto& record) {
                say(player, line_of(record, owner_of(*found[i]) == player.info.name));
            },
            *found[i]);
    // Sent even after an empty list, as are the other "end" lines, so that the client knows that
    // no more rows follow.
    say(player, "end|list");
}

// --- trade ---

struct Favourites {
    std::vector<AuctionFavourite> all;
};

void show_favourites(Actor& player) {
    std::string line = "fav";
    for (const auto& [item, enchant, price, currency] : player.extra<Favourites>().all)
        line += fmt::format("|{};{};{};{}", item, enchant, price, currency);
    say(player, line);
    say(player, "end|fav");
}

// Somebody puts such an item on sale after a while, if that is no bad bargain.
void find_seller(World& world, House& house, Actor& player, const AuctionFavourite& favourite) {
    constexpr int PATIENCE_MS = 20'000, SHARPEST = 10;
    // Without a limit of his own the player is taken to accept the usual price.
    const std::int64_t price = price_of(favourite.item, favourite.least_enchant),
                       most = favourite.most_price > 0 ? favourite.most_price : price;
    if (price > most || favourite.least_enchant > SHARPEST) return;
    // The favourite is copied, as the player may have changed his list within these 20 seconds.
    // The house is only referred to and has to outlive the timer.
    world.after(PATIENCE_MS, player, [&house, favourite, most](World&, Actor& owner) {
        AuctionLot lot{{favourite.item, favourite.least_enchant, 1}};
        lot.id = ++house.last_id;
        lot.currency = MONEY;
        // The seller asks for all that the player would pay, not for the usual price.
        lot.price = most;
        lot.seller = "Tamsin";
        lot.expires = unix_now() + 14 * DAY;
        house.rows.emplace_back(lot);
        // The line of a lot starts with "lot". Cutting these three letters off and putting "alert"
        // in front leaves all fields in their places.
        say(owner, "alert" + line_of(lot, false).substr(3));
    });
}

void show_sellable(Actor& player) {
    std::string whole, piles;
    for (const auto& [obj, item] : player.extra<Bag>().items) {
        constexpr int PILE = 5;
        // Items beyond `LAST_ITEM` must not get on sale, as `list` looks each one up in
        // `house.items` by its number.
        if (!can_part_with(item) || item.id == MONEY || item.id > sample::LAST_ITEM) continue;
        (item.type2 == PILE ? piles : whole) += std::to_string(obj) + ",";
    }
    say(player, "sell|" + whole);
    say(player, "sellb|" + piles);
    say(player, "end|sellable");
}

void pay_out(World& world, const std::string& name, std::int32_t item, std::int64_t sum) {
    constexpr std::int32_t SOLD = 378;
    const Actor* seller = world.find(std::string_view(name));
    // Only a seller who is here with a client is told. The money is sent by name in any case.
    if (seller && seller->line)
        seller->say(ServerMessage{SOLD, {{ServerMessage::Argument::ITEM, item}}});
    // The seller bears the tax: if it is 50 on a sum of 1000, he gets 950, while the buyer has
    // paid all 1000.
    send_to(world, name, {.id = MONEY, .count = saturated<std::int32_t>(sum - sale_tax(sum, TAX))});
}

// The amount comes apart from the item, since a buyer may take only some of a lot. `saturated`
// holds a number at the limit of a narrower field instead of letting it wrap.
void hand_out(World& world, Actor& player, const AuctionItem& item, std::int64_t amount) {
    give(world, player,
         ItemRecord{.id = item.item,
                    .count = saturated<std::int32_t>(amount),
                    .enchant = saturated<std::uint16_t>(item.enchant),
                    .aug1 = saturated<std::uint16_t>(item.aug1),
                    .aug2 = saturated<std::uint16_t>(item.aug2)});
}

void buy(World& world, House& house, Actor& player, const Words& words) {
    AuctionLot* lot = house.find<AuctionLot>(number(words, 1));
    const std::int64_t count = number(words, 2);
    const auto cost = lot ? cost_of(*lot, count) : std::nullopt;
    // The client sends the price that it has shown. If the lot has another one by now, nothing is
    // bought.
    if (!cost || lot->price != number(words, 3))
        return answer(player, "buy", false, "Sold already");
    // The last check, because it already takes the money. From here on the purchase goes through.
    if (!take(player, MONEY, *cost)) return answer(player, "buy", false, "Not enough money");
    hand_out(world, player, *lot, count);
    // Goods and money are settled while `lot` still leads to the row.
    pay_out(world, lot->seller, lot->item, *cost);
    lot->amount -= count;
    // A lot bought in part stays with what is left: 30 out of 100 leave 70. The last piece removes
    // the row, after which `lot` must not be used.
    if (lot->amount == 0) house.remove(AuctionLot(*lot));
    answer(player, "buy", true, "");
}

// Somebody buys it after a while, if it is still there and not too dear.
void find_buyer(World& world, House& house, Actor& player, std::int64_t id) {
    constexpr int PATIENCE_MS = 60'000;
    // The number is captured and not a pointer, as rows come and go within the minute. A lot that
    // has been sold or taken back is no longer found, and then nothing happens.
    world.after(PATIENCE_MS, player, [&house, id](World& now, Actor&) {
        const AuctionLot* lot = house.find<AuctionLot>(id);
        if (!lot) return;
        const std::int64_t cost = cost_of(*lot, lot->amount).value_or(lot->price);
        // Both sides are for the whole lot. One that is too dear stays on sale and isn't tried
        // again before its owner next enters.
        if (cost > value_of(lot->item, lot->enchant) * lot->amount) return;
        pay_out(now, lot->seller, lot->item, cost);
        house.remove(AuctionLot(*lot));
    });
}

// Not what he has on offer in a store of his own.
bool can_sell(const Actor& player, const ItemRecord* item, std::int64_t count) {
    // `item` may be null and is tested first. The count runs from 1 to what is in the pile, so a
    // missing number, which is -1, is refused here.
    return item && item->id <= sample::LAST_ITEM && can_part_with(*item) && 1 <= count &&
           count <= item->count && !player.info.private_store;
}

void sell(World& world, House& house, Actor& player, std::int32_t obj, std::int64_t count,
          std::int64_t price, bool in_batches) {
    const ItemRecord* item = belonging(player, obj);
    if (!can_sell(player, item, count) || price < 1)
        return answer(player, "sell", false, "This cannot be sold now");
    // Copied from the item before `remove` takes it out of the bag, after which `item` may lead
    // nowhere.
    AuctionLot lot{{item->id, item->enchant, count, item->aug1, item->aug2}};
    lot.id = ++house.last_id;
    lot.currency = MONEY;
    lot.price = price;
    lot.in_batches = in_batches;
    lot.seller = player.info.name;
    lot.expires = unix_now() + 14 * DAY;
    // The goods leave the bag before the lot appears, so nobody has them twice.
    remove(player, obj, count);
    house.rows.emplace_back(lot);
    answer(player, "sell", true, "It is on sale now");
    find_buyer(world, house, player, lot.id);
}

void sell_package(House& house, Actor& player, const Words& words) {
    AuctionPackage package{.id = ++house.last_id,
                           .seller = player.info.name,
                           .price = number(words, 1),
                           .expires = unix_now() + 14 * DAY};
    std::vector<std::pair<std::int32_t, std::int64_t>> picks;
    // Picks come as "12:1,15:200", each the object and how many of it.
    for (const std::string& pick : text::split(words.size() > 2 ? words[2] : "", ",")) {
        const auto parts = text::split(pick, ":");
        const auto obj = saturated<std::int32_t>(number(parts, 0));
        const ItemRecord* item = belonging(player, obj);
        const std::int64_t count = number(parts, 1);
        if (!can_sell(player, item, count))
            return answer(player, "pkg_sell", false, "This cannot be sold now");
        package.items.push_back({item->id, item->enchant, count, item->aug1, item->aug2});
        picks.emplace_back(obj, count);
    }
    // Only when each pick has passed is anything taken. A refusal half way leaves the bag as it
    // was.
    for (const auto& [obj, count] : picks) remove(player, obj, count);
    house.rows.emplace_back(package);
    answer(player, "pkg_sell", true, "It is on sale now");
}

void make_order(House& house, Actor& player, const Words& words) {
    const std::int64_t item = number(words, 1), count = number(words, 3), price = number(words, 4);
    const auto sum = order_sum(count, price);
    // The whole sum is paid in advance, so the order can be filled while the buyer is away. `take`
    // stands last in the condition: no money is gone when one of the other tests fails.
    if (!sum || item < 1 || item > sample::LAST_ITEM || !take(player, MONEY, *sum))
        return answer(player, "order_new", false, "Not enough money");
    house.rows.emplace_back(AuctionOrder{.id = ++house.last_id,
                                         .item = static_cast<std::int32_t>(item),
                                         .least_enchant = saturated<std::int32_t>(number(words, 2)),
                                         .left = count,
                                         .total = count,
                                         .unit_price = price,
                                         .buyer = player.info.name,
                                         .expires = unix_now() + 14 * DAY});
    answer(player, "order_new", true, "");
}

void fill(World& world, House& house, Actor& player, const Words& words) {
    AuctionOrder* order = house.find<AuctionOrder>(number(words, 1));
    const auto obj = saturated<std::int32_t>(number(words, 2));
    const ItemRecord* item = belonging(player, obj);
    const std::int64_t count = number(words, 3);
    // The price must still be the one that the client showed, and no more can be brought than the
    // order has left.
    if (!order || !can_sell(player, item, count) || !fits(*order, *item) || count > order->left ||
        order->unit_price != number(words, 4))
        return answer(player, "order_fill", false, "Nobody wants this any more");
    const std::int64_t sum = count * order->unit_price;
    // A copy of the whole record, made before the bag changes, so the buyer gets the item with all
    // that belongs to it. Only the count is cut down, and it fits, as it isn't above that of the
    // pile.
    ItemRecord bought = *item;
    bought.count = static_cast<std::int32_t>(count);
    remove(player, obj, count);
    send_to(world, order->buyer, bought);
    // The buyer paid when he made the order, so nothing is taken from him now. The one who brings
    // the goods bears the tax.
    give(world, player, MONEY, sum - sale_tax(sum, TAX));
    order->left -= count;
    if (order->left == 0) house.remove(AuctionOrder(*order));
    answer(player, "order_fill", true, "");
}

// What the player has on sale comes back to him.
template <class T, class Return>
void end(House& house, Actor& player, const Words& words, const char* order, Return give_back) {
    const T* record = house.find<T>(number(words, 1));
    // Numbers can be sent by anybody, so the name decides whether this offer is his. Somebody
    // else's gets the same answer as one that is gone.
    if (!record || owner_of(*record) != player.info.name)
        return answer(player, order, false, "It is gone already");
    // A copy, since `remove` destroys the record that it is found by. The row goes first and only
    // then come the goods, so an offer is given back once.
    const T ended = *record;
    house.remove(ended);
    give_back(ended);
    answer(player, order, true, "");
}

// The first word names the order and the others are its arguments, with places that differ from
// order to order. An order that isn't known gets no reply.
void obey(World& world, House& house, Actor& player, const Words& words) {
    const std::string& order = words[0];
    // Read for all orders, though only some have an object or item there; otherwise it is -1 or
    // isn't used.
    const auto obj = saturated<std::int32_t>(number(words, 1));
    auto& favourites = player.extra<Favourites>().all;
    const auto hand_back = [&](const AuctionItem& item) {
        hand_out(world, player, item, item.amount);
    };
    if (order == "open") {
        // Page size, currency and tax come from the constants that the trade itself uses, so the
        // client can't show others.
        say(player, fmt::format("cfg|{}|3|C|6|{}|{}|0,0|0,0|0|0|0,0|||1|1|wt=1;wt_tax={}", PAGE,
                                MONEY, MONEY, TAX));
        say(player, "end|open");
    } else if (order == "list") {
        list(house, player, words);
    } else if (order == "sellable") {
        show_sellable(player);
    } else if (order == "fav") {
        show_favourites(player);
    } else if (order == "fav_add" || order == "fav_del") {
        // Adding removes the old entry too, so an item is in the list once, whatever its
        // enchantment. For "fav_del" this is already all.
        std::erase_if(favourites, [obj](const AuctionFavourite& f) { return f.item == obj; });
        if (order == "fav_add" && 1 <= obj && obj <= sample::LAST_ITEM) {
            const auto enchant =
                saturated<std::int32_t>(std::max<std::int64_t>(number(words, 2), 0));
            favourites.push_back(
                {obj, enchant, number(words, 3), saturated<std::int32_t>(number(words, 4))});
            // Each addition starts a timer of its own, also when it replaces an entry.
            find_seller(world, house, player, favourites.back());
        }
        answer(player, "fav", true, "");
        show_favourites(player);
    } else if (order == "hist") {
        // The number comes from the client, so it is brought into the range of the tables first.
        // The price is at least 9.
        const std::int64_t usual = std::max(worth(std::clamp(obj, 0, sample::LAST_ITEM)), 3) * 3;
        say(player, fmt::format("hist|{}|{}|2|{}|{}|{}|{}", obj, number(words, 2), usual, usual - 1,
                                usual + 1, MONEY));
        // The history is made up from the usual price: one sale a day ago and one four days ago,
        // with the number of days as the amount.
        for (const int day : {1, 4})
            say(player, fmt::format("sale|{};{};{};{}", unix_now() - day * DAY, day, usual, MONEY));
        say(player, "end|hist");
    } else if (order == "buy") {
        buy(world, house, player, words);
    } else if (order == "sell") {
        const ItemRecord* item = belonging(player, obj);
        // A plain sale offers the whole pile. If there is no such object the count is 0, which
        // `can_sell` refuses.
        sell(world, house, player, obj, item ? item->count : 0, number(words, 3), false);
    } else if (order == "sellb") {
        // Here the player chooses the count, and the price is the fifth word after the order.
        sell(world, house, player, obj, number(words, 2), number(words, 5), true);
    } else if (order == "pkg_sell") {
        sell_package(house, player, words);
    } else if (order == "order_new") {
        make_order(house, player, words);
    } else if (order == "order_fill") {
        fill(world, house, player, words);
    } else if (order == "pkg_buy") {
        const AuctionPackage* package = house.find<AuctionPackage>(number(words, 1));
        // As in `buy`, the price must be the one shown, and the money is taken last.
        if (!package || package->price != number(words, 2) || !take(player, MONEY, package->price))
            return answer(player, "pkg_buy", false, "Not enough money");
        for (const AuctionItem& item : package->items) hand_back(item);
        pay_out(world, package->seller, package->items[0].item, package->price);
        // After goods and payment, as both still read the package.
        house.remove(AuctionPackage(*package));
        answer(player, "pkg_buy", true, "");
    } else if (order == "refund") {
        end<AuctionLot>(house, player, words, "refund", hand_back);
    } else if (order == "pkg_refund") {
        end<AuctionPackage>(house, player, words, "pkg_refund", [&](const auto& package) {
            for (const AuctionItem& item : package.items) hand_back(item);
        });
    } else if (order == "order_cancel") {
        end<AuctionOrder>(house, player, words, "order_cancel", [&](const auto& wish) {
            // Only what is still open comes back, without tax: 70 left at 6 each give 420. The
            // rest has been spent on goods.
            give(world, player, MONEY, wish.left * wish.unit_price);
        });
    }
}

}  // namespace

// Of all players, and of those who are always there. For clients that know of it.
void add_auction(Scene& scene) {
    // The handlers share the outer pointer, while the inner one stays empty until the first
    // request. So the house, with its tables and goods, is built only if somebody uses it, and
    // then for all players.
    const auto house = std::make_shared<std::unique_ptr<House>>();  // since somebody has come
    scene.offer("auction");
    // What he has on sale waits for its buyers as long as he is away.
    scene.on_entry([house](World& world, Actor& player) {
        if (!*house) return;
        // Starts the wait for a buyer anew for each of his lots, with the full minute. Packages
        // have no such buyers.
        for (const AuctionRow& row : (*house)->rows)
            if (const auto* lot = std::get_if<AuctionLot>(&row);
                lot && lot->seller == player.info.name)
                find_buyer(world, **house, player, lot->id);
    });
    scene.on<BypassRequest>([house](World& world, Actor& player, const BypassRequest& wish) {
        const std::string_view mark = AuctionRequests::COMMAND;
        if (!wish.command.starts_with(mark)) return;
        if (!*house) *house = std::make_unique<House>();
        // What follows the mark is split at blanks, and the first word is then the order.
        obey(world, **house, player, text::split(wish.command.substr(mark.size()), " "));
    });
}

}  // namespace kv::realm
