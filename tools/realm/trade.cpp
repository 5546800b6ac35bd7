/*
 * Runs the exchange of items between two players, or between a player and a villager whose part is
 * played here. ask leaves an invitation with the other side, answer opens the trade through start,
 * offer adds items, and decide leads to confirm or calls the trade off. Both sides hold a Deal of
 * their own that names the other, and the two must be opened and cleared together. Items stay in
 * their owners' bags until both have confirmed, so confirm looks at them once more before it hands
 * them over.
 */
#include "trade/trade_messages.h"

#include <algorithm>
#include <map>
#include <set>

#include "realm/bag.h"
#include "realm/refusals.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// Between two players, as one of them sees it.
struct Deal {
    // Ids, not pointers: the other may have left, so he is looked up again for each request. A
    // partner of 0 means that no trade is open.
    std::int32_t asked_by{}, partner{};
    std::map<std::int32_t, std::int32_t> gives;  // counts by object
    // Once either side has confirmed, offer turns down additions from both, so nobody's agreement
    // is changed behind his back.
    bool confirmed = false;
};

struct Presents {
    std::set<std::int32_t> from;  // villagers
};

TradedItem some_of(const ItemRecord& item, std::int32_t count) {
    TradedItem some{{item}};
    some.count = count;
    return some;
}

void end(World& world, Actor& player, std::int32_t result) {
    Deal& deal = player.extra<Deal>();
    // If the partner can't be found, the player's own side is closed all the same.
    if (Actor* partner = world.find(deal.partner)) {
        partner->say(TradeEnd{result});
        partner->extra<Deal>() = {};
    }
    player.say(TradeEnd{result});
    deal = {};
}

void start(Actor& player, Actor& partner) {
    // Runs once from each side, so both get a fresh Deal and a list of what they themselves can
    // part with. A waiting invitation is forgotten with the old Deal.
    for (const auto& [one, other] : {std::pair{&player, &partner}, {&partner, &player}}) {
        one->extra<Deal>() = {.partner = other->obj_id};
        TradeStart start{other->obj_id, {}};
        for (const auto& [obj, item] : one->extra<Bag>().items)
            if (can_part_with(item)) start.items.push_back({{item}});
        one->say(start);
    }
}

void offer(Actor& player, Actor& partner, const OfferRequest& wish) {
    Deal& deal = player.extra<Deal>();
    const ItemRecord* item = belonging(player, wish.obj);
    if (!item || !can_part_with(*item) || deal.confirmed || partner.extra<Deal>().confirmed) return;
    std::int32_t& given = deal.gives[wish.obj];
    // With 3 of 10 already offered, 1 to 7 more will do. Subtracting keeps a huge count from
    // overflowing a sum, and if the pile has shrunk below what was offered, the rest is negative
    // and nothing passes.
    if (wish.count < 1 || wish.count > item->count - given) return;
    given += wish.count;
    player.say(OwnOffer{some_of(*item, wish.count)});
    player.say(TradeRest{some_of(*item, item->count - given)});
    partner.say(PartnerOffer{some_of(*item, wish.count)});
}

void hand_over(World& world, Actor& from, Actor& to) {
    for (const auto& [obj, count] : from.extra<Deal>().gives)
        hand_over(world, from, to, obj, count);
}

// He may have used or sold it meanwhile.
bool has_all(const Actor& player) {
    return std::ranges::all_of(player.extra<Deal>().gives, [&player](const auto& given) {
        const ItemRecord* item = belonging(player, given.first);
        return item && can_part_with(*item) && item->count >= given.second;
    });
}

void confirm(World& world, Actor& player, Actor& partner) {
    player.extra<Deal>().confirmed = true;
    partner.say(PartnerConfirmed{});
    if (!partner.extra<Deal>().confirmed) return;
    // Both sides are checked before anything moves, so a missing item stops the whole exchange and
    // not just one half of it.
    if (!has_all(player) || !has_all(partner)) {
        for (const Actor* one : {&player, &partner}) refuse(*one, IS_GONE);
        return end(world, player, 0);
    }
    // Noted when the trade goes through, so after one that was called off the villager still has
    // his present to give.
    if (!partner.line) player.extra<Presents>().from.insert(partner.obj_id);
    hand_over(world, player, partner);
    hand_over(world, partner, player);
    end(world, player, 1);
}

// Those who live here like to trade, too: they agree to everything, and once they give a potion.
void play_partner(World& world, Actor& player, std::int32_t partner) {
    constexpr std::int32_t POTION = 1060;
    Actor* person = world.find(partner);
    if (!person) return;
    start(player, *person);
    if (player.extra<Presents>().from.contains(partner)) return;
    const std::int32_t potion = give(world, *person, POTION).obj;
    // The player may have ended this trade before the delay is over, so the offer is made only if
    // he still trades with the same villager.
    const auto goes_on = [partner](Actor& with) { return with.extra<Deal>().partner == partner; };
    world.after(1500, player, [=](World& place, Actor& with) {
        Actor* giver = place.find(partner);
        if (giver && goes_on(with)) offer(*giver, with, {.obj = potion, .count = 1});
    });
}

void ask(World& world, Actor& player, const TradeRequest& wish) {
    Actor* other = world.find(wish.obj);
    if (!other || other == &player || other->person.npc_id) return player.say(ActionRefused{});
    if (other->extra<Refusals>().trades) return refuse(player, DECLINED);
    if (player.extra<Deal>().partner || other->extra<Deal>().partner)
        return refuse(player, IS_BUSY, other->info.name);
    // Somebody without a line can't answer an invitation, so the trade opens at once.
    if (!other->line) return play_partner(world, player, other->obj_id);
    other->extra<Deal>().asked_by = player.obj_id;
    other->say(TradeInvitation{player.obj_id});
}

void answer(World& world, Actor& player, const TradeAnswer& answer) {
    // The invitation is cleared as it is read, so it can be answered once. Either side may have
    // begun another trade since it was sent, hence the second look at both partners below.
    Actor* other = world.find(std::exchange(player.extra<Deal>().asked_by, 0));
    if (!other) return;
    if (!answer.yes || player.extra<Deal>().partner || other->extra<Deal>().partner)
        return refuse(*other, DECLINED);
    start(*other, player);
}

void decide(World& world, Actor& player, const TradeDecision& decision) {
    Actor* partner = world.find(player.extra<Deal>().partner);
    if (!partner) return;
    if (!decision.confirms) return end(world, player, 0);
    // A villager agrees just before the player's confirmation is handled, so confirm finds both
    // sides ready and goes straight on to the exchange.
    if (!partner->line) partner->extra<Deal>().confirmed = true;
    confirm(world, player, *partner);
}

}  // namespace

void add_trade(Scene& scene) {
    scene.on<TradeRequest>(ask);
    scene.on<TradeAnswer>(answer);
    scene.on<TradeDecision>(decide);
    scene.on<OfferRequest>([](World& world, Actor& player, const OfferRequest& wish) {
        if (Actor* partner = world.find(player.extra<Deal>().partner))
            offer(player, *partner, wish);
    });
    const auto leave = [](World& world, Actor& player) {
        if (player.extra<Deal>().partner) end(world, player, 0);
    };
    // leave needs the Deal to find the partner, so keep it registered ahead of withdraw<Deal>.
    scene.on_travel(leave);
    scene.on_exit(leave);
    scene.on_exit(withdraw<Deal>);
}

}  // namespace kv::realm
