#pragma once

namespace kv {

class Node;

// Plays with the HUD as the test hooks say: the stick, targets, effects, the editor and the
// character's window.
void play_tests(Node& root);

}  // namespace kv
