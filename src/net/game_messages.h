/*
 * Describes the messages exchanged with the game server as structs, where `op` marks the packet
 * and `fields` lists the members once, in wire order, for reading and writing alike. Reordering a
 * `fields` call therefore changes the protocol, even though it still compiles. A code has a
 * meaning only within its direction: 0x00 is `KeyPacket` from the server and `ProtocolVersion`
 * from the client. `CharacterSummary` has no code because it travels inside `CharSelectionInfo`.
 */
#pragma once

#include "engine/base/geometry.h"
#include "net/fields.h"

// The talk with the game server from the first packet to the world and back. Positions are in
// server units, x and y flat, z upwards.
namespace kv {

// --- from the server ---

struct KeyPacket {
    static constexpr Op op{0x00};
    std::uint8_t accepted{};  // 1: the protocol is
    Bytes key;                // 8 bytes, or 16 and the offer of a secure link
    // The key has no length of its own: `rest` gives it whatever follows `accepted`, so its size
    // tells which kind came and no field can be read behind it.
    void fields(auto& io) { io(accepted).rest(key); }
};

struct AuthLoginFail {
    static constexpr Op op{0x14};
    std::int32_t code{};
    void fields(auto& io) { io(code); }
};

struct CharacterSummary {
    std::string name;
    std::int32_t obj_id{}, clan_id{};
    std::int32_t sex{}, race{}, base_class{};
    Vec3i pos{};
    double hp{}, mp{};
    std::int32_t sp{};
    std::int64_t exp{};
    std::int32_t level{}, karma{}, pk{}, pvp{};
    std::array<std::int32_t, 17> paperdoll{};  // what the character wears: ids of items
    std::int32_t hair_style{}, hair_color{}, face{};
    double max_hp{}, max_mp{};
    std::int32_t delete_timer{};  // seconds; 0: not to be deleted
    std::int32_t class_id{};
    // Net rewrites it in its kept list when a player enters: 1 for that character, 0 for the
    // others.
    std::int32_t last_used{};
    std::uint8_t enchant{};
    std::int32_t augment{};

    void fields(auto& io) {
        // A string has no fixed length, so `skip` can't pass over it; it is read into a local and
        // forgotten, and a written summary carries an empty one.
        std::string account;
        io(name, obj_id, account).skip(4)(clan_id).skip(4)(sex, race, base_class).skip(4);
        // The skipped block is 7 * 4 + 17 * 4 = 96 bytes. A wrong count would shift `paperdoll`
        // and every field after it.
        io(pos, hp, mp, sp, exp, level, karma, pk, pvp).skip(7 * 4 + 17 * 4)(paperdoll);
        io(hair_style, hair_color, face, max_hp, max_mp, delete_timer, class_id, last_used);
        io(enchant, augment);
    }
    bool operator==(const CharacterSummary&) const = default;
};

struct CharSelectionInfo {
    static constexpr Op op{0x13};
    std::vector<CharacterSummary> characters;
    void fields(auto& io) { io.list(characters, Width::d); }
};

struct CharSelected {
    static constexpr Op op{0x15};
    std::string name;
    std::int32_t obj_id{};
    void fields(auto& io) { io(name, obj_id); }
};

// The player at the entry into the world: the start of UserInfo.
struct Me {
    static constexpr Op op{0x04};
    Vec3i pos{};
    std::int32_t heading{};  // 65536 are a full turn
    std::int32_t obj_id{};   // 0: not in the world
    std::string name;
    std::int32_t race{}, sex{}, base_class{}, level{};
    std::int64_t exp{};
    std::int32_t max_hp{}, hp{}, max_mp{}, mp{};
    // The handover also writes and reads `Me` through this list, so a change here alters the
    // handed-over session too. The maxima come before the current values, unlike in
    // `CharacterSummary`.
    void fields(auto& io) {
        io(pos, heading, obj_id, name, race, sex, base_class, level, exp).skip(6 * 4);
        io(max_hp, hp, max_mp, mp);
    }
    bool operator==(const Me&) const = default;
};

struct CharacterCreated {
    static constexpr Op op{0x19};
    std::int32_t ok = 1;
    void fields(auto& io) { io(ok); }
};
struct CharacterCreateFail {
    static constexpr Op op{0x1A};
    std::int32_t code{};
    void fields(auto& io) { io(code); }
};
struct CharacterDeleted {
    static constexpr Op op{0x23};
    void fields(auto&) {}
};

struct TeleportNotice {
    static constexpr Op op{0x28};
    std::int32_t obj_id{};
    Vec3i pos{};
    void fields(auto& io) { io(obj_id, pos); }
};

struct RestartResponse {
    static constexpr Op op{0x5F};
    std::int32_t ok{};  // 1: back to the characters
    void fields(auto& io) { io(ok); }
};

struct PingAnswer {
    static constexpr Op op{0xC1};
    void fields(auto&) {}
};

// --- from the client ---

struct PingRequest {
    static constexpr Op op{0x9D};
    void fields(auto&) {}
};

struct ProtocolVersion {
    static constexpr Op op{0x00};
    std::int32_t protocol{};
    void fields(auto& io) { io(protocol); }
};

struct AuthLogin {
    static constexpr Op op{0x08};
    std::string account;
    std::int32_t play2{}, play1{}, login1{}, login2{};
    std::int32_t kind = 1;
    // `play2` goes before `play1`, but `login1` before `login2`. All four have the same type, so
    // the compiler would accept a swap.
    void fields(auto& io) { io(account, play2, play1, login1, login2, kind); }
};

struct CharacterSelect {
    static constexpr Op op{0x0D};
    std::int32_t slot{};
    void fields(auto& io) { io(slot).skip(14); }
};

struct NewCharacter {
    static constexpr Op op{0x0E};
    void fields(auto&) {}
};

struct CharacterCreate {
    static constexpr Op op{0x0B};
    std::string name;
    std::int32_t race{}, sex{}, class_id{};
    std::array<std::int32_t, 6> stats{};  // INT, STR, CON, MEN, DEX, WIT
    std::int32_t hair_style{}, hair_color{}, face{};
    void fields(auto& io) { io(name, race, sex, class_id, stats, hair_style, hair_color, face); }
};

struct CharacterDelete {
    static constexpr Op op{0x0C};
    std::int32_t slot{};
    void fields(auto& io) { io(slot); }
};
struct CharacterRestore {
    static constexpr Op op{0x62};
    std::int32_t slot{};
    void fields(auto& io) { io(slot); }
};

struct EnterWorld {
    static constexpr Op op{0x03};
    void fields(auto& io) { io.skip(104); }
};

struct Appearing {
    static constexpr Op op{0x30};
    void fields(auto&) {}
};

struct MoveRequest {
    static constexpr Op op{0x01};
    Vec3i target{}, origin{};
    bool by_click = true;
    // The destination goes first, the starting point second; both are `Vec3i`, so exchanging them
    // would still compile.
    void fields(auto& io) { io(target, origin).flag(by_click, Width::d); }
};

struct RequestRestart {
    static constexpr Op op{0x46};
    void fields(auto&) {}
};

struct Logout {
    static constexpr Op op{0x09};
    void fields(auto&) {}
};

}  // namespace kv
