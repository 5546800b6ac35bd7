/*
 * Shows or hides a layer with the controls in it, and finds a node's layer index from the nearest
 * layer at or above the node.
 */
#include "engine/ui/canvas_layer.h"

#include "engine/ui/ui.h"

namespace kv {

void CanvasLayer::set_visible(bool visible) {
    if (visible == visible_) return;
    visible_ = visible;
    if (!in_tree()) return;
    for_each_control(*this, [&](Control& control) {
        if (!visible) control.ui().input.cancel_below(control);
        // A control hidden by itself sees no change.
        if (control.visible()) control.tell_visibility();
    });
}

int layer_of(const Node& node) {
    for (const Node* at = &node; at; at = at->parent())
        if (at->kinds() & Node::CANVAS_LAYER) return static_cast<const CanvasLayer*>(at)->index();
    return 0;
}

}  // namespace kv
