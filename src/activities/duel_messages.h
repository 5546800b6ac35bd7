/*
 * Describes the messages of a duel: those with 0xFE arrive and tell how it goes, those with 0xD0
 * are sent to ask for a duel or to give up. The order of members in fields() is the order of the
 * message, so it can't be changed freely.
 */
#pragma once

#include "net/fields.h"

namespace kv {

struct DuelReady {
    static constexpr Op op{0xFE, 0x4C};
    std::int32_t parties{};  // 1: of two whole parties
    void fields(auto& io) { io(parties); }
};

struct DuelStart {
    static constexpr Op op{0xFE, 0x4D};
    std::int32_t parties{};
    void fields(auto& io) { io(parties); }
};

struct DuelEnd {
    static constexpr Op op{0xFE, 0x4E};
    void fields(auto&) {}
};

struct DuelParticipant {
    static constexpr Op op{0xFE, 0x4F};
    std::string name;
    std::int32_t obj{}, class_id{}, level{};
    std::int32_t hp{}, max_hp{}, mp{}, max_mp{}, cp{}, max_cp{};
    void fields(auto& io) { io(name, obj, class_id, level, hp, max_hp, mp, max_mp, cp, max_cp); }
};

struct DuelRequest {
    static constexpr Op op{0xD0, 0x27};
    std::string name;
    // DuelPanel::request_duel fills it from a bool, so it is 1 or 0.
    std::int32_t parties{};
    void fields(auto& io) { io(name, parties); }
};

struct DuelSurrender {
    static constexpr Op op{0xD0, 0x30};
    void fields(auto&) {}
};

}  // namespace kv
