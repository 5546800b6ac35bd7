#pragma once

#include <cstdint>

#include "engine/ui/control.h"

// What an update server would do for the login screen. Builds without `Build::remote_updates` make
// none of it, and the others have no server yet: nothing is missing, and there is no news.
namespace kv {

// Looks which files of the content are missing on the device.
class PackCheck : public Node {
public:
    Signal<> done;
    bool pending = false;
    int missing = -1;  // files; -1: not known
    std::int64_t missing_bytes = 0;
    bool accepted_missing = false;  // the player goes on without them
};

// News over the login screen.
class Announce : public Control {
public:
    Signal<> shown;
    bool is_open() const { return visible(); }
    void close() { set_visible(false); }
    void ready() override { close(); }
};

}  // namespace kv
