#pragma once

#include "core/address_mask.h"
#include "core/assets.h"
#include "core/config.h"
#include "core/device.h"
#include "core/device_report.h"
#include "core/diag.h"
#include "core/error_log.h"
#include "core/frame_report.h"
#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "core/login_servers.h"
#include "core/memory_watch.h"
#include "core/platform.h"
#include "core/power.h"
#include "core/report_file.h"
#include "core/support.h"
#include "core/zone_names.h"

namespace kv {

// The core services, in the order in which they start. They must outlive the nodes, which use them:
// see `Engine::leave`.
struct Core {
    explicit Core(Engine& engine);

    Config config;
    Assets assets;
    AddressMask mask;
    ErrorLog errors;
    ReportFile report_file;
    HangWatch hang_watch;
    I18n i18n;
    Platform platform;
    Device device;
    FrameProf frames;
    FrameReport frame_report;
    Diag diag;
    DeviceReport report;
    Support support;
    LoginServers login_servers;
    Tables tables;
    GameData data;
    ZoneNames zones;
    MemoryWatch memory;
    Power power;  // starts once everything it asks and tells is connected
};

}  // namespace kv
