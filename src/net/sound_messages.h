#pragma once

#include "net/fields.h"

namespace kv {

// The server wants something to be heard.
struct PlaySound {
    static constexpr Op op{0x98};
    static constexpr std::int32_t MUSIC = 1;
    std::int32_t type{};
    std::string file;  // its folder and its name with a point between them: "door.open"
    bool bound{};      // it comes from somebody
    std::int32_t obj_id{};
    void fields(auto& io) { io(type, file).flag(bound, Width::d)(obj_id); }
};

}  // namespace kv
