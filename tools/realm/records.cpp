/*
 * Answers requests for the seal contest and for raid points with fixed sample records, and thanks
 * players with club points from time to time. add_records hooks all of it into a scene: two
 * handlers answer when asked, while thank is started by a player's entry and from then on
 * schedules itself. The player's level decides throughout: up to NEWCOMER, personal results stay
 * at their defaults and no thanks are said.
 */
#include "activities/records_messages.h"

#include <utility>

#include "realm/world.h"

namespace kv::realm {
namespace {

using Status = SealContestStatus;

// Newcomers have not taken part in anything yet.
void tell_contest(World&, Actor& player, const SealContestRequest& wish) {
    constexpr std::uint8_t FLOOD = 1, EBB = 2, LIGHTHOUSE = 1, ANCHOR = 2, AMBER = 3;
    Status status{
        .page = wish.page,
        .period = 1,
        .state = {.cycle = 14, .sides = {{{312, 200, 512, 54}, {270, 160, 430, 46}}}},
        .bands = {{1, 40, {{{61, {"Ysolde", "Brannoc"}}, {38, {"Tamsin"}}}}},
                  {3, 90, {{{84, {"Corwin"}}, {112, {"Halvard", "Elric"}}}}},
                  {5, 200, {}}},
        .seals = {{LIGHTHOUSE, FLOOD, {61, 39}}, {ANCHOR, EBB, {35, 65}}, {AMBER, 0, {8, 9}}},
        .winner = FLOOD,
        .forecasts = {{LIGHTHOUSE, FLOOD, 0}, {ANCHOR, EBB, 0}, {AMBER, 0, 0}}};
    if (player.info.level > NEWCOMER) {
        status.state.side = FLOOD;
        status.state.seal = LIGHTHOUSE;
        status.state.stones = 120;
        status.state.money = 36'000;
    }
    player.say(status);
}

void tell_raids(World&, Actor& player, const RaidPointsRequest&) {
    constexpr std::int32_t WOLF = 20'016;  // outside the gate
    if (player.info.level <= NEWCOMER) return player.say(RaidPoints{});
    player.say(RaidPoints{12, 4560, {{WOLF, 4560}}});
}

// Who stays is thanked, but for newcomers, who would wonder what for.
void thank(World& world, Actor& player) {
    constexpr int PAUSE_MS = 600'000, THANKS = 25;
    struct Club {
        int points = 1200;
    };
    auto& points = player.extra<Club>().points;
    // The sum is raised first and then sent, so 1200 becomes 1225 with the first thanks and 1250
    // with the second.
    if (player.info.level > NEWCOMER)
        player.say(PcClubPoints{.points = points += THANKS, .added = THANKS, .hours_left = 48});
    // Scheduled for newcomers too, so that one who rises above NEWCOMER is thanked at his next
    // turn.
    world.after(PAUSE_MS, player, thank);
}

}  // namespace

void add_records(Scene& scene) {
    scene.on<SealContestRequest>(tell_contest);
    scene.on<RaidPointsRequest>(tell_raids);
    scene.on_entry([](World& world, Actor& player) {
        constexpr int FIRST_MS = 90'000;
        world.after(FIRST_MS, player, thank);
    });
}

}  // namespace kv::realm
