#pragma once

#include "engine/platform/process.h"
#include "kit/module.h"

namespace kv {

class PingProbe;

// A thin line at the top of the screen with the battery, the frame rate and the
// client's own delay.
class StatusStrip : public Module {
public:
    static constexpr std::string_view MODULE = "13_status";

    void ready() override;

private:
    class Line;

    void refresh();
    void read_battery();

    Line* line_ = nullptr;
    PingProbe* probe_ = nullptr;
    Battery battery_;
};

}  // namespace kv
