#pragma once

namespace kv {

class Node;

// Lets sounds be heard in the world and tells every few seconds what sounds there, as the test
// hooks say.
void sound_tests(Node& root);

}  // namespace kv
