#pragma once

#include "engine/ui/control.h"

namespace kv {

class Particles;

// Night, sparks that rise, and the logo.
class LoginBackdrop : public Control {
public:
    // Where the logo rests, counted from the middle of the screen's top.
    inline static const Sides LOGO{-220, 26, 220, 215};

    void ready() override;
    void update(double dt) override;

    float content_shift = 0;  // of all that lies before it; the logo goes with that

private:
    void add_sparks();

    Ref<Particles> sparks_;
    Control* logo_ = nullptr;
    Vec2 drift_{0, 0};  // away from the pointer
    double time_ = 0;   // seconds
};

}  // namespace kv
