#pragma once

#include <string>
#include <vector>

#include "engine/base/colour.h"

namespace kv {

struct ChatFace {
    static constexpr std::string_view MODULE = "20_chat";

    virtual void send_text(const std::string& line) = 0;  // as if the player had typed it
    virtual void add_line(const std::string& text, Colour colour) = 0;  // from the game itself
    virtual float top() const = 0;  // y of the screen from which on it needs the corner

protected:
    ~ChatFace() = default;
};

// How the server translates what others say, as it has told the chat. Hangs on the `Net`.
struct ChatTranslation {
    struct Language {
        std::string code, name;
    };
    bool on = false;
    std::string language;  // code of the chosen one
    std::vector<Language> offered;
};

// What the server has granted the player. Hangs on the `Net`.
struct GrantedRights {
    bool premium = false;
    int moderator = 0;  // of the chat; 0: he is none
};

}  // namespace kv
