/*
 * Runs the game's clock and turns its time into the light, fog and sky of the surroundings. A hook
 * or the server sets the clock, and update moves it on. About ten times a second the light shown
 * is blended towards that of the present time and written out by apply, then lanterns and windows
 * follow. As the light shown is kept apart from the clock, a leap in time fades in.
 */
#include "scenery/day_night.h"

#include <cmath>

#include "core/config.h"
#include "core/hang_watch.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/render/drawn_world.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/map_meshes.h"

namespace kv {
namespace {

constexpr double DAY = 24 * 60;  // minutes

Colour colour(Vec3 c) { return {c.r, c.g, c.b, 1}; }

}  // namespace

DayNight::DayNight(Surroundings& world, MaterialPtr sky, MaterialPtr water)
    : world_(world), sky_(std::move(sky)), water_(std::move(water)) {
    set_updating(true);
}

void DayNight::enter() {
    // The hook is in hours and wraps around: 25.5 becomes 1.5 hours, or 90 minutes. Once pinned,
    // neither update nor the server moves the clock.
    if (const auto hour = strict_real(service<Config>().hook("TYV_TIME"))) {
        minutes = std::fmod(std::abs(*hour), 24) * 60;
        pinned_ = true;
    }
    // Applied whole, or the first second would fade in from the black of an empty Daylight.
    apply(target());
    if (auto* net = tree().find_service<Net>()) net->on(*this, &DayNight::take_time);
}

void DayNight::take_time(const ClientSetTime& time) {
    if (pinned_) return;
    minutes = std::fmod(std::abs(static_cast<double>(time.minutes)), DAY);
    // A rate of zero or less would stop the clock or turn it back.
    rate = time.rate > 0 ? time.rate : 6;
    log::print("[env] ClientSetTime: {:.0f}, ratio {:.0f}", minutes, rate);
}

Daylight DayNight::target() const { return Daylight::at(hour()).overcast(clouds); }

void DayNight::update(double dt) {
    constexpr double STEP = 0.1;    // seconds: nobody sees finer ones
    constexpr double CATCH_UP = 1;  // likewise, to get used to another time
    service<HangWatch>().at(HangWatch::PHASE_DAY_NIGHT);
    // At a rate of 6 a real second is 0.1 game minutes, and a game day lasts four real hours.
    if (!pinned_) minutes = std::fmod(minutes + rate * dt / 60, DAY);
    since_ += dt;
    if (since_ < STEP) return;
    // Each step covers a share of what is left: after 0.1 s a tenth, so about a third remains
    // after a second. A frame longer than a second goes all the way, but not past it.
    apply(shown_.mixed(target(), static_cast<float>(std::min(since_ / CATCH_UP, 1.0))));
    since_ = 0;
    light_lanterns();
}

void DayNight::light_lanterns() {
    constexpr float RANGE = 11;                      // scene units
    constexpr float BY_DAY = 0.2f, BY_NIGHT = 3.2f;  // strength of windows
    constexpr float STEPS = 16;                      // nobody sees finer ones
    // Also under clouds, which hide the stars.
    const float dark = glm::smoothstep(0.0f, 0.3f, Daylight::at(hour()).stars);
    world_.lamps.clear();
    // The cast is unchecked: only a Node3D may join this group, and only MapMeshes the other one
    // below.
    if (dark > 0)
        for (const Node* lantern : tree().group(LANTERNS))
            world_.lamps.push_back({static_cast<const Node3D*>(lantern)->world_position(),
                                    colour(Vec3(1.3f, 0.8f, 0.36f) * dark), RANGE});
    // Rounding keeps the energy equal over many steps, so the comparison below can skip the
    // materials that need no change. Half dark gives 8/16 and an energy of 1.7.
    const float energy = glm::mix(BY_DAY, BY_NIGHT, std::round(dark * STEPS) / STEPS);
    for (const Node* meshes : tree().group(SHINING))
        for (const auto& batch : static_cast<const MapMeshes*>(meshes)->batches)
            for (const auto& surface : batch.forms.front().mesh->surfaces()) {
                const StandardLook* look = surface.material ? surface.material->look() : nullptr;
                if (!look || look->emission == BLACK || look->emission_energy == energy) continue;
                StandardLook brighter = *look;
                brighter.emission_energy = energy;
                surface.material->set_look(brighter);
            }
}

void DayNight::apply(const Daylight& light) {
    shown_ = light;
    const float away = 1 - 0.35f * clouds;  // the fog comes nearer under clouds
    // Drops any further light, at each step of the clock.
    world_.lights.resize(1);
    world_.lights[0] = {light.to_light, colour(light.light)};
    world_.ambient = colour(light.ambient);
    world_.fog = colour(light.horizon);
    // Squared, so the near edge moves more than the far one: under full clouds 90 becomes 38, and
    // 175 about 114.
    world_.fog_begin = fog.begin * away * away;
    world_.fog_end = fog.end * away;
    const Vec3 day = light.ambient + light.light * 0.55f;
    // Has to come after the fog of the air, which it replaces; the background below then takes the
    // final colour.
    if (under_water) {
        world_.fog = colour(day * Vec3(0.06f, 0.36f, 0.44f));
        world_.fog_begin = -2;
        world_.fog_end = 16;
    }
    world_.background = world_.fog;
    world_.sky = under_water ? nullptr : sky_;

    for (const MaterialPtr& material : {sky_, water_}) {
        material->set("to_light", light.to_light);
        material->set("light", light.light);
        material->set("zenith", light.zenith);
        material->set("horizon", light.horizon);
    }
    sky_->set("cover", light.cover);
    sky_->set("stars", light.stars);
    water_->set("day", day);
}

}  // namespace kv
