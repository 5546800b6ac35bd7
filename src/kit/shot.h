#pragma once

#include <string>

#include "engine/base/flow.h"

namespace kv {

// Saves the next frame as a PNG file. Self-tests wait for it:
// `co_await finished(shot(*this, path));`
Flow shot(Node& from, std::string path);

}  // namespace kv
