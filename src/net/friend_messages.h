/*
 * Describes the packets of the friend and block lists, each by one field list that FieldReader and
 * FieldWriter both walk. The list and the update share one record for a friend, so a change to its
 * layout alters both packets.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "net/fields.h"

namespace kv {

struct FriendList {
    static constexpr Op op{0xFA};
    struct Friend {
        std::string name;
        std::int32_t online{}, obj{};
        // An empty entry takes 14 bytes: 4 skipped, 2 for the end of the name, 4 and 4. The reader
        // ends the list early once fewer than that remain.
        void fields(auto& io) { io.skip(4)(name, online, obj); }
    };
    std::vector<Friend> friends;
    void fields(auto& io) { io.list(friends, Width::d); }
};

struct FriendUpdate {
    static constexpr Op op{0xFB};
    static constexpr int REMOVED = 3;
    std::int32_t action{};
    FriendList::Friend who;
    void fields(auto& io) { io(action, who); }
};

struct FriendStatus {
    static constexpr Op op{0xFC};
    std::int32_t online{};
    std::string name;
    void fields(auto& io) { io(online, name); }
};

struct FriendInviteRequest {
    static constexpr Op op{0x5E};
    std::string name;
    void fields(auto& io) { io(name); }
};

struct FriendListRequest {
    static constexpr Op op{0x60};
    void fields(auto&) {}
};

struct FriendRemoval {
    static constexpr Op op{0x61};
    std::string name;
    void fields(auto& io) { io(name); }
};

struct BlockRequest {
    static constexpr Op op{0xA0};
    enum Action : std::int32_t { BLOCK, UNBLOCK, LIST, BLOCK_ALL, UNBLOCK_ALL };
    std::int32_t action{};
    std::string name{};
    void fields(auto& io) {
        io(action);
        // The action must come first, because it decides whether a name follows: UNBLOCK (1)
        // carries one, LIST (2) ends after its four bytes.
        if (action == BLOCK || action == UNBLOCK) io(name);
    }
};

}  // namespace kv
