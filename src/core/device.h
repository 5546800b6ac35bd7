#pragma once

#include <string>

#include "engine/base/signal.h"

namespace kv {

class Engine;

// The device that the client runs on.
class Device : public Object {
public:
    explicit Device(Engine& engine) : engine_(engine) {}

    // A line for the log and the device report. Any thread.
    void note(const std::string& text);
    Signal<const std::string&> noted;  // on the main thread

private:
    Engine& engine_;
};

}  // namespace kv
