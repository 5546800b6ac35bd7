#pragma once

#include <vector>

#include "scenery/map_meshes.h"

namespace kv {

// Hides what of the map stands between the camera and a figure. Only things near the spots that the
// camera visits are looked at.
class Obstacles {
public:
    explicit Obstacles(const Node& map) : map_(map) {}

    void add_spot(Vec3 spot);
    void clear_view(Vec3 eye, Vec3 spot);  // the last view's things come back
    void map_changed() { fresh_ = false; }

private:
    struct Thing {
        Ref<MapMeshes> owner;
        Instance* place;  // good as long as the owner is there
        Box3 box;
    };
    struct Hidden {
        Ref<MapMeshes> owner;
        Instance *place, before;
    };
    void collect();

    const Node& map_;
    std::vector<Vec3> spots_;
    std::vector<Thing> things_;
    bool fresh_ = false;
    std::vector<Hidden> hidden_;
};

}  // namespace kv
