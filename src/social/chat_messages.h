#pragma once

#include <string>

#include "net/fields.h"

namespace kv {

// What `CreatureSay` is when its type is BY_NUMBER: a text of the data tables.
struct SaidByNumber {
    static constexpr Op op{0x4A};
    std::int32_t obj_id{}, type{}, id{};
    void fields(auto& io) { io(obj_id, type).skip(4)(id); }
};

struct NpcSay {
    static constexpr Op op{0x02};
    std::int32_t obj_id{}, type{};
    std::string text;
    void fields(auto& io) { io(obj_id, type).skip(4)(text); }
};

}  // namespace kv
