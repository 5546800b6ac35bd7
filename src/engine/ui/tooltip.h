#pragma once

#include "engine/ui/ui.h"

namespace kv {

// Tells what a control is for, once the mouse has rested on it.
class Tooltip : public Object {
public:
    Tooltip(Tree& tree, Ui& ui);

private:
    void update();
    void show(Control& owner);
    void hide();

    Ui& ui_;
    Clock& clock_;
    std::int64_t moved_ms_ = 0;
    bool wanted_ = false;  // not after a press, until the mouse moves
    Ref<Control> owner_;
    Ref<CanvasLayer> shown_;
};

}  // namespace kv
