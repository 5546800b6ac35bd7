/*
 * Keeps the drawables of a visual node in step with its world's drawn list. A change puts the node
 * once into the world's queue; the world later calls refresh with the camera's eye, which asks for
 * the drawables, applies sight and tint, and writes them into the places already held. Outside a
 * world nothing is queued.
 */
#include "engine/scene/visual.h"

#include <algorithm>

#include "engine/scene/world3d.h"

namespace kv {

void Visual::set_sight(const Sight& sight) {
    sight_ = sight;
    on_changed();
}

void Visual::enter() {
    world_ = ancestor<World3D>();
    if (!world_) return;
    if (facing_ == Facing::camera) world_->facing_.push_back(this);
    on_changed();
}

void Visual::exit() {
    if (!world_) return;
    for (const int place : places_) world_->drawn_.remove(place);
    places_.clear();
    // Nulled, not erased: erasing would shift the entries that other visuals know by their
    // queued_at_.
    if (queued_at_ >= 0) world_->changed_[queued_at_] = nullptr;
    queued_at_ = -1;
    if (facing_ == Facing::camera) std::erase(world_->facing_, this);
    world_ = nullptr;
}

void Visual::on_changed() {
    if (!world_ || queued_at_ >= 0) return;
    queued_at_ = static_cast<int>(world_->changed_.size());
    world_->changed_.push_back(this);
}

void Visual::refresh(std::vector<Drawable>& spare, const Eye& eye) {
    // Reset before show, so that a change made while showing can queue the visual again.
    queued_at_ = -1;
    spare.clear();
    if (shown()) show(spare, eye);
    DrawnWorld& drawn = world_->drawn_;
    while (places_.size() > spare.size()) {
        drawn.remove(places_.back());
        places_.pop_back();
    }
    const Colour tint = spare.empty() ? WHITE : whole_tint();
    for (std::size_t i = 0; i < spare.size(); ++i) {
        Drawable& drawable = spare[i];
        drawable.layers = sight_.layers;
        if (drawable.shadow == ShadowMode::on) drawable.shadow = sight_.shadow;
        drawable.begin = std::max(drawable.begin, sight_.begin);
        if (drawable.end > sight_.end) drawable.end = sight_.end;
        // A drawable that ends sooner by itself keeps its own margin: 50 stays 50 under a sight of
        // 80.
        if (drawable.end == sight_.end) drawable.margin = sight_.margin;
        drawable.tint = drawable.tint * tint;
        if (i < places_.size())
            drawn[places_[i]] = drawable;
        else
            places_.push_back(drawn.add(drawable));
    }
}

}  // namespace kv
