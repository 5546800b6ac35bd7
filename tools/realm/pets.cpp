/*
 * Gives a player a wolf that follows, fights, carries things and has to be fed. What must outlast
 * the wolf's stay, its stomach and its pack, is kept in the player's Pet, while the wolf itself is
 * an Actor in the world, found through Pet::obj. call() creates that actor and starts live(),
 * which then books itself anew for each step until the wolf is gone. The handlers registered in
 * add_pets() change the Pet or the actor, and live() acts on the change at its next step.
 * send_home() ends the stay but leaves the pack and the stomach as they are.
 */
#include "realm/pets.h"

#include "activities/pet_messages.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "realm/bag.h"
#include "realm/refusals.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

constexpr std::int32_t WOLF = 20001, COLLAR = 2375, FOOD = 2515;  // kinds
// live() takes one off at each step of a second, so a full stomach lasts 1800 seconds, half an
// hour, and one fish adds ten minutes.
constexpr int WELL_FED = 1800, BITES = 600;                       // what it eats lasts so long
constexpr int STEP_MS = 1000;
constexpr Vec3i BESIDE{80, -30, 0};

// What the player keeps of his wolf, also while it is away.
struct Pet {
    // Set by call() and cleared by send_home(); pet_of() searches the world for it.
    std::int32_t obj = 0;  // 0: it is away
    // Runs from 0 to WELL_FED; eat() keeps it from going higher.
    int fed = WELL_FED;
    // Only tells live() whether to go after the player; a wolf with a foe stays on it even when
    // this is true.
    bool follows = true;
    Items items;
};

// The client gets the stomach as a gauge out of WELL_FED, beside health and mana. Some figures,
// such as matk and mdef, are fixed here and not read from the actor.
void describe(World& world, Actor& player, const Actor& wolf) {
    const UserInfo& own = wolf.info;
    PetInfo info{
        .type = PetInfo::PET,
        .obj_id = wolf.obj_id,
        .npc_id = NPC_ID_BASE + WOLF,
        .dead = own.hp <= 0,
        .name = own.name,
        .gauges = {player.extra<Pet>().fed, WELL_FED, own.hp, own.max_hp, own.mp, own.max_mp},
        .level = {own.level, 4200, 0, 10'000},
        .max_load = 20'000};
    info.patk = own.patk, info.pdef = own.pdef, info.matk = 20, info.mdef = 60;
    info.accuracy = own.accuracy, info.evasion = own.evasion, info.critical = own.crit;
    info.speed = own.run_spd, info.attack_speed = own.patk_spd, info.cast_speed = 333;
    info.pos = world.place(wolf);
    info.heading = own.heading;
    info.run_speed = own.run_spd, info.walk_speed = own.walk_spd;
    info.height = own.col_height;
    player.say(info);
}

void show_items(Actor& player) {
    PetItems all;
    for (const auto& [obj, item] : player.extra<Pet>().items) all.items.push_back({item});
    player.say(all);
}

// The ids count up from 2410, so LEAVES is 2411 and IS_HURT 2413; a word put in between would
// shift those after it.
enum Word : std::int32_t { GROWS_HUNGRY = 2410, LEAVES, IS_HUNGRY, IS_HURT };

void tell_of(const Actor& player, const Actor& wolf, Word word) {
    player.say(
        ServerMessage{word, {{.kind = ServerMessage::Argument::TEXT, .text = wolf.info.name}}});
}

void send_home(World& world, Actor& player, Word word) {
    // Must come before obj is cleared, because pet_of() searches by it.
    const Actor* wolf = pet_of(world, player);
    player.extra<Pet>().obj = 0;
    // With no wolf about there is nothing to tell, so this may be called at any time, as on_exit
    // does.
    if (!wolf) return;
    tell_of(player, *wolf, word);
    player.say(SummonRemoved{wolf->obj_id});
    // Last, since the messages above still read the wolf's name and id.
    world.remove(*wolf);
}

// It stays close, grows hungry, and goes home when it is starved or beaten.
void live(World& world, Actor& player) {
    constexpr int CLOSE = 130, OUT_OF_SIGHT = 2000;
    auto& pet = player.extra<Pet>();
    Actor* wolf = pet_of(world, player);
    // The early returns book no further step, and so the round ends with the wolf.
    if (!wolf) return;
    if (wolf->info.hp <= 0) return send_home(world, player, IS_HURT);
    if (--pet.fed <= 0) return send_home(world, player, IS_HUNGRY);
    // At 300, five minutes before it leaves. The test is for equality, so the warning comes once
    // on the way down, and again if the wolf is fed and sinks to 300 anew.
    if (pet.fed == BITES / 2) tell_of(player, *wolf, GROWS_HUNGRY);
    player.say(PetFed{WELL_FED, pet.fed});
    const Vec3i way = world.place(player) - world.place(*wolf);
    // Zero stands for "stay": a wolf that was told to wait, or has a foe, falls through both
    // branches below.
    const double away = pet.follows && !wolf->foe ? std::hypot(way.x, way.y) : 0;
    const Vec3i beside = world.place(player) + BESIDE;
    if (away > OUT_OF_SIGHT)  // the player has been taken elsewhere
        world.teleport(*wolf, beside);
    else if (away > CLOSE)
        world.walk(*wolf, world.ground(beside));
    world.after(STEP_MS, player, live);
}

void call(World& world, Actor& player) {
    auto& pet = player.extra<Pet>();
    // One wolf at a time, and none for a player who is dead.
    if (pet_of(world, player) || player.info.hp <= 0) return;
    Actor& wolf = world.add({.who = {.name = "Burr",
                                     .pos = world.ground(world.place(player) + BESIDE),
                                     .level = 24,
                                     .max_hp = 700,
                                     .max_mp = 120},
                             .npc_id = WOLF,
                             .strength = 40});
    wolf.info.run_spd = 190;
    // The tie goes both ways: the wolf knows its owner's id, and Pet::obj knows the wolf's.
    wolf.owner = player.obj_id;
    pet.obj = wolf.obj_id;
    // A wolf that went home starved, at 0, comes back with 600; one that left with 1500 keeps its
    // 1500. Without this the first step of live() would send it away again.
    pet.fed = std::max(pet.fed, BITES);
    pet.follows = true;
    // The client hears of the wolf before its pack and its hunger, which live() reports at once in
    // its first step.
    describe(world, player, wolf);
    show_items(player);
    live(world, player);
}

// --- what the player asks of it ---

void order(World& world, Actor& player, const ActionUse& wish) {
    // ATTACK and STOP count on from FOLLOW, as 16 and 17. An action that isn't listed matches no
    // case and does nothing.
    enum Action : std::int32_t {
        FOLLOW = 15,
        ATTACK,
        STOP,
        RETURN = 19,
        GO_THERE = 54,
        BITE = 1002
    };
    Actor* wolf = pet_of(world, player);
    if (!wolf) return;
    auto& pet = player.extra<Pet>();
    const Actor* target = world.find(player.target);
    // Both ATTACK and BITE need this; it is also false when there is no target.
    const bool prey = target && target->person.attackable;
    switch (wish.action) {
        case FOLLOW:
            pet.follows = true;
            // Without this live() would go on treating the wolf as busy, and it would not come.
            wolf->foe = 0;
            return;
        case ATTACK:
            if (prey) wolf->foe = target->obj_id;
            return;
        case STOP:
            pet.follows = false;
            wolf->foe = 0;
            // Sending it to where it already stands breaks off its present walk.
            return world.walk(*wolf, world.place(*wolf));
        case GO_THERE:
            // Otherwise live() would fetch it back as soon as it is more than CLOSE away.
            pet.follows = false;
            if (target) world.walk(*wolf, world.place(*target));
            return;
        case RETURN:
            return send_home(world, player, LEAVES);
        case BITE:
            if (prey) world.cast(*wolf, {26, 90, 700, 4000}, target->obj_id);
    }
}

void hand_to_pet(World& world, Actor& player, const PetGive& wish) {
    const ItemRecord* own = belonging(player, wish.obj);
    if (!own || own->equipped || wish.count < 1 || wish.count > own->count) return;
    if (!pet_of(world, player)) return;
    auto& items = player.extra<Pet>().items;
    // A copy, because own belongs to the bag and the whole pile may be leaving it.
    ItemRecord given = *own;
    given.count = wish.count;
    // Three fish given to a wolf with five become one pile of eight under the old pile's id, which
    // set() then overwrites. As each gift is joined like this, there is at most one pile of a kind
    // to find.
    for (const auto& [obj, item] : items)  // gear doesn't lie in piles
        if (item.id == given.id && !given.body) given.count += item.count, given.obj = obj;
    items.set(given.obj, given);
    remove(player, wish.obj, wish.count);
    show_items(player);
}

void take_back(World& world, Actor& player, const PetTake& wish) {
    auto& items = player.extra<Pet>().items;
    ItemRecord* item = items.find(wish.obj);
    if (!item || wish.count < 1 || wish.count > item->count) return;
    // Copied before the pile shrinks or is erased, so that the bag gets exactly the count asked
    // for.
    ItemRecord taken = *item;
    taken.count = wish.count;
    give(world, player, taken);
    item->count -= wish.count;
    if (item->count == 0) items.erase(wish.obj);
    show_items(player);
}

void eat(Actor& player) {
    int& fed = player.extra<Pet>().fed;
    // At 1500 a fish would make 2100, which is cut to 1800: the rest is lost.
    fed = std::min(fed + BITES, WELL_FED);
    player.say(PetFed{WELL_FED, fed});
}

void feed(World&, Actor& player, const PetUseItem& wish) {
    auto& pet = player.extra<Pet>();
    ItemRecord* item = pet.items.find(wish.obj);
    if (!item || item->id != FOOD) return player.say(ActionRefused{});
    // An empty pile is dropped at once, so the list shown below has no item with count 0.
    if (--item->count == 0) pet.items.erase(wish.obj);
    eat(player);
    show_items(player);
}

}  // namespace

Actor* pet_of(World& world, Actor& player) { return world.find(player.extra<Pet>().obj); }

// Somebody has more wolves than she can feed. Whoever owns a collar calls one anywhere.
void add_pets(Scene& scene) {
    // Finds her among the townsfolk or adds her, whichever comes first.
    Person& person = resident(scene, 30031);
    person.says = {"He does not bite. He tastes."};
    person.page =
        "<html><body>Burr eats more than I earn. Take him for a walk, and take his fish "
        "along.<br><br><a action=\"bypass -h wolf\">Come, Burr</a></body></html>";
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        constexpr int SUPPLY = 5;
        if (wish.command != "wolf") return;
        // Food is given only to somebody who has none left, so asking again doesn't heap it up.
        if (owned(player, FOOD) == 0) give(world, player, FOOD, SUPPLY);
        call(world, player);
        world.answer(player,
                     "There. He likes you, or your sleeve.<br><br>The brown bar is his stomach. "
                     "When it runs low, open your bag and use a dried fish.");
    });
    scene.on<UseItem>([](World& world, Actor& player, const UseItem& wish) {
        const ItemRecord* item = belonging(player, wish.obj);
        if (item && item->id == COLLAR) call(world, player);
        // A collar ends here as well; below this line the item is food.
        if (!item || item->id != FOOD) return;
        // Checked before the fish is taken, so that none is wasted without a wolf.
        if (!pet_of(world, player)) return refuse(player, NO_WOLF);
        remove(player, item->obj, 1);
        eat(player);
    });
    scene.on<ActionUse>(order);
    scene.on<PetGive>(hand_to_pet);
    scene.on<PetTake>(take_back);
    scene.on<PetUseItem>(feed);
    scene.on<Appearing>([](World& world, Actor& player, const Appearing&) {
        // After the client has heard who else is there.
        world.after(0, player, [](World& there, Actor& owner) {
            // Looked up afresh, since the wolf may have gone between booking and running.
            if (const Actor* wolf = pet_of(there, owner)) describe(there, owner, *wolf);
        });
    });
    scene.on_exit([](World& world, Actor& player) { send_home(world, player, LEAVES); });
}

}  // namespace kv::realm
