#pragma once

namespace kv {

class Node;

// Tells in the log how casts are shown, photographs them, and casts by itself, as the test hooks
// say.
void cast_tests(Node& root);

}  // namespace kv
