#pragma once

#include "engine/base/geometry.h"
#include "net/effect_messages.h"
#include "net/fields.h"

// Fights in the arena, and how one watches them.
namespace kv {

struct OlympiadMode {
    static constexpr Op op{0xFE, 0x2B};
    enum : std::uint8_t { NONE, BLUE, RED, SPECTATOR };
    std::uint8_t mode{};
    void fields(auto& io) { io(mode); }
};

struct OlympiadFighter {
    static constexpr Op op{0xFE, 0x29};
    std::uint8_t side{};  // as the mode of those who fight on it
    std::int32_t obj{};
    std::string name;
    std::int32_t class_id{}, hp{}, max_hp{}, cp{}, max_cp{};
    void fields(auto& io) { io(side, obj, name, class_id, hp, max_hp, cp, max_cp); }
};

struct OlympiadFighterEffects {
    static constexpr Op op{0xFE, 0x2A};
    std::int32_t obj{};
    std::vector<EffectInfo> effects;  // with 0 seconds: it stays
    void fields(auto& io) { io(obj).list(effects, Width::d); }
};

struct OlympiadMatchEnd {
    static constexpr Op op{0xFE, 0x2D};
    void fields(auto&) {}
};

struct OlympiadMatchResult {
    static constexpr Op op{0xFE, 0xD4};
    std::int32_t known{};  // 1; else there is none
    std::int32_t tie{};
    std::string winner;
    void fields(auto& io) { io(known, tie, winner); }
};

struct ObserverModeEnter {
    static constexpr Op op{0xDF};
    Vec3i pos{};  // as it is
    void fields(auto& io) { io(pos); }
};
struct ObserverModeLeave {
    static constexpr Op op{0xE0};
    Vec3i pos{};
    void fields(auto& io) { io(pos); }
};

// --- from the client ---

struct OlympiadObserverLeaveRequest {
    static constexpr Op op{0xD0, 0x12};
    void fields(auto&) {}
};
struct OlympiadMatchListRequest {
    static constexpr Op op{0xD0, 0x13};
    void fields(auto&) {}
};
struct ObserverLeaveRequest {
    static constexpr Op op{0xB8};
    void fields(auto&) {}
};

}  // namespace kv
