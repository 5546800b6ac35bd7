#pragma once

namespace kv {

class Node;

// Uses the menu and photographs it and the loading screen, as the test hooks say.
void hud_tests(Node& root);

}  // namespace kv
