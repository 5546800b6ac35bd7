#pragma once

#include <memory>
#include <vector>

#include "engine/audio/output.h"
#include "engine/base/chance.h"
#include "engine/base/clock.h"
#include "engine/base/scenes.h"
#include "engine/base/schedule.h"
#include "engine/base/tree.h"
#include "engine/base/workers.h"
#include "engine/files/files.h"
#include "engine/net/resolver.h"
#include "engine/platform/environment.h"
#include "engine/platform/process.h"
#include "engine/platform/window.h"
#include "engine/render/graphics.h"
#include "engine/scene/world3d.h"
#include "engine/ui/drag_scroll.h"
#include "engine/ui/tooltip.h"
#include "engine/ui/tween.h"
#include "engine/ui/ui.h"

namespace kv {

// Everything below the game, in the order in which it starts; destructors undo it.
class Engine {
public:
    // What is the machine's, or scripted in a test.
    struct Start {
        Environment environment;
        std::unique_ptr<Process> process;
        std::unique_ptr<Window> window;
        std::unique_ptr<Gpu> gpu;
        std::unique_ptr<Glyphs> fonts;
        Files::Folders folders;
    };
    explicit Engine(Start start);
    ~Engine();

    Environment environment;
    const std::unique_ptr<Process> process;
    const std::unique_ptr<Window> window;
    const std::unique_ptr<Gpu> gpu;
    const std::unique_ptr<Glyphs> fonts;
    Clock clock;
    Chance chance;
    Files files;
    Resolver resolver{clock};
    Schedule schedule{clock};
    Workers workers;  // its last jobs may still defer
    Graphics graphics{*gpu, *fonts, clock, workers, files};
    AudioOutput audio{schedule};
    Tree tree{clock, schedule};
    Scenes scenes{tree};
    Worlds worlds;
    Ui ui{tree, *fonts, graphics.canvas};
    Signal<const std::string&> unsaved;  // path of a file that `Files` could not save
    DragScroll drag_scroll{tree, ui};
    Tooltip tooltip{tree, ui};
    Tweens tweens;

    bool run();    // frames until somebody quits; true: the program is to start again
    void frame();  // one of them

    void quit() { quitting_ = true; }               // after this frame
    void restart_on_exit() { restarting_ = true; }  // whenever that is
    // All nodes leave and all work ends, if they have not; whoever owns their services calls it
    // first.
    void leave();
    void end_now();  // the process ends within this call; settings are saved, no more

    // What a frame consists of, in this order.
    struct Step {
        const char* name;
        void (*run)(Engine&);
        std::int64_t us = 0;  // taken in the last frame
    };
    const std::vector<Step>& steps() const { return steps_; }

private:
    static std::vector<Step> all_steps();
    double calendar_ahead() const;  // of this program's clock, in seconds
    void check_graphics();
    void hand_out_events();
    void end_of_frame();
    void draw();

    std::vector<Step> steps_ = all_steps();
    double calendar_ahead_ = calendar_ahead();
    bool quitting_ = false;
    bool restarting_ = false;
    bool left_ = false;
};

}  // namespace kv
