#pragma once

#include <limits>
#include <map>

#include "core/square.h"
#include "engine/base/node.h"

namespace kv {

class World;

// Decides which map squares stand around the player's character: his own and those in view, one
// after the other.
class SquareStream : public Node {
public:
    explicit SquareStream(World& world) : world_(world) {}

    void load(Square square);  // unless it is there, or the character is being moved elsewhere
    const std::map<Square, Ref<Node>>& loaded() const { return loaded_; }  // or on its way
    bool exists(Square square);                                            // in the world's data
    float distance_to(Square square) const;                                // from the character

    void begin_teleport() { closed_ = true; }
    void end_teleport(Square there, float distance);
    // Everything out of reach of that square. After a long way old figures and effects go as well.
    void drop_far(Square centre, float distance = std::numeric_limits<float>::infinity());

    void ready() override;

private:
    void stream();
    void drop(Square square);

    World& world_;
    std::map<Square, Ref<Node>> loaded_;
    std::map<Square, bool> known_;  // whether the world has such a square
    bool closed_ = false;
};

}  // namespace kv
