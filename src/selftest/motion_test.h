#pragma once

namespace kv {

class Node;

// Walks the player's character into water and along a route, and poses the clips of a model, as the
// test hooks say.
void motion_tests(Node& root);

}  // namespace kv
