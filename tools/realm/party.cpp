/*
 * Keeps parties of up to nine and shares out what they find. Each member's Membership points to
 * one common Company, and the Company lists its members by object id; join and part change both
 * sides together, and the rest relies on their agreeing. Invitations, answers, farewells and
 * changes of leader arrive as requests, and the party is told what has changed. A timer that hangs
 * on the leader reports health and places every two seconds. share is the way in for finds;
 * party_of and are_together answer questions from elsewhere.
 */
#include <algorithm>
#include <memory>

#include "kit/server_message.h"
#include "net/party_messages.h"
#include "realm/bag.h"
#include "realm/party.h"
#include "realm/refusals.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

constexpr std::size_t MOST = 9;

struct Company {
    std::vector<std::int32_t> members;  // the leader first
    std::int32_t loot = 0;
    std::size_t finds = 0;  // so far
};
struct Membership {
    std::shared_ptr<Company> company;  // null: he walks alone
    std::int32_t asked_by = 0, loot = 0;
};

PartyRecord record(const Actor& actor) {
    const UserInfo& who = actor.info;
    return {actor.obj_id, who.name, who.cp,     who.max_cp, who.hp,
            who.max_hp,   who.mp,   who.max_mp, who.level,  who.class_id};
}

template <class Message>
void tell(World& world, const Company& company, const Message& message) {
    for (const std::int32_t obj : company.members)
        if (const Actor* member = world.find(obj)) member->say(message);
}

PartyAll all_of(World& world, const Company& company) {
    PartyAll all{company.members[0], company.loot, {}};
    for (const std::int32_t obj : company.members)
        if (const Actor* member = world.find(obj)) {
            PartyAll::Entry entry;
            static_cast<PartyRecord&>(entry) = record(*member);
            all.members.push_back(entry);
        }
    return all;
}

// How and where they are, as long as the party lasts.
void keep_telling(World& world, Actor& leader) {
    constexpr int EVERY_MS = 2000;
    world.after(EVERY_MS, leader, [](World& now, Actor& same) {
        const auto company = same.extra<Membership>().company;
        // Ends the chain when the party is gone or somebody else leads, so whoever makes a new
        // leader must call keep_telling for him, as part and the change of leader do.
        if (!company || company->members[0] != same.obj_id) return;
        PartyPlaces places;
        for (const std::int32_t obj : company->members)
            if (const Actor* member = now.find(obj)) {
                tell(now, *company, PartyUpdate{record(*member)});
                places.places.push_back({obj, now.place(*member)});
            }
        tell(now, *company, places);
        keep_telling(now, same);
    });
}

void join(World& world, Actor& leader, Actor& other, std::int32_t loot) {
    auto& company = leader.extra<Membership>().company;
    if (!company) {
        company = std::make_shared<Company>(Company{{leader.obj_id}, loot});
        keep_telling(world, leader);
    }
    if (company->members.size() >= MOST || other.extra<Membership>().company) return;
    // Told before the newcomer is on the list: the old members hear of one more, and he gets the
    // full list below instead.
    tell(world, *company, PartyAdded{record(other)});
    company->members.push_back(other.obj_id);
    other.extra<Membership>().company = company;
    other.say(all_of(world, *company));
}

void part(World& world, Actor& member) {
    // The pointer is taken out of the member first, while this copy keeps the Company alive to the
    // end of the function.
    const auto company = std::exchange(member.extra<Membership>().company, nullptr);
    if (!company) return;
    tell(world, *company, PartyLeft{member.obj_id});
    const bool led = company->members[0] == member.obj_id;
    // The order of the others stays, so when a leader goes, the one who was second leads next.
    std::erase(company->members, member.obj_id);
    // If the leader of three leaves, two remain and the new first one gets the timer. Of two, one
    // remains, which is no party: he is told that it has ended and his pointer is cleared.
    if (company->members.size() > 1) {
        Actor* leader = world.find(company->members[0]);
        if (led && leader) keep_telling(world, *leader);
        return tell(world, *company, all_of(world, *company));
    }
    tell(world, *company, PartyEnded{});
    for (const std::int32_t obj : company->members)
        if (Actor* last = world.find(obj)) last->extra<Membership>().company = nullptr;
}

bool leads(Actor& player) {
    const auto& company = player.extra<Membership>().company;
    return company && company->members[0] == player.obj_id;
}

// By the way that they have agreed upon.
Actor& receiver(World& world, Actor& finder) {
    const auto& company = finder.extra<Membership>().company;
    if (!company || company->loot == 0) return finder;
    // With three members, finds 0, 1, 2, 3 go to places 0, 1, 2, 0. If the one whose turn it is
    // cannot be found, the finder gets it and the turn is spent.
    Actor* next = world.find(company->members[company->finds++ % company->members.size()]);
    return next ? *next : finder;
}

}  // namespace

std::vector<std::int32_t> party_of(const Actor& player) {
    const auto& company = player.extra<Membership>().company;
    return company ? company->members : std::vector<std::int32_t>();
}

bool are_together(const Actor& one, const Actor& other) {
    const auto& company = one.extra<Membership>().company;
    // Without the first check two players who walk alone would match, null with null.
    return company && company == other.extra<Membership>().company;
}

void share(World& world, Actor& finder, const ItemRecord& found) {
    constexpr std::int32_t SOMEBODY_GETS = 300;
    using Argument = ServerMessage::Argument;
    Actor& lucky = receiver(world, finder);
    give(world, lucky, found);
    const auto& company = finder.extra<Membership>().company;
    if (!company) return;
    const ServerMessage news{SOMEBODY_GETS,
                             {{.kind = Argument::PLAYER, .text = lucky.info.name},
                              {.kind = Argument::ITEM, .number = found.id}}};
    for (const std::int32_t obj : company->members)
        if (const Actor* member = world.find(obj); member && member != &lucky) member->say(news);
}

// Those without a client come along at once, other players are asked.
void add_party(Scene& scene) {
    scene.on<InviteToParty>([](World& world, Actor& player, const InviteToParty& wish) {
        Actor* other = world.find(wish.name);
        const bool free = !player.extra<Membership>().company || leads(player);
        if (!other || other == &player || other->person.npc_id || !free ||
            other->extra<Refusals>().parties)
            return player.say(PartyOutcome{0});
        if (!other->line) {
            join(world, player, *other, wish.loot);
            return player.say(PartyOutcome{1});
        }
        // A later invitation overwrites an earlier one, so the answer is matched with the last
        // player who asked.
        other->extra<Membership>().asked_by = player.obj_id;
        other->extra<Membership>().loot = wish.loot;
        other->say(PartyInvitation{player.info.name, wish.loot});
    });
    scene.on<PartyAnswer>([](World& world, Actor& player, const PartyAnswer& answer) {
        // A reference to the stored Membership, so loot is still there after asked_by has been
        // taken out; taking it out uses the invitation up.
        const auto& asked = player.extra<Membership>();
        Actor* leader = world.find(std::exchange(player.extra<Membership>().asked_by, 0));
        if (!leader) return;
        if (answer.yes) join(world, *leader, player, asked.loot);
        leader->say(PartyOutcome{answer.yes});
    });
    scene.on<LeaveParty>(
        [](World& world, Actor& player, const LeaveParty&) { part(world, player); });
    scene.on<ExpelFromParty>([](World& world, Actor& player, const ExpelFromParty& wish) {
        Actor* other = world.find(wish.name);
        const auto& company = player.extra<Membership>().company;
        if (other && leads(player) && other->extra<Membership>().company == company)
            part(world, *other);
    });
    scene.on<ChangePartyLeader>([](World& world, Actor& player, const ChangePartyLeader& wish) {
        Actor* other = world.find(wish.name);
        const auto company = player.extra<Membership>().company;
        if (!other || !leads(player) || other->extra<Membership>().company != company) return;
        // Leader and member change places: A, B, C with C chosen becomes C, B, A. The find cannot
        // miss, because a member whose pointer is this company is also on its list.
        std::swap(company->members[0], *std::ranges::find(company->members, other->obj_id));
        keep_telling(world, *other);
        tell(world, *company, all_of(world, *company));
    });
    scene.on_exit(part);
    scene.on_exit(withdraw<Membership>);
    scene.on_hearing([](Actor& listener, Actor& speaker, const Say2& said) {
        constexpr std::int32_t PARTY = 3;
        const auto& company = speaker.extra<Membership>().company;
        // Other kinds of speech pass. For party speech the speaker must have a company and the
        // listener the same one; the null check keeps two without a party from counting as one.
        return said.type != PARTY || (company && company == listener.extra<Membership>().company);
    });
}

}  // namespace kv::realm
