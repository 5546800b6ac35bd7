#pragma once

#include "engine/platform/events.h"

namespace kv {

// A screen that may have something to close when the player asks the system to go back.
struct GoBack {
    virtual bool on_go_back() = 0;  // whether there was anything

protected:
    ~GoBack() = default;
};

// Where there is a keyboard, Escape closes things as well, but never ends the program.
inline void go_back_on_escape(Event& event, GoBack& screen) {
    auto* key = std::get_if<KeyEvent>(&event);
    if (key && key->key == Key::escape && key->pressed && !key->repeat && screen.on_go_back())
        key->taken = true;
}

}  // namespace kv
