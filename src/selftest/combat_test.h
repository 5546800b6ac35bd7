#pragma once

namespace kv {

class Node;

// Fights with the monsters around, as the test hooks say.
void combat_tests(Node& root);

}  // namespace kv
