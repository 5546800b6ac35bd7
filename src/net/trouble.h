#pragma once

namespace kv {

class Net;

// Disturbs the connection as the test hooks say.
void arrange_trouble(Net& net);

}  // namespace kv
