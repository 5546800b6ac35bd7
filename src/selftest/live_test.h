#pragma once

namespace kv {

class Node;

// Plays by a list of steps, as the test hook says: "target Bogling|w 5|shot fight|esc".
void live_test(Node& root);

}  // namespace kv
