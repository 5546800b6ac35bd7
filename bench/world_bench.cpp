/*
 * Times one frame of a crowded fight without drawing. The constructor fills a test world and runs
 * frames until no figure is waiting any more, so loading stays out of the measurement. Each
 * iteration then feeds in a few strikes and advances one frame.
 */
#include <benchmark/benchmark.h>

#include "support/figure_client.h"
#include "support/loopback_server.h"
#include "support/test_world.h"
#include "world/figure_loader.h"

namespace kv {
namespace {

// 200 players and 100 monsters in sight of each other, all of them fighting.
struct Battle : TestWorld {
    static constexpr int PLAYERS = 200, MONSTERS = 100;
    int next = 0;

    Battle() {
        files.mount(figure_content());
        for (int i = 0; i < PLAYERS; ++i) say_player(1000 + i, place(i), "Fighter");
        for (int i = 0; i < MONSTERS; ++i) say_npc(5000 + i, place(PLAYERS + i));
        eventually([&] {
            frame(20);
            return world.entities.figures.waiting() == 0;
        });
    }
    static Vec3i place(int i) { return {i % 20 * 120 - 1200, i / 20 * 120 - 900, 0}; }

    // Everybody strikes once a second.
    void fight_on() {
        // Four strikes a frame: 200 players take turns over 50 frames of 20 ms, which is one
        // second.
        for (int i = 0; i < PLAYERS / 50; ++i, ++next) {
            const int who = next % PLAYERS;
            // Two neighbours share a target: players 6 and 7 both strike 5003, and the last, 199,
            // strikes 5099.
            lines.back().say(write(AttackHits{1000 + who, {5000 + who / 2, 40, 0}, {}}));
        }
        frame(20);
    }
};

void battle(benchmark::State& state) {
    Battle battle;
    for (auto _ : state) battle.fight_on();
    int animated = 0;
    for (const auto& [obj, actor] : battle.world.entities.objects())
        animated += actor->player.get() != nullptr;
    state.counters["animated"] = animated;
}
BENCHMARK(battle)->Name("world/300 fight, a frame without drawing (limit 8 ms)");

}  // namespace
}  // namespace kv
