#pragma once

#include "engine/base/geometry.h"
#include "net/fields.h"

// What happens in the world, and what the player asks of it. "net/actor_info.h" tells who is there.
namespace kv {

struct ClientSetTime {
    static constexpr Op op{0xEC};
    std::int32_t minutes{};  // of the game's day
    std::int32_t rate{};     // game minutes in a real one
    void fields(auto& io) { io(minutes, rate); }
};

struct DeleteObject {
    static constexpr Op op{0x12};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};

struct MoveToLocation {
    static constexpr Op op{0x01};
    std::int32_t obj_id{};
    Vec3i target{}, pos{};
    void fields(auto& io) { io(obj_id, target, pos); }
};

struct MoveToPawn {
    static constexpr Op op{0x60};
    std::int32_t obj_id{}, target{};
    std::int32_t distance{};  // at which it stops
    Vec3i pos{};
    void fields(auto& io) { io(obj_id, target, distance, pos); }
};

struct AttackHits {
    static constexpr Op op{0x05};
    enum Flags : std::uint8_t { CRITICAL = 0x20, SHIELD = 0x40, MISS = 0x80 };
    struct Hit {
        std::int32_t target{}, damage{};
        std::uint8_t flags{};
        void fields(auto& io) { io(target, damage, flags); }
    };
    std::int32_t attacker{};
    Hit first;
    std::vector<Hit> others;
    void fields(auto& io) { io(attacker, first).skip(3 * 4).list(others, Width::h); }
};

struct StatusUpdate {
    static constexpr Op op{0x0E};
    enum Attribute : std::int32_t {
        HP = 9,
        MAX_HP = 10,
        MP = 11,
        MAX_MP = 12,
        PVP_FLAG = 26,
        KARMA = 27
    };
    struct Value {
        std::int32_t attribute{}, value{};
        void fields(auto& io) { io(attribute, value); }
    };
    std::int32_t obj_id{};
    std::vector<Value> values;
    void fields(auto& io) { io(obj_id).list(values, Width::d); }
};

struct Die {
    static constexpr Op op{0x06};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};
struct Revived {
    static constexpr Op op{0x07};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};

struct CreatureSay {
    static constexpr Op op{0x4A};
    std::int32_t obj_id{}, type{};
    std::string name, text;
    void fields(auto& io) { io(obj_id, type, name, text); }
};

struct NpcPage {
    static constexpr Op op{0x0F};
    std::int32_t obj_id{};
    std::string html;
    std::int32_t item_id{};
    void fields(auto& io) { io(obj_id).text(html, 262'144)(item_id); }
};

// --- what the player does with them ---

struct ActionRequest {
    static constexpr Op op{0x04};
    std::int32_t obj_id{};
    Vec3i pos{};  // of the player
    bool shift{};
    void fields(auto& io) { io(obj_id, pos, shift); }
};
struct AttackRequest : ActionRequest {
    static constexpr Op op{0x0A};
};
struct ActionRefused {
    static constexpr Op op{0x25};
    void fields(auto&) {}
};

struct TargetSelected {
    static constexpr Op op{0xA6};
    std::int32_t obj_id{};
    std::int16_t code{};
    void fields(auto& io) { io(obj_id, code); }
};
struct TargetCancelRequest {
    static constexpr Op op{0x37};
    std::int16_t dead{};  // 1: it has died
    void fields(auto& io) { io(dead); }
};
struct TargetCleared {
    static constexpr Op op{0x2A};
    std::int32_t obj_id{};  // whose target
    void fields(auto& io) { io(obj_id); }
};

struct Say2 {
    static constexpr Op op{0x38};
    static constexpr int WHISPER = 2;
    std::string text;
    std::int32_t type{};
    std::string to;  // of a whisper
    void fields(auto& io) {
        io(text, type);
        if (type == WHISPER) io(to);
    }
};

// What a link in a page of the server asks for, or the client itself.
struct BypassRequest {
    static constexpr Op op{0x21};
    std::string command;
    void fields(auto& io) { io(command); }
};

struct RestartPointRequest {
    static constexpr Op op{0x6D};
    std::int32_t type{};
    void fields(auto& io) { io(type); }
};

}  // namespace kv
