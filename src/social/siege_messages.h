#pragma once

#include "net/fields.h"

// Whose the castles are, and which clans fight for them. Times are seconds of Unix, by the server's
// clock.
namespace kv {

struct SiegeInfo {
    static constexpr Op op{0xC9};
    std::int32_t castle{};
    std::int32_t leads{};  // the player leads its owners
    std::int32_t owner_id{};
    std::string owner, leader;
    std::int32_t alliance_id{};
    std::string alliance;
    std::int32_t now{}, start{};        // 0: not chosen yet
    std::vector<std::int32_t> offered;  // to choose from
    void fields(auto& io) {
        io(castle, leads, owner_id, owner, leader, alliance_id, alliance, now, start);
        if (start == 0) io.list(offered, Width::d);
    }
};

struct SiegeClan {
    enum Type : std::int32_t { OWNER = 1, WAITING, ACCEPTED, REFUSED };  // of defenders
    std::int32_t id{};
    std::string name, leader;
    std::int32_t type{};
    std::string alliance;
};

// Those who have signed up for one side.
template <std::uint8_t OP, bool HAS_TYPES>
struct SiegeClans {
    static constexpr Op op{OP};
    struct Entry : SiegeClan {
        void fields(auto& io) {
            std::string leader_of_alliance;
            io(id, name, leader).skip(8);
            if (HAS_TYPES) io(type);
            io.skip(4)(alliance, leader_of_alliance).skip(4);
        }
    };
    std::int32_t castle{};
    std::int32_t open{};  // others may follow
    std::vector<Entry> clans;
    void fields(auto& io) { io(castle).skip(4)(open).skip(8).list(clans, Width::d); }
};
using SiegeAttackers = SiegeClans<0xCA, false>;
using SiegeDefenders = SiegeClans<0xCB, true>;

struct CastleOverview {
    static constexpr Op op{0xFE, 0x14};
    struct Castle {
        std::int32_t id{};
        std::string owner;
        std::int32_t tax{}, next_siege{};
        void fields(auto& io) { io(id, owner, tax, next_siege); }
    };
    std::vector<Castle> castles;
    void fields(auto& io) { io.list(castles, Width::d); }
};

// --- what the player asks for ---

struct SiegeAttackersRequest {
    static constexpr Op op{0xA2};
    std::int32_t castle{};
    void fields(auto& io) { io(castle); }
};
struct SiegeDefendersRequest {
    static constexpr Op op{0xA3};
    std::int32_t castle{};
    void fields(auto& io) { io(castle); }
};

struct SiegeJoinRequest {
    static constexpr Op op{0xA4};
    std::int32_t castle{}, attacks{}, joins{};  // else the clan defends, or leaves
    void fields(auto& io) { io(castle, attacks, joins); }
};

struct SiegeApproveRequest {
    static constexpr Op op{0xA5};
    std::int32_t castle{}, clan{}, approves{};
    void fields(auto& io) { io(castle, clan, approves); }
};

struct SiegeTimeRequest {
    static constexpr Op op{0xA6};
    std::int32_t castle{}, time{};
    void fields(auto& io) { io(castle, time); }
};

}  // namespace kv
