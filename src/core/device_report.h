#pragma once

#include <string>

#include "engine/base/signal.h"

namespace kv {

class AddressMask;
class Config;
class Device;
class Engine;
class ErrorLog;
class Platform;
class ReportFile;

// A diary of this run and the last ones, without addresses: what a player sends to support after a
// crash, a freeze or a failed connection. Main thread.
class DeviceReport : public Object {
public:
    DeviceReport(const Config& config, const Platform& platform, const AddressMask& mask,
                 ErrorLog& errors, ReportFile& file, Device& device, Engine& engine);

    void start();  // begins with the device; takes in errors and the notes of `Device` from then on

    void note(const std::string& text);
    void note_memory();

    // What the world holds, for a line each minute. Whoever keeps some of it adds its count.
    struct World {
        int objects = 0, effects = 0, cached_models = 0, freed_models = 0, squares = 0;
    };
    Signal<World&> counting;

    std::string report() const;  // all of it

    // As much as a message to support may hold: what has happened, and the last lines.
    static constexpr std::size_t SUPPORT_TEXT_MAX = 3800, SUPPORT_ERRORS = 5;
    std::string support_text(const std::string& reason, const std::string& title);

private:
    void note_device();
    void note_exits();
    std::string head(const std::string& reason, const std::string& title) const;

    const Config& config_;
    const Platform& platform_;
    const AddressMask& mask_;
    ErrorLog& errors_;
    ReportFile& file_;
    Device& device_;
    Engine& engine_;
};

}  // namespace kv
