#pragma once

#include <string>

#include "engine/base/flow.h"
#include "engine/base/workers.h"
#include "engine/ui/canvas_layer.h"

namespace kv {

class Column;
class Control;
class Label;
class ProgressBar;

// Hides the whole screen while something is on its way to it, and takes the pointer.
class LoadingCover : public CanvasLayer {
public:
    explicit LoadingCover(const Node& from);  // any node in the tree

    Control& screen;
    Column& column;  // in the lower half; what a maker adds follows the bar

    // Named by the headline, with a place for the per cent; while empty, it just loads.
    std::string work;

    void restart();                  // from an empty bar
    void set_progress(float share);  // the bar glides there, and never back

    void update(double dt) override;

private:
    Column& lay_out(const Node& from);

    Label& headline_;
    ProgressBar& bar_;
    float share_ = 0;
    double dots_in_ = 0;  // seconds to their next change
    int dots_ = 0;
};

// Changes the scene two frames later, or when what it needs has been read. Until then the player
// sees the cover, and not a frozen game.
Flow change_scene_covered(Node& from, std::string scene, Job reading = {});

}  // namespace kv
