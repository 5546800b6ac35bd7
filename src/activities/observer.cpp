/*
 * Shows a fight to an onlooker by hiding the player's own avatar and moving it as the point the
 * camera follows. begin() and end() bracket a session and switch the updating on and off; in
 * between, update() asks aim() for a goal each frame and glides the avatar towards it. The pad's
 * buttons only record which directions are held, and aim() reads them while the camera is free;
 * otherwise it uses `fighters`, which the owner fills. jump() sets aim_, while begin() and the
 * player's own teleport clear it, so the next frame starts from where the avatar stands.
 */
#include "activities/observer.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "faces/coordinates.h"
#include "faces/loading.h"
#include "kit/hud_guest.h"
#include "kit/module.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/square_stream.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {

Observer::Observer(Task leave, Task ask_for_matches) {
    constexpr Vec2 WIDE(200, 58), LEFT_EDGE(0, 0.5f), INWARDS(16, 0);
    fill_parent();
    set_visible(false);
    auto& buttons = make<Column>();
    buttons.make<PushButton>("Выйти", std::move(leave), WIDE);
    buttons.make<PushButton>("Матчи", std::move(ask_for_matches), WIDE);
    switch_ = &buttons.make<PushButton>(
        "", [this] { set_camera(camera_ == Camera::free ? Camera::follows : Camera::free); }, WIDE);
    const auto find_room = [&](Control& all, Vec2 usual, Vec2 small) {
        const auto look = [&all](Vec2 size, float font) {
            return [&all, size, font] {
                for_each_control(all, [&](Control& button) {
                    button.set_min_size(size);
                    button.set_style(Measure::font_size, font);
                });
            };
        };
        all.make<HudGuest>(LEFT_EDGE, INWARDS, std::vector<Task>{look(usual, 18), look(small, 15)});
    };
    find_room(buttons, WIDE, {150, 44});
    pad_ = &make<Grid>(3);
    // The pad is still empty here, but a look goes through the controls that exist when it is run,
    // so the buttons added below are resized too.
    find_room(*pad_, {62, 58}, {50, 44});
    constexpr std::pair<const char*, Vec2> WAYS[]{
        {"▲", {0, 1}}, {"◀", {-1, 0}}, {"▶", {1, 0}}, {"▼", {0, -1}}};
    // An empty cell goes before each button, so three columns make a cross: blank ▲ blank, then ◀
    // blank ▶, then blank ▼.
    for (const auto& [sign, way] : WAYS) {
        pad_->make<Control>();
        add_way(*pad_, sign, way);
    }
}

void Observer::ready() { service<Net>().on(*this, &Observer::take_teleport); }

void Observer::add_way(Node& pad, const char* sign, Vec2 way) {
    auto& button = pad.make<PushButton>(sign, Task(), Vec2(62, 58));
    const int number = static_cast<int>(ways_.size());
    ways_.push_back(way);
    button.down.connect(*this, [this, number] { held_.insert(number); });
    button.up.connect(*this, [this, number] { held_.erase(number); });
}

void Observer::set_camera(Camera camera) {
    camera_ = camera;
    switch_->set_text(camera == Camera::free ? "Камера: свободная" : "Камера: бойцы");
    pad_->set_visible(camera == Camera::free);
    // The pad may vanish under a pressed button; a direction left in here would move the camera as
    // soon as it is free again.
    held_.clear();
}

void Observer::begin(Camera camera) {
    set_camera(camera);
    aim_.reset();
    set_visible(true);
    if (auto* world = tree().find_service<World>()) {
        world->walker.look_on();
        set_updating(true);
    }
}

void Observer::end() {
    set_visible(false);
    // Updating has to stop before the avatar is shown, because update() hides it in every frame.
    set_updating(false);
    auto* world = tree().find_service<World>();
    if (!world) return;
    world->walker.come_back();
    if (auto* avatar = world->avatar()) avatar->set_visible(true);
}

void Observer::jump(Vec3i to) {
    auto* world = tree().find_service<World>();
    if (!world || !world->avatar()) return;
    if (auto* loading = module<LoadingFace>(*this)) loading->show("телепорт");  // untranslated
    const Vec3 there = server_to_scene(Vec3(to));
    world->squares.drop_far(square_under(there));
    world->squares.load(square_under(there));
    world->walker.place(there);
    world->walker.halt();
    // An aim left at the old place would make update() draw the avatar back there.
    aim_ = world->entities.own.at();
}

void Observer::take_teleport(const TeleportNotice& notice) {
    if (notice.obj_id == service<Net>().player_obj_id()) aim_.reset();
}

void Observer::update(double dt) {
    auto& world = service<World>();
    auto* avatar = world.avatar();
    if (!avatar) return;
    avatar->set_visible(false);
    const Vec3 at = avatar->position();
    if (!aim_) aim_ = at;
    aim_ = aim(dt);
    // The step is a share of the way left: about 6% for a frame of 16 ms. From 0.25 s on it is
    // capped at the whole way, so a slow frame can't overshoot.
    avatar->set_position(glm::mix(at, *aim_, static_cast<float>(std::min(1.0, dt * 4))));
    world.view.follow(world.entities.own.origin(), dt);
}

// Needs aim_ to be set, which update() sees to, as it is the answer whenever there is no fighter
// with a body or no direction held.
Vec3 Observer::aim(double dt) const {
    auto& world = service<World>();
    if (camera_ == Camera::follows) {
        Vec3 sum(0);
        int count = 0;
        for (const std::int32_t obj : fighters)
            if (const Actor* fighter = world.entities.actor(obj); fighter && fighter->body) {
                sum += fighter->at();
                ++count;
            }
        return count ? sum / static_cast<float>(count) : *aim_;
    }
    constexpr float SPEED = 3, STEP = 0.5f, REACH = 3.5f;
    Vec2 wish(0);
    for (const int way : held_) wish += ways_[way];
    // Opposite directions cancel out as well, and a zero vector can't be normalized.
    if (wish == Vec2(0)) return *aim_;
    const Vec3 ahead = world.view.forward(), right(-ahead.z, 0, ahead.x);
    const Vec3 there =
        *aim_ + glm::normalize(ahead * wish.y + right * wish.x) * SPEED * static_cast<float>(dt);
    const Vec3 above = there + Vec3(0, STEP, 0);
    const float floor = world.terrain.floor_at(above, Terrain::By::client, REACH);
    // The floor is sought from half a unit above, so that rising ground is found. From a height of
    // 10 it asks at 10.5: an answer of 10.2 becomes the new height, while 10.5 itself leaves it at
    // 10.
    return floor == above.y ? there : Vec3(there.x, floor, there.z);
}

}  // namespace kv
