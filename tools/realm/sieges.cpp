/*
 * Keeps the state of nine castles, for which clans enter as attackers or defenders, while a leader
 * chooses the time and accepts his defenders. The handlers share one map through shared pointers,
 * so a change by one player is seen by the next who asks. Requests that change something are
 * answered with the resulting castle or list. Apart from all this, tell_of_battle() announces a
 * battle by the clock, with a timer for each player and without touching the map.
 */
#include <algorithm>
#include <map>
#include <memory>

#include "kit/server_message.h"
#include "realm/clan_book.h"
#include "realm/daylight.h"
#include "social/siege_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t DAY = 24 * 60 * 60;  // seconds

struct Siege {
    // An empty owner means that nobody holds the castle. The leader is known by his name alone,
    // and led_by() grants him his rights by it.
    std::string owner, leader;
    std::int32_t start = 0;  // 0: nobody has chosen the day
    std::vector<SiegeClan> attackers = {}, defenders = {};
};
using Sieges = std::map<std::int32_t, Siege>;  // by castle

Sieges first_sieges() {
    const std::int32_t now = unix_now();
    Sieges sieges;
    // All nine are made at the start, so a castle that is not found later has a number outside 1
    // to 9 and gets no answer.
    for (std::int32_t castle = 1; castle <= 9; ++castle) sieges[castle] = {};
    sieges[3] = {"Harbour Watch", "Elric", now + 2 * DAY};
    sieges[3].attackers = {{901, "Amber Guild", "Halvard", 0, ""},
                           {902, "Drowned Bells", "Corwin", 0, "Low Tide"}};
    sieges[3].defenders = {{903, "Salt Choir", "Tamsin", SiegeClan::WAITING, ""}};
    sieges[5] = {"Nobody's Chair", "Maud", now + 4 * DAY};
    sieges[7] = {"Thunder Pact", "Piers"};
    sieges[8].defenders = {{904, "Warm Hands", "Wenna", SiegeClan::WAITING, ""}};
    // Runs last, as it needs the owners set above. The owner goes in front of the clans already
    // listed: castle 5 gets him as clan 905.
    for (auto& [castle, siege] : sieges)
        if (!siege.owner.empty())
            siege.defenders.insert(siege.defenders.begin(),
                                   {900 + castle, siege.owner, siege.leader, SiegeClan::OWNER, ""});
    return sieges;
}

template <class List>
List list_of(std::int32_t castle, const std::vector<SiegeClan>& clans) {
    List list{castle, 1, {}};
    for (const SiegeClan& clan : clans) list.clans.push_back({clan});
    return list;
}

void show(const Sieges& sieges, const Actor& player, std::int32_t castle) {
    const auto found = sieges.find(castle);
    if (found == sieges.end()) return;
    const Siege& siege = found->second;
    const std::int32_t now = unix_now();
    // A castle without an owner goes out with id 0 and the name NPC. The days on offer are counted
    // from the moment of asking, six and seven days ahead.
    player.say(SiegeInfo{.castle = castle,
                         .leads = siege.leader == player.info.name,
                         .owner_id = siege.owner.empty() ? 0 : 900 + castle,
                         .owner = siege.owner.empty() ? "NPC" : siege.owner,
                         .leader = siege.leader,
                         .now = now,
                         .start = siege.start,
                         .offered = {now + 6 * DAY, now + 7 * DAY}});
}

void show_clans(Sieges& sieges, const Actor& player, std::int32_t castle, bool attack) {
    const auto found = sieges.find(castle);
    if (found == sieges.end()) return;
    if (attack)
        player.say(list_of<SiegeAttackers>(castle, found->second.attackers));
    else
        player.say(list_of<SiegeDefenders>(castle, found->second.defenders));
}

// A castle that nobody holds opens its gates to the first who attacks it.
void join(Sieges& sieges, Actor& player, const SiegeJoinRequest& wish) {
    constexpr std::int32_t ONLY_CLANS = 688;
    const auto found = sieges.find(wish.castle);
    if (found == sieges.end()) return;
    const std::int32_t id = player.info.clan_id;
    if (id == 0) return player.say(ServerMessage{ONLY_CLANS});
    Siege& siege = found->second;
    SiegeClan clan{id, player.extra<ClanSign>().name, player.info.name, SiegeClan::WAITING, ""};
    // Nobody has to approve this: the clan becomes owner at once and heads the defenders, and the
    // answer is the castle instead of a list.
    if (wish.attacks && wish.joins && siege.owner.empty()) {
        siege.owner = clan.name;
        siege.leader = clan.leader;
        clan.type = SiegeClan::OWNER;
        siege.defenders.insert(siege.defenders.begin(), clan);
        return show(sieges, player, wish.castle);
    }
    auto& side = wish.attacks ? siege.attackers : siege.defenders;
    // Taken out in any case: a clan that leaves is done with that, and one that joins again
    // replaces its old entry instead of standing there twice.
    std::erase_if(side, [&](const SiegeClan& other) { return other.id == id; });
    if (wish.joins) side.push_back(clan);
    show_clans(sieges, player, wish.castle, wish.attacks);
}

Siege* led_by(Sieges& sieges, const Actor& player, std::int32_t castle) {
    const auto found = sieges.find(castle);
    // Null for an unknown castle as well as for somebody who doesn't lead it, so callers need a
    // single test.
    return found != sieges.end() && found->second.leader == player.info.name ? &found->second
                                                                             : nullptr;
}

void choose_time(Sieges& sieges, const Actor& player, const SiegeTimeRequest& wish) {
    if (Siege* own = led_by(sieges, player, wish.castle)) own->start = wish.time;
    // Sent whether or not the time was changed, so a player without the right to choose sees the
    // one that stands.
    show(sieges, player, wish.castle);
}

void decide(Sieges& sieges, const Actor& player, const SiegeApproveRequest& wish) {
    if (Siege* own = led_by(sieges, player, wish.castle))
        for (SiegeClan& clan : own->defenders)
            if (clan.id == wish.clan)
                clan.type = wish.approves ? SiegeClan::ACCEPTED : SiegeClan::REFUSED;
    show_clans(sieges, player, wish.castle, false);
}

// Far away, so that nobody has to go there. All know the same of it, whenever they come, but for
// newcomers: they have other things on their minds.
void tell_of_battle(World& world, Actor& player) {
    using Argument = ServerMessage::Argument;
    constexpr int EVERY_MS = 30 * 60'000, START_MS = 90'000, END_MS = START_MS + 4 * 60'000;
    constexpr std::int32_t BEGINS = 844, SECONDS_LEFT = 360, ENDS = 843;
    const Argument place{.kind = Argument::RESIDENCE, .number = 7};
    // The world's clock is the same for everybody. In each 30 minutes the battle lasts from 90,000
    // to 330,000 ms, so whoever enters at 300,000 hears that 30 seconds are left.
    const auto now = static_cast<int>(world.now_ms() % EVERY_MS);
    const bool goes_on = START_MS <= now && now < END_MS;
    if (goes_on && player.info.level > NEWCOMER) {
        const Argument seconds{.kind = Argument::NUMBER, .number = (END_MS - now) / 1000};
        player.say(ServerMessage{BEGINS, {place}});
        player.say(ServerMessage{SECONDS_LEFT, {seconds, place}});
    }
    // The next change is always ahead: at 300,000 the wait is 30,000, and at 1,000,000 it is
    // 1,890,000 - 1,000,000 = 890,000.
    const int next = goes_on ? END_MS : now < START_MS ? START_MS : EVERY_MS + START_MS;
    // goes_on is a copy from when the timer was set, so true means that the battle has just ended.
    // The level is read anew, as he may have risen meanwhile. The timer is set again for newcomers
    // too, or they would hear nothing later.
    world.after(next - now, player, [=](World& there, Actor& same) {
        if (goes_on && same.info.level > NEWCOMER) same.say(ServerMessage{ENDS, {place}});
        tell_of_battle(there, same);
    });
}

}  // namespace

// Castles and those who fight for them. "siege 3" tells of one.
void add_sieges(Scene& scene) {
    const auto sieges = std::make_shared<Sieges>(first_sieges());
    scene.on_entry(tell_of_battle);
    scene.on<BypassRequest>([sieges](World&, Actor& player, const BypassRequest& wish) {
        for (const auto& [castle, siege] : *sieges)
            if (wish.command == "siege " + std::to_string(castle)) show(*sieges, player, castle);
    });
    scene.on<SiegeAttackersRequest>([sieges](World&, Actor& player, const auto& wish) {
        show_clans(*sieges, player, wish.castle, true);
    });
    scene.on<SiegeDefendersRequest>([sieges](World&, Actor& player, const auto& wish) {
        show_clans(*sieges, player, wish.castle, false);
    });
    scene.on<SiegeJoinRequest>([sieges](World&, Actor& player, const SiegeJoinRequest& wish) {
        join(*sieges, player, wish);
    });
    scene.on<SiegeTimeRequest>([sieges](World&, Actor& player, const SiegeTimeRequest& wish) {
        choose_time(*sieges, player, wish);
    });
    scene.on<SiegeApproveRequest>([sieges](World&, Actor& player, const SiegeApproveRequest& wish) {
        decide(*sieges, player, wish);
    });
}

}  // namespace kv::realm
