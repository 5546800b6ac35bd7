/*
 * Opening a mover hides it and makes its collider, if any, not solid.
 */
#include "scenery/mover_node.h"

#include "engine/scene/rays.h"

namespace kv {

void MoverNode::set_mover_open(bool open) {
    set_visible(!open);
    if (auto* collider = child<Collider>()) collider->set_solid(!open);
}

}  // namespace kv
