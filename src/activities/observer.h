#pragma once

#include <set>
#include <vector>

#include "engine/ui/containers.h"

namespace kv {

class Button;
struct TeleportNotice;

// What the player has while he looks on: his character is out of sight, and the camera follows the
// fighters or goes where he likes.
class Observer : public Control {
public:
    Observer(Task leave, Task ask_for_matches);

    std::vector<std::int32_t> fighters;

    enum class Camera : std::uint8_t { follows, free };
    void begin(Camera camera);
    void end();
    void jump(Vec3i to);

    void ready() override;
    void update(double dt) override;

private:
    void take_teleport(const TeleportNotice& notice);
    void set_camera(Camera camera);
    void add_way(Node& pad, const char* sign, Vec2 way);
    Vec3 aim(double dt) const;

    Camera camera_ = Camera::follows;
    std::optional<Vec3> aim_;  // the camera is on its way there
    std::set<int> held_;       // of the ways below
    std::vector<Vec2> ways_;   // aside, and forwards
    Button* switch_;
    Grid* pad_;
};

}  // namespace kv
