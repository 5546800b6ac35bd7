/*
 * Runs a ring where a player fights an opponent made for him, or looks on while two residents
 * fight each other again and again. `Visit`, among the player's extras, holds the state of both:
 * it keeps a second visit from starting and remembers the place to return to. Each kind has a
 * chain of calls that renews itself by `world.after` every half second, `go_on_showing` until the
 * visit is no longer `watches`, `fight_on` until it calls `end`. `add_arena` sets up the people
 * and connects commands, messages and the exit.
 */
#include "activities/olympiad_messages.h"

#include <fmt/format.h>

#include <algorithm>

#include "kit/server_message.h"
#include "realm/accounts.h"
#include "realm/pets.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

constexpr Vec3i RING{5800, -9600, 0};  // from the village; among old stones
constexpr int LOOK_MS = 500;
enum : std::int32_t { STARTS_IN = 1495, STARTS = 1496, WINNER = 1497, GAINED = 1657, LOST = 1658 };
constexpr const char* FIGHTERS[]{"Hadrec", "Mirelle"};  // at it all day

// A new visit starts only from `none`. `from` is read before the player or his view is moved, and
// `foe` stays 0 for somebody who watches.
struct Visit {
    enum { none, watches, fights } what = none;
    std::int32_t foe = 0;
    Vec3i from{};
    bool over = false;  // the fight that he watches
};

// An empty name and the number 0 are left out instead of being sent as empty arguments. If both
// are there, the name comes first.
void tell(const Actor& player, std::int32_t message, const std::string& who, std::int64_t number) {
    using Argument = ServerMessage::Argument;
    ServerMessage text{message};
    if (!who.empty()) text.arguments.push_back({.kind = Argument::TEXT, .text = who});
    if (number) text.arguments.push_back({.kind = Argument::NUMBER, .number = number});
    player.say(text);
}

void show(const Actor& to, const Actor& fighter, std::uint8_t side) {
    const UserInfo& who = fighter.info;
    to.say(OlympiadFighter{side, fighter.obj_id, who.name, who.class_id, who.hp, who.max_hp, who.cp,
                           who.max_cp});
}

// --- looking on ---

// Until one falls. When he gets up, both are fresh, and so it goes on.
void go_on_showing(World& world, Actor& player) {
    Visit& visit = player.extra<Visit>();
    // Here the chain ends: once `stop_watching` has changed the state, the call that was still
    // waiting asks for no further one.
    if (visit.what != Visit::watches) return;
    std::uint8_t side = OlympiadMode::BLUE;
    std::string winner;
    bool over = false;
    for (const char* name : FIGHTERS)
        if (const Actor* fighter = world.find(std::string_view(name))) {
            // The first one found gets `BLUE`, the next one the number after it.
            show(player, *fighter, side++);
            if (fighter->info.hp > 0)
                winner = name;
            else
                over = true;
        }
    // Only a change is told. The exchange stores the new state and yields the old one: from false
    // to true somebody has won, from true to false the next fight starts, and otherwise nothing is
    // said.
    if (over != std::exchange(visit.over, over)) tell(player, over ? WINNER : STARTS, winner, 0);
    world.after(LOOK_MS, player, go_on_showing);
}

void watch(World& world, Actor& player) {
    Visit& visit = player.extra<Visit>();
    if (visit.what != Visit::none) return;
    visit = {Visit::watches, 0, world.place(player)};
    player.say(ObserverModeEnter{world.ground(VILLAGE + RING)});
    player.say(OlympiadMode{OlympiadMode::SPECTATOR});
    tell(player, STARTS, "", 0);
    // Shows both fighters at once and starts the chain. If one of them is lying down just now, the
    // winner is told straight away, as `over` begins as false.
    go_on_showing(world, player);
    for (const char* name : FIGHTERS)
        if (const Actor* fighter = world.find(std::string_view(name)))
            player.say(OlympiadFighterEffects{fighter->obj_id, {{9, 1, 600}, {7, 1, 45}}});
}

void stop_watching(Actor& player) {
    Visit& visit = player.extra<Visit>();
    if (visit.what != Visit::watches) return;
    visit.what = Visit::none;
    player.say(OlympiadMode{});
    // `watch` moved only the view of the client and not the actor, so there is no teleport here.
    player.say(ObserverModeLeave{visit.from});
}

// Clients close the page when a form on it is sent, as they don't with a link.
void list_fights(Actor& player) {
    // The names of both make up the single entry of the list, and the form sends them as the rest
    // of the command "arena watch".
    const std::string fight = fmt::format("{} and {}", FIGHTERS[0], FIGHTERS[1]);
    const bool watches = player.extra<Visit>().what == Visit::watches;
    const std::string choice =
        watches ? fmt::format("You are watching {}. Nobody else is in the ring.", fight)
                : fmt::format(
                      "Who is it to be?<br><br><combobox var=\"fight\" list=\"{}\" "
                      "width=240><br><br><button value=\"Watch\" action=\"bypass -h arena "
                      "watch $fight\" width=160 height=30>",
                      fight);
    player.say(NpcPage{0, "<html><title>Fights</title><body>" + choice + "</body></html>"});
}

// --- fighting ---

void end(World& world, Actor& player, bool won) {
    constexpr int BACK_MS = 20'000, POINTS = 12;
    Visit& visit = player.extra<Visit>();
    Actor* foe = world.find(visit.foe);
    const std::string name = foe ? foe->info.name : "";
    // A pet may have joined in, so its fight ends too. Whoever isn't there is null and is skipped.
    for (Actor* fighter : {&player, pet_of(world, player), foe})
        if (fighter) world.end_fight(*fighter);
    // He stays in sight until the player is taken back, but can't be attacked any more.
    if (foe) foe->person.attackable = false;
    tell(player, WINNER, won ? player.info.name : name, 0);
    tell(player, won ? GAINED : LOST, player.info.name, POINTS);
    // For these 20 seconds the visit still counts as `fights`, so nobody can enter again before he
    // is back.
    world.after(BACK_MS, player, [](World& now, Actor& same) {
        Visit& past = same.extra<Visit>();
        if (const Actor* other = now.find(past.foe)) now.remove(*other);
        same.say(OlympiadMode{});
        same.spared = false;
        // Life is full again before `show` tells of it.
        same.info.hp = same.info.max_hp;
        now.teleport(same, past.from);
        now.show(same);
        past.what = Visit::none;
    });
}

// Nobody dies here: who is nearly beaten has lost.
void fight_on(World& world, Actor& player) {
    // The 1.0 makes this a division of fractions. With whole numbers anything short of full life
    // would be 0.
    const auto life = [](const Actor& actor) { return 1.0 * actor.info.hp / actor.info.max_hp; };
    const Actor* foe = world.find(player.extra<Visit>().foe);
    // A foe who has vanished counts as beaten.
    if (!foe) return end(world, player, true);
    // Both are shown before the check, so the blow that decides is still seen.
    show(player, player, OlympiadMode::BLUE);
    show(player, *foe, OlympiadMode::RED);
    // With 1500 at most, 375 is exactly a quarter and the fight goes on; 374 ends it. If both have
    // the same share left, the player has lost.
    if (std::min(life(player), life(*foe)) < 0.25)
        return end(world, player, life(player) > life(*foe));
    world.after(LOOK_MS, player, fight_on);
}

void enter_ring(World& world, Actor& player) {
    constexpr int PREPARATION_S = 10;
    Visit& visit = player.extra<Visit>();
    if (visit.what != Visit::none) return;
    // 900 away from the middle, where the two residents have their places.
    const Vec3i ring = world.ground(VILLAGE + RING + Vec3i(0, 900, 0));
    // As strong as he is, and in the same armour: the rest is up to him.
    Person person{.who = {.name = "Orsolya",
                          .sex = 1,
                          .pos = world.ground(ring + Vec3i(250, 0, 0)),
                          .level = player.info.level,
                          .paperdoll = player.info.paperdoll,
                          .max_hp = static_cast<double>(player.info.max_hp)}};
    // Values in braces are worked out from left to right: the opponent is added, then the player's
    // place is noted, all before the teleport in the next line.
    visit = {Visit::fights, world.add(std::move(person)).obj_id, world.place(player)};
    world.teleport(player, ring);
    player.say(OlympiadMode{OlympiadMode::BLUE});
    show(player, player, OlympiadMode::BLUE);
    show(player, *world.find(visit.foe), OlympiadMode::RED);
    tell(player, STARTS_IN, "", PREPARATION_S);
    // Until then the opponent stands there but isn't attackable, which gives the player ten
    // seconds to prepare.
    world.after(PREPARATION_S * 1000, player, [](World& now, Actor& same) {
        Actor* foe = now.find(same.extra<Visit>().foe);
        if (!foe) return;
        tell(same, STARTS, "", 0);
        foe->person.attackable = true;  // not earlier
        // One blow can take more than the quarter that is left between two checks. This keeps both
        // alive until `fight_on` notices.
        same.spared = foe->spared = true;
        foe->foe = same.obj_id;
        // The player is set on his opponent as well, and the message below lets his client show
        // the same target.
        same.foe = same.target = foe->obj_id;
        same.say(TargetSelected{foe->obj_id});
        fight_on(now, same);
    });
}

}  // namespace

void add_arena(Scene& scene) {
    // All use of this reference comes before `scene.people` grows below.
    Person& person = resident(scene, 30038);
    person.says = {"Two go in, two come out. One of them smiles."};
    person.page =
        "<html><body>The ring lies among the old stones. Whoever is down to a quarter of his "
        "health has lost, so nobody has died there since we started counting.<br><br>"
        "<a action=\"bypass -h arena fight\">I want to fight</a><br>"
        "<a action=\"bypass -h arena fights\">I would rather watch</a></body></html>";
    // `1 - i` makes each the foe of the other. `i` also gives the sex, the place, 200 apart, and
    // the armour.
    for (int i = 0; i < 2; ++i)
        scene.people.push_back(
            {.who = {.name = FIGHTERS[i],
                     .sex = i,
                     .pos = RING + Vec3i(200 * i, 0, 0),
                     .level = 38,
                     .paperdoll =
                         i ? wearing({{BOTH_HANDS, 177}, {CHEST, 806}, {LEGS, 63}, {FEET, 64}})
                           : wearing({{RIGHT_HAND, 120},
                                      {LEFT_HAND, 110},
                                      {CHEST, 398},
                                      {LEGS, 399},
                                      {FEET, 400}}),
                     .max_hp = 1500},
             .foe = FIGHTERS[1 - i]});
    scene.on_fall([](World& world, Actor& winner, const Actor& loser) {
        constexpr int REST_MS = 8000;
        // Goes by the name of the loser, so the winner is healed whoever he is. He is fresh again
        // after eight seconds.
        if (std::ranges::count(FIGHTERS, loser.info.name) == 0) return;
        world.after(REST_MS, winner,
                    [](World& now, Actor& same) { now.heal(same, same.info.max_hp); });
    });
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        // Compared as a whole, as "arena fight" is also how "arena fights" begins.
        if (wish.command == "arena fight") enter_ring(world, player);
        if (wish.command == "arena fights") list_fights(player);
        // What follows isn't read, since there is just one fight to choose.
        if (wish.command.starts_with("arena watch")) watch(world, player);
    });
    scene.on<OlympiadMatchListRequest>(
        [](World&, Actor& player, const OlympiadMatchListRequest&) { list_fights(player); });
    scene.on<OlympiadObserverLeaveRequest>(
        [](World&, Actor& player, const OlympiadObserverLeaveRequest&) { stop_watching(player); });
    scene.on_exit([](World& world, Actor& player) {
        // The state is cleared first, for those who watch too. Somebody who fights also loses his
        // opponent and is put back where he came from, so that he doesn't leave from within the
        // ring.
        const Visit visit = std::exchange(player.extra<Visit>(), {});
        if (visit.what != Visit::fights) return;
        if (const Actor* foe = world.find(visit.foe)) world.remove(*foe);
        world.teleport(player, visit.from);
    });
}

}  // namespace kv::realm
