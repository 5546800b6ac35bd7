#pragma once

#include "engine/scene/node3d.h"

namespace kv {

class Collider;

// A door or a lift of the map, with everything below it. Open ones are gone, and rays pass.
class MoverNode : public Node3D {
public:
    static constexpr auto GROUP = "tyv_mover";

    explicit MoverNode(Vec3 server_place) : server_place(server_place) { join_group(GROUP); }

    const Vec3 server_place;  // tells them apart

    void set_mover_open(bool open);
};

}  // namespace kv
