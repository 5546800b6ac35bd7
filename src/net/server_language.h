#pragma once

namespace kv {

class Net;

// Keeps the product's own servers informed of the language that the player reads.
void tell_language(Net& net);

}  // namespace kv
