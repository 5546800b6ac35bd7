#pragma once

#include "engine/base/clock.h"
#include "engine/base/scenes.h"
#include "engine/base/schedule.h"
#include "engine/base/tree.h"
#include "engine/base/workers.h"
#include "engine/files/files.h"

namespace kv {

// Everything below the game, in the order in which it starts; destructors undo it.
class Engine {
public:
    explicit Engine(const Files::Folders& folders);
    ~Engine();

    Clock clock;
    Workers workers;
    Files files;
    Schedule schedule{clock};
    Tree tree{clock, schedule};
    Scenes scenes{tree};

    void run();    // frames until somebody quits
    void frame();  // one of them
    void quit() { quitting_ = true; }

private:
    void end_of_frame();

    bool quitting_ = false;
};

}  // namespace kv
