#pragma once

#include <string>

#include "engine/base/flow.h"

namespace kv {

// Saves the next frame as a PNG file, which the log tells after the lead. Self-tests wait for it:
// `co_await finished(shot(*this, path));`
Flow shot(Node& from, std::string path, std::string lead = "[shot] ");

}  // namespace kv
