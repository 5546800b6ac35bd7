/*
 * Runs the program frame by frame. The constructor hands the services to the tree and wires window
 * events to the user interface; from then on run() repeats a fixed list of steps that work on the
 * same members. Quitting and restarting are flags which run() reads between frames, so a frame
 * that has begun goes on to its last step. leave() takes the nodes, jobs and pending writes down
 * in order while the members they use still exist.
 */
#include "engine/engine.h"

#include <cmath>
#include <utility>

#include "engine/base/log.h"

namespace kv {

// Members without an entry here are built by their initialisers in the class, in order of
// declaration: graphics takes *gpu and *fonts, so these must stay declared before it.
Engine::Engine(Start start)
    : environment(std::move(start.environment)),
      process(std::move(start.process)),
      window(std::move(start.window)),
      gpu(std::move(start.gpu)),
      fonts(std::move(start.fonts)),
      files(start.folders) {
    tree.provide(*this);
    tree.provide(environment);
    tree.provide(*process);
    tree.provide(*window);
    tree.provide(chance);
    tree.provide(workers);
    tree.provide(files);
    tree.provide(graphics);
    tree.provide<Glyphs>(*fonts);
    tree.provide(resolver);
    tree.provide(audio);
    tree.provide(graphics.textures);
    tree.provide(tweens);
    tree.provide(worlds);
    // The signal goes out in a deferred round, not from within the call that reports the failure.
    // The path is copied because the reference may be gone by then.
    files.failed = [this](const std::string& path) {
        schedule.defer(ui, [this, path] { unsaved.emit(path); });
    };
    // Connected before set_pixels(), so that a change of size made there already reaches the
    // worlds.
    ui.size_changed.connect(ui, [this] { worlds.screen = ui.size(); });
    ui.set_pixels(window->size());
    window->event.connect(ui, [this](Event& event) { ui.receive(event); });
}

// Nodes leave while everything still stands: the scene first, then the others, last first.
void Engine::leave() {
    // The destructor calls this again after an explicit call; the flag makes the second one do
    // nothing.
    if (std::exchange(left_, true)) return;
    tree.leaving.emit();
    scenes.leave();
    tree.clear();
    workers.finish([this] { graphics.textures.serve_queue(); });
    files.finish_writing();  // it may still tell of a failure
}

Engine::~Engine() { leave(); }

bool Engine::run() {
    while (!quitting_) frame();
    return restarting_;
}

void Engine::end_now() {
    // Unlike leave(), this neither clears the tree nor waits for the workers, and left_ stays as
    // it is.
    tree.leaving.emit();
    files.finish_writing();
    process->end_now();
}

void Engine::frame() {
    for (Step& step : steps_) {
        const auto start = clock.us();
        step.run(*this);
        step.us = clock.us() - start;
    }
}

// Whatever is "deferred", "on the next frame" or "once drawn" hangs on this order.
std::vector<Engine::Step> Engine::all_steps() {
    // Tweens and worlds move after the updates, so they build on what this frame's updates have
    // set. Sound goes by real_dt(), the rest by dt().
    return {
        {"clock", [](Engine& e) { e.clock.begin_frame(); }},
        {"due calls", [](Engine& e) { e.schedule.begin_frame(); }},
        {"events", [](Engine& e) { e.hand_out_events(); }},
        {"timers", [](Engine& e) { e.schedule.run_timers(); }},
        {"next-frame calls", [](Engine& e) { e.schedule.run_next_frame_calls(); }},
        {"frame start", [](Engine& e) { e.tree.frame_start.emit(); }},
        {"fixed tick", [](Engine& e) { e.tree.fixed_tick.emit(); }},
        {"updates", [](Engine& e) { e.tree.update(e.clock.dt()); }},
        {"motion",
         [](Engine& e) {
             e.tweens.update(e.clock.dt());
             e.worlds.animate(e.clock.dt());
         }},
        {"end of frame", [](Engine& e) { e.end_of_frame(); }},
        {"last layout", [](Engine& e) { e.ui.lay_out(); }},
        {"before draw", [](Engine& e) { e.tree.before_draw.emit(); }},
        {"worlds", [](Engine& e) { e.worlds.prepare(); }},
        {"draw", [](Engine& e) { e.draw(); }},
        {"sound", [](Engine& e) { e.audio.update(e.clock.real_dt()); }},
        {"show",
         [](Engine& e) {
             if (!e.window->minimised()) e.window->show();
         }},
        {"after draw", [](Engine& e) { e.tree.after_draw.emit(); }},
        {"frame cap", [](Engine& e) { e.clock.wait_for_next_frame(); }},
    };
}

double Engine::calendar_ahead() const {
    // Stays the same while both clocks run: at Unix time 1000 with 5,000,000 us on the clock it is
    // 995.
    return clock.unix_time() - static_cast<double>(clock.us()) / 1e6;
}

// Some drivers forget what the card held while the machine slept, and phones may take it away from
// a game that is not on the screen.
void Engine::check_graphics() {
    if (graphics.remembers()) return;
    log::error("[engine] the graphics card has lost all pictures: the program starts again");
    restart_on_exit();
    quit();
}

void Engine::hand_out_events() {
    // Only the calendar goes on while the machine sleeps.
    const double ahead = calendar_ahead();
    // After 60 seconds of sleep the difference is 60 larger than the one stored, which is over the
    // limit of 1. Setting the calendar by hand does the same, in either direction, and costs no
    // more than a check.
    if (std::abs(ahead - std::exchange(calendar_ahead_, ahead)) > 1) check_graphics();
    for (Event& event : window->poll()) {
        window->event.emit(event);
        const auto* notice = std::get_if<Notice>(&event);
        if (!notice) continue;
        window->notice.emit(*notice);
        if (*notice == Notice::close_asked) quit();
        if (*notice == Notice::paused) audio.set_paused(true);
        if (*notice == Notice::resumed) {
            audio.set_paused(false);
            // A short pause need not move the calendar by a second, so a return checks the card in
            // any case.
            check_graphics();
        }
    }
}

// Deferred calls may lay out, defer and free again, so this goes in rounds.
void Engine::end_of_frame() {
    constexpr int MOST_ROUNDS = 8;
    // Rounds 0 to 7 run deferred calls and destroy freed nodes; round 8 only lays out and looks
    // whether work is left. Even when it gives up, the layout thus includes the last calls that
    // ran.
    for (int round = 0;; ++round) {
        ui.lay_out();
        if (!schedule.has_deferred() && !tree.has_freed()) return;
        if (round == MOST_ROUNDS) break;
        schedule.run_deferred_round();
        tree.destroy_freed();
    }
    log::warn("[engine] deferred calls go on after {} rounds; the rest waits", MOST_ROUNDS);
}

void Engine::draw() {
    if (window->minimised()) return graphics.skip_frame();
    graphics.begin_frame(window->size());
    graphics.begin_screen();
    ui.draw();
    graphics.end_frame();
}

}  // namespace kv
