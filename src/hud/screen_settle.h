#pragma once

#include "kit/module.h"

namespace kv {

// Tells everybody of the screen's size once more when it has settled.
// Phones change it in steps, and their safe area without a word.
class ScreenSettle : public Module {
public:
    static constexpr std::string_view MODULE = "03_screen_settle";

    void ready() override;

private:
    void look();
    void tell();

    Rect screen_, safe_;  // as seen last
    Timer settling_, awake_, wide_awake_;
    bool telling_ = false;
};

}  // namespace kv
