#pragma once

#include "core/config.h"
#include "core/device.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "core/memory_watch.h"
#include "core/platform.h"
#include "core/power.h"
#include "core/zone_names.h"

namespace kv {

// The core services, in the order in which they start. They must outlive the nodes, which use them:
// see `Engine::leave`.
struct Core {
    explicit Core(Engine& engine);

    Config config;
    I18n i18n;
    Platform platform;
    Device device;
    Tables tables;
    GameData data;
    ZoneNames zones;
    MemoryWatch memory;
    Power power;  // starts once everything it asks and tells is connected
};

}  // namespace kv
