/*
 * Describes the party packets, those received and those the player sends. Each message pairs an
 * opcode with fields(), which hands the members to io in the order they have in the packet, so
 * moving one there changes the format. PartyRecord has no opcode of its own and is shared by three
 * messages.
 */
#pragma once

#include "engine/base/geometry.h"
#include "net/fields.h"

// Who is in the player's party, and how it changes.
namespace kv {

struct PartyRecord {
    // Has to stay first: the receive rules look for the object of a PartyUpdate at byte 1, right
    // behind the opcode.
    std::int32_t obj{};
    std::string name;
    std::int32_t cp{}, max_cp{}, hp{}, max_hp{}, mp{}, max_mp{};
    std::int32_t level{}, class_id{};
    void fields(auto& io) { io(obj, name, cp, max_cp, hp, max_hp, mp, max_mp, level, class_id); }
};

struct PartyAll {
    static constexpr Op op{0x4E};
    // Each record in this list is followed by 8 bytes that are passed over; without that the next
    // member would be read from the wrong place.
    struct Entry : PartyRecord {
        void fields(auto& io) {
            PartyRecord::fields(io);
            io.skip(8);
        }
    };
    std::int32_t leader{}, loot{};
    std::vector<Entry> members;  // the player, too
    void fields(auto& io) { io(leader, loot).list(members, Width::d); }
};

struct PartyAdded {
    static constexpr Op op{0x4F};
    PartyRecord member;
    // Here the 8 bytes come before the record, not after it as in PartyAll.
    void fields(auto& io) { io.skip(8)(member); }
};

struct PartyEnded {
    static constexpr Op op{0x50};
    void fields(auto&) {}
};

struct PartyLeft {
    static constexpr Op op{0x51};
    std::int32_t obj{};
    void fields(auto& io) { io(obj); }
};

struct PartyUpdate {
    static constexpr Op op{0x52};
    PartyRecord member;
    void fields(auto& io) { io(member); }
};

struct PartyPlaces {
    static constexpr Op op{0xA7};
    // Nested, so it does not clash with the Place of the packet queue.
    struct Place {
        std::int32_t obj{};
        Vec3i pos{};
        void fields(auto& io) { io(obj, pos); }
    };
    std::vector<Place> places;
    void fields(auto& io) { io.list(places, Width::d, 64); }
};

// --- invitations ---

struct PartyInvitation {  // from somebody else
    static constexpr Op op{0x39};
    std::string inviter;
    // Optional, so that a missing value can be told from 0.
    std::optional<std::int32_t> loot;
    void fields(auto& io) { io(inviter, loot); }
};

struct PartyAnswer {  // to it
    static constexpr Op op{0x2A};
    std::int32_t yes{};
    void fields(auto& io) { io(yes); }
};

struct PartyOutcome {  // of an own one
    static constexpr Op op{0x3A};
    std::int32_t joined{};
    void fields(auto& io) { io(joined); }
};

// --- what the player asks for ---

struct InviteToParty {
    static constexpr Op op{0x29};
    // The requests about another player carry a name, not the object id by which PartyLeft and
    // PartyPlaces refer to members.
    std::string name;
    std::int32_t loot{};
    void fields(auto& io) { io(name, loot); }
};

struct LeaveParty {
    static constexpr Op op{0x2B};
    void fields(auto&) {}
};

struct ExpelFromParty {
    static constexpr Op op{0x2C};
    std::string name;
    void fields(auto& io) { io(name); }
};

struct ChangePartyLeader {
    static constexpr Op op{0xD0, 0x04};
    std::string name;
    void fields(auto& io) { io(name); }
};

}  // namespace kv
