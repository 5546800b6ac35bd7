/*
 * Runs the client's auction against a realm session and checks both ends by the player's real bag
 * and money. The client sends an order, the realm answers in chat lines that the fixture hands to
 * take_line(), and the result comes back through the settled signal. Each test then asks for the
 * item list anew and compares amounts, so a sale, a purchase and an order are followed to the
 * goods and the tax.
 */
#include <gtest/gtest.h>

#include "auction/auction.h"
#include "kit/bag_messages.h"
#include "net/world_messages.h"
#include "realm/bag.h"
#include "support/realm_session.h"

namespace kv {
namespace {

constexpr std::int32_t ARROW = 17;

// The auction of the client and that of the realm.
struct AuctionRoad : testing::Test {
    AuctionRoad() {
        EXPECT_TRUE(session.reach_characters() && session.enter_world());
        // Answers of the auction arrive as ordinary chat and the bag as an ItemList. Both have to
        // be connected before open(), or the rules it asks for could be missed and the wait below
        // would fail.
        session.net.packet.connect(auction, [this](ByteView body) {
            if (is<CreatureSay>(body)) auction.take_line(read<CreatureSay>(body).text);
            if (is<ItemList>(body)) bag = read<ItemList>(body).items;
        });
        auction.settled.connect(auction,
                                [this](const Auction::Result& result) { settled = result.good; });
        auction.open();
        EXPECT_TRUE(session.until([this] { return auction.config.extended; }));
    }
    // Members are destroyed in reverse order, settled and bag before the session. The connection
    // is closed first, so that no handler writes to them afterwards.
    ~AuctionRoad() override { session.net.close(); }

    // Asks for a fresh bag and returns null if the kind isn't in it or no list came. The pointer
    // leads into bag, which the next call clears, so copy what has to last, as the tests do with
    // the arrows.
    const ItemRecord* find(std::int32_t kind) {
        bag.clear();
        session.net.send(ItemListRequest{});
        session.until([this] { return !bag.empty(); });
        const auto found = std::ranges::find(bag, kind, &ItemRecord::id);
        return found == bag.end() ? nullptr : &*found;
    }
    // Empties the list first, so that a row left from an earlier query can't end the wait. The
    // first row must be of type T, otherwise std::get throws.
    template <class T>
    T first(AuctionQuery query) {
        auction.list = {};
        auction.ask_list(std::move(query));
        session.until([this] { return !auction.list.rows.empty(); }, 20);
        return std::get<T>(auction.list.rows.at(0));
    }
    // Takes the result out, so the next wait needs a new one. False means either a refusal or that
    // no result came in time.
    bool has_settled() {
        const bool came = session.until([this] { return settled.has_value(); });
        return came && *std::exchange(settled, {});
    }

    RealmSession session{realm::with("bag", "auction")};
    Auction& auction = session.tree.root().make<Auction>();
    std::vector<ItemRecord> bag;
    std::optional<bool> settled;
};

TEST_F(AuctionRoad, what_is_sold_comes_back_or_is_paid) {
    const ItemRecord arrows = *find(ARROW);
    const std::int64_t money = find(realm::MONEY)->count;
    EXPECT_TRUE(auction.sell_in_batches(arrows.obj, 100, MONEY, 30));
    EXPECT_TRUE(has_settled());
    // The goods leave the bag when they are put on sale, not when they are sold, and taking the
    // lot back returns all 100.
    EXPECT_EQ(find(ARROW)->count, arrows.count - 100);
    EXPECT_TRUE(auction.take_back(first<AuctionLot>({.type = "my"})));
    EXPECT_TRUE(has_settled());
    EXPECT_EQ(find(ARROW)->count, arrows.count);

    const auto order = first<AuctionOrder>({.type = "orders", .text = "17"});
    ASSERT_EQ(order.item, ARROW);
    EXPECT_TRUE(auction.fill(order, arrows.obj, 10));
    EXPECT_TRUE(has_settled());
    EXPECT_EQ(find(ARROW)->count, arrows.count - 10);
    EXPECT_GT(find(realm::MONEY)->count, money);
}

TEST_F(AuctionRoad, a_purchase_moves_money_and_goods) {
    const std::int64_t money = find(realm::MONEY)->count;
    const auto lot = first<AuctionLot>({.most_price = 5000});
    EXPECT_TRUE(auction.buy(lot, lot.amount));
    EXPECT_TRUE(has_settled());
    // In batches the price is for one piece and is multiplied by the amount; otherwise it is for
    // the whole lot.
    EXPECT_EQ(find(realm::MONEY)->count,
              money - (lot.in_batches ? lot.price * lot.amount : lot.price));
    EXPECT_TRUE(find(lot.item));
    // The client still takes the order, since it knows nothing of the lot's end. It is the realm
    // that refuses, and that arrives as a bad result.
    EXPECT_TRUE(auction.buy(lot, lot.amount));
    EXPECT_FALSE(has_settled()) << "it is gone";
}

TEST_F(AuctionRoad, an_order_brings_the_goods_to_its_buyer) {
    const ItemRecord arrows = *find(ARROW);
    const std::int64_t money = find(realm::MONEY)->count;
    EXPECT_TRUE(auction.make_order(ARROW, 0, 20, 50));
    EXPECT_TRUE(has_settled());
    // The buyer pays in advance: 20 pieces at 50 are 1000.
    EXPECT_EQ(find(realm::MONEY)->count, money - 1000);
    auto order = first<AuctionOrder>({.type = "my"});
    order.mine = false;  // so that he can sell to himself
    EXPECT_TRUE(auction.fill(order, arrows.obj, 20));
    EXPECT_TRUE(has_settled());
    EXPECT_EQ(find(ARROW)->count, arrows.count);
    // He paid 1000 as the buyer and got 950 as the seller, so the tax is 50, or 5%.
    EXPECT_EQ(find(realm::MONEY)->count, money - 50) << "the tax is gone";
}

TEST_F(AuctionRoad, a_favourite_is_announced) {
    std::optional<AuctionLot> came;
    auction.favourite_came.connect(auction, [&came](const AuctionLot& lot) { came = lot; });
    EXPECT_TRUE(auction.add_favourite({.item = 48, .most_price = 1700, .currency = MONEY}));
    EXPECT_TRUE(session.until([&came] { return came.has_value(); }, 200));
    // value_or keeps the check harmless when the wait above has failed and came is empty.
    EXPECT_EQ(came.value_or(AuctionLot()).price, 1700);
}

}  // namespace
}  // namespace kv
