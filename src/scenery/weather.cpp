/*
 * Fades rain and snow in and out around the camera. Each update asks due() what should fall, moves
 * the strength towards it, and hands that strength to the clouds, the material of the drops and
 * the sound of rain. One kind fades out wholly before the other begins. Nothing falls until
 * apply_quality() has allowed it.
 */
#include "scenery/weather.h"

#include <random>

#include "core/assets.h"
#include "core/config.h"
#include "core/hang_watch.h"
#include "engine/audio/output.h"
#include "engine/base/tree.h"
#include "engine/render/shapes.h"
#include "engine/scene/camera.h"
#include "engine/scene/first_draws.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"
#include "faces/sound.h"
#include "kit/settings_ui.h"
#include "scenery/day_night.h"
#include "scenery/surfaces.h"

namespace kv {
namespace {

// Each drop has a place of its own in a box, from 0 to 1; the shader does the rest.
MeshPtr drops_mesh(int count) {
    // The seed is fixed, so the same count gives the same places each time.
    std::minstd_rand dice(3);
    const auto number = [&] { return static_cast<float>(dice() % 65'536) / 65'536; };
    MeshData mesh{.surfaces = {{}}};
    for (int i = 0; i < count; ++i) {
        const Vec3 place{number(), number(), number()};
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        // All four corners share one place and differ only in their coordinates, from which a quad
        // can be spread.
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
            mesh.positions.push_back(place);
            mesh.coordinates.push_back(corner);
        }
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
            mesh.surfaces[0].indices.push_back(first + corner);
    }
    return Mesh::make(std::move(mesh));
}

}  // namespace

Weather::Weather(World3D& world, const SquareLoader& squares, DayNight& day_night)
    : world_(world),
      squares_(squares),
      day_night_(day_night),
      rain_(surfaces::rain()),
      snow_(surfaces::snow()),
      drops_(make<BatchNode>(MeshPtr{}, rain_)),
      patter_(world.service<AudioOutput>()),
      reading_(world.service<Workers>()) {
    constexpr float EVERYWHERE = 1e6f;
    drops_.instances.emplace_back();
    // The places in the mesh only run from 0 to 1 and do not tell where the drops are seen, hence
    // a box around everything.
    drops_.set_box({Vec3(-EVERYWHERE), Vec3(EVERYWHERE)});
    drops_.set_visible(false);
    auto& draws = make<FirstDraws>();
    for (const MaterialPtr& drops : {rain_, snow_}) draws.draw(MeshNode(shapes::quad()), drops);
    set_updating(true);
}

void Weather::enter() {
    const std::string hook = service<Config>().hook("TYV_WEATHER");
    if (hook == "rain") forced_ = Fall::rain;
    if (hook == "snow") forced_ = Fall::snow;
}

void Weather::apply_quality() {
    const auto& config = service<Config>();
    drops_wanted_ = QUALITY_PRESETS[config.gfx_quality()].drops;
    allowed_ = drops_wanted_ > 0 && service<SettingsUi>().value("weather").as_bool() &&
               config.hook("TYV_WEATHER") != "off";
}

// A forced fall goes before that of the map, but not before the setting or a missing camera.
Fall Weather::due() const {
    const Camera* camera = world_.camera();
    if (!allowed_ || !camera) return Fall::none;
    if (forced_ != Fall::none) return forced_;
    const Vec3 eye = camera->world_position();
    const MapBase* base = squares_.base_at(eye.x, eye.z);
    return base ? base->fall : Fall::none;
}

void Weather::update(double dt) {
    constexpr float CHANGE = 0.2f;  // of the strength in a second
    service<HangWatch>().at(HangWatch::PHASE_WEATHER);
    const Fall next = due();
    // The update that brought the strength down to 0 has already hidden the drops and stopped the
    // sound.
    if (strength_ <= 0 && next == Fall::none) return;
    if (strength_ <= 0) fall_ = next;
    // The mesh is made anew only when the wanted count has changed.
    if (std::exchange(drops_made_, drops_wanted_) != drops_wanted_)
        drops_.set_mesh(drops_mesh(drops_wanted_));
    const float step = CHANGE * static_cast<float>(dt);
    // A full fade takes 1 / 0.2 = 5 seconds. From full rain to snow it is 5 seconds down, then 5
    // up.
    strength_ = std::clamp(strength_ + (next == fall_ ? step : -step), 0.0f, 1.0f);
    day_night_.clouds = strength_ * (fall_ == Fall::snow ? 0.75f : 0.9f);

    sound();

    const Daylight& light = day_night_.shown();
    drops_.set_visible(strength_ > 0);
    drops_.set_material(material());
    material()->set("share", strength_);
    material()->set("day", light.ambient + light.light * 0.5f + 0.1f);
}

void Weather::sound() {
    const auto* volumes = tree().find_service<Volumes>();
    const float loudness = volumes && fall_ == Fall::rain ? volumes->sfx_volume() * strength_ : 0;
    if (loudness <= 0) return patter_.stop();
    // Loudness becomes decibels: 0.5 gives about -6. The return above keeps zero out of the
    // logarithm.
    patter_.set_volume(20 * std::log10(loudness));
    // The file is asked for once, when rain is first to be heard.
    if (!std::exchange(asked_for_loop_, true))
        reading_.start("sound of rain", [&assets = service<Assets>()](StopFlag) {
            const auto sound = Sound::from_ogg(assets.bytes("world:/audio/sfx/rain.ogg"));
            return sound ? *sound : nullptr;
        });
    // The reading ends at some later update, so each one looks for its result before it starts the
    // loop.
    if (auto read = reading_.take()) rain_loop_ = *read;
    if (rain_loop_ && !patter_.playing()) patter_.play(rain_loop_, Loop::yes);
}

}  // namespace kv
