/*
 * Lets the own character pick targets and fight by itself, and logs or photographs what comes of
 * it. The flows give orders through the targeting, the shortcut bar or the net, then read the
 * outcome from the entities, which change as messages arrive; so they wait and look again instead
 * of expecting an answer at once. A foe may vanish during such a wait, which is why it is held in
 * a Ref there and tested before use. Two flows fight and quit the engine at the end; the other two
 * leave it running.
 */
#include "selftest/self_test.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "kit/shot.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "skills/shortcut_bar.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

// --- a target ---

constexpr float HARD_TO_SEE = 1;  // when somebody stands that close

float distance_to(const Actor& actor, const Entities& entities) {
    return glm::distance(actor.at(), entities.own.at());
}

// The nearest one alive, of those kinds that the hook names. Whoever stands closer than `too_near`
// comes last.
Actor* find_foe(const Entities& entities, float too_near = 0) {
    // The hook holds npc ids with commas between, such as "20,35"; left empty, it admits every
    // kind.
    const auto kinds =
        text::split(entities.service<Config>().hook("TYV_COMBAT_NPC"), ",", text::Empty::drop);
    Actor* nearest = nullptr;
    float least = INFINITY;
    for (const auto& [obj, actor] : entities.objects()) {
        const auto kind = std::to_string(actor->info.npc_id);
        if (!actor->npc || !actor->info.attackable || actor->dead ||
            (!kinds.empty() && std::ranges::count(kinds, kind) == 0))
            continue;
        float distance = distance_to(*actor, entities);
        // A handicap instead of a ban: with a limit of 1, somebody at 0.5 counts as 50.5 and loses
        // to one at 30, but is still found when nobody else is there.
        if (distance < too_near) distance += 50;
        // Of two at the same distance, the one met first stays.
        if (distance >= least) continue;
        least = distance;
        nearest = actor.get();
    }
    return nearest;
}

Flow choose_foe(World& world, std::string) {
    co_await seconds(3);
    const Entities& entities = world.entities;
    // A bare pointer will do here, because the flow does not wait again before its last use.
    const Actor* foe = find_foe(entities, HARD_TO_SEE);
    if (!foe) {
        log::print("target test: рядом нет мобов");
        co_return;
    }
    log::print("target test: Action {} dist {:.1f}", foe->obj, distance_to(*foe, entities));
    entities.targeting.action(foe->obj);
}

// --- one fight ---

void touch(const World& world, const Actor& actor) {
    // Picks at the point of the screen where the actor's centre lies, as a finger would. If
    // nothing is hit there, the order goes straight to the actor, so that the fight can go on.
    Targeting& targeting = world.entities.targeting;
    const Vec2 at = world.camera().to_screen(actor.centre()).value_or(Vec2(0));
    log::print("test: касание {}", targeting.pick_object(at));
    if (!targeting.pick(at)) targeting.action(actor.obj);
}

// The page of an npc would cover the view, so it is closed before each picture.
Flow shoot(World& world, std::string path) {
    close_npc_page(world);
    co_await finished(shot(world, path, "screenshot saved: "));
}

// Puts an end to a fight that gets stuck. It is started without being awaited and runs beside the
// fight, whose waiting loops have no time limit of their own.
Flow end_late(World& world, std::string prefix) {
    co_await seconds(150);
    co_await finished(shoot(world, prefix + "timeout.png"));
    world.service<Engine>().quit();
}

void log_fights(World& world) {
    static constexpr std::array<std::uint8_t, 7> OPS{0x05, 0x06, 0x07, 0x60, 0x2B, 0x2C, 0x48};
    // The first byte of a body is its op. DeleteObject is borrowed for its obj_id, so each op
    // listed has to carry the object's id at the same place. The list is static, which lets the
    // handler use it without a capture after this function has returned.
    world.service<Net>().packet.connect(world, [](ByteView body) {
        if (!body.empty() && std::ranges::count(OPS, body[0]) > 0)
            log::print("combat op 0x{:02X} obj {}", body[0], read<DeleteObject>(body).obj_id);
    });
}

// Fights the nearest foe from the first touch to its death, with a picture at each stage. The
// first touch selects it and the second, on the foe now selected, begins the attack. Each stage
// waits for the state that proves the one before.
Flow fight_once(World& world, std::string prefix) {
    log_fights(world);
    end_late(world, prefix);
    co_await finished(world_shown(world));
    Entities& entities = world.entities;
    for (const auto& [obj, actor] : entities.objects())
        log::print("test: object {} npc {} {} attackable={} dist={:.1f}", obj, actor->info.npc_id,
                   actor->info.name, actor->info.attackable, distance_to(*actor, entities));
    Actor* nearest = find_foe(entities, HARD_TO_SEE);
    if (!nearest) {
        log::print("test: нет атакуемых мобов рядом");
        co_await finished(shoot(world, prefix + "nomob.png"));
        world.service<Engine>().quit();
        co_return;
    }
    const Ref foe(*nearest);
    const Gpu& gpu = *world.service<Engine>().gpu;
    // Taken before the first touch, so that the difference at the end is what the fight added.
    const int programs = gpu.programs();
    log::print("test: цель {} {}", foe->obj, foe->info.name);
    // The foe has to be in view before the touch, which needs its place on the screen.
    look_at(world, foe->at(), 0.6f, 2.2f);
    co_await seconds(1);
    if (foe) touch(world, *foe);
    while (foe && entities.targeting.target_id() != foe->obj) co_await frames(1);
    co_await seconds(0.6);
    co_await finished(shoot(world, prefix + "select.png"));
    if (foe) touch(world, *foe);
    while (foe && !entities.own.combat) co_await frames(1);
    // Turned again, as the foe may have moved since it was chosen.
    if (foe) look_at(world, foe->at(), 0.6f, 2.2f);
    co_await seconds(0.75);
    co_await finished(shoot(world, prefix + "attack.png"));
    while (foe && !foe->dead) co_await frames(1);
    co_await seconds(2);
    co_await finished(shoot(world, prefix + "kill.png"));
    log::print("test: программ за бой {}, всего {}, из текста {}", gpu.programs() - programs,
               gpu.programs(), gpu.programs_from_text());
    co_await seconds(0.3);
    world.service<Engine>().quit();
}

// --- one fight after the other ---

Actor* choose_next(const Entities& entities) {
    // Anyone farther off counts as nobody. The caller then gets null and asks again on its next
    // round.
    constexpr float FARTHEST = 70;
    Actor* foe = find_foe(entities);
    if (!foe || distance_to(*foe, entities) >= FARTHEST) {
        log::print("[fight] нет мобов рядом");
        return nullptr;
    }
    log::print("[fight] цель {} ({}) в {:.1f}", foe->info.name, foe->obj,
               distance_to(*foe, entities));
    entities.targeting.action(foe->obj);
    return foe;
}

void strike(const World& world, const Actor& foe, std::int32_t skill) {
    const Entities& entities = world.entities;
    // The camera draws back as the foe is farther away, to keep both in view: 5.6 at a distance of
    // 10.
    look_at(world, foe.at(), 0.45f, 2.6f + 0.3f * distance_to(foe, entities), 0.9f);
    const bool idle = !entities.own.moving && entities.own.until == 0;
    // A skill is asked for on each call. A plain attack is ordered again only while the character
    // is idle and the foe is still its target, so that a walk to it is not disturbed.
    if (skill > 0)
        world.service<Net>().send(SkillRequest{skill});
    else if (idle && entities.targeting.target_id() == foe.obj)
        entities.targeting.action(foe.obj);
}

// Goes one step every 1.2 seconds until the time is up: rise again when dead, choose a foe when
// there is none, or else strike. A foe chosen in one round is struck from the next round on.
Flow fight_on(World& world, std::string) {
    constexpr double USUAL_S = 90;
    const auto& config = world.service<Config>();
    const auto skill = saturated<std::int32_t>(leading_int(config.hook("TYV_FIGHT_SKILL")));
    const double length = strict_real(config.hook("TYV_FIGHT_SEC")).value_or(USUAL_S);
    const Clock& clock = world.tree().clock();
    // Saturated, so that a huge length cannot overflow. The time runs from here, so waiting for
    // the world counts towards it.
    const std::int64_t end = clock.ms() + saturated<std::int64_t>(length * 1000);
    co_await finished(world_shown(world));

    const Entities& entities = world.entities;
    Ref<Actor> foe;
    while (clock.ms() < end) {
        co_await seconds(1.2);
        if (!world.avatar()) continue;
        if (entities.own.dead) {
            log::print("[fight] погиб - в город");
            world.service<Net>().send(RestartPointRequest{});
            // Gives the return time to happen before the state is looked at again.
            co_await seconds(4);
        } else if (!foe || foe->dead) {
            foe = choose_next(entities);
        } else {
            strike(world, *foe, skill);
        }
    }
    log::print("[fight] конец, эффектов {}", entities.fight.fx);
    world.service<Engine>().quit();
}

// The value tells when it begins, in seconds.
Flow test_next_target(World& world, std::string start) {
    constexpr int NEXT_TARGET = 4, TIMES = 4;
    const double wait = strict_real(start).value_or(6);
    const std::string place = world.service<Config>().hook("TYV_TEST_TP");
    if (!place.empty()) {
        // Moves ahead of the test to leave up to 12 seconds for the new place to load. The two
        // waits add up to the time asked for: 20 gives 8 and 12, 6 gives 2 and 4.
        co_await seconds(std::max(wait - 12, 2.0));
        world.service<Net>().send(BypassRequest{"admin_move_to " + place});
    }
    co_await seconds(place.empty() ? wait : std::min(wait - 2, 12.0));
    for (int i = 0; i < TIMES; ++i) {
        Orders& orders = module<ShortcutBar>(world)->model().orders;
        log::print("[next target test] цель до: {}", orders.target());
        orders.act(NEXT_TARGET);
        co_await seconds(0.7);
        // A blank actor stands in when there is no target, so the line below can read its fields
        // without a test; the distance is then told as -1.
        const Actor *target = world.entities.actor(orders.target()), none(0);
        const Actor& found = target ? *target : none;
        log::print("[next target test] цель после: {} {} моб={} мёртв={} дистанция {:.0f} видна={}",
                   orders.target(), found.info.name, found.info.attackable, found.dead,
                   target ? 100 * distance_to(found, world.entities) : -1,
                   found.body && found.body->visible());
        co_await seconds(0.8);
    }
}

// The text handed over is a time for test_next_target and the start of the picture paths for
// fight_once; the other two ignore it.
constexpr SelfTest TESTS[]{{"TYV_TEST_NEXT_TARGET", test_next_target},
                           {"TYV_TARGET", choose_foe},
                           {"TYV_COMBAT_TEST", fight_once},
                           {"TYV_FIGHT_TEST", fight_on}};

}  // namespace

const SelfTests COMBAT_TESTS = TESTS;

}  // namespace kv
