/*
 * Photographs the player's character, clothes and weapons from the bag, nearby actors and, on
 * request, staged groups of made-up figures, then quits the engine. The pictures go through
 * shoot_from or shoot_node, which stop the walker, place the camera, let frames pass and await the
 * shot; the closing overview picture is taken without a new aim. Staged figures are fed in as
 * world messages under negative object ids, awaited with dressed, photographed and sent away
 * again. Every step is awaited before the next starts, because they share one camera and one
 * world.
 */
#include "selftest/look_test.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <set>

#include "core/config.h"
#include "core/game_data.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "kit/bag_messages.h"
#include "kit/items.h"
#include "kit/shot.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/fake_players.h"
#include "selftest/self_test.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {

// --- photographs ---

namespace {

constexpr int SETTLING_FRAMES = 20;

void aim(const World& world, Vec3 eye, Vec3 target) {
    world.walker.set_updating(false);
    world.camera().set_position(eye);
    world.camera().look_at(target);
}

// Frames an actor by distance alone. Callers that want the whole body pass whole_distance, which
// is 1.6 times the height, so dividing by 1.6 gives the height back: a distance of 1.6 means a
// height of 1, and the camera aims 0.55 above the feet. A side view takes 1.1 radians, about 63
// degrees, off the yaw.
void aim(const World& world, const Actor& who, float distance, From from) {
    const float yaw = who.body->yaw() - (from == From::side ? 1.1f : 0),
                height = std::clamp(distance / 1.6f, 0.3f, 4.0f);
    // Yaw 0 looks along +x and a growing yaw turns towards -z, hence the minus sign. The side
    // vector is forward turned a quarter: (1, 0, 0) gives (0, 0, 1).
    const Vec3 forward{std::cos(yaw), 0, -std::sin(yaw)}, side{-forward.z, 0, forward.x};
    const Vec3 centre = who.at() + Vec3(0, height * 0.55f, 0);
    // The sideways part puts the camera about 19 degrees off the straight view, so a front picture
    // still shows some depth.
    Vec3 way = (forward + side * 0.35f) * distance + Vec3(0, 0.12f, 0);
    // A wall between the actor and the camera pulls the camera in, to a tenth of the way before
    // the hit. A hit at 0.6 of the way leaves 0.5; the lower limit of 0.2 keeps the camera from
    // ending up inside the figure.
    if (const auto wall = world.terrain.cast(centre, way))
        way *= std::max(0.2f, wall->fraction - 0.1f);
    aim(world, centre + way, centre);
}

}  // namespace

// The strings are taken by value because the coroutine keeps its parameters across suspensions,
// while a caller's temporaries may be gone by then.
Flow shoot_from(World& world, Vec3 eye, Vec3 target, std::string path, std::string lead) {
    aim(world, eye, target);
    co_await frames_drawn(SETTLING_FRAMES);
    co_await finished(shot(world, path, lead));
}

// Aims anew before each settling frame, since the actor may walk or turn meanwhile. The reference
// is tested each time for the same reason: if the actor or its node goes away while a frame is
// awaited, the flow ends without a picture.
Flow shoot_node(World& world, Ref<Actor> who, std::string path, float distance, From from) {
    for (int i = 0; i < SETTLING_FRAMES; ++i) {
        if (!who || !who->node) co_return;
        aim(world, *who, distance, from);
        co_await frame_drawn();
    }
    // The ray starts 0.6 above the feet and ends 2.4 below them, so it finds ground that the feet
    // have sunk into as well as ground they float over. With no hit the log shows 0 and an empty
    // collider.
    const auto floor = world.terrain.cast(who->at() + Vec3(0, 0.6f, 0), {0, -3, 0});
    log::print("look test: feet y {:.2f} ground {:.2f} collider {}", who->at().y,
               floor ? floor->point.y : 0, floor ? floor->source : "");
    co_await finished(shot(world, path, LOOK_SHOT));
}

namespace {

// --- who is there ---

float whole_distance(const Actor& actor) { return std::max(0.7f, 1.6f * actor.height); }

// Puts on what the bag has of clothes and weapons.
Flow shoot_equipment(World& world, std::string prefix) {
    constexpr std::size_t MOST = 5;
    Actor& me = world.entities.own;
    // Keyed by item kind, so several copies of one item take a single place, held by the first of
    // them. It is also a copy made before the first wait: the bag may change while the loop below
    // is suspended.
    std::map<std::int32_t, std::int32_t> chosen;  // objects by their kinds
    for (const auto& [obj, item] : inventory(world))
        if (chosen.size() < MOST && !item.equipped &&
            world.service<Appearance>().can_wear(me.look.model, item.id))
            chosen.emplace(item.id, obj);
    for (int count = 0; const auto& [kind, obj] : chosen) {
        world.service<Net>().send(UseItem{obj});
        // A fixed time for the item to be put on. No reply is checked, so the picture is taken
        // even if the item was refused.
        co_await seconds(2.5);
        co_await finished(shoot_node(world, me,
                                     fmt::format("{}equip_{}_{}.png", prefix, count++, kind),
                                     whole_distance(me)));
    }
}

// Takes the nearest actors of each kind, up to the kind's limit, and skips looks that already have
// a picture.
Flow shoot_nearest(World& world, std::string prefix) {
    struct Kind {
        const char* name;
        int most;
        bool npc, attackable;
    };
    constexpr Kind KINDS[]{
        {"pc", 2, false, false}, {"npc", 4, true, false}, {"mob", 4, true, true}};
    const Entities& entities = world.entities;
    // References, not plain pointers, because actors can vanish during the awaited pictures. The
    // distances are measured once, so the order stays that of the start.
    std::vector<std::pair<float, Ref<Actor>>> order;
    for (const auto& [obj, actor] : entities.objects())
        order.emplace_back(glm::distance(actor->at(), entities.own.at()), *actor);
    std::ranges::sort(order, {}, [](const auto& entry) { return entry.first; });
    // Shared by the three kinds: a look photographed among the npc pictures is not taken again for
    // a mob.
    std::set<std::string> looks;
    for (const Kind& kind : KINDS) {
        int count = 0;
        for (const auto& [distance, actor] : order) {
            if (count == kind.most) break;
            // Attackable divides only the NPCs; for players it is ignored.
            if (!actor || !actor->node || actor->npc != kind.npc ||
                (actor->npc && actor->info.attackable != kind.attackable))
                continue;
            const auto& figure = *actor->node->extra<Figure>();
            // The count grows only after this test, so repeated looks leave no gaps in the file
            // numbers.
            if (!looks.insert(figure.model + figure.look).second) continue;
            const std::string path = fmt::format("{}{}_{}.png", prefix, kind.name, count++);
            co_await finished(shoot_node(world, actor, path, whole_distance(*actor)));
        }
    }
}

// --- hair and faces ---

Flow hair_demo(World& world, std::string prefix) {
    struct Row {
        Folk folk;
        int style, colour, face, hat = 0;
    };
    constexpr Row ROWS[]{{{0, 1, 0}, 3, 1, 1},  {{1, 0, 18}, 4, 3, 2}, {{2, 1, 38}, 6, 2, 0},
                         {{3, 0, 44}, 2, 1, 0}, {{4, 1, 53}, 5, 3, 1}, {{0, 0, 10}, 1, 2, 0, 7836}};
    // Six people stand in a row from x = -0.7 to -0.7 + 5 * 0.28 = 0.7, half a unit behind the
    // player's place.
    constexpr float LEFT = -0.7f, APART = 0.28f, BACK = -0.5f;
    const Vec3 start = world.entities.own.at();
    std::vector<std::int32_t> people;
    for (const Row& row : ROWS) {
        const auto i = static_cast<int>(people.size());
        const Vec3 feet = start + Vec3(LEFT + APART * static_cast<float>(i), 0, BACK);
        // These ids run from -2000 down to -2005, clear of those in look_demo, which start at
        // -1001.
        PlayerInfo player = demo_char_info(-2000 - i, fmt::format("Hair{}", i), feet, row.folk);
        player.heading = turn::UNITS / 4;
        player.hair_style = row.style;
        player.hair_color = row.colour;
        player.face = row.face;
        player.paperdoll[SLOT_HAIR2] = row.hat;
        feed(world, write(player));
        people.push_back(player.obj_id);
        // The actor is read right after the feed, so feed must have created it by the time it
        // returns.
        log::print("hair demo: {}", world.entities.actor(player.obj_id)->look.key());
    }
    co_await finished(dressed(world));
    for (int half = 0; half < 2; ++half) {
        // Each picture is centred on the middle one of three people: -0.7 + 0.28 = -0.42 for the
        // first half, -0.7 + 4 * 0.28 = 0.42 for the second.
        const float x = LEFT + APART * static_cast<float>(1 + 3 * half);
        co_await finished(shoot_from(world, start + Vec3(x, 0.42f, 0.25f),
                                     start + Vec3(x, 0.32f, BACK),
                                     fmt::format("{}hair_{}.png", prefix, half), LOOK_SHOT));
    }
    send_away(world, people);
}

// --- clothes, mounts and familiars ---

struct Guise {
    Folk folk = {};
    std::map<VisualSlot, std::int32_t> items = {};
    Ride mount = {};
    std::int32_t familiar = 0;  // is there in place of a player
};

// One scene of look_demo. All its guises stand in a circle for a group picture, then the first
// few, as many as closeups says, are taken one by one.
struct GuiseGroup {
    const char* name;
    float radius, distance;  // of their circle; of the camera to one of them
    int closeups;
    From side;
    std::vector<Guise> guises;
};

const GuiseGroup GROUPS[]{
    {"costume",
     0.9f,
     0.9f,
     3,
     From::front,
     {{{0, 0, 0}, {{SLOT_CHEST, 30100}}},
      {{0, 1, 0}, {{SLOT_CHEST, 30102}}},
      {{1, 0, 18}, {{SLOT_CHEST, 30140}}},
      {{2, 1, 31}, {{SLOT_CHEST, 9430}}},
      {{4, 0, 53}, {{SLOT_CHEST, 6408}}}}},
    {"cloak",
     0.9f,
     0.9f,
     3,
     From::front,
     {{{0, 0, 0}, {{SLOT_RHAND, 2}, {SLOT_CHEST, 1146}, {SLOT_LEGS, 1147}, {SLOT_BACK, 621}}},
      {{3, 0, 44}, {{SLOT_GLOVES, 5722}, {SLOT_CHEST, 2381}, {SLOT_FEET, 5738}, {SLOT_BACK, 614}}},
      {{0, 1, 10}, {{SLOT_RHAND, 6}, {SLOT_CHEST, 425}, {SLOT_LEGS, 461}, {SLOT_BACK, 52}}}}},
    {"mount",
     1.7f,
     1.5f,
     5,
     From::side,
     {{{0, 0, 0}, {{SLOT_CHEST, 2381}}, {42000, 1}},
      {{1, 1, 18}, {{SLOT_CHEST, 30100}}, {42008, 1}},
      {{3, 0, 44}, {}, {12526, 1}},
      {{4, 1, 53}, {}, {42015, 3}},
      {{2, 0, 31}, {}, {42024, 1}}}},
    {"familiar",
     0.9f,
     0.6f,
     3,
     From::front,
     {{.familiar = 40112},
      {.familiar = 40109},
      {.familiar = 40757},
      {.familiar = 40781},
      {.familiar = 40113}}},
};

// The mount's name wins over the back item, and that over the chest: a guise with 621 on the back
// and 1146 on the chest is named after 621. Familiars match none of these and get an empty name.
std::string name_of(const Guise& guise, GameData& data) {
    if (guise.mount.npc) return data.npc(guise.mount.npc).name;
    for (const VisualSlot slot : {SLOT_BACK, SLOT_CHEST})
        if (const auto worn = guise.items.find(slot); worn != guise.items.end())
            return data.item(worn->second).name;
    return {};
}

// Feeds the messages that make one figure appear. A familiar returns early as an NPC, and the
// player built before it is then dropped.
void show(World& world, const Guise& guise, std::int32_t obj, Vec3 feet, int heading) {
    PlayerInfo player =
        demo_char_info(obj, name_of(guise, world.service<GameData>()), feet, guise.folk);
    if (guise.familiar) {
        NpcInfo familiar = demo_npc_info(obj, guise.familiar, feet, 23);
        familiar.heading = heading;
        return feed(world, write(familiar));
    }
    player.heading = heading;
    player.hair_style = player.hair_color = player.face = 0;
    for (const auto& [slot, item] : guise.items) player.paperdoll[slot] = item;
    if (guise.mount.npc) {
        player.col_height = 42;
        // The table holds mount ids without the base, as GameData takes them in name_of; the
        // message needs it added.
        feed(world, write(MountChange{obj, true, guise.mount.type, NPC_ID_BASE + guise.mount.npc}));
    }
    feed(world, write(player));
}

Flow look_demo(World& world, std::string prefix) {
    const Vec3 start = world.entities.own.at();
    // Lowered before each use and not reset between groups, so no two figures of the demo share an
    // id.
    std::int32_t obj = -1000;
    for (const GuiseGroup& group : GROUPS) {
        std::vector<std::int32_t> people;
        for (const Guise& guise : group.guises) {
            // Spreads the group evenly over a whole turn; five guises stand 72 degrees apart.
            const float angle = static_cast<float>(turn::WHOLE) *
                                static_cast<float>(people.size()) /
                                static_cast<float>(group.guises.size());
            // Everyone looks at the centre. The one at angle 0 stands at +x and gets a yaw of pi,
            // which points along -x.
            const Vec3 outward{std::cos(angle), 0, std::sin(angle)};
            people.push_back(--obj);
            // A yaw turns the other way round than the angle.
            show(world, guise, obj, start + outward * group.radius,
                 yaw_to_heading(std::numbers::pi_v<float> - angle));
        }
        co_await finished(dressed(world));
        co_await finished(shoot_from(world, start + Vec3(0, 1.3f, 2.2f), start + Vec3(0, 0.2f, 0),
                                     fmt::format("{}demo_{}.png", prefix, group.name), LOOK_SHOT));
        for (int n = 1; const std::int32_t one : people) {
            // Looked up again by id on each round, since the pictures in between suspend the flow.
            // One that is gone is skipped without raising n, so the next one gets its closeup.
            Actor* actor = world.entities.actor(one);
            if (!actor || !actor->node) continue;
            log::print("look demo: {} {} model {} anim {}", group.name, actor->info.name,
                       actor->node->extra<Figure>()->model, actor->clips.wait);
            if (n <= group.closeups)
                co_await finished(shoot_node(world, *actor,
                                             fmt::format("{}demo_{}_{}.png", prefix, group.name, n),
                                             group.distance, group.side));
            ++n;
        }
        // The next group uses the same spot, so this one has to leave first.
        send_away(world, people);
    }
}

Flow look_test(World& world, std::string prefix) {
    co_await finished(world_shown(world));
    close_npc_page(world);
    Actor& me = world.entities.own;
    co_await finished(shoot_node(world, me, prefix + "self_start.png", whole_distance(me)));
    co_await finished(shoot_equipment(world, prefix));
    co_await finished(shoot_nearest(world, prefix));
    {
        // Lives only for this block, so it is gone again before the overview picture. Each demo
        // runs only if its own hook is set.
        const Studio studio(world);
        const auto& config = world.service<Config>();
        if (!config.hook("TYV_HAIR_DEMO").empty()) co_await finished(hair_demo(world, prefix));
        if (!config.hook("TYV_LOOK_DEMO").empty()) co_await finished(look_demo(world, prefix));
    }
    co_await seconds(1);
    const auto& people = world.entities.objects();
    const auto npcs = std::ranges::count_if(people, [](const auto& one) { return one.value->npc; });
    log::print("look test: objects {} npc {} files waiting {}", people.size(), npcs,
               world.entities.figures.waiting());
    co_await finished(shot(world, prefix + "overview.png", LOOK_SHOT));
    world.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_LOOK_TEST", look_test}};

}  // namespace

const SelfTests LOOK_TESTS = TESTS;

}  // namespace kv
