#pragma once

#include "kit/window_module.h"

namespace kv {

class BarModel;
class ScrollArea;
class Wrap;

// All that the player can have his character do, by its kind. A press
// carries it out, or puts it on the shortcut bar.
class ActionsWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "74_macros_actions";

    ActionsWindow();
    void open() override;
    void close() override;
    void ready() override;

private:
    void place();
    void fill();
    void press(std::int32_t action, const std::string& name);
    void assign(bool on);  // the next press

    BarModel* bar_ = nullptr;  // of the shortcut bar
    ScrollArea* area_;
    Wrap* tiles_;
    Button* assigning_;
    Label* hint_;
    int tab_ = 0;
};

}  // namespace kv
