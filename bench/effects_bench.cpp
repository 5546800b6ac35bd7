/*
 * Times writing and moving of 10,000 particles that neither die nor grow in number. Cloud fills
 * fifty emitters with one step each, and measure runs the given work over them, an iteration being
 * one pass over the fifty. The allocations it reports are a total over the whole loop, so a single
 * one shows.
 */
#include <benchmark/benchmark.h>

#include <cassert>

#include "effects/fx.h"
#include "engine/render/material.h"
#include "engine/render/shapes.h"
#include "support/allocations.h"

namespace kv {
namespace {

// Lower and upper end are equal on each axis, which leaves chance no room.
constexpr Range3 same(float value) { return {{value, value}, {value, value}, {value, value}}; }

// Sprites that live on, coloured and sized by curves.
EmitterData sprites() {
    EmitterData data;
    data.meshes = {shapes::quad()};
    data.material = std::make_shared<Material>(StandardLook{});
    data.max = EmitterData::MOST_PARTICLES;
    data.ipps = 1e6f;
    // Steps are 0.1 and 0.001 long, so a life of a million outlasts any run here and the count
    // stays at 10,000.
    data.life = {1e6f, 1e6f};
    data.vel = {{-1, 1}, {0, 1}, {-1, 1}};
    data.size = data.color_mult = same(1);
    data.spin = true;
    data.spin_start = data.spin_rate = same(0.5f);
    data.size_scale = {{{0, Vec4(1)}, {0.5f, Vec4(2)}, {1, Vec4(0)}}};
    data.color_scale = {{{0, Vec4(1)}, {0.5f, Vec4(0.5f)}, {1, Vec4(0)}}};
    return data;
}

// Fifty emitters of 200 particles each.
struct Cloud {
    Cloud() {
        fx.prio = true;
        for (int i = 0; i < 50; ++i) {
            all.particle_count = 0;  // more than a game shows
            fx.emitters.emplace_back(fx, data, all).step(0.1f);
        }
        // One step must fill an emitter to its 200 particles: 50 x 200 = 10,000. Otherwise the
        // figures would stand for less work than their names say.
        assert(fx.particles() == 10'000);
    }
    // data and all are handed to the emitters, so they are declared before fx and destroyed after
    // it.
    const EmitterData data = sprites();
    Chance chance;
    Particles all{chance};
    Fx fx;
};

template <class Work>
void measure(benchmark::State& state, Work work) {
    Cloud cloud;
    for (Emitter& emitter : cloud.fx.emitters) emitter.write_instances(Mat3(1));
    const auto before = allocations();
    for (auto _ : state)
        for (Emitter& emitter : cloud.fx.emitters) work(emitter);
    state.counters["allocations"] = static_cast<double>(allocations() - before);
}

void write_particles(benchmark::State& state) {
    measure(state, [](Emitter& emitter) { emitter.write_instances(Mat3(1)); });
}
BENCHMARK(write_particles)->Name("effects/write 10,000 particles (limits 1 ms, 0 allocations)");

void move_particles(benchmark::State& state) {
    measure(state, [](Emitter& emitter) { emitter.step(0.001f); });
}
BENCHMARK(move_particles)->Name("effects/move 10,000 particles (limit 0 allocations)");

}  // namespace
}  // namespace kv
