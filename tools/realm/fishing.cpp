/*
 * Runs the angling of players and of one resident as a chain of timers over a record kept on each
 * actor. A cast checks place and tackle, spends a lure and waits for the bite. The bite starts
 * turns of three seconds, which go on until the fish is worn out, the turns are used up or the
 * line comes in. Pulls come from skill requests or, for an actor without a client, from the turn
 * itself. The timers of bite and turn carry the number of their cast and do nothing once it is
 * over.
 */
#include "activities/fishing_messages.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "kit/bag_messages.h"
#include "realm/accounts.h"
#include "realm/bag.h"
#include "realm/daylight.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "sampleworld/land.h"

namespace kv::realm {
namespace {

constexpr std::int32_t ROD = 6529, FIRST_LURE = 6519, LAST_LURE = 6527, CHARGE = 6535;
constexpr int FISH_HP = 600, TURN_MS = 3000, TURNS = 15;

// Lives on the actor from cast to cast. While the line is out, an hp of 0 means that nothing has
// bitten yet. The number of casts only grows, so it tells a late timer whether its cast is still
// the current one.
struct Angling {
    bool out = false;
    int casts = 0;  // what was begun for an older one is forgotten
    int turns = 0;  // until the fish gets away
    int hp = 0;
    Fish fish;
    bool charged = false;  // the next pull is twice as strong
};

// The nearest open water that he can cast to, the one ahead of him first.
struct Spot {
    int heading;
    Vec3i water;
};
// Tries sixteen headings around the angler and takes the first whose water is deep enough, not too
// far below him and not covered by ground. Empty if none will do.
std::optional<Spot> spot_near(const World& world, const Actor& angler) {
    constexpr int REACH = 260, DOWN = 200, WAYS = 16, BELOW_SURFACE = 40;
    constexpr float DEEP = 0.4f;
    const Vec3i at = world.place(angler);
    for (int i = 0; i < WAYS; ++i) {
        // The steps run 0, +1, -1, +2, -2 and so on up to +8 sixteenths of a turn, so each heading
        // is tried once and the smaller turn comes first.
        const int aside = (i % 2 ? i + 1 : -i) / 2 * (turn::UNITS / WAYS);
        // The mask brings a sum below zero or past a full turn back into range, which needs UNITS
        // to be a power of two.
        const int heading = (angler.info.heading + aside) & (turn::UNITS - 1);
        const float yaw = heading_to_yaw(heading);
        const Vec3i there =
            at + scene_to_server(Vec3(std::cos(yaw), 0, -std::sin(yaw)) * (REACH / 100.0f));
        const Vec2 on_map = Vec2(there.x - VILLAGE.x, there.y - VILLAGE.y) / 100.0f;
        const auto* water = sample::water_at(on_map);
        // Heights of land and water are in map units, a hundred server units each, so the bottom
        // must lie at least 0.4 of them under the surface.
        if (!water || sample::height(on_map) > water->top - DEEP) continue;
        const int surface = VILLAGE.z + static_cast<int>(water->top * 100);
        // From more than 200 above the water the line does not reach. Ground of the world above
        // the surface, where the map alone shows water, rules the spot out too.
        if (at.z - surface > DOWN || world.ground(there).z > surface) continue;
        return Spot{heading, {there.x, there.y, surface - BELOW_SURFACE}};
    }
    return {};
}

// Being over water is not swimming: only who is lower than its surface swims, so on a pier above
// it he stands. Riders are refused as well.
bool stands(const World& world, const Actor& angler) {
    const Vec3i at = world.place(angler);
    const auto* water = sample::water_at(Vec2(at.x - VILLAGE.x, at.y - VILLAGE.y) / 100.0f);
    const bool swims = water && at.z < VILLAGE.z + static_cast<int>(water->top * 100);
    return !swims && !angler.person.mount;
}

bool has_rod(Actor& angler) {
    constexpr int BOTH_HANDS = 14;
    return angler.info.paperdoll[BOTH_HANDS] == ROD;
}

// The lure on the hook is the first equipped item in the range of lures, both ends included; null
// if there is none. The pointer leads into the bag, so don't use it after the item is removed.
ItemRecord* lure_of(Actor& angler) {
    for (auto& [obj, item] : angler.extra<Bag>().items)
        if (item.equipped && FIRST_LURE <= item.id && item.id <= LAST_LURE) return &item;
    return nullptr;
}

// Taking the line in also stops the timers of this cast, since they look at it first. Callers
// check that the line is out before they come here.
void end(World& world, Actor& angler, bool caught) {
    constexpr std::int32_t FISH[]{6411, 6412, 6413, 6492};
    Angling& line = angler.extra<Angling>();
    line.out = false;
    world.tell_all(FishingEnd{angler.obj_id, caught});
    // The kind follows from the number of the cast: the first gives 6412, the fourth 6411, the
    // fifth 6412 again. Without a client there is nothing to put into a bag.
    if (caught && angler.line) give(world, angler, FISH[line.casts % std::size(FISH)]);
}

// A result of 0 is a plain report of the turn, anything else the outcome of a pull. With 14 turns
// left it shows 42 seconds.
void tell(World& world, Actor& angler, std::uint8_t result) {
    const Angling& line = angler.extra<Angling>();
    world.tell_all(FishingFightUpdate{.obj_id = angler.obj_id,
                                      .seconds_left = line.turns * TURN_MS / 1000,
                                      .fish_hp = line.hp,
                                      .mode = line.fish.fights,
                                      .result = result,
                                      .pulls = result != 0,
                                      .deceptive = line.fish.deceptive});
}

void pull(World& world, Actor& angler, std::int32_t skill) {
    constexpr int BLOW = 120, REST = 60;
    constexpr std::uint8_t SUCCESS = 1, FAILURE = 2;
    Angling& line = angler.extra<Angling>();
    // Before the bite hp is still 0, so a pull that comes too early changes nothing.
    if (!line.out || line.hp <= 0) return;
    const bool right = skill == line.fish.weakness(is_night(minutes_of_day(world)));
    // The right skill takes 120, or 240 with a charge; the wrong one gives back 60. The charge is
    // spent by a right pull alone, as the exchange isn't reached otherwise.
    line.hp += right ? -BLOW * (std::exchange(line.charged, false) ? 2 : 1) : REST;
    line.hp = std::min(line.hp, FISH_HP);
    tell(world, angler, right ? SUCCESS : FAILURE);
    if (line.hp <= 0) end(world, angler, true);
}

// The fish changes its mind again and again. Those without a client know it well.
void go_on(World& world, Actor& angler, int cast) {
    // Each turn arranges the next. The first check ends the chain when the line is in or a newer
    // cast has begun.
    world.after(TURN_MS, angler, [cast](World& now, Actor& same) {
        Angling& line = same.extra<Angling>();
        if (!line.out || line.casts != cast) return;
        if (--line.turns == 0) return end(now, same, false);
        // It fights every third turn. In the first cast that is with 14 turns left, then with 11,
        // then with 8.
        line.fish.fights = (cast + line.turns) % 3 == 0;
        if (line.fish.fights) line.hp = std::min(line.hp + 20, FISH_HP);
        tell(now, same, 0);
        // In every third cast the angler without a client passes 0 instead of a skill.
        if (!same.line) pull(now, same, cast % 3 ? line.fish.weakness(false) : 0);
        // The pull may just have landed the fish; the turn arranged here then finds the line in
        // and stops.
        go_on(now, same, cast);
    });
}

void cast(World& world, Actor& angler) {
    constexpr int BITE_MS = 8000, DECEPTIVE = 4;
    Angling& line = angler.extra<Angling>();
    const auto spot = spot_near(world, angler);
    constexpr std::int32_t NO_ROD = 1453, NO_LURE = 1454, NO_WATER = 1455, NO_STAND = 1456;
    // The first reason that holds is the one he hears, so who swims without a rod is told about
    // standing. Only those with a client need a lure.
    const std::int32_t refusal = !stands(world, angler)            ? NO_STAND
                                 : !has_rod(angler)                ? NO_ROD
                                 : !spot                           ? NO_WATER
                                 : angler.line && !lure_of(angler) ? NO_LURE
                                                                   : 0;
    if (refusal) return angler.say(MessageNumber{refusal});
    if (ItemRecord* lure = lure_of(angler)) {
        // The last one is taken out of the bag, so that no item with a count of 0 stays behind.
        if (lure->count > 1) {
            --lure->count;
            changed(angler, *lure);
        } else {
            remove(angler, lure->obj, 1);
        }
    }
    line.out = true;
    // Until the bite sets it to full, this keeps pulls from counting.
    line.hp = 0;
    angler.info.heading = spot->heading;
    world.tell_all(HeadingUpdate{angler.obj_id, spot->heading});
    const int now = ++line.casts;
    world.tell_all(FishingStart{angler.obj_id, now % 10, spot->water});
    world.after(BITE_MS, angler, [now](World& there, Actor& same) {
        Angling& bitten = same.extra<Angling>();
        if (!bitten.out || bitten.casts != now) return;
        bitten.hp = FISH_HP;
        bitten.turns = TURNS;
        // Every fourth cast brings a deceptive fish: the fourth, the eighth and so on.
        bitten.fish = {.deceptive = now % DECEPTIVE == 0};
        there.tell_all(FishingFightStart{.obj_id = same.obj_id,
                                         .seconds_left = TURNS * TURN_MS / 1000,
                                         .fish_hp = FISH_HP,
                                         .deceptive = bitten.fish.deceptive});
        go_on(there, same, now);
    });
}

// For those without a client.
void fish_on(World& world, Actor& angler) {
    constexpr int PAUSE_MS = 4000;
    if (!angler.extra<Angling>().out) cast(world, angler);
    // Comes back every four seconds for good, so it must be started once for an actor.
    world.after(PAUSE_MS, angler, fish_on);
}

void use_skill(World& world, Actor& player, const SkillRequest& wish) {
    if (wish.skill == PUMPING || wish.skill == REELING) return pull(world, player, wish.skill);
    if (wish.skill != CAST_LINE) return;
    // The same skill casts the line and, while it is out, brings it in without a fish.
    player.extra<Angling>().out ? end(world, player, false) : cast(world, player);
}

void set_worn(Actor& player, ItemRecord& lure, bool worn) {
    lure.equipped = worn;
    changed(player, lure);
}

// A lure goes onto the hook, or off it, as it does with the rod; a charge into the rod.
void use_tackle(World&, Actor& player, const UseItem& wish) {
    ItemRecord* item = belonging(player, wish.obj);
    if (!item) return;
    // One charge at a time: with one already in the rod, the exchange gives true and nothing is
    // used up.
    if (item->id == CHARGE && !std::exchange(player.extra<Angling>().charged, true))
        return remove(player, item->obj, 1);
    ItemRecord* old = lure_of(player);
    const bool is_lure = FIRST_LURE <= item->id && item->id <= LAST_LURE;
    // With 6519 on the hook, using 6520 takes 6519 off and puts 6520 on; using 6520 again takes it
    // off. Using anything else while no rod is in hand also clears the hook.
    if (old && old != item && (is_lure || !has_rod(player))) set_worn(player, *old, false);
    if (is_lure) set_worn(player, *item, !item->equipped);
}

// Gives only what he has none of, so asking twice in a row brings nothing more.
void lend(World& world, Actor& player) {
    constexpr int LURES = 50, CHARGES = 20;
    if (!has_rod(player) && owned(player, ROD) == 0) give(world, player, ROD);
    if (!lure_of(player) && owned(player, FIRST_LURE) == 0) give(world, player, FIRST_LURE, LURES);
    if (owned(player, CHARGE) == 0) give(world, player, CHARGE, CHARGES);
}

}  // namespace

// On both arms of the pier: one lends a rod, the other shows how it is done.
void add_fishing(Scene& scene) {
    Person& person = resident(scene, 30016);
    person.says = {"They bite best when you look away."};
    person.page =
        "<html><body>Sit, stand, it is all the same to the fish.<br><br>Put the rod in "
        "your hands and a lure on the hook, then cast. When it <font color=LEVEL>fights"
        "</font>, reel; when it <font color=LEVEL>rests</font>, pump. From midnight to "
        "dawn they do it the other way round, and some of them lie.<br><br>"
        "<a action=\"bypass -h fishing lend\">May I borrow a rod?</a></body></html>";
    constexpr auto ANGLER = "Wilmot";
    scene.people.push_back(
        {.who = {.name = ANGLER,
                 .pos = {-330, 2800, 0},
                 .paperdoll = wearing(
                     {{BOTH_HANDS, ROD}, {HEAD, 396}, {CHEST, 806}, {LEGS, 63}, {FEET, 64}}),
                 .max_hp = 600}});
    scene.on_entry([](World& world, Actor& player) {
        Actor* angler = world.find(std::string_view(ANGLER));
        // A count of 0 means that he has not cast yet. Once he has, later arrivals don't start him
        // a second time.
        if (angler && angler->extra<Angling>().casts == 0) fish_on(world, *angler);
    });
    // The search for water begins at this heading, so it has to follow the way the player looks.
    scene.on<PositionReport>([](World&, Actor& player, const PositionReport& report) {
        player.info.heading = report.heading;
    });
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        if (wish.command != "fishing lend") return;
        lend(world, player);
        world.answer(player,
                     "Bring it back. The rod, I mean: the fish are yours.<br><br>You find "
                     "it under <font color=LEVEL>Fishing</font>, with all that belongs to "
                     "it.");
    });
    scene.on<SkillRequest>(use_skill);
    scene.on<UseItem>(use_tackle);
    // Takes whatever else a handler is given, so one function serves moving, travelling and
    // leaving.
    const auto leave = [](World& world, Actor& player, const auto&...) {
        if (player.extra<Angling>().out) end(world, player, false);
    };
    scene.on<MoveRequest>(leave);
    scene.on_travel(leave);
    scene.on_exit(leave);
}

}  // namespace kv::realm
