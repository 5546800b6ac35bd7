/*
 * Lays out the messages about party rooms and about channels of several parties. Each struct pairs
 * an op with a fields() that names its members in the order in which they travel; nested structs
 * and lists are laid out by their own fields(). Nothing here keeps state or checks a value, so
 * ranges and the matching of answers to requests are left to the code that uses them.
 */
#pragma once

#include "net/fields.h"

// Rooms in which players look for a party, and channels of several parties.
namespace kv {

// --- rooms ---

struct RoomTerms {
    // Nested in both OwnRoom and RoomRequest, so a change to these five numbers alters both
    // messages.
    std::int32_t id{};  // 0: a new one
    std::int32_t most{}, min_level{}, max_level{}, loot{};
    void fields(auto& io) { io(id, most, min_level, max_level, loot); }
};

struct RoomList {
    static constexpr Op op{0x96};
    struct Guest {
        std::int32_t class_id{};
        std::string name;
        void fields(auto& io) { io(class_id, name); }
    };
    // Does not reuse RoomTerms: the leader and region come in between, and the member limit
    // follows the levels instead of preceding them.
    struct Room {
        std::int32_t id{};
        std::string leader;
        std::int32_t region{}, min_level{}, max_level{}, most{};
        std::string title;
        std::vector<Guest> members;
        void fields(auto& io) {
            io(id, leader, region, min_level, max_level, most, title).list(members, Width::d, 16);
        }
    };
    // Travels apart from the list, so it need not equal the number of rooms in this message.
    std::int32_t total{};
    std::vector<Room> rooms;
    void fields(auto& io) { io(total).list(rooms, Width::d, 64); }
};

struct OwnRoom {  // that the player is in
    static constexpr Op op{0x97};
    RoomTerms terms;
    std::int32_t region{};
    std::string title;
    void fields(auto& io) { io(terms, region, title); }
};

struct RoomMembers {
    static constexpr Op op{0xFE, 0x0E};
    struct Member {
        // The values follow from the order, 0, 1 and 2, so a new state must not be put between
        // them. The field itself is a plain number and can hold others as well.
        enum State : std::int32_t { WAITING, LEADER, IN_PARTY };
        std::int32_t obj{};
        std::string name;
        std::int32_t class_id{}, level{}, region{}, state{};
        void fields(auto& io) { io(obj, name, class_id, level, region, state); }
    };
    std::int32_t leads{};  // 1: the player does
    std::vector<Member> members;
    void fields(auto& io) { io(leads).list(members, Width::d, 64); }
};

struct RoomClosed {  // for the player
    static constexpr Op op{0xFE, 0x09};
    void fields(auto&) {}
};

struct SeekerList {  // players without a party or room
    static constexpr Op op{0xFE, 0x36};
    struct Seeker {
        std::string name;
        std::int32_t class_id{}, level{};
        void fields(auto& io) { io(name, class_id, level); }
    };
    std::int32_t total{};
    std::vector<Seeker> seekers;
    void fields(auto& io) { io(total).list(seekers, Width::d, 64); }
};

struct RoomInvitation {
    static constexpr Op op{0xFE, 0x34};
    std::string from;
    void fields(auto& io) { io(from); }
};

struct RoomAnswer {
    static constexpr Op op{0xD0, 0x15};
    // The answer names neither the inviter nor the room, so the caller has to know which
    // invitation it belongs to.
    std::int32_t yes{};
    void fields(auto& io) { io(yes); }
};

struct RoomListRequest {
    static constexpr Op op{0x6F};
    std::int32_t region{};
    void fields(auto& io) {
        // The region travels between two fixed ones: for region 5 the numbers are 1, 5, 1.
        std::int32_t one = 1;
        io(one, region, one);
    }
};

struct RoomRequest {  // makes or changes it
    static constexpr Op op{0x70};
    RoomTerms terms;
    std::string title;
    void fields(auto& io) { io(terms, title); }
};

struct RoomEntryRequest {
    static constexpr Op op{0x71};
    std::int32_t id{};  // 0: whichever suits
    std::int32_t region{};
    // Sent as 1 unless the caller sets it otherwise.
    std::int32_t any_level = 1;
    void fields(auto& io) { io(id, region, any_level); }
};

// What the number means depends on the alias: a member's object for an expulsion, the room's id
// for leaving or dissolving. The compiler cannot tell them apart, so a wrong kind of id goes out
// unnoticed.
template <std::uint8_t SUB>
struct OneNumber {
    static constexpr Op op{0xD0, SUB};
    std::int32_t number{};
    void fields(auto& io) { io(number); }
};
using RoomExpulsion = OneNumber<0x01>;    // object of a member
using RoomDissolution = OneNumber<0x02>;  // id of the room
using RoomExit = OneNumber<0x03>;         // id of the room

struct SeekerInvitation {
    static constexpr Op op{0xD0, 0x14};
    std::string name;
    void fields(auto& io) { io(name); }
};

struct SeekerListRequest {
    static constexpr Op op{0xD0, 0x16};
    // Pages start at 1, and the levels as they stand ask for everyone from 1 to 85.
    std::int32_t page = 1, min_level = 1, max_level = 85;
    void fields(auto& io) { io(page, min_level, max_level).skip(4); }
};

struct SeekerExit {  // the player no longer looks for a party
    static constexpr Op op{0xD0, 0x17};
    void fields(auto&) {}
};

// --- the channel ---

struct ChannelInfo {
    static constexpr Op op{0xFE, 0x30};
    struct Party {
        std::string leader;
        // The key to a party's members: ChannelMembersRequest takes this object, not the leader's
        // name.
        std::int32_t obj{};  // of the leader
        std::int32_t count{};
        void fields(auto& io) { io(leader, obj, count); }
    };
    std::string leader;
    std::int32_t total{};
    std::vector<Party> parties;
    void fields(auto& io) { io(leader).skip(4)(total).list(parties, Width::d, 64); }
};

// Does not say which party it describes, so whoever asks has to remember whose members were
// requested.
struct ChannelMembers {  // of one party
    static constexpr Op op{0xFE, 0x4A};
    struct Member {
        std::string name;
        std::int32_t obj{}, class_id{};
        void fields(auto& io) { io(name, obj, class_id); }
    };
    std::vector<Member> members;
    void fields(auto& io) { io.list(members, Width::d, 16); }
};

struct ChannelEntered {
    static constexpr Op op{0xFE, 0x25};
    void fields(auto&) {}
};
// Shares its second byte, 0x26, with ChannelMembersRequest; the first byte, 0xFE here and 0xD0
// there, keeps the two apart.
struct ChannelLeft {
    static constexpr Op op{0xFE, 0x26};
    void fields(auto&) {}
};

struct ChannelInviteRequest {
    static constexpr Op op{0xD0, 0x0D};
    std::string name;
    void fields(auto& io) { io(name); }
};

using ChannelMembersRequest = OneNumber<0x26>;  // object of the party's leader

}  // namespace kv
