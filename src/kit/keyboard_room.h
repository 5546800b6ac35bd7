#pragma once

#include <functional>

#include "engine/ui/control.h"

namespace kv {

// Of the system's keyboard while somebody writes, in interface units; 0: there is none.
float keyboard_height(const Node& from);

// Pushes up what is written in as long as the system's keyboard would cover the line. Machines
// without such a keyboard can pretend to have one: TYV_FAKE_KB is its height in interface units.
class KeyboardRoom : public Node {
public:
    struct Lifted {
        Control* control;                // null: nothing moves for this field
        float most;                      // interface units
        const Control* frame = nullptr;  // of the field: stays in sight with it
    };
    explicit KeyboardRoom(std::function<Lifted(const Control& field)> choose)
        : choose_(std::move(choose)) {}

    float fake_height() const { return fake_height_; }  // 0: none

    void enter() override;
    void update(double dt) override;

private:
    const std::function<Lifted(const Control& field)> choose_;
    float fake_height_ = 0;
    Ref<Control> lifted_;
};

// Shows where the made-up keyboard would be.
class FakeKeyboard : public Control {
public:
    explicit FakeKeyboard(float height);
    void draw(Canvas& canvas) override;
};

}  // namespace kv
