#pragma once

#include "kit/window_module.h"

namespace kv {

// Potions that are drunk in time, and shots that go with every blow.
class AutoWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "32_autouse";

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
