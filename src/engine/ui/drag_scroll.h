#pragma once

#include "engine/ui/scroll_area.h"

namespace kv {

// Turns a quick drag in a scroll area into scrolling, which runs on after a swing. What is held
// longer before it moves stays with its control, so that items can be dragged out of a list.
class DragScroll : public Object {
public:
    DragScroll(Tree& tree, Ui& ui);

private:
    void press(const PointerEvent& event);
    void move(PointerEvent& event);
    void release(PointerEvent& event);
    bool starts(const PointerEvent& event);
    void run_on();

    Tree& tree_;
    Ui& ui_;
    Ref<ScrollArea> area_;  // under the press
    bool scrolling_ = false;
    Vec2 pressed_at_{0, 0};
    std::int64_t pressed_ms_ = 0, moved_ms_ = 0;
    Vec2 speed_{0, 0};  // of the offset, in units a second
    Connection running_on_;
};

}  // namespace kv
