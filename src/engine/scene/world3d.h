#pragma once

#include "engine/base/node.h"
#include "engine/render/view.h"

namespace kv {

class AnimationPlayer;
class Camera;
class RaySpace;
class Skeleton;
class SkeletonModifier;
class Visual;
class World3D;

// All 3D worlds, and what moves in them by itself. A service.
class Worlds {
public:
    Vec2 screen{1280, 720};  // in interface units

    // --- steps of the frame ---

    void animate(double dt);  // players, then the modifiers of skeletons
    void prepare();           // everything has its last place: tells the renderer

private:
    friend class AnimationPlayer;
    friend class SkeletonModifier;
    friend class World3D;

    std::vector<AnimationPlayer*> players_;
    std::vector<Skeleton*> skeletons_;  // with modifiers
    std::vector<World3D*> worlds_;
};

// A world of its own: what is below it is lit by its surroundings and seen by its current camera.
// The player hears from there too.
class World3D : public Node {
public:
    World3D();                     // behind the interface
    explicit World3D(View& view);  // in a picture that outlives it
    ~World3D() override;

    Surroundings& surroundings() { return drawn_.surroundings; }
    Camera* camera() const;  // without one nothing is seen

    RaySpace& rays() { return *rays_; }

    bool rests() const;  // nobody sees its picture: nothing moves by itself

    // Of the picture, in interface units.
    Vec2 size() const;
    void set_size(Vec2 size) { size_ = size; }  // only of one with a view of its own

    void enter() final;
    void exit() final;

private:
    friend class Camera;
    friend class Visual;
    friend class Worlds;

    View& view() const;
    void prepare();
    void leave_view();

    DrawnWorld drawn_;
    const std::unique_ptr<RaySpace> rays_;
    View* own_ = nullptr;
    Vec2 size_{1, 1};
    Ref<Camera> camera_;
    std::vector<Visual*> changed_;     // null: has left since
    std::vector<Visual*> facing_;      // turn with the camera
    std::vector<Visual*> refreshing_;  // these two are kept to spare allocations
    std::vector<Drawable> spare_;
};

}  // namespace kv
