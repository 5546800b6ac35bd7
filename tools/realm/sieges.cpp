#include <algorithm>
#include <map>
#include <memory>

#include "kit/server_message.h"
#include "realm/features.h"
#include "realm/world.h"
#include "social/siege_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t DAY = 24 * 60 * 60;  // seconds

struct Siege {
    std::string owner, leader;
    std::int32_t tax = 0, days = 0;  // until the next one; 0: nobody has chosen the day
    std::vector<SiegeClan> attackers = {}, defenders = {};
};
using Sieges = std::map<std::int32_t, Siege>;  // by castle

Sieges first_sieges() {
    Sieges sieges;
    for (std::int32_t castle = 1; castle <= 9; ++castle) sieges[castle] = {};
    sieges[3] = {"Harbour Watch", "Elric", 5, 2};
    sieges[3].attackers = {{901, "Amber Guild", "Halvard", 0, ""},
                           {902, "Drowned Bells", "Corwin", 0, "Low Tide"}};
    sieges[3].defenders = {{903, "Salt Choir", "Tamsin", SiegeClan::WAITING, ""}};
    sieges[5] = {"Nobody's Chair", "Maud", 12, 4};
    sieges[7] = {"Thunder Pact", "Piers", 0, 0};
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

std::int32_t unix_now() { return static_cast<std::int32_t>(Clock().unix_time()); }

void show(const Sieges& sieges, const Actor& player, std::int32_t castle) {
    const auto found = sieges.find(castle);
    if (found == sieges.end()) return;
    const Siege& siege = found->second;
    const std::int32_t now = unix_now();
    player.say(SiegeInfo{.castle = castle,
                         .owner_id = siege.owner.empty() ? 0 : 900 + castle,
                         .owner = siege.owner.empty() ? "NPC" : siege.owner,
                         .leader = siege.leader,
                         .now = now,
                         .start = siege.days ? now + siege.days * DAY : 0});
}

void show_clans(Sieges& sieges, const Actor& player, std::int32_t castle, bool attack) {
    const auto found = sieges.find(castle);
    if (found == sieges.end()) return;
    if (attack)
        player.say(list_of<SiegeAttackers>(castle, found->second.attackers));
    else
        player.say(list_of<SiegeDefenders>(castle, found->second.defenders));
}

void join(Sieges& sieges, const Actor& player, const SiegeJoinRequest& wish) {
    const auto found = sieges.find(wish.castle);
    if (found == sieges.end()) return;
    auto& side = wish.attacks ? found->second.attackers : found->second.defenders;
    std::erase_if(side, [&](const SiegeClan& clan) { return clan.id == player.obj_id; });
    const std::string& name = player.info.name;
    if (wish.joins) side.push_back({player.obj_id, name + " & Co.", name, SiegeClan::WAITING, ""});
    show_clans(sieges, player, wish.castle, wish.attacks);
}

// Far away, so that nobody has to go there.
void fight_somewhere(World& world, Actor& player) {
    using Argument = ServerMessage::Argument;
    constexpr int SOON_MS = 90'000, MINUTES = 4;
    constexpr std::int32_t PLACE = 7, BEGINS = 844, MINUTES_LEFT = 359, ENDS = 843;
    const auto message = [](std::int32_t id, std::vector<Argument> arguments) {
        arguments.push_back({.kind = Argument::RESIDENCE, .number = PLACE});
        return ServerMessage{id, std::move(arguments)};
    };
    world.after(SOON_MS, player, [message](World& now, Actor& witness) {
        witness.say(message(BEGINS, {}));
        witness.say(message(MINUTES_LEFT, {{.kind = Argument::NUMBER, .number = MINUTES}}));
        now.after(MINUTES * 60'000, witness,
                  [message](World&, Actor& same) { same.say(message(ENDS, {})); });
    });
}

}  // namespace

// Castles and those who fight for them. "siege 3" tells of one.
void add_sieges(Scene& scene) {
    const auto sieges = std::make_shared<Sieges>(first_sieges());
    scene.on_entry(fight_somewhere);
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
}

}  // namespace kv::realm
