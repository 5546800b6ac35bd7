#pragma once

#include <string>

#include "engine/base/colour.h"

namespace kv {

// Module "20_chat".
struct ChatFace {
    virtual void send_text(const std::string& line) = 0;  // as if the player had typed it
    virtual void add_line(const std::string& text, Colour colour) = 0;  // from the game itself

protected:
    ~ChatFace() = default;
};

}  // namespace kv
