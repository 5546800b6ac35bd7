/*
 * Builds the scene behind the lobby and moves its camera. ready() settles the background first,
 * since the map, the light and the first view depend on it, and makes the obstacles and the figure
 * before the first view uses them. Both ways of focusing end in place(), which sets down the
 * figure, the lamps and the camera, and remembers the view so that map_grew() can clear it again
 * as pieces arrive. update() watches the loading queue and announces once that the scene can be
 * shown.
 */
#include "lobby/lobby_stage.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "core/assets.h"
#include "core/config.h"
#include "core/device.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/scene/camera.h"
#include "engine/scene/rays.h"
#include "faces/coordinates.h"
#include "scenery/gfx.h"

namespace kv {
namespace {

constexpr double EVENING = 18.5;
constexpr auto MAP = "lobby";  // that was made for it
const StageBackground DEFAULT_BACKGROUND{"22_22", {83'400, 147'943, -3404}, 0, EVENING};

// On the lobby's map, in server coordinates.
constexpr Vec3 SELECT_SPOT{-8620, 238'312, -6688};
// Only the direction from figure to camera_side counts, and only its level part; the distance
// comes from the framing.
struct RaceSpot {
    Vec3 figure, camera_side;
};
// The index is the race number that focus_race_spot() is given.
constexpr RaceSpot RACE_SPOTS[]{
    {{-14'560, 243'950, -6400}, {-14'820, 243'850, -6370}},
    {{-8530, 246'900, -6420}, {-8750, 246'990, -6400}},
    {{-11'050, 250'150, -6420}, {-11'280, 250'250, -6400}},
    {{-20'330, 251'350, -6030}, {-20'520, 251'470, -6015}},
    {{-21'720, 240'250, -6320}, {-21'940, 240'320, -6305}},
};

// Of the pictures, by the device's class.
struct PictureLimits {
    int tex, layer, splat, clouds;
};
// Indexed by the numeric value of Tier, so the rows must keep the order of that enum.
constexpr PictureLimits LIMITS[]{
    {512, 256, 512, 512}, {1024, 512, 1024, 1024}, {2048, 1024, 1024, 2048}};

// A level unit vector in the scene: 0 degrees gives {1, 0, 0}, 90 gives {0, 0, 1}.
Vec3 direction(float degrees) {
    const float angle = glm::radians(degrees);
    return {std::cos(angle), 0, std::sin(angle)};
}

}  // namespace

// "22_22:83400:147943:-3404:0" has five parts and gets the hour 18.5; with ":20" at its end the
// hour is 20. Fewer than five parts give none.
std::optional<StageBackground> StageBackground::of(const std::string& text) {
    const auto parts = text::split(text, ":");
    if (parts.size() < 5) return {};
    const auto number = [&](std::size_t part) { return leading_real(parts[part]); };
    return StageBackground{std::string(parts[0]), Vec3(number(1), number(2), number(3)),
                           static_cast<float>(number(4)), parts.size() > 5 ? number(5) : EVENING};
}

// --- building ---

void LobbyStage::ready() {
    camera_ = &make<Camera>();
    camera_->make_current();
    gfx_ = &make<Gfx>(*this, Gfx::Stage::lobby);
    gfx_->set_fast_loading(true);

    const auto& device = service<Device>();
    const Tier tier = device.lean() ? Tier::WEAK : device.tier();
    const PictureLimits& limits = LIMITS[static_cast<int>(tier)];
    // The whole preset is copied first, then four of its limits are replaced; the other way round
    // the preset would undo them.
    gfx_->quality = QUALITY_PRESETS.back();
    gfx_->quality.tex_max = limits.tex;
    gfx_->quality.layer_max = limits.layer;
    gfx_->quality.splat_max = limits.splat;
    gfx_->quality.clouds_max = limits.clouds;

    choose_background();
    map_ = &make<Node3D>();
    map_->set_name(MAP);
    obstacles_.emplace(*map_);
    // Connected only after obstacles_ exists, because map_grew() uses it without asking.
    gfx_->collision_added().connect(*this, [this](const auto&) { map_grew(); });
    load_map();
    light();

    // All spots are told in advance, so that a later flight to one of them finds it known and
    // needs no new search through the map.
    obstacles_->add_spot(server_to_scene(background_ ? background_->spot : SELECT_SPOT));
    for (const RaceSpot& spot : RACE_SPOTS) obstacles_->add_spot(server_to_scene(spot.figure));

    camera_->lens.field = glm::radians(26.0f);
    camera_->lens.near = 0.03f;
    camera_->lens.far = 400;
    if (tier != Tier::WEAK) camera_->lens.far_blur = {0.05f, 5, 14};
    figure_ = &make<StageFigure>(*this);
    // A jump, as there is no earlier view to fly from. It needs the camera, the obstacles and the
    // figure made above.
    focus_select_spot(Move::jump);
    set_updating(true);
}

void LobbyStage::light() {
    DayNight& day = gfx_->day_night();
    day.set_updating(false);
    // In minutes of the day: 18.5 becomes 1110.
    day.minutes = (background_ ? background_->hour : EVENING) * 60;
    day.apply(day.target());

    // Set after day.apply(), so that these values stand whatever it has put into the same fields.
    Surroundings& world = surroundings();
    world.ambient = {0.39f, 0.41f, 0.5f};
    world.fog = {0.38f, 0.44f, 0.55f};
    world.fog_begin = 30;
    world.fog_end = 260;
    const Vec3 to_sun = turned(glm::radians(140.0f), glm::radians(-35.0f)) * Vec3(0, 0, 1);
    world.lights = {{to_sun, {0.7f, 0.6f, 0.48f}}};
    world.contrast = 1.08f;
    world.saturation = 1.12f;
}

// --- the map ---

bool LobbyStage::has_square(const std::string& key) const {
    return service<Assets>().exists("world:/maps/" + key + "/actors.json");
}

// Worlds without the usual town bring a map that was made for the lobby.
void LobbyStage::choose_background() {
    // The hook may name the lobby's own map, which leaves background_ empty, or describe a
    // background. Text that is no background falls back to the default one.
    const std::string chosen = service<Config>().hook("TYV_LOBBY_BG");
    if (chosen == MAP) return;
    const auto asked = StageBackground::of(chosen);
    background_ = asked.value_or(DEFAULT_BACKGROUND);
    if (has_square(background_->square)) return;
    // A missing default square is passed over silently when the lobby's map can take its place; a
    // square that was asked for is reported in either case.
    if (asked || !has_square(MAP))
        log::warn("lobby_stage: нет квадрата фона {} - площадка лобби", background_->square);
    background_.reset();
}

void LobbyStage::load_map() {
    if (background_)
        load_background();
    else if (has_square(MAP))
        gfx_->load_square(MAP, map_->make<Node3D>(), Gfx::Floor::at_once);
    else
        log::warn("lobby_stage: нет карты maps/{}/", MAP);
}

// The square with the spot, and those of its neighbours that the camera looks towards.
void LobbyStage::load_background() {
    const auto centre = Square::named(background_->square);
    // The camera stands on the yaw's side of the spot and so looks the opposite way.
    const Vec3 view = -direction(background_->yaw);
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) {
            const bool own = dx == 0 && dy == 0;
            const float ahead = static_cast<float>(dx) * view.x + static_cast<float>(dy) * view.z;
            // With yaw 0 the view is {-1, 0, 0}: the three squares with dx = -1 get 1 and are
            // loaded, those with dx = 0 get 0 and are left out. If the name gives no square
            // coordinates, there are no neighbours to work out and only the own square loads.
            if (!own && (!centre || ahead < 0.3f)) continue;
            const std::string key =
                own ? background_->square : Square{centre->x + dx, centre->y + dy}.name();
            if (!has_square(key)) continue;
            auto& root = map_->make<Node3D>();
            root.set_name(key);
            gfx_->load_square(key, root, own ? Gfx::Floor::at_once : Gfx::Floor::with_the_rest);
        }
}

// New pieces may stand in the present view, so it is cleared again. Eye and spot are equal only
// until the first place(), when there is no view yet.
void LobbyStage::map_grew() {
    solid_ = true;
    obstacles_->map_changed();
    if (view_.eye != view_.spot) obstacles_->clear_view(view_.eye, view_.spot);
}

// The ray starts low first, so that a roof or branch more than 0.6 above the point isn't taken for
// the ground. The second, from 4 above, finds ground that the point lies under. For a height of 10
// they run from 10.6 and from 14, both down to 4.
std::optional<float> LobbyStage::ground(Vec3 point) {
    constexpr float DEPTH = 6;
    for (const float above : {0.6f, 4.0f}) {
        const Vec3 from = point + Vec3(0, above, 0), to = point - Vec3(0, DEPTH, 0);
        if (const auto hit = rays().nearest(from, to, {.layers = ~0u})) return hit->point.y;
    }
    return {};
}

// --- where the camera looks ---

void LobbyStage::focus_select_spot(Move move) {
    const Vec3 spot = server_to_scene(background_ ? background_->spot : SELECT_SPOT);
    place(spot, direction(background_ ? background_->yaw : 0), move);
}

void LobbyStage::focus_race_spot(int race) {
    // A background has one spot, which serves every race.
    if (background_) return focus_select_spot();
    // Races out of range get the nearest row: -1 the first, 7 the last.
    const auto& [figure, side] = RACE_SPOTS[std::clamp<int>(race, 0, std::size(RACE_SPOTS) - 1)];
    // A difference is converted here, not a point, which works only as long as server_to_scene()
    // adds no offset. Dropping the height keeps the camera's side level.
    const Vec3 way = server_to_scene(side - figure) * Vec3(1, 0, 1);
    place(server_to_scene(figure), glm::normalize(way), Move::fly);
}

// Expects to_camera to be level and of length 1, since distances are multiplied onto it. Where no
// ground is found, the spot keeps the height it came with.
void LobbyStage::place(Vec3 spot, Vec3 to_camera, Move move) {
    constexpr Vec3 EYE{0, 0.22f, 0}, AIM{0, 0.27f, 0};  // above the spot
    spot.y = ground(spot).value_or(spot.y);
    // Turns the figure to the camera: {1, 0, 0} gives 0, {0, 0, 1} gives -pi/2. The player's own
    // turn is added on top and so outlasts a change of spot.
    figure_->base_yaw = std::atan2(-to_camera.z, to_camera.x);
    figure_->set_position(spot);
    figure_->set_yaw(figure_->base_yaw + figure_->turn);

    // A warm lamp on one side of the camera's direction and a weaker, bluish one on the other.
    // They are replaced with each spot, so they go where the figure goes.
    const Vec3 key = spot + turned(0.9f) * to_camera * 0.9f + Vec3(0, 0.7f, 0);
    const Vec3 fill = spot + turned(-1.2f) * to_camera * 0.8f + Vec3(0, 0.3f, 0);
    surroundings().lamps = {{key, {0.6f, 0.52f, 0.4f}, 3}, {fill, {0.2f, 0.24f, 0.36f}, 3}};

    const Vec3 eye = spot + to_camera * framing.distance + EYE;
    view_ = {eye, spot};
    // Cleared for the end of the flight at its start; what stands along the way isn't looked at.
    obstacles_->clear_view(eye, spot);
    const Transform3 target = Eye::looking(eye, spot + AIM).place;
    // A flight still under way would go on moving the camera away from the new place.
    flight_.stop();
    if (move == Move::fly) return fly(target);
    camera_->set_place(target);
    camera_->lens.offset = framing.offset;
}

// The arc is 15% of the way, at most 12: a way of 20 rises by 3, one of 100 by 12. Ways longer
// than about 3.3 have an arc above 0.5 and take the longer time.
void LobbyStage::fly(const Transform3& target) {
    constexpr double FAR = 1.6, NEAR = 0.6;  // seconds
    const Transform3 start = camera_->place();
    const float arc =
        std::min(glm::distance(start.origin, target.origin) * 0.15f, 12.0f);  // upwards
    const Pace pace{arc > 0.5f ? FAR : NEAR, Curve::sine};
    flight_ = Tween(*this);
    flight_.to(camera_->lens.offset, framing.offset, pace);
    flight_.run(pace, [this, start, target, arc](float share) {
        // The sine is 0 at both ends and 1 halfway, so the lift doesn't shift the start or the
        // target.
        const Vec3 lift(0, std::sin(share * std::numbers::pi_v<float>) * arc, 0);
        camera_->set_place({mixed_turn(start.basis, target.basis, share),
                            glm::mix(start.origin, target.origin, share) + lift});
    });
}

void LobbyStage::update(double) {
    constexpr double PATIENCE = 3;  // seconds
    waited_ += tree().clock().awake_dt();
    if (loading_ && gfx_->queue_size() == 0) {
        loading_ = false;
        gfx_->set_fast_loading(false);
        // Without any collision map_grew() didn't run, so the obstacles still have to learn that
        // the map has changed.
        if (!solid_) obstacles_->map_changed();
    }
    // Goes on when loading is over, or after 3 seconds if there is already ground under the
    // figure's spot. Without ground it waits for the queue to empty, however long that takes.
    if (presented_ || (loading_ && (waited_ < PATIENCE || !ground(view_.spot)))) return;
    presented_ = true;
    presentable.emit();
}

}  // namespace kv
