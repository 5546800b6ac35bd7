#pragma once

#include "engine/platform/process.h"
#include "kit/module.h"

namespace kv {

class PingProbe;

// Module "13_status": a thin line at the top of the screen with the battery, the frame rate and the
// client's own delay.
class StatusStrip : public Module {
public:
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
