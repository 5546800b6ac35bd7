#include "engine/engine.h"

#include "engine/base/log.h"

namespace kv {

Engine::Engine(const Files::Folders& folders) : files(folders) {
    tree.provide(*this);
    tree.provide(workers);
    tree.provide(files);
}

Engine::~Engine() { tree.leaving.emit(); }

void Engine::run() {
    while (!quitting_) frame();
}

// Whatever is "deferred", "on the next frame" or "once drawn" hangs on this order.
void Engine::frame() {
    clock.begin_frame();
    schedule.run_timers();
    schedule.run_next_frame_calls();
    tree.frame_start.emit();
    tree.fixed_tick.emit();
    tree.update(clock.dt());
    end_of_frame();
    tree.before_draw.emit();
    tree.after_draw.emit();
}

// Deferred calls may lay out, defer and free again, so this goes in rounds.
void Engine::end_of_frame() {
    constexpr int MOST_ROUNDS = 8;
    for (int round = 0; round < MOST_ROUNDS; ++round) {
        const bool called = schedule.run_deferred_round();
        const bool freed = tree.destroy_freed();
        if (!called && !freed) return;
    }
    log::warn("[engine] deferred calls go on after {} rounds; the rest waits", MOST_ROUNDS);
}

}  // namespace kv
