/*
 * Keeps the client's picture of the player's clan up to date from server packets and answers
 * questions about it. ready() subscribes the handlers; each takes one kind of news, changes the
 * inherited Clan data and, where it applies, emits `changed` with the parts concerned, so that
 * listeners can redraw. The player's own character data decides whether there is a clan at all:
 * losing it wipes everything and starts a short time in which late news of the old clan is
 * refused. The alliance is gathered from a run of server messages and published when the run ends.
 */
#include "social/clan_records.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/crests.h"
#include "kit/server_message.h"
#include "net/net.h"
#include "world/own_character.h"

namespace kv {
namespace {

struct Unit {
    std::int32_t id;
    const char* name;
};
// These names are translation keys, put into the player's language by unit_kind(). An id that is
// not in the table is shown as a number, such as "#300".
constexpr Unit UNITS[]{{MAIN_UNIT, "Основной состав"},   {ACADEMY, "Академия"},
                       {100, "1-я Королевская гвардия"}, {200, "2-я Королевская гвардия"},
                       {1001, "1-й Орден рыцарей"},      {1002, "2-й Орден рыцарей"},
                       {2001, "3-й Орден рыцарей"},      {2002, "4-й Орден рыцарей"}};

}  // namespace

void ClanRecords::ready() {
    auto& net = service<Net>();
    net.on(*this, &ClanRecords::take_list);
    net.on(*this, &ClanRecords::take_update);
    net.on(*this, &ClanRecords::take_added);
    net.on(*this, &ClanRecords::take_removed);
    net.on(*this, &ClanRecords::take_cleared);
    net.on(*this, &ClanRecords::take_clan);
    net.on(*this, &ClanRecords::take_level);
    net.on(*this, &ClanRecords::take_joined);
    net.on(*this, &ClanRecords::take_wars);
    net.on(*this, &ClanRecords::take_skills);
    net.on(*this, &ClanRecords::take_skill);
    net.on(*this, &ClanRecords::take_ranks);
    net.on(*this, &ClanRecords::take_rank);
    net.on(*this, &ClanRecords::take_member);
    net.on(*this, &ClanRecords::take_message);
    service<OwnCharacter>().renewed.connect(*this,
                                            [this](const UserInfo& info) { take_own(info); });
    // Takes whatever the character service already holds, since `renewed` reports later changes
    // and not the one that came before this subscription.
    take_own(own());
}

// --- what follows from them ---

const UserInfo& ClanRecords::own() const { return service<OwnCharacter>().info; }

// Two signs are accepted: the leader's name from the main member list, or a full set of rights,
// which works before that list has come. The test for an empty name keeps a leader not yet known
// from matching a player name that is still empty too.
bool ClanRecords::is_leader() const {
    const bool named = !leader.empty() && leader == own().name;
    return exists() && (named || own().clan_privs == clan_right::ALL);
}

// Every bit asked for must be present. With privileges 0x2, asking for 0x42 gives 0x2, which is
// not 0x42, so the answer is no. A leader passes whatever the bits say.
bool ClanRecords::may(std::int32_t rights) const {
    return is_leader() || (own().clan_privs & rights) == rights;
}

// Prefers the name from the main unit's list and falls back on the name that Crests holds for this
// id, so a clan can be named before its list arrives.
std::string ClanRecords::clan_name() const {
    const std::string* known = units.find(MAIN_UNIT);
    return exists() && known && !known->empty() ? *known : service<Crests>().clan_name(clan_id);
}

std::string ClanRecords::unit_kind(std::int32_t unit) const {
    const auto* known = std::ranges::find(UNITS, unit, &Unit::id);
    return known == std::end(UNITS) ? fill("#%d", unit) : service<I18n>().t(known->name);
}

std::string ClanRecords::unit_name(std::int32_t unit) const {
    const std::string* known = units.find(unit);
    return known && !known->empty() ? *known : unit_kind(unit);
}

// unit_name() gives the kind back when the clan has not named the unit, so equal strings mean
// there is nothing to add in quotes. The main unit shows its kind alone, because its name is the
// clan's own.
std::string ClanRecords::unit_title(std::int32_t unit) const {
    const std::string kind = unit_kind(unit), name = unit_name(unit);
    return unit == MAIN_UNIT || name == kind ? kind : kind + " «" + name + "»";
}

// The pointer leads into the map: it survives other insertions but not the removal of this member,
// a cleared list or the loss of the clan. Use it at once and don't store it.
ClanMember* ClanRecords::find(const std::string& member) {
    const auto known = members.find(member);
    return known == members.end() ? nullptr : &known->second;
}

// --- the clan ---

bool ClanRecords::is_late(std::int32_t clan) const { return leaving_.running() && clan == left_; }

void ClanRecords::take_own(const UserInfo& info) {
    constexpr double LATEST = 5;  // seconds
    const std::array now{info.clan_id,    info.clan_crest, info.ally_id,
                         info.ally_crest, info.clan_privs, std::int32_t{info.noble}};
    // Stores the new values and compares the old ones in a single step. The character's data is
    // renewed for many reasons, and without this exit each renewal would tell every listener that
    // everything had changed.
    if (std::exchange(standing_, now) == now) return;
    if (info.clan_id != 0) {
        leaving_.stop();
    } else {
        if (exists()) {
            // Has to be read before the reset below sets clan_id to 0. The timer's callback is
            // empty because is_late() only asks whether it is running.
            left_ = clan_id;
            leaving_.stop();
            leaving_ = after(LATEST, [] {});
        }
        // Assigns through the Clan base, so the clan's data returns to its defaults while the
        // node, its subscriptions and the private fields stay as they are.
        static_cast<Clan&>(*this) = {};
    }
    clan_id = info.clan_id;
    state.crest = info.clan_crest;
    state.ally_id = info.ally_id;
    state.ally_crest = info.ally_crest;
    changed.emit(EVERYTHING);
}

// Stopping the timer matters when the player rejoins the clan just left: its list, requested here,
// would otherwise be refused as late.
void ClanRecords::take_joined(const ClanJoined& news) {
    clan_id = news.clan_id;
    leaving_.stop();
    service<Net>().send(ClanListRequest{});
    changed.emit(EVERYTHING);
}

void ClanRecords::take_clan(const ClanUpdate& news) {
    if (is_late(news.clan_id)) return;
    clan_id = news.clan_id;
    state = news.state;
    if (state.ally_id == 0) alliance.reset();
    changed.emit(CLAN | ALLIANCE);
}

void ClanRecords::take_level(const ClanLevelChanged& news) {
    if (news.clan_id != clan_id) return;
    state.level = news.level;
    changed.emit(CLAN);
}

// --- members ---

void ClanRecords::take_list(const ClanMemberList& list) {
    if (is_late(list.clan_id)) return;
    if (list.unit == MAIN_UNIT) {
        clan_id = list.clan_id;
        leader = list.leader;
        state = list.state;
        service<Crests>().set_clan_name(clan_id, list.unit_name, state.ally_name);
        std::erase_if(members, [](const auto& member) { return member.second.unit == MAIN_UNIT; });
    }
    units[list.unit] = list.unit_name;
    for (const auto& [name, level, class_id, online, sponsored] : list.members) {
        // A member already known from another unit keeps rank, title and relative, which this
        // packet lacks. Main unit members were erased just above, so they begin again with rank 0,
        // "not known".
        ClanMember& member = members[name];
        member.level = level, member.class_id = class_id, member.unit = list.unit;
        member.online = online, member.sponsored = sponsored;
    }
    changed.emit(CLAN | MEMBERS | ALLIANCE);
}

void ClanRecords::take_update(const ClanMemberUpdate& news) {
    ClanMember& member = members[news.name];
    member.level = news.level, member.class_id = news.class_id, member.unit = news.unit;
    member.online = news.online, member.sponsored = news.sponsored;
    changed.emit(CLAN | MEMBERS);
}

// The packet says nothing of sponsorship, so a new entry starts with false and an existing one
// keeps its value.
void ClanRecords::take_added(const ClanMemberAdded& news) {
    ClanMember& member = members[news.name];
    member.level = news.level, member.class_id = news.class_id, member.unit = news.unit;
    member.online = news.online;
    changed.emit(CLAN | MEMBERS);
}

void ClanRecords::take_removed(const ClanMemberRemoved& news) {
    members.erase(news.name);
    changed.emit(CLAN | MEMBERS);
}

void ClanRecords::take_cleared(const ClanMembersCleared&) {
    members.clear();
    units.clear();
    changed.emit(CLAN | MEMBERS);
}

void ClanRecords::take_ranks(const ClanRankList& list) {
    ranks.clear();
    for (const auto& [rank, count] : list.ranks) ranks[rank] = count;
    changed.emit(RIGHTS);
}

// Goes through find() rather than members[], so that news of an unknown name does not create an
// empty member.
void ClanRecords::take_rank(const MemberRankChanged& news) {
    if (ClanMember* member = find(news.name)) member->rank = news.rank;
    changed.emit(CLAN | MEMBERS);
}

void ClanRecords::take_member(const ClanMemberInfo& news) {
    ClanMember* member = find(news.name);
    if (!member) return;
    member->rank = news.rank;
    member->title = news.title;
    member->relative = news.relative;
    changed.emit(MEMBERS);
}

// --- wars and skills ---

void ClanRecords::take_wars(const ClanWarList& list) {
    // The list number comes from the packet and becomes an index, so both ends are checked: with
    // two lists, only 0 and 1 pass. The comparison works across signed and unsigned types, but a
    // negative number is not "greater or equal" and needs its own test.
    if (list.list < 0 || std::cmp_greater_equal(list.list, wars.size())) return;
    auto& enemies = wars[list.list];
    enemies.clear();
    for (const auto& [clan] : list.enemies) enemies.push_back(clan);
    changed.emit(CLAN | WARS);
}

void ClanRecords::take_skills(const ClanSkillList& list) {
    skills = list.skills;
    changed.emit(SKILLS);
}

void ClanRecords::take_skill(const ClanSkillAdded& skill) {
    const auto known = std::ranges::find(skills, skill.id, &ClanSkill::id);
    if (known == skills.end())
        skills.push_back(skill);
    else
        known->level = skill.level;
    changed.emit(SKILLS);
}

// --- the alliance ---

void ClanRecords::take_message(const ServerMessage& message) {
    enum : std::int32_t {
        END = 490,
        BEGIN = 491,
        NAME = 492,
        ONLINE = 493,  // of the alliance, or of the clan that is being told
        LEADER = 494,
        CLAN_NAME = 497,
        CLAN_LEADER = 498,
        CLAN_LEVEL = 499,
        CLAN_END = 500,
    };
    if (message.id < END || message.id > CLAN_END) return;
    if (message.id == BEGIN) {
        coming_.emplace();
        in_clan_ = false;
    }
    if (!coming_) return;
    const auto text = [&](std::size_t i) {
        return i < message.arguments.size() ? shown_argument(*this, message.arguments[i]) : "";
    };
    const auto number = [&](std::size_t i) { return leading_int(text(i)); };
    // in_clan_ is set only after a clan has been pushed and is cleared by BEGIN, so back() always
    // has an element here.
    Alliance::Clan* clan = in_clan_ ? &coming_->clans.back() : nullptr;
    switch (message.id) {
        case NAME:
            coming_->name = text(0);
            break;
        // The same id serves two levels. Arguments 3 and 40 before the first CLAN_NAME are the
        // alliance's totals; 1 and 20 between CLAN_NAME and CLAN_END belong to the clan being
        // told.
        case ONLINE:
            (clan ? clan->online : coming_->online) = number(0);
            (clan ? clan->members : coming_->members) = number(1);
            break;
        case LEADER:
            coming_->leading_clan = text(0);
            coming_->leader = text(1);
            break;
        case CLAN_NAME:
            coming_->clans.push_back({.name = text(0)});
            in_clan_ = true;
            break;
        case CLAN_LEADER:
            if (clan) clan->leader = text(0);
            break;
        case CLAN_LEVEL:
            if (clan) clan->level = number(0);
            break;
        case CLAN_END:
            in_clan_ = false;
            break;
        case END:
            alliance = std::exchange(coming_, {});
            changed.emit(ALLIANCE);
            break;
        default:
            break;
    }
}

}  // namespace kv
