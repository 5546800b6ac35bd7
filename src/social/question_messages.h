/*
 * Wire formats of the questions the server puts to the player, of his answers, and of his own
 * death. Each struct names its opcode and lists its fields once, in wire order, with skip()
 * passing over bytes that are not kept. ServerDialogs takes the questions and sends the answers.
 */
#pragma once

#include <array>
#include <optional>
#include <string>

#include "kit/server_message.h"

namespace kv {

// --- what the player is asked ---

struct ConfirmRequest {
    static constexpr Op op{0xED};
    ServerMessage message;
    // Either number may be absent; ServerDialogs then takes it as 0, which for the time means no
    // limit.
    std::optional<std::int32_t> ms;  // until the answer is no; 0: there is time
    std::optional<std::int32_t> request;
    void fields(auto& io) { io(message, ms, request); }
};

struct ClanInvitation {
    static constexpr Op op{0x32};
    std::int32_t from{};  // object
    std::string clan;
    void fields(auto& io) { io(from, clan); }
};

struct AllianceInvitation {
    static constexpr Op op{0xA8};
    std::string from, alliance;
    void fields(auto& io) {
        // Has to be read although it is dropped, or `alliance` would get the wrong string.
        std::string unused;
        io.skip(4)(from, unused, alliance);
    }
};

struct FriendInvitation {
    static constexpr Op op{0x7D};
    std::string from;
    void fields(auto& io) { io(from); }
};

struct ChannelInvitation {
    static constexpr Op op{0xFE, 0x27};
    std::string from;
    void fields(auto& io) { io(from); }
};

struct DuelInvitation {
    static constexpr Op op{0xFE, 0x4B};
    std::string from;
    std::int32_t of_parties{};
    void fields(auto& io) { io(from, of_parties); }
};

// --- what he answers ---

template <std::uint8_t OP>
struct InvitationAnswer {
    static constexpr Op op{OP};
    std::int32_t yes{};
    void fields(auto& io) { io(yes); }
};
using ClanAnswer = InvitationAnswer<0x25>;
using AllianceAnswer = InvitationAnswer<0x83>;
using FriendAnswer = InvitationAnswer<0x5F>;

struct ConfirmAnswer {
    static constexpr Op op{0xC5};
    // ServerDialogs fills these by position, so their order matters to it as well as to fields().
    std::int32_t message{}, yes{}, request{};
    void fields(auto& io) { io(message, yes, request); }
};

struct ChannelAnswer {
    static constexpr Op op{0xD0, 0x0E};
    std::int32_t yes{};
    void fields(auto& io) { io(yes).skip(4); }
};

struct DuelAnswer {
    static constexpr Op op{0xD0, 0x28};
    // The kind of duel comes before the answer, and both are filled by position: swapped, a
    // refused party duel would read as an accepted single one.
    std::int32_t of_parties{}, yes{};
    void fields(auto& io) { io(of_parties).skip(4)(yes); }
};

// --- death ---

// `Die`, as the one who died reads it.
struct OwnDeath {
    static constexpr Op op{0x06};
    std::int32_t obj_id{};
    std::array<std::int32_t, 4> offered{};       // ways back: town, clan hall, castle, flag
    std::optional<std::int32_t> offers_fixed{};  // the fifth one
    void fields(auto& io) { io(obj_id, offered).skip(4)(offers_fixed); }
};

}  // namespace kv
