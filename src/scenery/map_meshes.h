#pragma once

#include "engine/scene/visual.h"

namespace kv {

// Meshes that stand on the map, each in one place or many. A square has thousands of them, and a
// node for each would take its time to come and to go.
class MapMeshes : public Visual {
public:
    MapMeshes() : Visual(MESH) {}

    struct Form {
        MeshPtr mesh;
        float begin = 0;  // metres from the camera
    };
    struct Batch {
        std::vector<Form> forms;  // of one thing, the finest first; only that one casts a shadow
        float end = std::numeric_limits<float>::infinity();  // metres
        std::vector<Instance> instances;                     // relative to the node
        Box3 box;                                            // that holds them all
    };
    // Complete before the node enters the world. Instances may change later, and show it at once.
    std::vector<Batch> batches;

private:
    void show(std::vector<Drawable>& out, const Eye& eye) override;
};

}  // namespace kv
