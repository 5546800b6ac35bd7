/*
 * Plays a few sounds on purpose and then logs every five seconds what is heard, where the
 * character is and what lies under his feet. The entry flow waits two seconds and starts the
 * listening one if the world has an audio module. With the walking hook set, the character also
 * strolls about, so that the ground under him changes.
 */
#include "selftest/self_test.h"

#include <numbers>

#include "core/config.h"
#include "engine/base/chance.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "kit/ui_root.h"
#include "sound/ambience.h"
#include "sound/audio.h"
#include "sound/audio_module.h"
#include "sound/footing.h"
#include "sound/hearable.h"
#include "world/entities.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

void stroll(World& world) {
    constexpr float WAY = 4;
    const auto turn = static_cast<float>(world.service<Chance>().real(0, 2 * std::numbers::pi));
    const Actor& me = world.entities.own;
    // A walk under way is left to finish. Otherwise the goal lies on a circle of 4 around him at
    // his own height: a turn of 0 leads to 4 further along x.
    if (!me.moving) world.walker.move_to(me.at() + Vec3(std::cos(turn), 0, std::sin(turn)) * WAY);
}

// Ends with the world.
Flow listen(AudioModule& module) {
    auto& audio = *module.child<Audio>();
    const auto* footing = module.child<Footing>();
    const auto* ambience = module.child<Ambience>();
    log::print("audio test: ok={} музыка={}", audio.index.loaded(), audio.music.current());
    if (!footing) co_return;  // there is nothing to be heard

    World& world = module.service<World>();
    Actor& me = world.entities.own;
    audio.click();
    audio.play_event("levelup");
    // The cry is picked by the voice of his figure, so it is left out while he has no body.
    if (me.body)
        audio.effects.play_at(
            pick(audio.index["chars"][hearable(me).voice.kind]["damage"], module.service<Chance>()),
            me.at(), {});
    co_await seconds(3);
    log::print("audio test: играет плееров {}, музыка {}", audio.effects.playing(),
               audio.music.current());

    // Read once, before the loop: a later change of the hook has no effect.
    const bool walks = !module.service<Config>().hook("TYV_AUDIO_WALK").empty();
    while (true) {
        co_await seconds(5);
        // Without a body both the report and the walk are put off to the next round, five seconds
        // later.
        if (!me.body) continue;
        const Vec3i at = scene_to_server(me.at());
        log::print("audio test: {} ({}, {}, {}) ночь={} плывёт={} под ногами={} амбиенты {}",
                   Square::at(at).name(), at.x, at.y, at.z, ambience->is_night(), me.swimming,
                   footing->surface_under(me.at()), ambience->describe());
        if (walks) stroll(world);
    }
}

Flow begin(World& world, std::string) {
    co_await seconds(2);
    if (auto* sounds = module<AudioModule>(world)) listen(*sounds);
}

constexpr SelfTest TESTS[]{{"TYV_AUDIO_TEST", begin}};

}  // namespace

const SelfTests SOUND_TESTS = TESTS;

}  // namespace kv
