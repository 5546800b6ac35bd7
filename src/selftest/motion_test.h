#pragma once

namespace kv {

class Node;

// Walks the player's character into water, along a route and while he casts, and poses the clips of
// a model, as the test hooks say.
void motion_tests(Node& root);

}  // namespace kv
