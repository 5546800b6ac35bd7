/*
 * Describes the messages about clans and alliances, those from the server first and the player's
 * requests after them. A message has its number in op and a fields() that hands its members to
 * whatever io it is given. The order of the arguments there is the layout of the message, so it
 * must not follow a mere reordering of members, and skip() passes over places that no member
 * holds. Numbers are distinct only within one direction: 0x53 is a member list when it comes and a
 * crest when it goes.
 */
#pragma once

#include "net/fields.h"

// The player's clan: its members, ranks, wars and alliance.
namespace kv {

// What a member may do, a bit each. The clan's leader may do everything.
namespace clan_right {
// The bits are combined: titles and expelling together are 0x44.
enum : std::int32_t {
    INVITE = 0x2,
    GIVE_TITLES = 0x4,
    MANAGE_RANKS = 0x10,
    WAGE_WAR = 0x20,
    EXPEL = 0x40,
    CHANGE_CREST = 0x80,
    CHOOSE_SPONSORS = 0x100,
    // Bits 1 to 22, among them some that have no name here; bit 0 is not set.
    ALL = 0x7FFFFE,
};
}

// Units of a clan. Those above 0 are guards and orders.
constexpr std::int32_t MAIN_UNIT = 0, ACADEMY = -1;
// The last of the ranks offered in the members' tab, which counts from 1.
constexpr int ACADEMY_RANK = 9;

// Shared by the member list and ClanUpdate, so a change of its layout changes both messages.
struct ClanState {
    std::int32_t crest{}, level{};
    std::int32_t castle{}, hall{};  // 0: none
    std::int32_t place{};           // among all clans; 0: none
    std::int32_t reputation{}, dissolving{};
    std::int32_t ally_id{};  // 0: none
    std::string ally_name;
    std::int32_t ally_crest{}, at_war{};
    void fields(auto& io) {
        // The skipped place lies between the two groups, which is why the fields are handed over
        // in two calls.
        io(crest, level, castle, hall, place, reputation, dissolving).skip(4);
        io(ally_id, ally_name, ally_crest, at_war);
    }
};

// --- from the server ---

struct ClanMemberList {
    static constexpr Op op{0x53};
    struct Member {
        std::string name;
        std::int32_t level{}, class_id{}, online{}, sponsored{};
        void fields(auto& io) { io(name, level, class_id).skip(2 * 4)(online, sponsored); }
    };
    // One message speaks of one unit; the clan's state comes along with it.
    std::int32_t clan_id{}, unit{};
    std::string unit_name;  // of unit 0: the clan's
    std::string leader;
    ClanState state;
    std::vector<Member> members;  // of this unit
    void fields(auto& io) {
        // The state is laid out in the middle by its own fields(), and the members follow it.
        io.skip(4)(clan_id, unit, unit_name, leader, state).list(members, Width::d);
    }
};

struct ClanMemberUpdate {
    static constexpr Op op{0x54};
    std::string name;
    std::int32_t level{}, class_id{}, online{}, unit{}, sponsored{};
    void fields(auto& io) { io(name, level, class_id).skip(2 * 4)(online, unit, sponsored); }
};

// Laid out like ClanMemberUpdate, but without the last value, the mark of a sponsored member.
struct ClanMemberAdded {
    static constexpr Op op{0x55};
    std::string name;
    std::int32_t level{}, class_id{}, online{}, unit{};
    void fields(auto& io) { io(name, level, class_id).skip(2 * 4)(online, unit); }
};

struct ClanMemberRemoved {
    static constexpr Op op{0x56};
    std::string name;
    void fields(auto& io) { io(name); }
};

struct ClanMembersCleared {
    static constexpr Op op{0x82};
    // The number alone says everything.
    void fields(auto&) {}
};

struct ClanUpdate {
    static constexpr Op op{0x88};
    std::int32_t clan_id{};
    ClanState state;
    void fields(auto& io) { io(clan_id, state); }
};

struct ClanLevelChanged {
    static constexpr Op op{0xCD};
    std::int32_t clan_id{}, level{};
    // Two places are passed over, one before the clan's id and one between it and the level.
    void fields(auto& io) { io.skip(4)(clan_id).skip(4)(level); }
};

struct ClanJoined {
    static constexpr Op op{0x33};
    std::int32_t clan_id{};
    void fields(auto& io) { io(clan_id); }
};

struct ClanWarList {
    static constexpr Op op{0xFE, 0x3E};
    struct Enemy {
        std::string clan;
        // Two values after each name are passed over, so that the next enemy starts in the right
        // place.
        void fields(auto& io) { io(clan).skip(2 * 4); }
    };
    std::int32_t list{};  // 0: wars that the player's clan has declared, 1: that others have
    std::vector<Enemy> enemies;
    void fields(auto& io) { io(list).skip(4).list(enemies, Width::d); }
};

struct ClanSkill {
    std::int32_t id{}, level{};
    void fields(auto& io) { io(id, level); }
};
struct ClanSkillList {
    static constexpr Op op{0xFE, 0x39};
    std::vector<ClanSkill> skills;
    void fields(auto& io) { io.list(skills, Width::d); }
};
// Takes its fields from ClanSkill and so is laid out like one entry of the list above.
struct ClanSkillAdded : ClanSkill {
    static constexpr Op op{0xFE, 0x3A};
};

// What members of the rank may do for which the player has asked.
struct RankRights {
    static constexpr Op op{0x30};
    // Optional, so that missing rights can be told from rights of 0, which allow nothing.
    std::optional<std::int32_t> rights;
    void fields(auto& io) { io.skip(2 * 4)(rights); }
};
struct RankRightsUpdate {
    static constexpr Op op{0xFE, 0x42};
    std::int32_t rights{};
    void fields(auto& io) { io(rights); }
};

struct ClanRankList {
    static constexpr Op op{0xFE, 0x3B};
    struct Rank {
        std::int32_t rank{}, members{};
        void fields(auto& io) { io(rank, members); }
    };
    std::vector<Rank> ranks;
    void fields(auto& io) { io.list(ranks, Width::d); }
};

struct MemberRankChanged {
    static constexpr Op op{0xFE, 0x3C};
    // The rank comes before the name here, while SetMemberRank has them the other way round.
    std::int32_t rank{};
    std::string name;
    void fields(auto& io) { io(rank, name); }
};

struct ClanMemberInfo {
    static constexpr Op op{0xFE, 0x3D};
    std::int32_t unit{};
    std::string name, title;
    std::int32_t rank{};
    std::string unit_name;
    std::string relative;  // sponsor or apprentice
    void fields(auto& io) { io(unit, name, title, rank, unit_name, relative); }
};

// --- what the player asks for ---

template <std::uint8_t OP, int SUB = -1>
struct ClanRequest {
    // SUB stays at -1 for requests with a single number, such as LeaveClan; those under 0xD0 need
    // the second one to be told apart.
    static constexpr Op op{OP, SUB};
    void fields(auto&) {}
};
using ClanListRequest = ClanRequest<0x3C>;
using LeaveClan = ClanRequest<0x26>;
using RankListRequest = ClanRequest<0xD0, 0x1A>;
using AllianceInfoRequest = ClanRequest<0x8E>;
using LeaveAlliance = ClanRequest<0x84>;
using DissolveAlliance = ClanRequest<0x86>;

// With the name of a clan or a member.
template <std::uint8_t OP>
struct ClanNamedRequest {
    // These requests differ in nothing but the number, so each alias is still a type of its own.
    static constexpr Op op{OP};
    std::string name;
    void fields(auto& io) { io(name); }
};
using DeclareClanWar = ClanNamedRequest<0x4D>;
using StopClanWar = ClanNamedRequest<0x4F>;
using ExpelFromAlliance = ClanNamedRequest<0x85>;
using ExpelFromClan = ClanNamedRequest<0x27>;

struct InviteToClan {
    static constexpr Op op{0x24};
    std::int32_t obj{}, unit{};
    void fields(auto& io) { io(obj, unit); }
};

struct InviteToAlliance {
    static constexpr Op op{0x82};
    std::int32_t obj{};  // leader of a clan
    void fields(auto& io) { io(obj); }
};

struct ClanWarListRequest {
    static constexpr Op op{0xD0, 0x1E};
    std::int32_t list{};
    void fields(auto& io) { io.skip(4)(list); }
};

struct SetClanCrest {
    static constexpr Op op{0x53};
    Bytes picture;  // DDS; empty: none any more
    void fields(auto& io) { io.list(picture, Width::d); }
};
struct SetAllyCrest : SetClanCrest {
    // Hides the number of the base, while the picture and its layout are inherited.
    static constexpr Op op{0x87};
};

struct RankRightsRequest {
    static constexpr Op op{0xC0};
    enum Action : std::int32_t { READ = 1, WRITE = 2 };
    // Reading is the default: {3} asks for the rights of rank 3, and {3, WRITE, 0x44} sets them to
    // titles and expelling.
    std::int32_t rank{}, action = READ;
    std::optional<std::int32_t> rights{};  // to be written
    void fields(auto& io) { io(rank, action, rights); }
};

struct SetMemberRank {
    static constexpr Op op{0xD0, 0x1C};
    std::string name;
    std::int32_t rank{};
    void fields(auto& io) { io(name, rank); }
};

struct ClanMemberInfoRequest {
    static constexpr Op op{0xD0, 0x1D};
    // The unit goes first here, but after the name in MoveToUnit.
    std::int32_t unit{};
    std::string name;
    void fields(auto& io) { io(unit, name); }
};

struct MoveToUnit {
    static constexpr Op op{0xD0, 0x24};
    std::string name;
    std::int32_t unit{};
    // The skipped place comes before the name.
    void fields(auto& io) { io.skip(4)(name, unit); }
};

struct SetSponsor {
    static constexpr Op op{0xD0, 0x19};
    // 1 names a sponsor and 0 takes him away; the members' tab passes a bool, which becomes one of
    // these.
    std::int32_t on{};
    std::string sponsor, apprentice;
    void fields(auto& io) { io(on, sponsor, apprentice); }
};

struct SetTitle {
    static constexpr Op op{0x55};
    // First whose title it is, then the title; both are text, so swapping them would go unnoticed
    // by the compiler.
    std::string name, title;
    void fields(auto& io) { io(name, title); }
};

}  // namespace kv
