#pragma once

#include "net/fields.h"

namespace kv {

// A scroll has been used: for which item?
struct EnchantChoice {
    static constexpr Op op{0x6F};
    std::int32_t scroll{};  // its kind
    void fields(auto& io) { io(scroll); }
};

struct EnchantRequest {
    static constexpr Op op{0x58};
    std::int32_t obj{};
    void fields(auto& io) { io(obj); }
};

struct EnchantResult {
    static constexpr Op op{0x81};
    enum Code : std::int32_t { DONE, BROKEN, IMPOSSIBLE, RESET, LOST, UNCHANGED };
    struct Crystals {
        std::int32_t id{}, count{};
        void fields(auto& io) { io(id, count); }
    };
    std::optional<std::int32_t> code;
    std::optional<Crystals> crystals;  // what is left of a broken item
    void fields(auto& io) { io(code, crystals); }
};

}  // namespace kv
