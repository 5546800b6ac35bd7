/*
 * Holds four separate tests of movement and animation: a walk into the nearest water, a walk along
 * a given route with pictures, a run that quick casts must not interrupt, and a model posed at
 * fixed points of its clips. The walking tests give the walker a target, then wait and read the
 * character's position until he arrives or a limit is reached. Points are read and logged in
 * server units but used in scene units, a hundred times smaller. The swim test leaves the game
 * running at its end, for a look at the result.
 */
#include "faces/loading.h"
#include "selftest/self_test.h"

#include <glm/geometric.hpp>
#include <map>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "figures/appearance.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/gfx.h"
#include "selftest/fake_players.h"
#include "selftest/live_drivers.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// --- into the water ---

// The nearest that a straight way over open ground leads to, a little off its shore.
std::optional<Vec3> find_water(const World& world) {
    // Tries 48 directions, 7.5 degrees apart, in steps of half a unit from 1 up to 160.
    constexpr int WAYS = 48;
    constexpr float STEP = 0.5f, FARTHEST = 160, KNEE = 0.3f, OFF_SHORE = 3;
    const Vec3 sky(0, 60, 0), above_water(0, 0.05f, 0);
    const Terrain& terrain = world.terrain;
    const Actor& me = world.entities.own;
    std::optional<Vec3> nearest;
    for (int i = 0; i < WAYS; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / WAYS;
        const Vec3 way{std::cos(angle), 0, std::sin(angle)};
        // Carried from step to step, so each probe starts from the height of the ground before it
        // and the way follows slopes.
        float floor = me.at().y;
        for (float distance = 2 * STEP; distance < FARTHEST; distance += STEP) {
            Vec3 at = me.at() + way * distance;
            at.y = floor;
            // A ray at knee height from the step before. Whatever stands lower than 0.3 is stepped
            // over; anything higher closes this direction.
            if (terrain.cast(at - way * STEP + Vec3(0, KNEE, 0), way * STEP)) break;
            floor = terrain.floor_at(at);
            const auto top = world.gfx.water_top_at(at.x, at.z);
            if (!top) continue;
            at.y = *top;
            // The ray drops from 60 above the water to 0.05 above it, so a hit means that
            // something covers the water, such as a bridge or a roof. The second test asks, from
            // just below the surface, whether someone of this stature can swim there. If either
            // fails, the way goes on to look further out.
            if (terrain.cast(at + sky, above_water - sky) ||
                !terrain.swim_top(at - Vec3(0, 0.1f, 0), me.stature()))
                continue;
            // Three units past the first water met, so that he ends up off the edge. The height
            // stays that of the surface.
            const Vec3 found = at + way * OFF_SHORE;
            if (!nearest || level_distance(found, me.at()) < level_distance(*nearest, me.at()))
                nearest = found;
            // Later water on the same way would only be farther, so the first find ends it.
            break;
        }
    }
    return nearest;
}

void tell_waters(const World& world, const std::optional<Vec3>& target) {
    const Actor& me = world.entities.own;
    const Vec3 at = me.at();
    // Gives server units, and NAN where there is no height, so a missing value shows in the log as
    // such and not as 0.
    const auto height = [](std::optional<float> y) { return 100 * y.value_or(NAN); };
    const auto volumes = world.gfx.water_volumes();
    log::print(
        "swim test: от {} вода {} | здесь верх воды {} water_top {} swim_top {} пол {} регионов {}",
        server_text(at), target ? server_text(*target) : "не найдена",
        height(world.gfx.water_top_at(at.x, at.z)), height(world.gfx.water_top(at)),
        height(world.terrain.swim_top(at, me.stature())), height(world.terrain.floor_at(at)),
        volumes.size());
    for (const Waters::Volume& volume : volumes) {
        const Vec3 from = volume.box.least * 100.0f, to = volume.box.most * 100.0f;
        log::print("  вода [{:.0f}, {:.0f}, {:.0f}, {:.0f}, {:.0f}, {:.0f}]", from.x, from.z, to.x,
                   to.z, to.y, from.y);
    }
}

Flow swim(World& world, std::string delay) {
    co_await finished(world_shown(world));
    co_await seconds(leading_real(delay));
    const Actor& me = world.entities.own;
    auto target = find_water(world);
    // Two numbers in the hook, x and y in server units, replace the water found. Any other count
    // is ignored.
    if (const auto wish = leading_reals(world.service<Config>().hook("TYV_SWIM_AT"));
        wish.size() == 2) {
        const Vec3 there = server_to_scene({wish[0], wish[1], 0});
        // Without water at that place his own height is used, so the walk still has a target.
        target = {there.x, world.gfx.water_top_at(there.x, there.z).value_or(me.at().y), there.z};
    }
    tell_waters(world, target);
    if (!target) co_return;

    // With three seconds to a leg, he gives up after three minutes.
    constexpr int MOST_LEGS = 60;
    constexpr float LEG = 15, NEAR = 1;
    for (int leg = 0; leg < MOST_LEGS; ++leg) {
        const Vec3 way = level(*target - me.at());
        const float distance = glm::length(way);
        if (distance < NEAR) break;
        Vec3 to = *target;
        // A far target is approached in legs of 15 along the straight line: at 40 away the next
        // point lies at 15/40 of the way, at floor height. Only the last leg aims at the water's
        // surface itself.
        if (distance > LEG) {
            to = me.at() + way * (LEG / distance);
            to.y = world.terrain.floor_at(to);
        }
        // A leg that takes longer than one wait is left to finish instead of being ordered again.
        if (!me.moving) world.walker.move_to(to);
        co_await seconds(3);
    }
    world.view.pitch = 0.22f;
    world.view.distance = 1.3f;
    log::print("swim test: на месте {} плывёт {} анимация {}", server_text(me.at()), me.swimming,
               clip_of(me));
}

// --- along a route ---

// A picture, and what of the map is to be seen in it.
Flow route_shot(World& world, std::string prefix, std::string name) {
    // An empty prefix turns off both the picture and the list of hits.
    if (prefix.empty()) co_return;
    co_await finished(shot(world, fmt::format("{}_{}.png", prefix, name)));
    constexpr float FAR = 200;
    std::map<std::string, std::string> sources;
    // Fifteen rays through an even grid of the screen, given as fractions of its size.
    for (const float y : {0.2f, 0.5f, 0.8f})
        for (const float x : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
            const Ray ray = world.camera().ray_through(Vec2(x, y) * world.scene.size());
            const auto hit = world.terrain.cast(ray.from, ray.way * FAR);
            if (!hit) continue;
            const std::string& owner = hit->owner->name();
            // Emplace keeps the first point for each source, so something large that many rays hit
            // is listed once. A hit without a source is named by its owner's node, or "?" if that
            // has no name either.
            sources.emplace(!hit->source.empty() ? hit->source
                            : owner.empty()      ? "?"
                                                 : "node:" + owner,
                            server_text(hit->point));
        }
    std::string seen;
    for (const auto& [source, at] : sources)
        seen += fmt::format("{}{}: {}", seen.empty() ? "" : ", ", source, at);
    log::print("[route-hit] {} {{{}}}", name, seen);
}

// Until he is there, or stands still for too long.
Flow walk_to(World& world, Vec3 target, std::string prefix, int number) {
    constexpr double EVERY = 0.25, LONGEST = 40, SHOT_AT = 2, STILL = 3;  // seconds
    constexpr float THERE = 1, CLOSE = 0.5f, MOVED = 0.05f;
    const Actor& me = world.entities.own;
    PlayCamera& view = world.view;
    // Too short a way has no usable direction, so the view is left as it is.
    if (const Vec3 way = level(target - me.at()); glm::length(way) > 0.01f)
        view.yaw = PlayCamera::yaw_along(way);
    view.pitch = 0.3f;
    world.walker.move_to(target);
    double still = 0;
    // Time is the sum of the waits, not of the clock, so the time a picture takes does not count
    // towards the 40 seconds.
    for (double time = EVERY; time <= LONGEST && still <= STILL; time += EVERY) {
        const Vec3 before = me.at();
        co_await seconds(EVERY);
        const Vec3 way = level(target - me.at());
        // Turns the view by 0.3 of what is left on each step, so it swings round smoothly: 90
        // degrees off becomes 63, then about 44. Very near the target the direction jumps about,
        // so it is not followed.
        if (glm::length(way) > CLOSE)
            view.yaw += 0.3f * turn_between(view.yaw, PlayCamera::yaw_along(way));
        // The exact comparison holds because 0.25 and its sums have no rounding error, and 2.25 is
        // reached on the ninth step. A value such as 0.1 for EVERY could miss it.
        if (time == SHOT_AT + EVERY)
            co_await finished(route_shot(world, prefix, fmt::format("{:02}_run", number)));
        // Less than 0.05 moved in a step counts as standing, and any real movement starts the
        // count afresh. The loop ends once it passes 3 seconds, at the thirteenth still step in a
        // row.
        still = glm::distance(me.at(), before) < MOVED ? still + EVERY : 0;
        if (glm::length(way) < THERE) break;
    }
}

// Takes four views a quarter turn apart, with time for the view to settle before each, then gives
// the yaw back.
Flow look_around(World& world, std::string prefix, int number) {
    PlayCamera& view = world.view;
    const float yaw = view.yaw;
    for (int side = 0; side < 4; ++side) {
        view.yaw = yaw + static_cast<float>(side) * std::numbers::pi_v<float> / 2;
        co_await seconds(0.6);
        co_await finished(route_shot(world, prefix, fmt::format("{:02}_v{}", number, side)));
    }
    view.yaw = yaw;
}

Flow follow_route(World& world, std::string route) {
    co_await finished(world_shown(world));
    if (!world.is_online()) co_return;
    const auto& config = world.service<Config>();
    const std::string prefix = config.hook("TYV_ROUTE_SHOT");
    const auto look = leading_reals(config.hook("TYV_ROUTE_CAM"));
    // Two numbers give the pitch in degrees and the distance; otherwise 0.3 radians and the
    // present distance are used.
    const bool told = look.size() == 2;
    const float pitch = told ? glm::radians(look[0]) : 0.3f;
    const float distance = told ? look[1] : world.view.distance;
    int number = 0;
    for (const std::string& point : text::split(route, ";", text::Empty::drop)) {
        const auto place = leading_reals(point);
        // A malformed point is logged and skipped without using up a number, so the picture names
        // stay in sequence.
        if (place.size() != 3) {
            log::print("[route] не точка: {}", point);
            continue;
        }
        const Vec3 target = server_to_scene({place[0], place[1], place[2]});
        co_await finished(walk_to(world, target, prefix, number));
        const Vec3 at = world.entities.own.at();
        log::print("[route] {} {} -> {}, до цели {:.0f} ед.", number, point, server_text(at),
                   100 * level_distance(at, target));
        co_await seconds(1.5);
        // Set anew at every point, because walk_to puts the pitch back to 0.3 for the way.
        world.view.pitch = pitch;
        world.view.distance = distance;
        co_await finished(look_around(world, prefix, number));
        ++number;
    }
    world.service<Engine>().quit();
}

// --- casts that stop nobody ---

Flow keep_running(World& world, std::string) {
    while (!world.avatar()) co_await seconds(1);
    co_await finished(world_shown(world));
    const Actor& me = world.entities.own;
    // Feeds in a cast message with his own character as both caster and target, as if the server
    // had announced it, so no skill has to be known or ready.
    const auto cast = [&](std::int32_t skill, std::int32_t hit_ms) {
        const std::int32_t obj = world.service<Net>().player_obj_id();
        feed(world, write(MagicSkillUse{obj, obj, skill, 1, hit_ms}));
    };
    // Far enough that he should not arrive during the checks, whose waits add up to about two
    // seconds; arriving would look the same as being stopped.
    world.walker.move_to(me.at() + free_direction(world, me.at()) * 20.0f, false);
    co_await seconds(0.6);
    log::print("nostop test: moving at start {}", me.moving);
    // Starts from whether he moves at all, so a run that never began cannot pass.
    bool passed = me.moving;

    struct Quick {
        std::int32_t skill, hit_ms;
        const char* label;
    };
    // The last one takes 1500 ms, as long as the real cast further down, so the length of a cast
    // alone cannot be what decides whether he stops.
    constexpr Quick QUICK[]{{2512, 100, "херб"},
                            {2025, 500, "фейерверк"},
                            {2166, 0, "банка CP"},
                            {2003, 1500, "Mana Drug"}};
    for (const auto& [skill, hit_ms, label] : QUICK) {
        cast(skill, hit_ms);
        // One frame for the message to take effect before his movement is read.
        co_await frames(1);
        log::print("nostop test: {} {} мс -> бежит {}", label, hit_ms, me.moving);
        passed &= me.moving;
        co_await seconds(0.3);
    }
    co_await seconds(0.3);
    // Moving is not enough: he must also be back in the run clip, or the swim clip in water, and
    // not slide along in a casting pose.
    const std::string clip = clip_of(me);
    const bool runs = clip == me.clips.run || (me.swimming && clip == me.clips.swim);
    log::print("nostop test: бежит {}, анимация «{}» (бег «{}») -> {}", me.moving, clip,
               me.clips.run, runs);
    passed &= me.moving && runs;

    // The counter-check. An ordinary cast has to stop him, or the test would also pass if casts
    // stopped nobody at all.
    cast(1177, 1500);
    co_await frames(1);
    log::print("nostop test: настоящий каст 1500 мс -> бежит {} (ожидается false)", me.moving);
    passed &= !me.moving;
    log::print("nostop test: {}", passed ? "PASS" : "FAIL");
    world.service<Engine>().quit();
}

// --- clips ---

Flow pose(World& world, AnimationPlayer& player, std::string clip, std::string prefix) {
    // Relies on the player being in manual mode, so that the clip stays where seek puts it. A clip
    // of 2 seconds is shown at 0.5, 1 and 1.5.
    player.play(clip);
    log::print("[anim] {} {:.2f} c", clip, player.clip()->length);
    for (const int percent : {25, 50, 75}) {
        player.seek(player.clip()->length * static_cast<float>(percent) / 100);
        // The new pose has to be drawn once before the shot, or the picture could show the one
        // before.
        co_await frame_drawn();
        co_await finished(shot(world, fmt::format("{}_{}_{}.jpg", prefix, clip, percent)));
    }
}

// "model|clip,clip|prefix"
Flow pose_clips(World& world, std::string wish) {
    co_await finished(world_shown(world));
    auto parts = text::split(wish, "|");
    // Parts left out become empty strings, so the wish may stop after the model or the clips.
    parts.resize(3);
    if (parts[2].empty()) parts[2] = "anim";
    // These are references into parts, which must therefore not be resized or changed from here
    // on.
    const auto& [name, clips, prefix] = std::tie(parts[0], parts[1], parts[2]);
    auto figure =
        world.service<Appearance>().copy(fmt::format("{}{}/{}.glb", Appearance::ROOT, name, name));
    if (!figure) {
        log::print("[anim] нет модели {}", name);
        world.service<Engine>().quit();
        co_return;
    }
    // The scene takes over ownership, so from here the model is used through the reference.
    auto& model = static_cast<Node3D&>(world.scene.add(std::move(figure)));
    // The loading screen, if still there, would cover the model in the pictures.
    if (Node* cover = find_module(world, LoadingFace::MODULE)) cover->free();
    const Vec3 at = world.entities.own.origin() + Vec3(1.2f, 0, 0);
    model.set_position(at);
    const Studio studio(world);
    world.camera().set_position(at + Vec3(0, 0.9f, 2.6f));
    world.camera().look_at(at + Vec3(0, 0.6f, 0));

    auto* player = model.find_below<AnimationPlayer>();
    // Stops the clip from running on by itself between seek and shot. A model without a player
    // gets each wished clip logged as missing.
    if (player) player->manual = true;
    for (const std::string& clip : text::split(clips, ",", text::Empty::drop))
        if (player && player->clips()->find(clip))
            co_await finished(pose(world, *player, clip, prefix));
        else
            log::print("[anim] нет клипа {}", clip);
    world.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_SWIM_TEST", swim},
                           {"TYV_ANIM_TEST", pose_clips},
                           {"TYV_ROUTE", follow_route},
                           {"TYV_NOSTOP_TEST", keep_running}};

}  // namespace

const SelfTests MOTION_TESTS = TESTS;

}  // namespace kv
