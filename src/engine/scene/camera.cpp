/*
 * Turns world points into points of the picture and back, and makes a camera the one its world
 * looks through. Both ways start from the lens set at the node's place and need a World3D above,
 * whose size is that of the picture.
 */
#include "engine/scene/camera.h"

#include "engine/scene/world3d.h"

namespace kv {

Eye Camera::eye() const {
    Eye eye = lens;
    eye.place = {world_turn(), world_position()};
    return eye;
}

void Camera::make_current() {
    if (auto* world = ancestor<World3D>()) world->camera_ = *this;
}

std::optional<Vec2> Camera::to_screen(Vec3 point) const {
    const Eye now = eye();
    if (glm::dot(point - now.at(), now.ahead()) <= 0) return {};
    const Vec4 seen = now.projection(aspect()) * Vec4(point, 1);
    // Dividing by w gives -1 to 1 with y upward; a point straight ahead gives 0, so a share of
    // 0.5, the centre.
    const Vec2 share = Vec2(seen.x, -seen.y) / seen.w * 0.5f + 0.5f;
    return share * ancestor<World3D>()->size();
}

Ray Camera::ray_through(Vec2 point) const {
    const Eye now = eye();
    const Vec2 share = point / ancestor<World3D>()->size() * 2.0f - 1.0f;
    const float height = std::tan(now.field / 2);
    const Vec3 way(share.x * height * aspect(), -share.y * height, -1);
    return {now.at(), glm::normalize(now.place.direction(way))};
}

std::array<Plane, 6> Camera::planes() const { return eye().planes(aspect()); }

std::unique_ptr<Node> Camera::twin() const {
    auto twin = std::make_unique<Camera>();
    twin->lens = lens;
    return alike(std::move(twin));
}

float Camera::aspect() const {
    const Vec2 size = ancestor<World3D>()->size();
    return size.x / size.y;
}

}  // namespace kv
