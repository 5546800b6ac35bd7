/*
 * Trades with a realm by sending it messages and checks the outcome in the bag rather than on
 * screen. A fixture names the parts of the realm it needs and enters the world in its constructor;
 * the tests then send requests and wait for answers with hears(). After a purchase or a sale the
 * next owned() asks for the item list again, and the counts in it show whether the realm has
 * carried the request out or refused it. The last test puts two players into one realm.
 */
#include <fmt/format.h>

#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "net/game_messages.h"
#include "net/ground_item_messages.h"
#include "net/world_messages.h"
#include "realm/bag.h"
#include "realm/crafts.h"
#include "realm/world.h"
#include "social/chat_messages.h"
#include "social/mail_messages.h"
#include "support/realm_session.h"
#include "trade/exchange_messages.h"
#include "trade/recipe_messages.h"
#include "trade/shop_messages.h"
#include "trade/store_messages.h"
#include "trade/trade_messages.h"
#include "trade/warehouse_messages.h"

namespace kv {
namespace {

// What the realm says that the player has, after all that it has told before.
struct Road : testing::Test {
    // EXPECT, because ASSERT returns from the function and cannot be used in a constructor. The
    // body of the test therefore still runs when entering has failed.
    explicit Road(realm::Scene scene) : session(std::move(scene)) {
        EXPECT_TRUE(session.reach_characters() && session.enter_world());
    }
    // Asks anew at each call and adds up the piles of the item, leaving out what is equipped. If
    // no list comes the result is 0, the same as for an item that is not there.
    std::int64_t owned(std::int32_t id) {
        session.net.send(ItemListRequest{});
        const auto list = session.hears<ItemList>([](const ItemList&) { return true; });
        std::int64_t count = 0;
        // The loop refers to a member of a temporary list, which keeps the whole list alive until
        // the loop ends.
        for (const ItemRecord& item : list.value_or(ItemList{}).items)
            if (item.id == id && !item.equipped) count += item.count;
        return count;
    }
    // Sends a command and returns a message of the wanted kind. If none comes the caller gets an
    // empty one, so its contents have to be checked before they are used.
    template <class Message>
    Message ask(const std::string& command) {
        session.net.send(BypassRequest{command});
        return session.hears<Message>([](const Message&) { return true; }).value_or(Message{});
    }

    RealmSession session;
};

constexpr std::int32_t POTION = 1060;

struct ShopRoad : Road {
    ShopRoad() : Road(realm::with("bag", "shop")) {}
};

TEST_F(ShopRoad, what_is_bought_and_sold_is_paid_for) {
    // Taken before the trade, so that the checks work with differences and not with what the bag
    // happens to hold at the start.
    const std::int64_t money = owned(realm::MONEY), potions = owned(POTION);
    const auto offers = ask<BuyList>("shop buy");
    EXPECT_EQ(offers.money, money);
    const auto offer = std::ranges::find(offers.wares, POTION, &Ware::id);
    // Stops here if the potion is not offered, as the iterator is followed below.
    ASSERT_NE(offer, offers.wares.end());
    session.net.send(BuyRequest{offers.list, {{POTION, 10}}});
    EXPECT_EQ(owned(POTION), potions + 10);
    EXPECT_EQ(owned(realm::MONEY), money - 10 * offer->price);

    // The two lines together cost too much, and then the request fails whole: the potions do not
    // come either.
    session.net.send(BuyRequest{offers.list, {{POTION, 5000}, {177, 5000}}});
    EXPECT_EQ(owned(POTION), potions + 10) << "nobody can pay that";

    // Asked after the purchase, so that the pile holds the ten new potions and gives the object id
    // to sell by.
    const auto demand = ask<SellList>("shop sell");
    const auto pile = std::ranges::find(demand.wares, POTION, &Ware::id);
    ASSERT_NE(pile, demand.wares.end());
    EXPECT_EQ(pile->count, potions + 10);
    // Two lines name one pile: 4 are sold, while 5000 is more than there is and brings nothing.
    // That leaves 10 - 4 = 6 above the start and pays for 4.
    session.net.send(SellRequest{{{pile->obj, POTION, 4}, {pile->obj, POTION, 5000}}});
    EXPECT_EQ(owned(POTION), potions + 6);
    EXPECT_EQ(owned(realm::MONEY), money - 10 * offer->price + 4 * pile->price);
}

constexpr std::int32_t REGRET = 7125;

// A part of a scene can be a function, which with() takes beside the named ones. This one gives
// the player five of the item when he enters the world.
void add_errand(realm::Scene& scene) {
    scene.on_entry(
        [](realm::World& world, realm::Actor& player) { realm::give(world, player, REGRET, 5); });
}

struct ErrandRoad : Road {
    ErrandRoad()
        : Road(realm::with("bag", add_errand, "shop", "auction", "post", "ground_items")) {}
};

// The item has to be missing from the lists for selling, sending and the auction, and requests
// that name it all the same must change nothing.
TEST_F(ErrandRoad, what_somebody_waits_for_can_neither_be_sold_nor_lost) {
    session.net.send(ItemListRequest{});
    std::int32_t obj = 0;
    // Returning false makes hears() go on waiting until a list has the item; its object id is
    // needed for the requests below.
    ASSERT_TRUE(session.hears<ItemList>([&obj](const ItemList& list) {
        for (const ItemRecord& item : list.items)
            if (item.id == REGRET) obj = item.obj;
        return obj != 0;
    }));

    const auto demand = ask<SellList>("shop sell");
    // Without this an empty list would pass the next check too.
    EXPECT_FALSE(demand.wares.empty());
    EXPECT_EQ(std::ranges::count(demand.wares, REGRET, &Ware::id), 0);
    session.net.send(SendableItemsRequest{});
    const auto sendable =
        session.hears<SendableItems>([](const SendableItems& list) { return !list.items.empty(); });
    ASSERT_TRUE(sendable);
    EXPECT_EQ(std::ranges::count(sendable->items, REGRET, &ItemRecord::id), 0);
    session.net.send(BypassRequest{"interface?auc_sellable"});
    // The auction answers in a chat line. Both conditions are in the predicate, so a line that
    // does contain the object id is not accepted, and the check fails unless another one comes.
    EXPECT_TRUE(session.hears<CreatureSay>([obj](const CreatureSay& line) {
        return line.text.starts_with("AUC:sellb|") &&
               line.text.find(std::to_string(obj)) == std::string::npos;
    }));

    // Five ways to get rid of one: selling, dropping, destroying and two auction commands. None is
    // checked by itself; the count of 5 at the end covers them together.
    session.net.send(SellRequest{{{obj, REGRET, 1}}});
    session.net.send(DropItemRequest{.obj = obj, .count = 1});
    session.net.send(DestroyItem{obj, 1});
    session.net.send(BypassRequest{fmt::format("interface?auc_sell {} {} 100", obj, realm::MONEY)});
    session.net.send(
        BypassRequest{fmt::format("interface?auc_sellb {} 5 {} 1 100", obj, realm::MONEY)});
    EXPECT_EQ(owned(REGRET), 5);
}

TEST(Prices, are_those_of_what_a_thing_is_made_of) {
    constexpr std::int32_t SCROLL = 951, LESSER = 955;  // four of them and 20'000 are exchanged
    EXPECT_EQ(realm::price_of(SCROLL), 4 * realm::price_of(LESSER) + 20'000);
    EXPECT_GT(realm::price_of(398), realm::price_of(374)) << "mail and a tunic";
}

struct WarehouseRoad : Road {
    WarehouseRoad() : Road(realm::with("bag", "warehouse")) {}
};

TEST_F(WarehouseRoad, what_is_stored_can_be_fetched) {
    const std::int64_t money = owned(realm::MONEY), potions = owned(POTION);
    const auto bag = ask<DepositList>("warehouse store");
    const auto pile = std::ranges::find(bag.items, POTION, &StoredItem::id);
    ASSERT_NE(pile, bag.items.end());
    // The deposit names the pile by its object id in the bag. Besides the 20 potions a fee of 30
    // is taken.
    session.net.send(DepositRequest{{{pile->obj, 20}}});
    EXPECT_EQ(owned(POTION), potions - 20);
    EXPECT_EQ(owned(realm::MONEY), money - 30);

    const auto store = ask<WithdrawalList>("warehouse fetch");
    ASSERT_EQ(store.items.size(), 1);
    EXPECT_EQ(store.items[0].count, 20);
    // In the warehouse the pile is fetched by stored_obj, not by the id it had in the bag. 15 of
    // the 20 come back, so the bag is 5 short of the start and 5 stay behind.
    session.net.send(WithdrawalRequest{{{store.items[0].stored_obj, 15}}});
    EXPECT_EQ(owned(POTION), potions - 5);
    EXPECT_EQ(ask<WithdrawalList>("warehouse fetch").items.at(0).count, 5);
}

TEST_F(WarehouseRoad, another_character_gets_what_is_sent) {
    const auto others = ask<FreightReceivers>("warehouse send").receivers;
    ASSERT_FALSE(others.empty());
    // What can be sent is asked for with a receiver, so the list of receivers has to come first.
    session.net.send(FreightListRequest{others[0].obj});
    const auto bag = session.hears<FreightList>([](const auto&) { return true; });
    ASSERT_TRUE(bag);
    const auto pile = std::ranges::find(bag->items, POTION, &FreightList::Item::id);
    ASSERT_NE(pile, bag->items.end());
    const std::int64_t potions = owned(POTION);
    session.net.send(FreightRequest{others[0].obj, {{pile->obj, 3}}});
    EXPECT_EQ(owned(POTION), potions - 3);

    // Goes back to the choice of characters and enters again as number 1, for whom the potions
    // were meant. The realm has to confirm the restart before the world is left.
    session.net.send(RequestRestart{});
    ASSERT_TRUE(session.hears<RestartResponse>([](const auto&) { return true; }));
    session.net.leave_world();
    ASSERT_TRUE(session.enter_world(1));
    // What was sent turns up in the ordinary fetch list of the other character, as a single entry
    // of three potions.
    const auto store = ask<WithdrawalList>("warehouse fetch");
    ASSERT_EQ(store.items.size(), 1);
    EXPECT_EQ(store.items[0].count, 3);
}

struct ExchangeRoad : Road {
    ExchangeRoad() : Road(realm::with("bag", "exchange")) {}
};

TEST_F(ExchangeRoad, things_become_other_things) {
    const auto page = ask<ExchangePage>("exchange");
    ASSERT_FALSE(page.exchanges.empty());
    const Exchange& first = page.exchanges[0];
    const auto& gives = first.products.at(0);
    const auto& takes = first.ingredients.at(0);
    const std::int64_t before = owned(takes.id);
    // The two marks are handed back as the page gave them. The exchange is done twice over, so
    // both sides count double; the check of the product also relies on the player having none of
    // it before.
    session.net.send(ExchangeRequest{page.list, first.id, 2, first.mark_a, first.mark_b});
    EXPECT_EQ(owned(gives.id), 2 * gives.count);
    EXPECT_EQ(owned(takes.id), before - 2 * takes.count);
    // 1000 times over cannot be paid, and the request is then refused whole instead of being cut
    // to what is possible.
    session.net.send(ExchangeRequest{page.list, first.id, 1000, first.mark_a, first.mark_b});
    EXPECT_EQ(owned(gives.id), 2 * gives.count) << "nobody has so many";
}

struct RecipeRoad : Road {
    RecipeRoad() : Road(realm::with("bag", "recipes")) {
        // The result is dropped: the call is made for the list that it takes in, so that a later
        // owned() does not read the old one.
        owned(0);  // what he came with, before he got the materials
    }
};

TEST_F(RecipeRoad, things_are_made_of_other_things) {
    constexpr std::int32_t RECIPE = 1;
    const auto& [material, count] = realm::craft_of(RECIPE)->materials.at(0);
    const std::int32_t product = realm::craft_of(RECIPE)->product;
    const std::int64_t before = owned(material);
    session.net.send(CraftRequest{RECIPE});
    // Answers with a negative result are passed over while waiting for the outcome.
    const auto answer = session.hears<CraftAnswer>([](const auto& it) { return it.result >= 0; });
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->result, CraftAnswer::MADE);
    // Making the thing must have cost mana.
    EXPECT_LT(answer->mana, answer->max_mana);
    EXPECT_EQ(owned(material), before - count);
    EXPECT_EQ(owned(product), 1);
}

struct StoreRoad : Road {
    StoreRoad() : Road(realm::with("bag", "recipes", "stores")) {
        owned(0);  // what he came with, before he got the materials
    }
    // Waits for the sign of a store, acts on its owner and returns the store that opens. The wait
    // for the store uses a step of 50 ms, to leave time for the way there. If no sign or store
    // comes the result is an empty store, which the callers rule out by checking its lines.
    template <class Sign, class Store>
    Store visit() {  // he walks there
        constexpr double STEP_MS = 50;
        const auto sign = session.hears<Sign>([](const auto&) { return true; });
        for (int i = 0; i < 2; ++i) session.net.send(ActionRequest{sign.value_or(Sign{}).owner});
        return session.hears<Store>([](const auto&) { return true; }, STEP_MS).value_or(Store{});
    }
};

TEST_F(StoreRoad, people_sell_what_they_show) {
    const auto store = visit<SellingSign, SellingStore>();
    ASSERT_FALSE(store.lines.empty());
    const SellingStore::Line& line = store.lines[0];
    const std::int64_t before = owned(line.id), money = owned(realm::MONEY);
    session.net.send(StorePurchase{store.owner, {{line.obj, 10, line.price}}});
    EXPECT_EQ(owned(line.id), before + 10);
    EXPECT_EQ(owned(realm::MONEY), money - 10 * line.price);
    // A purchase carries the price that the buyer has seen. With 1 instead of the real price
    // nothing is sold, and the count stays at ten above the start.
    session.net.send(StorePurchase{store.owner, {{line.obj, 10, 1}}});
    EXPECT_EQ(owned(line.id), before + 10) << "that is not the price";
}

TEST_F(StoreRoad, people_make_things_for_others) {
    const auto shop = visit<WorkshopSign, Workshop>();
    ASSERT_FALSE(shop.lines.empty());
    const auto& [recipe, price] = shop.lines[0];
    const std::int64_t money = owned(realm::MONEY);
    // The order repeats the recipe and the price from the line of the shop, and the same price is
    // then missing from the purse.
    session.net.send(WorkshopOrder{shop.owner, recipe, price});
    EXPECT_EQ(owned(realm::craft_of(recipe)->product), 1);
    EXPECT_EQ(owned(realm::MONEY), money - price);
}

TEST_F(StoreRoad, the_player_keeps_one_himself) {
    // Action 10 brings up the setup of the player's own store, whose offers are the things he can
    // sell.
    session.net.send(ActionUse{10});
    const auto setup = session.hears<SellingSetup>([](const auto&) { return true; });
    ASSERT_TRUE(setup && !setup->offers.empty());
    const StoreLine& thing = setup->offers[0];
    // The text goes before the store is opened, so that the sign has it when it appears.
    session.net.send(SellingText{{"Cheap"}});
    session.net.send(OpenSelling{false, {{thing.obj, 1, 5}}});
    const std::int32_t me = session.net.player_obj_id();
    // Other people in this scene have signs too, so the right one is picked by its owner.
    const auto sign = session.hears<SellingSign>([&](const auto& it) { return it.owner == me; });
    ASSERT_TRUE(sign);
    EXPECT_EQ(sign->text, "Cheap");

    // Starts with SIT, so that STAND at the end can only have come from the realm. If several
    // changes arrive, the last one counts.
    std::int32_t posture = WaitTypeChange::SIT;
    session.net.packet.connect(session.tree.root(), [&](ByteView body) {
        if (is<WaitTypeChange>(body)) posture = read<WaitTypeChange>(body).kind;
    });
    session.net.send(CloseSelling{});
    session.net.send(ActionUse{});  // sits or stands
    // The count does not matter here; waiting for the list lets messages sent before it reach the
    // handler above.
    owned(POTION);
    EXPECT_EQ(posture, WaitTypeChange::STAND);
}

TEST_F(StoreRoad, somebody_buys_what_is_not_too_dear) {
    session.net.send(ActionUse{10});
    const auto setup = session.hears<SellingSetup>([](const auto&) { return true; });
    ASSERT_TRUE(setup && setup->offers.size() > 1);
    const StoreLine &cheap = setup->offers[0], &dear = setup->offers[1];
    const std::int64_t money = owned(realm::MONEY);
    // The dear thing stands first, so the buyer has to pass over it to reach the other. One coin
    // more in the purse means that the cheap one was sold and the dear one was not.
    session.net.send(OpenSelling{false, {{dear.obj, 1, 900'000'000}, {cheap.obj, 1, 1}}});
    constexpr int BUYS = 379;
    EXPECT_TRUE(
        session.hears<ServerMessage>([](const auto& said) { return said.id == BUYS; }, 500));
    EXPECT_EQ(owned(realm::MONEY), money + 1);
}

TEST(StoreSigns, can_be_read_again_after_a_journey) {
    RealmSession anna(realm::with("stores", "towns"));
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    // Goes away and comes back. Each teleport has to be heard before the next command is sent, and
    // the sign awaited afterwards shows that the realm tells of the stores once more.
    for (const char* journey : {"goto 2", "goto 1"}) {
        anna.net.send(BypassRequest{journey});
        ASSERT_TRUE(anna.hears<TeleportNotice>([](const auto&) { return true; }));
    }
    EXPECT_TRUE(anna.hears<SellingSign>([](const auto& sign) { return !sign.text.empty(); }));
}

// Somebody who lives in the realm, and gives a potion for whatever he gets.
struct PartnerRoad : Road {
    // The last part of the scene is a function that adds the partner, whom the test then finds by
    // name.
    PartnerRoad()
        : Road(realm::with("bag", "trade", [](realm::Scene& scene) {
              scene.people.push_back({.who = {.name = "Ysolde", .pos = {90, 0, 0}, .max_hp = 600}});
          })) {}
};

TEST_F(PartnerRoad, both_sides_of_a_trade_change_hands) {
    // A trade is asked for by object id, which comes with the description of the partner.
    const auto who = session.hears<PlayerInfo>([](const auto& it) { return it.name == "Ysolde"; });
    ASSERT_TRUE(who);
    const std::int64_t money = owned(realm::MONEY), potions = owned(POTION);
    session.net.send(TradeRequest{who->obj_id});
    const auto start = session.hears<TradeStart>([](const auto&) { return true; });
    ASSERT_TRUE(start);
    // The start of the trade lists what the player can offer. Money is an item there like the
    // others and is offered by its object id.
    const auto purse = std::ranges::find(start->items, realm::MONEY, &TradedItem::id);
    ASSERT_NE(purse, start->items.end());
    session.net.send(OfferRequest{.obj = purse->obj, .count = 500});
    // The partner's potion has to be on the table before the decision below, which then accepts
    // both offers.
    EXPECT_TRUE(
        session.hears<PartnerOffer>([](const auto& offer) { return offer.item.id == POTION; }, 50));
    session.net.send(TradeDecision{true});
    // Result 1 stands for a trade that was carried out, so an end for another reason does not
    // pass.
    EXPECT_TRUE(session.hears<TradeEnd>([](const auto& end) { return end.result == 1; }));
    EXPECT_EQ(owned(realm::MONEY), money - 500);
    EXPECT_EQ(owned(POTION), potions + 1);
}

// --- two players ---

struct Trader : RealmSession {
    using RealmSession::RealmSession;
    // Asks the realm at each call; if no list comes the bag counts as empty.
    std::vector<ItemRecord> bag() {
        net.send(ItemListRequest{});
        return hears<ItemList>([](auto&) { return true; }).value_or(ItemList{}).items;
    }
    // Returns a copy of the first pile of the item, which later changes in the bag do not touch.
    // It does not add up several piles as owned() does.
    ItemRecord pile(std::int32_t id) {
        for (const ItemRecord& item : bag())
            if (item.id == id) return item;
        // The count is set to 0 outright, so that differences come out right for an item that is
        // not there.
        return {.count = 0};
    }
};

TEST(TradeRoad, two_players_get_what_each_has_offered) {
    // The second session joins the realm of the first instead of making its own, so the two can
    // meet. Declared later, it is also destroyed first, while the other still exists.
    Trader anna{realm::with("bag", "trade")}, otto{anna.realm};
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());
    const ItemRecord money = anna.pile(MONEY), potions = otto.pile(POTION);
    const auto hers = anna.pile(POTION).count;

    // From here on each side waits for the other's step to arrive before it takes the next. The
    // two sessions share no other order, so without the waits an offer could be sent before the
    // trade is open.
    anna.net.send(TradeRequest{otto.net.player_obj_id()});
    ASSERT_TRUE(otto.hears<TradeInvitation>([](auto&) { return true; }));
    otto.net.send(TradeAnswer{true});
    ASSERT_TRUE(anna.hears<TradeStart>([](auto&) { return true; }));
    anna.net.send(OfferRequest{.obj = money.obj, .count = 500});
    const auto offered = otto.hears<PartnerOffer>([](auto&) { return true; });
    ASSERT_TRUE(offered);
    EXPECT_EQ(offered->item.count, 500);
    otto.net.send(OfferRequest{.obj = potions.obj, .count = 3});
    ASSERT_TRUE(anna.hears<PartnerOffer>([](auto&) { return true; }));
    // One yes is not enough: the other side is told of it, and the trade ends after the second.
    anna.net.send(TradeDecision{true});
    ASSERT_TRUE(otto.hears<PartnerConfirmed>([](auto&) { return true; }));
    otto.net.send(TradeDecision{true});
    ASSERT_TRUE(anna.hears<TradeEnd>([](auto&) { return true; }));

    // The counts are asked for anew and compared with those from before the trade: her 500 coins
    // are gone, and the 3 potions that she gained are the 3 that he lost.
    EXPECT_EQ(anna.pile(MONEY).count, money.count - 500);
    EXPECT_EQ(anna.pile(POTION).count, hers + 3);
    EXPECT_EQ(otto.pile(POTION).count, potions.count - 3);
}

}  // namespace
}  // namespace kv
