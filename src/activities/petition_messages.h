#pragma once

#include "net/fields.h"

namespace kv {

struct PetitionSend {
    static constexpr Op op{0x7F};
    std::string text;
    std::int32_t type{};  // the place in the list of types
    void fields(auto& io) { io(text, type); }
};

struct PetitionCancel {
    static constexpr Op op{0x80};
    void fields(auto& io) { io.skip(4); }
};

struct GmListRequest {
    static constexpr Op op{0x81};
    void fields(auto&) {}
};

}  // namespace kv
