/*
 * Animates the 3D worlds and hands their pictures to their views. Worlds list themselves with the
 * service while they are in the tree. Preparing one finds its camera, sets the audio listener if
 * it has no view of its own, and refreshes the visuals that have changed; without a camera it
 * gives up its view.
 */
#include "engine/scene/world3d.h"

#include "engine/audio/output.h"
#include "engine/base/tree.h"
#include "engine/render/graphics.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/camera.h"
#include "engine/scene/rays.h"
#include "engine/scene/skeleton.h"
#include "engine/scene/visual.h"

namespace kv {

namespace {

bool rests(const Node& node) {
    const auto* world = node.ancestor<World3D>();
    return world && world->rests();
}

}  // namespace

void Worlds::animate(double dt) {
    for (AnimationPlayer* player : players_)
        if (player->moves() && !rests(*player)) player->advance(dt);
    for (Skeleton* skeleton : skeletons_)
        if (!rests(*skeleton)) skeleton->run_modifiers(dt);
}

void Worlds::prepare() {
    for (World3D* world : worlds_) world->prepare();
}

World3D::World3D() : rays_(std::make_unique<RaySpace>()) {}
World3D::World3D(View& view) : rays_(std::make_unique<RaySpace>()), own_(&view) {}
World3D::~World3D() = default;

void World3D::enter() { service<Worlds>().worlds_.push_back(this); }

void World3D::exit() {
    std::erase(service<Worlds>().worlds_, this);
    leave_view();
}

void World3D::leave_view() {
    // Another world may hold the view by now, and its picture and listener must stay.
    if (view().world != &drawn_) return;
    view().world = nullptr;
    if (!own_) service<AudioOutput>().listener.reset();
}

View& World3D::view() const { return own_ ? *own_ : service<Graphics>().main_view; }
bool World3D::rests() const { return own_ && !own_->shown; }
Vec2 World3D::size() const { return own_ ? size_ : service<Worlds>().screen; }

Camera* World3D::camera() const {
    Camera* camera = camera_.get();
    return camera && camera->in_tree() ? camera : nullptr;
}

void World3D::prepare() {
    const Camera* now = camera();
    if (!now) return leave_view();
    const Eye eye = now->eye();
    // Comes before the check below, so the listener follows the camera even while the view is not
    // shown.
    if (!own_) service<AudioOutput>().listener = {eye.at(), eye.place.basis[0]};
    if (!view().shown) return;
    // Must run before the view takes the new eye, or no movement would be found. The visuals
    // queued here are still refreshed in this frame.
    if (view().world != &drawn_ || !(eye.place == view().eye.place))
        for (Visual* visual : facing_) visual->on_changed();
    view().world = &drawn_;
    view().eye = eye;
    // What waits for its picture asks for the next frame meanwhile.
    refreshing_.swap(changed_);
    // A visual queued during this walk lands in changed_, so the list walked here does not grow.
    for (Visual* visual : refreshing_)
        if (visual) visual->refresh(spare_, eye);
    refreshing_.clear();
}

}  // namespace kv
