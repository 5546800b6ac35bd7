#pragma once

#include <functional>

#include "engine/ui/control.h"

namespace kv {

// Pushes up what is written in as long as the system's keyboard would cover the line.
class KeyboardRoom : public Node {
public:
    struct Lifted {
        Control* control;  // null: nothing moves for this field
        float most;        // interface units
    };
    // A made-up height, in interface units, is for machines without such a keyboard.
    KeyboardRoom(std::function<Lifted(const Control& field)> choose, float fake_height)
        : choose_(std::move(choose)), fake_height_(fake_height) {}

    void enter() override { set_updating(true); }
    void update(double dt) override;

private:
    float keyboard_height() const;  // interface units

    const std::function<Lifted(const Control& field)> choose_;
    const float fake_height_;
    Ref<Control> lifted_;
};

// Shows where the made-up keyboard would be.
class FakeKeyboard : public Control {
public:
    explicit FakeKeyboard(float height);
    void draw(Canvas& canvas) override;
};

}  // namespace kv
