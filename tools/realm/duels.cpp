#include "activities/duel_messages.h"
#include "realm/features.h"
#include "realm/pets.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

constexpr int LOOK_MS = 500, PREPARATION_MS = 5000;

struct Duel {
    std::int32_t opponent = 0;  // 0: there is none
};

void show(const Actor& to, const Actor& fighter) {
    const UserInfo& who = fighter.info;
    to.say(DuelParticipant{who.name, fighter.obj_id, who.class_id, who.level, who.hp, who.max_hp,
                           who.mp, who.max_mp, who.cp, who.max_cp});
}

void end(World& world, Actor& player) {
    Actor* other = world.find(std::exchange(player.extra<Duel>().opponent, 0));
    player.foe = 0;
    if (Actor* pet = pet_of(world, player)) pet->foe = 0;
    player.say(DuelEnd{});
    if (other) other->foe = 0;
}

// Nobody dies of a duel: who is nearly beaten has lost.
void fight_on(World& world, Actor& player) {
    world.after(LOOK_MS, player, [](World& now, Actor& same) {
        const Actor* other = now.find(same.extra<Duel>().opponent);
        if (!other) return;
        const auto beaten = [](const Actor& actor) {
            return actor.info.hp < actor.info.max_hp / 4;
        };
        show(same, same);
        show(same, *other);
        beaten(same) || beaten(*other) ? end(now, same) : fight_on(now, same);
    });
}

}  // namespace

// Those without a client accept every challenge.
void add_duels(Scene& scene) {
    scene.on<DuelRequest>([](World& world, Actor& player, const DuelRequest& request) {
        const Actor* other = world.find(request.name);
        if (!other || other->line || other->person.npc_id || player.extra<Duel>().opponent) return;
        player.extra<Duel>().opponent = other->obj_id;
        player.say(DuelReady{});
        show(player, player);
        show(player, *other);
        world.after(PREPARATION_MS, player, [](World& now, Actor& same) {
            Actor* foe = now.find(same.extra<Duel>().opponent);
            if (!foe) return;
            if (foe->info.hp <= 0) return end(now, same);
            now.heal(*foe, foe->info.max_hp);  // he may come from another fight
            same.say(DuelStart{});
            foe->foe = same.obj_id;
            same.foe = foe->obj_id;
            fight_on(now, same);
        });
    });
    scene.on<DuelSurrender>(
        [](World& world, Actor& player, const DuelSurrender&) { end(world, player); });
}

}  // namespace kv::realm
