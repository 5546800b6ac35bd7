#pragma once

#include <array>
#include <map>
#include <optional>

#include "engine/base/node.h"
#include "engine/base/ordered_map.h"
#include "social/clan_messages.h"

namespace kv {

struct ServerMessage;
struct UserInfo;

struct ClanMember {
    std::int32_t level{}, class_id{}, unit{};
    bool online = false, sponsored = false;
    std::int32_t rank = 0;  // 1 to 9; 0: not known
    std::string title, relative;
};

struct Alliance {
    struct Clan {
        std::string name, leader;
        std::int64_t level{}, online{}, members{};
    };
    std::string name, leading_clan, leader;
    std::int64_t online{}, members{};
    std::vector<Clan> clans;
};

struct Clan {
    std::int32_t clan_id = 0;  // 0: the player has none
    bool exists() const { return clan_id != 0; }
    std::string leader;
    ClanState state;
    std::map<std::string, ClanMember> members;     // by name
    OrderedMap<std::int32_t, std::string> units;   // as they became known
    std::map<std::int32_t, std::int32_t> ranks;    // how many members have each
    std::array<std::vector<std::string>, 2> wars;  // names of clans; lists as in `ClanWarList`
    std::vector<ClanSkill> skills;
    std::optional<Alliance> alliance;  // once the server has told of it
};

// All that the server has told of the player's clan.
class ClanRecords : public Node, public Clan {
public:
    enum Part : unsigned {
        CLAN = 1,
        MEMBERS = 2,
        WARS = 4,
        SKILLS = 8,
        ALLIANCE = 16,
        RIGHTS = 32,
        EVERYTHING = 63,
    };
    Signal<unsigned> changed;  // with those parts

    const UserInfo& own() const;  // the player
    bool is_leader() const;
    bool may(std::int32_t rights) const;  // all of them
    std::string clan_name() const;        // "" while it is not known
    // --- in the player's language ---
    std::string unit_kind(std::int32_t unit) const;
    std::string unit_name(std::int32_t unit) const;   // that the clan gave it, else its kind
    std::string unit_title(std::int32_t unit) const;  // both

    ClanMember* find(const std::string& member);  // null: there is none

    void ready() override;

private:
    bool is_late(std::int32_t clan) const;  // what is told of it
    void take_own(const UserInfo& info);
    void take_list(const ClanMemberList& list);
    void take_update(const ClanMemberUpdate& news);
    void take_added(const ClanMemberAdded& news);
    void take_removed(const ClanMemberRemoved& news);
    void take_cleared(const ClanMembersCleared&);
    void take_clan(const ClanUpdate& news);
    void take_level(const ClanLevelChanged& news);
    void take_joined(const ClanJoined& news);
    void take_wars(const ClanWarList& list);
    void take_skills(const ClanSkillList& list);
    void take_skill(const ClanSkillAdded& skill);
    void take_ranks(const ClanRankList& list);
    void take_rank(const MemberRankChanged& news);
    void take_member(const ClanMemberInfo& news);
    void take_message(const ServerMessage& message);

    std::array<std::int32_t, 6> standing_{};  // all that counts here of what is told of the player
    std::int32_t left_ = 0;                   // the clan that he was in
    Timer leaving_;                           // news of it may still be under way
    // The alliance comes as a run of messages, clan by clan.
    std::optional<Alliance> coming_;
    bool in_clan_ = false;  // the last of its clans is being told
};

}  // namespace kv
