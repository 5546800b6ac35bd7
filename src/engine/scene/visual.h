#pragma once

#include <limits>

#include "engine/render/drawn_world.h"
#include "engine/scene/node3d.h"

namespace kv {

class World3D;

// Something that can be seen. It reaches the renderer once a frame, and only if it has changed.
class Visual : public Node3D {
public:
    struct Sight {
        std::uint32_t layers = 1;
        ShadowMode shadow = ShadowMode::on;
        // Metres from the camera: from `begin` to `end`, then it fades out over `margin`.
        float begin = 0, end = std::numeric_limits<float>::infinity(), margin = 0;
    };
    const Sight& sight() const { return sight_; }
    void set_sight(const Sight& sight);

    void enter() final;
    void exit() final;

protected:
    enum class Facing : std::uint8_t { free, camera };
    explicit Visual(std::uint32_t kinds, Facing facing = Facing::free)
        : Node3D(kinds), facing_(facing) {}
    Visual(const Sight& sight, std::uint32_t kinds) : Node3D(kinds), sight_(sight) {}

    // What it looks like now, a drawable for each surface. Only asked while it is shown.
    virtual void show(std::vector<Drawable>& out, const Eye& eye) = 0;
    void on_changed() final;

private:
    friend class World3D;

    void refresh(std::vector<Drawable>& spare, const Eye& eye);

    Sight sight_;
    Facing facing_ = Facing::free;
    World3D* world_ = nullptr;
    int queued_at_ = -1;
    std::vector<int> places_;  // in the drawn world
};

}  // namespace kv
