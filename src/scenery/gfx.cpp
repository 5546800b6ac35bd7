/*
 * Joins the loading of map squares with the light, weather and graphics settings of one 3D world.
 * Each frame, update takes over changed settings, gives the square loader its turn, tells the day
 * whether the camera is under water, and sweeps the caches when that is due. The quality preset
 * and the player's settings meet in follow_settings, which derives view distance, fog, shadows and
 * picture from them. Only on the game stage does it offer itself to the tree, set the camera's far
 * plane and report to Power.
 */
#include "scenery/gfx.h"

#include "core/assets.h"
#include "core/config.h"
#include "core/device.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "core/memory_watch.h"
#include "core/power.h"
#include "engine/base/discard.h"
#include "engine/base/tree.h"
#include "engine/render/graphics.h"
#include "engine/scene/camera.h"
#include "engine/scene/rays.h"
#include "engine/scene/world3d.h"
#include "kit/settings_ui.h"
#include "scenery/surfaces.h"

namespace kv {
namespace {

constexpr int SWEEP_MS = 20'000, IDLE_MS = 30'000;

}  // namespace

// Members are built in the order of their declaration, which matters: the loader needs the reader,
// the day its noise and water, and the weather both the loader and the day.
Gfx::Gfx(World3D& world, Stage stage)
    : quality(QUALITY_PRESETS[world.service<Config>().gfx_quality()]),
      world_(world),
      stage_(stage),
      textures_(world.service<Textures>()),
      reader_(new MapReader(world.service<Assets>(), textures_, world.tree().clock()),
              [&workers = world.service<Workers>()](MapReader* reader) {
                  // The last owner hands the reader to discard, with the workers, instead of
                  // deleting it on the spot.
                  discard(workers, std::unique_ptr<MapReader>(reader));
              }),
      squares_(reader_, world.service<Workers>(), world.tree().clock()),
      day_night_(
          make<DayNight>(world.surroundings(), surfaces::sky(reader_->noise), reader_->water)),
      weather_(make<Weather>(world, squares_, day_night_)) {
    set_name("Gfx");
    set_updating(true);
}

Surroundings& Gfx::env() const { return world_.surroundings(); }

void Gfx::ready() {
    if (stage_ == Stage::game) tree().provide(*this);
    // Only marks the sweep as due; the next update does it.
    service<MemoryWatch>().sweep.connect(*this, [this](auto&) { sweep_soon(); });
    service<Config>().gfx_quality_changed.connect(*this, [this](int level) {
        quality = QUALITY_PRESETS[level];
        follow_settings();
    });
    follow_settings();
}

void Gfx::exit() {
    // The texture budget belongs to a shared service, so a raised one would outlast this node.
    set_fast_loading(false);
    if (stage_ == Stage::lobby) return;
    tree().withdraw<Gfx>();
    // Clears what update reports each frame, or the world would seem to stand still after it has
    // gone.
    service<Power>().world = {};
}

void Gfx::follow_settings() {
    constexpr std::array SHARES{0.6f, 0.8f, 1.0f};  // of the far distance, by the setting "range"
    const auto& config = service<Config>();
    const auto& settings = service<SettingsUi>();
    // Remembered so that update calls this again only when the revision differs.
    settings_seen_ = settings.rev();

    // The value becomes an index, so one out of range is brought to the nearest end.
    const auto range = std::clamp<std::int64_t>(settings.value("range").as_int(), 0, 2);
    view_ = quality.far * SHARES[range];
    // Fog is complete just before the view ends, which hides the cut: a preset of 330 at the
    // middle range gives a view of 264 and fog up to about 256.
    day_night_.fog = {view_ * quality.fog_share, view_ * 0.97f};

    Surroundings& world = env();
    world.shadows = {quality.shadows && settings.value("shadows").as_bool(), quality.shadow_radius,
                     quality.shadow_map};
    const std::string glow = config.hook("TYV_GLOW");
    // A hook that is set overrides both quality and setting: "1" turns the glow on, anything else
    // off.
    world.glow =
        glow.empty() ? config.gfx_quality() > 0 && settings.value("glow").as_bool() : glow == "1";
    const auto picture = [&](const char* key) {
        return static_cast<float>(settings.picture_percent(key)) / 100;
    };
    world.brightness = picture("pic_bright");
    world.contrast = picture("pic_contrast");
    world.saturation = picture("pic_sat");
    world.gamma = picture("pic_gamma");
    weather_.apply_quality();
}

// --- map squares ---

void Gfx::load_square(const std::string& key, Node& root, Floor floor) {
    service<HangWatch>().at(HangWatch::PHASE_SQUARE_LOAD);
    squares_.load({key, quality}, root, floor);
}

void Gfx::unload_square(Node& root) { squares_.unload(root); }

void Gfx::flush_unloaded() {
    const auto& clock = tree().clock();
    const auto start = clock.ms();
    const int count = squares_.unload_rest();
    const auto freed = clock.ms();
    // While squares are still loading, the caches are left to a later sweep.
    if (squares_.loading() > 0) return;
    const auto swept = reader_->sweep(0);
    service<Device>().note(fmt::format(
        "телепорт: выгружено квадратов {} за {} мс, кэши ({} моделей, {} картинок) за {} мс", count,
        freed - start, swept.models, swept.pictures, clock.ms() - freed));
}

// Allows longer frames for the sake of sooner loading; the flag also gives the loader a larger
// allowance in update.
void Gfx::set_fast_loading(bool on) {
    fast_ = on;
    textures_.budget_ms = on ? 40 : 3;
}

int Gfx::keep_radius() const {
    const auto& device = service<Device>();
    // A device short of memory keeps the larger radius only if its preset sees further than 330.
    const bool little = service<Config>().gfx_quality() == 0 || device.lean() ||
                        (device.low_memory_device() && quality.far <= 330);
    return little ? 1 : 2;
}

float Gfx::load_dist() const {
    const auto& device = service<Device>();
    const Camera* camera = world_.camera();
    const bool all =
        service<Config>().gfx_quality() > 0 && !device.lean() && device.tier() != Tier::WEAK;
    // Infinity means that distance sets no limit. Otherwise squares are wanted a little beyond the
    // far plane: 304 for a view of 264.
    return all || !camera ? std::numeric_limits<float>::infinity() : camera->lens.far + 40;
}

std::string Gfx::perf() const {
    const auto& last = service<Graphics>().statistics();
    return fmt::format(
        "квадратов в работе {}, объектов {}, вызовов {}, треугольников {}, видеопамять {} МБ",
        queue_size(), last.objects, last.draws, last.triangles, last.memory >> 20);
}

void Gfx::update(double) {
    const FrameProf::Section timing(service<FrameProf>(), "map squares");
    service<HangWatch>().at(HangWatch::PHASE_SQUARE_STREAM);
    if (settings_seen_ != service<SettingsUi>().rev()) follow_settings();
    squares_.run(fast_ ? 50 : 4);
    if (Camera* camera = world_.camera()) {
        day_night_.under_water = water_top(camera->world_position()).has_value();
        // A lobby's camera keeps the far plane its host gave it.
        if (stage_ == Stage::game) camera->lens.far = view_;
    }
    if (stage_ == Stage::game) {
        auto& world = service<Power>().world;
        world.stands = true;
        world.squares_waiting = queue_size();
    }
    if (tree().clock().ms() >= sweep_at_) sweep();
}

void Gfx::sweep() {
    const bool little = service<Device>().lean() || service<Device>().low_memory_device();
    // Zero in sweep_at_ means that a sweep was asked for, or is the first; it then grants no idle
    // time, as on small devices. This has to be read before the next line sets the new time.
    reader_->sweep(little || sweep_at_ == 0 ? 0 : IDLE_MS);
    sweep_at_ = tree().clock().ms() + SWEEP_MS;
}

// --- where one can stand ---

float Gfx::floor_y(Vec3 point, float up, float down) const {
    constexpr float STEP = 0.3f;  // that one can make upwards
    RaySpace& rays = world_.rays();
    const auto at = [&](float height) { return point + Vec3(0, height, 0); };
    const bool old = service<Config>().hook("TYV_GROUND_OLD") == "1";
    // Starts a step above the point, so that feet slightly sunk into the floor still find it. The
    // search goes down at least 1, and a smaller value of down changes nothing.
    const auto below =
        old ? rays.nearest(at(0.6f), at(-0.8f)) : rays.nearest(at(STEP), at(-std::max(1.0f, down)));
    if (below) return below->point.y;
    // Anything up to a step above has been searched already.
    if (up <= STEP) return point.y;
    std::array<RayHit, 6> hits;
    const int count = rays.all(at(up), at(STEP), hits);
    // The ray comes down from above, so its last hit is taken for the floor nearest to the point,
    // not for a roof over it. With up = 3 it covers heights from 3 to 0.3.
    return count > 0 ? hits[count - 1].point.y : point.y;
}

}  // namespace kv
