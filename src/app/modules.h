#pragma once

#include "kit/module.h"

namespace kv {

extern const Modules MODULES;  // of the interface in the world

}  // namespace kv
