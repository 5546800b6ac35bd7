#pragma once

namespace kv {

class Node;

// Shows skills between the player's character and whoever stands near, or all else that the server
// can make happen, as the test hooks say, photographs it and ends the program.
void fx_tests(Node& root);

}  // namespace kv
