#pragma once

#include "engine/ui/control.h"

namespace kv {

// Pushes a screen up as long as the system's keyboard would cover the field that is written in.
class KeyboardRoom : public Node {
public:
    // A made-up height, in interface units, is for machines without such a keyboard.
    KeyboardRoom(Control& screen, float fake_height) : screen_(screen), fake_height_(fake_height) {}

    void enter() override { set_updating(true); }
    void update(double dt) override;

private:
    float keyboard_height() const;  // interface units
    float wanted() const;

    Control& screen_;
    const float fake_height_;
};

// Shows where the made-up keyboard would be.
class FakeKeyboard : public Control {
public:
    explicit FakeKeyboard(float height);
    void draw(Canvas& canvas) override;
};

}  // namespace kv
