#pragma once

#include <map>
#include <optional>

#include "engine/base/space.h"
#include "engine/platform/events.h"
#include "world/terrain.h"

namespace kv {

class Camera;
class World;

// Looks at the player's character from behind and above, as the player turns and zooms it, and
// comes closer where walls are in the way. Also hears the taps on the world that nobody else has
// taken.
class PlayCamera : public Node {
public:
    explicit PlayCamera(World& world);

    Camera& lens;

    // At yaw 0 it stands on the character's +z side. In radians and scene units.
    float yaw = 0, pitch = 0.5f;
    float distance = 1.55f;            // that the player wants
    Vec3 forward() const;              // level, away from the camera
    static float yaw_along(Vec3 way);  // with which it looks forward that way

    void zoom(float factor);
    void recentre() { centre_.reset(); }  // the character has jumped
    void follow(Vec3 character, double dt);

    // --- fingers on the world, in interface units; other listeners may change them ---

    const std::map<int, Vec2>& touches() const { return touches_; }
    float drag_px = 0;                           // by the only finger so far
    static constexpr float NO_TAP = 999;         // such a drag never ends in a tap
    bool near_combat_button(Vec2 screen) const;  // or was when the finger came down

    void ready() override;

private:
    Vec3 way_back(float steep) const;        // from the character to the camera
    float free_distance(float steep) const;  // that way
    float needed_lift() const;
    void hear(Event& event);
    void hear(PointerEvent& event);
    void press(const PointerEvent& event);
    void drag(const PointerEvent& event);
    void release(const PointerEvent& event);
    void turn(Vec2 by);

    World& world_;
    std::optional<Vec3> centre_;  // that it looks at
    std::optional<float> shown_distance_;
    float lift_ = 0;  // above `pitch`
    std::map<int, Vec2> touches_;
    Vec2 touch_start_{0, 0};
    float pinch_ = 0;  // between two fingers at their last move
};

}  // namespace kv
