#pragma once

#include "core/config.h"
#include "core/device.h"
#include "core/platform.h"

namespace kv {

// The core services, in the order in which they start. Nodes use them, so these leave first.
struct Core {
    explicit Core(Engine& engine);

    Config config;
    Platform platform;
    Device device;
};

}  // namespace kv
