#pragma once

#include "net/fields.h"

// Merchants let the player try things on, for a fee.
namespace kv {

struct PreviewList {
    static constexpr Op op{0xEF};
    struct Item {
        std::int32_t id{};
        std::uint16_t type2{}, body{};  // as in `ItemRecord`
        std::int32_t price{};
        void fields(auto& io) { io(id, type2, body, price); }
    };
    std::int32_t money{}, list{};
    std::vector<Item> items;
    void fields(auto& io) { io.skip(4)(money, list).list(items, Width::h, 512); }
};

struct PreviewRequest {
    static constexpr Op op{0xC6};
    std::int32_t list{};
    std::vector<std::int32_t> items;  // kinds
    void fields(auto& io) { io.skip(4)(list).list(items, Width::d); }
};

struct PreviewStart {
    static constexpr Op op{0xF0};
    void fields(auto&) {}
};

}  // namespace kv
