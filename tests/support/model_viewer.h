#pragma once

#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "support/test_folder.h"

namespace kv {

// Turns a model, plays its clips and takes pictures, off screen but with everything real.
class ModelViewer : TestFolder, public Engine {
public:
    explicit ModelViewer(Vec2 pixels = {480, 360});

    World3D& world = tree.root().make<World3D>();
    Camera& camera = world.make<Camera>();

    // Takes the place of the one before; the camera moves to where it sees all of it.
    Node3D& show(std::unique_ptr<Node> model);
    Image picture();
    // The model at five moments of a clip, each time turned further by a fifth.
    Image sheet(std::string_view clip);

private:
    Ref<Node3D> model_;
};

}  // namespace kv
