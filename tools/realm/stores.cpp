/*
 * Lets players sell, buy and craft for each other from stores of their own, and keeps four
 * residents who do the same without running out. A store is the kind in info.private_store
 * together with the lines and the text in Stall: a setup message lists what can be offered, a
 * begin function turns the player's choice into lines, and open() makes them public. Visitors get
 * the lines from show_store(), and their orders are checked afresh by line_for(), because the
 * goods stay in the owner's bag and may have changed. forget() takes what was traded off the lines
 * and closes an emptied store.
 */
#include <algorithm>

#include "activities/duel_messages.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "realm/accounts.h"
#include "realm/bag.h"
#include "realm/crafts.h"
#include "realm/refusals.h"
#include "realm/world.h"
#include "trade/shop_messages.h"
#include "trade/store_messages.h"
#include "trade/warehouse_messages.h"

namespace kv::realm {
namespace {

// Stored as a number in info.private_store, where CLOSED being 0 lets a plain test tell whether a
// store is open.
enum Kind : std::uint8_t { CLOSED = 0, SELLING = 1, BUYING = 3, WORKSHOP = 5, ALL_AT_ONCE = 8 };

// What a player offers while he sits there. What he sells stays in his bag until then.
struct Stall {
    std::string text;
    std::vector<StoreLine> lines;
    // Tells one opening from the next, so that a timer set for an earlier store notices that it is
    // gone.
    int openings = 0;  // so far
};

// Those who live here, and never run out of anything.
struct Keeper {
    Person person;
    Kind kind;
    std::string text;
    // A pattern without object numbers; settle() works on a copy and fills them in.
    std::vector<StoreLine> lines;
};
const std::vector<Keeper>& keepers() {
    static const std::vector<Keeper> KEEPERS{
        {{.who = {.name = "Oda",
                  .sex = 1,
                  .pos = {-60, -330, 0},
                  .paperdoll = wearing({{CHEST, 806}, {LEGS, 63}, {FEET, 64}}),
                  .max_hp = 600}},
         SELLING,
         "Arrows, potions",
         {{.id = 17, .count = 2000, .price = 3},
          {.id = 1060, .count = 50, .price = 60},
          {.id = 1463, .count = 800, .price = 18}}},
        {{.who = {.name = "Sten",
                  .pos = {30, -330, 0},
                  .paperdoll = wearing({{CHEST, 398}, {LEGS, 399}, {FEET, 400}}),
                  .max_hp = 600}},
         ALL_AT_ONCE,
         "A traveller's things, all or nothing",
         {{.id = 120, .enchant = 3, .price = 9000}, {.id = 1061, .count = 5, .price = 150}}},
        {{.who = {.name = "Runa",
                  .sex = 1,
                  .pos = {120, -330, 0},
                  .paperdoll = wearing({{CHEST, 62}, {LEGS, 63}, {FEET, 64}}),
                  .max_hp = 600}},
         BUYING,
         "I buy potions",
         {{.id = 1060, .count = 100, .price = 45},
          {.id = 728, .count = 20, .price = 180},
          {.id = 65, .count = 40, .price = 20}}},
        {{.who = {.name = "Halvar",
                  .pos = {210, -330, 0},
                  .paperdoll = wearing({{RIGHT_HAND, 120}, {CHEST, 398}, {LEGS, 399}, {FEET, 400}}),
                  .max_hp = 900,
                  .max_mp = 600}},
         WORKSHOP,
         "Your iron, my fire",
         {{.recipe = 1, .price = 1500}, {.recipe = 3, .price = 1200}, {.recipe = 4, .price = 900}}},
    };
    return KEEPERS;
}

bool lives_here(const Actor& owner) { return !owner.line; }

// The kind of store decides the type of the message, so tell has to take several: open() passes
// one that reaches everybody, tell_signs() one for a single player. A closed store sends nothing.
void tell_sign(const Actor& owner, Stall& stall, const auto& tell) {
    const StoreSign sign{owner.obj_id, stall.text};
    const int kind = owner.info.private_store;
    if (kind == SELLING || kind == ALL_AT_ONCE) tell(SellingSign{sign});
    if (kind == BUYING) tell(BuyingSign{sign});
    if (kind == WORKSHOP) tell(WorkshopSign{sign});
}

// Replaces whatever lines the store had before. The kind has to be set before tell_sign() runs,
// since the sign is chosen by it. The dead are refused before anything changes.
void open(World& world, Actor& owner, Kind kind, std::vector<StoreLine> lines) {
    if (owner.info.hp <= 0) return owner.say(ActionRefused{});
    Stall& stall = owner.extra<Stall>();
    stall.lines = std::move(lines);
    ++stall.openings;
    owner.info.private_store = kind;
    owner.sits = true;
    world.show(owner);
    world.tell_all(WaitTypeChange{owner.obj_id, WaitTypeChange::SIT, {}});
    tell_sign(owner, stall, [&world](const auto& sign) { world.tell_all(sign); });
}

void close(World& world, Actor& owner) {
    if (owner.info.private_store == CLOSED) return;
    // The lines and the text stay in the Stall; this alone keeps them from being traded, as
    // line_for() tests it.
    owner.info.private_store = CLOSED;
    world.show(owner);
}

// Runs at each entry, but passes over a keeper whose store is already open, so he gets his goods
// once.
void settle(World& world, Actor&) {
    for (const Keeper& keeper : keepers()) {
        Actor* owner = world.find(std::string_view(keeper.person.who.name));
        if (!owner || owner->info.private_store != CLOSED) continue;
        auto lines = keeper.lines;
        if (keeper.kind == SELLING || keeper.kind == ALL_AT_ONCE)
            for (StoreLine& line : lines) {
                // buy() hands over the very object that a line names, so the goods must really lie
                // in his bag, and the line gets the object's number. Buyers and workshops need
                // none.
                ItemRecord& item = give(world, *owner, line.id, line.count);
                item.enchant = line.enchant;
                line.obj = item.obj;
            }
        // Set before open(), which sends the text out on the sign.
        owner->extra<Stall>().text = keeper.text;
        open(world, *owner, keeper.kind, std::move(lines));
    }
}

// Also after each journey: the client has forgotten them with their owners.
void tell_signs(World& world, Actor& player) {
    for (Actor& owner : world.actors())
        tell_sign(owner, owner.extra<Stall>(), [&player](const auto& sign) { player.say(sign); });
}

// What he has on offer stays with him, and he with his store.
template <class... Wishes>
bool must_close_for(Actor& player, ByteView wish) {
    return player.info.private_store && (is<Wishes>(wish) || ...);
}

// The client asks whether to close it.
bool is_free(Actor& player, ByteView wish) {
    constexpr std::int32_t CLOSE_FIRST = 1065;
    // These would lead the owner away from his store or take things out of the bag that he sells
    // from. True means that he is free to do as he wishes.
    if (!must_close_for<MoveRequest, AttackRequest, SkillRequest, DuelRequest, DropItemRequest,
                        DestroyItem, CrystallizeItem, SellRequest, DepositRequest, FreightRequest>(
            player, wish))
        return true;
    player.say(MessageNumber{CLOSE_FIRST});
    return false;
}

// --- a player sets his up ---

void set_up(Actor& player, Kind kind) {
    // Both messages are filled in one pass, and the kind decides at the end which one goes out. A
    // buyer thus chooses from kinds that he carries himself.
    SellingSetup setup{.all_at_once = kind == ALL_AT_ONCE, .money = purse(player)};
    BuyingSetup wanted{.money = setup.money};
    for (const auto& [obj, item] : player.extra<Bag>().items) {
        if (item.id == MONEY || !can_part_with(item)) continue;
        const StoreLine line{.obj = obj,
                             .id = item.id,
                             .body = item.body,
                             .count = item.count,
                             .enchant = item.enchant,
                             .usual = price_of(item.id)};
        setup.offers.push_back({{line}});
        wanted.offers.push_back({line});
    }
    kind == BUYING ? player.say(wanted) : player.say(setup);
}

void set_up_workshop(Actor& player, RecipeKind book) {
    WorkshopSetup setup;
    for (const std::int32_t recipe : learned(player, book))
        setup.offers.push_back({{.recipe = recipe}});
    player.say(setup);
}

void act(World& world, Actor& player, const ActionUse& use) {
    enum : std::int32_t {
        SIT_OR_STAND,
        SELL = 10,
        BUY = 28,
        FORGE = 37,
        CRAFT = 51,
        SELL_ALL = 61
    };
    constexpr std::int32_t STORES[]{SELL, BUY, FORGE, CRAFT, SELL_ALL};
    if (player.person.mount && std::ranges::count(STORES, use.action) > 0)
        return refuse(player, IN_THE_SADDLE);
    // Sitting down or standing up gives up the store; without one close() does nothing.
    if (use.action == SIT_OR_STAND) close(world, player);
    if (use.action == SELL) set_up(player, SELLING);
    if (use.action == SELL_ALL) set_up(player, ALL_AT_ONCE);
    if (use.action == BUY) set_up(player, BUYING);
    if (use.action == FORGE) set_up_workshop(player, RecipeKind::dwarven);
    if (use.action == CRAFT) set_up_workshop(player, RecipeKind::common);
}

// What is sold out or bought is gone, and with the last of it the store.
void forget(World& world, Actor& owner, StoreLine& line, int count) {
    if (lives_here(owner)) return;
    auto& lines = owner.extra<Stall>().lines;
    line.count -= count;
    // Erasing moves or destroys the element that line refers to, so callers must not use it after
    // this call.
    std::erase_if(lines, [](const StoreLine& it) { return it.count == 0; });
    if (lines.empty()) close(world, owner);
}

// From time to time somebody of the village buys a piece that is not too dear.
void await_customer(World& world, Actor& owner) {
    constexpr int PAUSE_MS = 40'000;
    // If the store was closed and opened again meanwhile, the new opening has a timer of its own.
    // Without this number the old one would go on beside it and bring twice the customers.
    const int opening = owner.extra<Stall>().openings;
    world.after(PAUSE_MS, owner, [opening](World& now, Actor& same) {
        constexpr std::int32_t BUYS = 379;
        // begin_selling() awaits a customer for an all-or-nothing store too, but that ends here,
        // so no single piece is bought out of it.
        if (same.info.private_store != SELLING || same.extra<Stall>().openings != opening) return;
        auto& lines = same.extra<Stall>().lines;
        // Takes the first line whose object is still in the bag and whose price is within
        // value_of(): a thing with a plain price of 3600 at +3 goes for up to 4680, one that is
        // given away only for 0.
        const auto line = std::ranges::find_if(lines, [&](const StoreLine& it) {
            const ItemRecord* item = belonging(same, it.obj);
            return item && can_part_with(*item) && it.price <= value_of(it.id, it.enchant);
        });
        if (line != lines.end()) {
            // The pair holds copies, which the reference keeps alive, so they don't depend on the
            // line while bag and store change.
            const auto& [id, price] = std::pair(line->id, line->price);
            remove(same, line->obj, 1);
            give(now, same, MONEY, price);
            same.say(ServerMessage{BUYS,
                                   {{.kind = ServerMessage::Argument::TEXT, .text = "Isbrand"},
                                    {ServerMessage::Argument::ITEM, id}}});
            forget(now, same, *line, 1);
        }
        // Goes on even if nobody bought. If the last piece has gone, the next round finds the
        // store closed and stops.
        await_customer(now, same);
    });
}

void begin_selling(World& world, Actor& player, const OpenSelling& wish) {
    std::vector<StoreLine> lines;
    // One bad line refuses the whole wish and leaves things as they were. Kind, body and
    // enchantment are read from the bag; a line takes only object, count and price from the
    // client.
    for (const auto& [obj, count, price] : wish.lines) {
        const ItemRecord* item = belonging(player, obj);
        if (!item || !can_part_with(*item) || item->id == MONEY || count < 1 ||
            count > item->count || price < 0)
            return player.say(ActionRefused{});
        lines.push_back({.obj = obj,
                         .id = item->id,
                         .body = item->body,
                         .count = count,
                         .enchant = item->enchant,
                         .price = price});
    }
    open(world, player, wish.all_at_once ? ALL_AT_ONCE : SELLING, std::move(lines));
    await_customer(world, player);
}

void begin_buying(World& world, Actor& player, const OpenBuying& wish) {
    std::vector<StoreLine> lines;
    // There is no object to look up, as he wants these things. Whether he can pay is settled at
    // each sale, when sell() takes his money.
    for (const auto& [id, enchant, count, price] : wish.lines)
        lines.push_back({.id = id, .count = count, .enchant = enchant, .price = price});
    open(world, player, BUYING, std::move(lines));
}

void begin_making(World& world, Actor& player, const OpenWorkshop& wish) {
    std::vector<StoreLine> lines;
    for (const auto& [recipe, price] : wish.lines)
        lines.push_back({.recipe = recipe, .price = price});
    open(world, player, WORKSHOP, std::move(lines));
}

// --- others come ---

void show_store(World&, Actor& player, Actor& owner) {
    const auto& lines = owner.extra<Stall>().lines;
    const auto money = purse(player);
    // Read only once the visitor is there. If the store has closed in the meantime, no branch fits
    // and he is sent nothing.
    const int kind = owner.info.private_store;
    if (kind == SELLING || kind == ALL_AT_ONCE) {
        SellingStore store{owner.obj_id, kind == ALL_AT_ONCE, money, {}};
        for (const StoreLine& it : lines)
            store.lines.push_back({it.obj, it.id, it.count, it.enchant, it.body, it.price});
        player.say(store);
    } else if (kind == BUYING) {
        BuyingStore store{owner.obj_id, money, {}};
        for (const StoreLine& it : lines) {
            // Starts with object 0 and none owned, and stays so if the visitor has nothing of this
            // kind with the same enchantment. If several of his things fit, the last one in the
            // bag counts.
            auto& line = store.lines.emplace_back(
                BuyingStore::Line{0, it.id, it.enchant, 0, it.price, it.count});
            for (const auto& [obj, item] : player.extra<Bag>().items)
                if (item.id == it.id && item.enchant == it.enchant && can_part_with(item))
                    line.obj = obj, line.owned = item.count;
        }
        player.say(store);
    } else if (kind == WORKSHOP) {
        Workshop shop{owner.obj_id, owner.info.mp, owner.info.max_mp, money, {}};
        for (const StoreLine& it : lines) shop.lines.push_back({it.recipe, it.price});
        player.say(shop);
    }
}

// The line that fits, with as many as are wanted. His store may be closed by now.
StoreLine* line_for(Actor* owner, int count, std::int32_t price, const auto& fits) {
    // Comes before fits is called, so fits may use the owner without asking whether he exists, as
    // it does in buy().
    if (!owner || !owner->info.private_store || count < 1) return nullptr;
    auto& lines = owner->extra<Stall>().lines;
    const auto line = std::ranges::find_if(lines, fits);
    // The price must be the one that the visitor saw: if the owner has opened again at 70, an
    // order at 60 gets null. The pointer is good until the lines change.
    return line != lines.end() && line->price == price && line->count >= count ? &*line : nullptr;
}

void buy(World& world, Actor& player, const StorePurchase& wish) {
    Actor* owner = world.find(wish.owner);
    // Each line is traded to its end before the next is looked at, so earlier ones stand if a
    // later one fails. line_for() runs every time, since forget() may have moved the lines or
    // closed the store.
    for (const auto& [obj, count, price] : wish.lines) {
        const auto fits = [&](const StoreLine& it) {
            // The line alone is not enough: the owner must still have the object, and as many of
            // it as are wanted.
            const ItemRecord* item = it.obj == obj ? belonging(*owner, obj) : nullptr;
            return item && can_part_with(*item) && item->count >= count;
        };
        StoreLine* line = line_for(owner, count, price, fits);
        if (!line) return refuse(player, IS_GONE);
        // Payment comes first, so no goods move if it fails.
        if (!pay(player, std::int64_t{price} * count)) return player.say(ActionRefused{});
        give(world, *owner, MONEY, std::int64_t{price} * count);
        hand_over(world, *owner, player, obj, count);
        if (lives_here(*owner)) {  // he has more of it
            // The replacement may be another object, so the line has to take its number; with the
            // old one the next visitor could be told that it is gone.
            ItemRecord& item = give(world, *owner, line->id, count);
            item.enchant = line->enchant;
            line->obj = item.obj;
        }
        forget(world, *owner, *line, count);
    }
}

void sell(World& world, Actor& player, const StoreSale& wish) {
    Actor* owner = world.find(wish.owner);
    for (const auto& [obj, id, enchant, count, price] : wish.lines) {
        const ItemRecord* item = belonging(player, obj);
        const auto fits = [&](const StoreLine& it) {
            // Kind and enchantment are read from the seller's own item. If he has no such object,
            // item is null and no line fits, so the test below returns before it touches *item.
            return item && it.id == item->id && it.enchant == item->enchant;
        };
        StoreLine* line = line_for(owner, count, price, fits);
        const std::int64_t cost = std::int64_t{price} * count;
        if (!line || !can_part_with(*item) || item->count < count) return refuse(player, IS_GONE);
        // The owner's money is taken before the goods move. A resident's is not asked for, so he
        // can go on buying.
        if (!lives_here(*owner) && !take(*owner, MONEY, cost))
            return refuse(player, CANNOT_PAY_SO_MUCH, owner->info.name);
        hand_over(world, player, *owner, obj, count);
        give(world, player, MONEY, cost);
        forget(world, *owner, *line, count);
    }
}

void order(World& world, Actor& player, const WorkshopOrder& wish) {
    Actor* owner = world.find(wish.owner);
    const auto fits = [&wish](const StoreLine& it) { return it.recipe == wish.recipe; };
    const StoreLine* line = line_for(owner, 1, wish.price, fits);
    if (!line) return refuse(player, IS_GONE);
    // Only looked at here and taken after make(), so an order that comes to nothing costs nothing.
    if (owned(player, MONEY) < wish.price) return player.say(ActionRefused{});
    // Filled up before the work, so that earlier orders don't leave a resident without mana.
    if (lives_here(*owner)) owner->info.mp = owner->info.max_mp;
    const auto made = make(world, *owner, player, wish.recipe);
    // The fee is due as soon as make() gives a result at all; the answer counts only made == true
    // as success.
    if (made) take(player, MONEY, wish.price);
    if (made) give(world, *owner, MONEY, wish.price);
    player.say(WorkshopAnswer{wish.recipe, owner->info.mp, owner->info.max_mp, made == true});
}

}  // namespace

void add_stores(Scene& scene) {
    for (const Keeper& keeper : keepers()) scene.people.push_back(keeper.person);
    scene.on_entry(settle);
    scene.on_entry(tell_signs);
    scene.on_exit(close);
    scene.on_wish(is_free);
    scene.on<Appearing>(
        [](World& world, Actor& player, const Appearing&) { tell_signs(world, player); });
    scene.on<ActionUse>(act);
    const auto keep_text = [](World&, Actor& player, const StoreText& it) {
        // The text waits here until open() or tell_signs() sends it out.
        player.extra<Stall>().text = it.text;
    };
    scene.on<SellingText>(keep_text);
    scene.on<BuyingText>(keep_text);
    scene.on<WorkshopText>(keep_text);
    scene.on<OpenSelling>(begin_selling);
    scene.on<OpenBuying>(begin_buying);
    scene.on<OpenWorkshop>(begin_making);
    // He stands up by himself.
    const auto end = [](World& world, Actor& player, const auto&) { close(world, player); };
    scene.on<CloseSelling>(end);
    scene.on<CloseBuying>(end);
    scene.on<CloseWorkshop>(end);

    scene.on<ActionRequest>([](World& world, Actor& player, const ActionRequest& action) {
        Actor* owner = world.find(action.obj_id);
        // A visit needs an open store whose owner is somebody else and already the player's
        // target.
        if (owner && owner != &player && owner->info.private_store &&
            player.target == owner->obj_id)
            world.come_to(player, *owner, show_store);
    });
    scene.on<StorePurchase>(buy);
    scene.on<StoreSale>(sell);
    scene.on<WorkshopOrder>(order);
}

}  // namespace kv::realm
