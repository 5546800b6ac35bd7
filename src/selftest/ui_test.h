#pragma once

#include <string>

#include "engine/base/flow.h"

namespace kv {

// Photographs windows of the world while it opens, drags and scrolls them and puts them back, then
// ends the program. File names begin with the prefix.
Flow ui_test(Node& root, std::string prefix);

}  // namespace kv
