#pragma once

namespace kv {

class Node;

// Measures a market of made-up sellers, shown as people and as chests, when the test hook says so,
// photographs both and ends the program.
void store_tests(Node& root);

}  // namespace kv
