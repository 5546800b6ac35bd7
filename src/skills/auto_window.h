#pragma once

#include "kit/window_module.h"

namespace kv {

// Module "32_autouse": potions that are drunk in time, and shots that go with every blow.
class AutoWindow : public WindowModule {
public:
    AutoWindow();
    void ready() override;
    void open() override;

private:
    class Line;  // one kind of them
    void renew();

    std::vector<Line*> lines_;
    Coalesced renew_{*this, &AutoWindow::renew};
};

}  // namespace kv
