/*
 * Leads two fighters through a duel from the challenge to the result. ask and answer agree on it,
 * prepare ties the two together, and begin lets them strike after five seconds. From then on
 * fight_on looks twice a second until one is beaten or has fled, and end names the winner and sets
 * both free. Each keeps the other's object in his Duel; once leave has set that to 0, a timer that
 * is still waiting finds no opponent and stops.
 */
#include "activities/duel_messages.h"

#include <algorithm>
#include <cmath>

#include "kit/server_message.h"
#include "realm/pets.h"
#include "realm/prowess.h"
#include "realm/refusals.h"
#include "realm/world.h"
#include "social/question_messages.h"

namespace kv::realm {
namespace {

constexpr int LOOK_MS = 500, PREPARATION_MS = 5000;

struct Duel {
    std::int32_t opponent = 0;  // 0: there is none
    std::int32_t asked_by = 0;
    Vec3i from{};  // where he was when it began
};

void show(const Actor& to, const Actor& fighter) {
    const UserInfo& who = fighter.info;
    to.say(DuelParticipant{who.name, fighter.obj_id, who.class_id, who.level, who.hp, who.max_hp,
                           who.mp, who.max_mp, who.cp, who.max_cp});
}

void show_both(const Actor& one, const Actor& other) {
    // Each of the two gets both states, his own included.
    for (const Actor* to : {&one, &other})
        for (const Actor* fighter : {&one, &other}) show(*to, *fighter);
}

// Who has no client may come from another fight, and go back to it. Against weaker players he holds
// back.
void refresh(World& world, Actor& fighter, int level) {
    if (fighter.line) return;
    // The level is only ever lowered: one of level 40 meets a player of level 12 as 12, and leave
    // brings him back to 40 by passing his own level.
    fighter.info.level = std::min(fighter.person.who.level, level);
    // This comes before the healing, which fills him up to the max_hp of the new level.
    measure(fighter);
    world.heal(fighter, fighter.info.max_hp);
}

// It takes more than a blow or two to beat a newcomer.
void soften(Actor& fighter, const Actor& player) {
    constexpr int BLOWS = 24;
    const int most = player.info.max_hp / BLOWS, usual = blow(fighter, player);
    // For a player with 480 max_hp a blow may take 20. If it would take 60 with a patk of 90, patk
    // becomes 90 * 20 / 60 = 30. usual is above most here, so it is not 0.
    if (!fighter.line && usual > most) fighter.info.patk = fighter.info.patk * most / usual;
}

void leave(World& world, Actor& player) {
    player.extra<Duel>().opponent = 0;
    player.spared = false;
    refresh(world, player, player.person.who.level);
    world.end_fight(player);
    if (Actor* pet = pet_of(world, player)) world.end_fight(*pet);
    player.say(DuelEnd{});
}

// Whoever ends it has lost.
void end(World& world, Actor& loser) {
    constexpr std::int32_t IS_WON = 2401;
    // The winner must be found before leave clears the opponent. Without a duel there is none, so
    // end may be called for anybody.
    Actor* winner = world.find(loser.extra<Duel>().opponent);
    if (!winner) return;
    for (Actor* one : {&loser, winner}) {
        leave(world, *one);
        one->say(
            ScreenMessage{.type = 1,
                          .ms = 4000,
                          .text = one == winner ? "You have won the duel" : "The duel is lost"});
        // Both get the winner's name, the loser too.
        one->say(ServerMessage{
            IS_WON, {{.kind = ServerMessage::Argument::TEXT, .text = winner->info.name}}});
    }
}

// Nobody dies of a duel: who is nearly beaten has lost.
bool is_beaten(const Actor& fighter) { return fighter.info.hp < fighter.info.max_hp / 4; }

bool has_fled(const World& world, const Actor& fighter) {
    constexpr double FAR = 2500;
    // Measured from where he stood at the preparation, without regard to height. Those without a
    // client never count as fled.
    const Vec3i way = world.place(fighter) - fighter.extra<Duel>().from;
    return fighter.line && std::hypot(way.x, way.y) > FAR;
}

void fight_on(World& world, Actor& player) {
    world.after(LOOK_MS, player, [](World& now, Actor& same) {
        Actor* other = now.find(same.extra<Duel>().opponent);
        if (!other) return;
        show_both(same, *other);
        // The opponent is looked at first: if both are beaten at the same look, the challenger
        // wins, as the timer is his. The bound is rounded down: of 250 max_hp it is 62, so 61 has
        // lost and 62 fights on.
        for (Actor* one : {other, &same})
            if (is_beaten(*one) || has_fled(now, *one)) return end(now, *one);
        // Each look orders the next one, so there is one timer for each duel, and it ends with the
        // duel.
        fight_on(now, same);
    });
}

void begin(World& world, Actor& player) {
    Actor* other = world.find(player.extra<Duel>().opponent);
    if (!other) return;
    // Somebody may have fallen during the preparation; he has lost before the first blow.
    for (Actor* one : {&player, other})
        if (one->info.hp <= 0) return end(world, *one);
    // He may have been hurt since prepare healed him.
    refresh(world, *other, player.info.level);
    soften(*other, player);
    // This must come before the two get each other as foe, or it would end their own fight.
    for (Actor& third : world.actors())  // whoever else was at it waits
        if (third.foe == player.obj_id || third.foe == other->obj_id) world.end_fight(third);
    for (const auto& [one, foe] : {std::pair{&player, other}, {other, &player}}) {
        one->say(DuelStart{});
        one->spared = true;
        one->foe = foe->obj_id;
    }
    fight_on(world, player);
}

void prepare(World& world, Actor& player, Actor& other) {
    for (const auto& [one, foe] : {std::pair{&player, &other}, {&other, &player}}) {
        // The whole Duel is replaced, so an invitation that was still open for either of them
        // lapses.
        one->extra<Duel>() = {.opponent = foe->obj_id, .from = world.place(*one)};
        one->say(DuelReady{});
    }
    refresh(world, other, player.info.level);
    show_both(player, other);
    world.after(PREPARATION_MS, player, begin);
}

bool can_fight(Actor& player) {
    // Being hurt rules out only players with a client, since refresh heals the others before the
    // fight.
    return !player.extra<Duel>().opponent && !(player.line && is_beaten(player)) &&
           !player.info.private_store;
}

void ask(World& world, Actor& player, const DuelRequest& request) {
    Actor* other = world.find(request.name);
    if (!other || other == &player || other->person.npc_id) return player.say(ActionRefused{});
    if (other->info.hp <= 0) return refuse(player, WRONG_TARGET);  // felled by another
    if (is_beaten(player)) return refuse(player, TOO_HURT);
    if (!can_fight(player) || !can_fight(*other)) return refuse(player, IS_BUSY, other->info.name);
    // Without a client nobody could answer, so the duel is prepared at once.
    if (!other->line) return prepare(world, player, *other);
    other->extra<Duel>().asked_by = player.obj_id;
    other->say(DuelInvitation{player.info.name});
}

void answer(World& world, Actor& player, const DuelAnswer& answer) {
    // The question is taken out as it is read, so a second answer finds nobody.
    Actor* other = world.find(std::exchange(player.extra<Duel>().asked_by, 0));
    if (!other) return;
    // Both are tested again, for either may have begun another duel or been hurt since the
    // question.
    if (!answer.yes || !can_fight(player) || !can_fight(*other)) return refuse(*other, DECLINED);
    prepare(world, *other, player);
}

}  // namespace

// Those without a client accept every challenge. Of whole parties, only the two fight who spoke.
void add_duels(Scene& scene) {
    scene.on<DuelRequest>(ask);
    scene.on<DuelAnswer>(answer);
    scene.on<DuelSurrender>(
        [](World& world, Actor& player, const DuelSurrender&) { end(world, player); });
    // Who leaves the world in the middle of a duel loses it.
    scene.on_exit(end);
    scene.on_exit(withdraw<Duel>);
}

}  // namespace kv::realm
