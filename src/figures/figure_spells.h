#pragma once

namespace kv {

class Node3D;
struct VisualState;

// What an effect changes of the figure itself: stone all over, a head that has grown. Answers
// whether it can't move any more.
bool cast_spells(Node3D& figure, const VisualState& state);
void lift_spells(Node3D& figure);

}  // namespace kv
