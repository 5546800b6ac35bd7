/*
 * Times building player models and drawing a crowd of them. soldier turns a number into a look, so
 * both benchmarks get varied but repeatable players. crowd runs once for each value of force_count
 * given by Arg: 0, 6 and 100.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/animation_player.h"
#include "support/figure_client.h"

namespace kv {
namespace {

// Number 7 gives a male fighter with hair style 2, hair colour 1 and face 2, and with a coat, as 7
// % 3 is not 0.
PlayerLook soldier(int number) {
    PlayerLook look{.model = number % 2 ? "human_male_fighter" : "human_female_fighter",
                    .hair_style = number % 5,
                    .hair_color = number / 5 % 5,
                    .face = number / 3 % 5};
    if (number % 3) look.items[SLOT_CHEST] = COAT;
    look.items[SLOT_BACK] = CLOAK;
    look.items[SLOT_RHAND] = SWORD;
    return look;
}

void dress(benchmark::State& state) {
    FigureClient client;
    // These 25 looks pair each hair style with each colour and use both models, so the cost of
    // their first building is not timed.
    for (int i = 0; i < 25; ++i) client.look.build_player_model(soldier(i));
    int number = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(client.look.build_player_model(soldier(++number)));
}
BENCHMARK(dress)->Name("figures/dress a player (limit 4 ms)");

// A hundred players run past, so many of them with a cloak that swings.
void crowd(benchmark::State& state) {
    FigureClient client;
    auto& world = client.tree.root().make<World3D>();
    auto& camera = world.make<Camera>();
    camera.set_position({0, 3, 8});
    camera.look_at({0, 0, 0});
    camera.make_current();
    std::vector<Node3D*> players;
    for (int i = 0; i < 100; ++i) {
        auto& player = static_cast<Node3D&>(world.add(client.look.build_player_model(soldier(i))));
        // Ten rows of ten, 0.6 apart: x and z run from -3 to 2.4.
        player.set_position(
            {static_cast<float>(i % 10 - 5) * 0.6f, 0, static_cast<float>(i / 10 - 5) * 0.6f});
        // The animation follows the same parity as the model in soldier; the two must change
        // together.
        player.find_below<AnimationPlayer>()->play(i % 2 ? "Run_1HS_MFighter" : "Run_1HS_FFighter",
                                                   {.loop = true});
        players.push_back(&player);
    }
    client.figures.cloths.force_count = static_cast<int>(state.range(0));
    client.advance(500);
    float way = 0.02f;
    int frames = 0;
    for (auto _ : state) {
        // Turns the players round every 100 frames, so they stay in view however long the run:
        // they shift between 1.98 and -0.02 from their start.
        if (++frames % 100 == 0) way = -way;
        for (Node3D* player : players) player->set_position(player->position() + Vec3(way, 0, 0));
        client.frame();
    }
    state.counters["draws"] = client.graphics.statistics().draws;
}
BENCHMARK(crowd)->Name("figures/100 players")->Arg(0)->Arg(6)->Arg(100);

}  // namespace
}  // namespace kv
