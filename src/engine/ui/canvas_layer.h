#pragma once

#include "engine/base/node.h"

namespace kv {

// Controls below it are drawn, and reached by the pointer, above those of lower layers; among equal
// ones the later in the tree is on top. Controls outside any layer belong to layer 0.
class CanvasLayer : public Node {
public:
    static constexpr int TOP = 127;  // above everything: tooltips, questions to the player

    explicit CanvasLayer(int index) : Node(CANVAS_LAYER), index_(index) {}

    int index() const { return index_; }
    bool visible() const { return visible_; }
    void set_visible(bool visible);

private:
    int index_;
    bool visible_ = true;
};

int layer_of(const Node& node);

}  // namespace kv
