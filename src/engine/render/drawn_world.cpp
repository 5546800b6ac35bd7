/*
 * Turns transforms into rows for instances and back, and keeps drawables at stable indices.
 */
#include "engine/render/drawn_world.h"

namespace kv {

Instance Instance::at(const Transform3& t, Colour tint, Vec4 custom) {
    const auto row = [&](int i) {
        return Vec4(t.basis[0][i], t.basis[1][i], t.basis[2][i], t.origin[i]);
    };
    return {row(0), row(1), row(2), tint, custom};
}

Transform3 Instance::place() const {
    const auto column = [&](int i) { return Vec3(x[i], y[i], z[i]); };
    return {{column(0), column(1), column(2)}, column(3)};
}

int DrawnWorld::add(const Drawable& drawable) {
    if (free_.empty()) {
        all_.push_back(drawable);
        return static_cast<int>(all_.size()) - 1;
    }
    // The place freed last is reused first: after removing 2 and then 5, the next add returns 5.
    const int place = free_.back();
    free_.pop_back();
    all_[place] = drawable;
    return place;
}

void DrawnWorld::remove(int place) {
    // The entry stays in the list until an add overwrites it.
    all_[place].shown = false;
    free_.push_back(place);
}

}  // namespace kv
