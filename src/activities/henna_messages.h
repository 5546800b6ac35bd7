#pragma once

#include "net/fields.h"

// Symbols that are drawn on the skin with dyes. What the player has is in net/actor_info.h.
namespace kv {

struct HennaOffer {
    std::int32_t symbol{}, dye{};  // dye: a kind of item
    std::int32_t dyes{}, price{};  // that it takes
    void fields(auto& io) { io(symbol, dye, dyes, price).skip(4); }
};

struct HennaList {
    std::int32_t money{}, free_slots{};
    std::vector<HennaOffer> offers;
    void fields(auto& io) { io(money, free_slots).list(offers, Width::d, 64); }
};
struct HennaDrawList : HennaList {
    static constexpr Op op{0xE2};
};
struct HennaRemovalList : HennaList {
    static constexpr Op op{0xE5};
};

struct HennaDetails : HennaOffer {
    struct Stat {
        std::int32_t now{};
        std::uint8_t then{};
        void fields(auto& io) { io(now, then); }
    };
    std::int32_t money{};
    std::array<Stat, 6> stats;  // INT, STR, CON, MEN, DEX, WIT
    void fields(auto& io) {
        HennaOffer::fields(io);
        io(money, stats);
    }
};
struct HennaDrawDetails : HennaDetails {
    static constexpr Op op{0xE3};
};
struct HennaRemovalDetails : HennaDetails {
    static constexpr Op op{0xE6};
};

// --- from the client ---

struct HennaRequest {
    std::int32_t symbol{};
    void fields(auto& io) { io(symbol); }
};
struct HennaDrawDetailsRequest : HennaRequest {
    static constexpr Op op{0xBB};
};
struct HennaDrawRequest : HennaRequest {
    static constexpr Op op{0xBC};
};
struct HennaRemovalDetailsRequest : HennaRequest {
    static constexpr Op op{0xBE};
};
struct HennaRemovalRequest : HennaRequest {
    static constexpr Op op{0xBF};
};

}  // namespace kv
