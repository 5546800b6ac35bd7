#pragma once

#include <memory>

namespace kv {

class Material;
class Node3D;
struct VisualState;

// What an effect changes of the figure itself: stone all over, a head that has grown. Answers
// whether it can't move any more.
bool cast_spells(Node3D& figure, const VisualState& state);
void lift_spells(Node3D& figure);
// How much higher somebody of that height reaches then.
float grown_by(const VisualState& state, float height);

std::shared_ptr<Material> stone_material();

}  // namespace kv
