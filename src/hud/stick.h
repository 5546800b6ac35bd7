#pragma once

#include "engine/ui/control.h"

namespace kv {

// A thumb stick on the screen: a ring, and a knob that goes where the finger goes that holds it.
class Stick : public Control {
public:
    Stick();

    enum class Kind : std::uint8_t {
        fixed,
        floating,  // its ring comes to the finger
        dynamic,   // and follows it
    };
    void set_kind(Kind kind);

    static constexpr float RADIUS = 72, EDGE = 2 * (RADIUS + 14);  // of the whole control

    // To the right and down, no longer than 1; nothing while nobody holds it.
    Vec2 value() const { return value_; }
    bool is_held_by(int pointer) const { return holder_ == pointer && holder_ != NOBODY; }
    Signal<> released;  // or the finger was lost

    // Events of any control that the finger may come down on. Only one finger counts.
    void hear(PointerEvent& event, bool comes_to_finger);
    void let_go();

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override { hear(event, false); }

private:
    void follow(Vec2 finger);

    static constexpr int NOBODY = PointerEvent::NONE;
    Kind kind_ = Kind::fixed;
    int holder_ = NOBODY;
    std::optional<Vec2> centre_;  // where a finger has placed the ring
    Vec2 value_{0, 0};
};

}  // namespace kv
