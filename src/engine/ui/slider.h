#pragma once

#include "engine/ui/control.h"

namespace kv {

// A number that the player sets by dragging a knob along a line.
class Slider : public Control {
public:
    // Steps count from the least value.
    explicit Slider(double least = 0, double most = 100, double step = 1);

    double value() const { return value_; }
    void set_value(double value);  // silently; to the nearest step
    void set_most(double most);    // silently

    Signal<double> changed;  // by the player
    Signal<> drag_ended;

    Widget widget() const override { return Widget::slider; }
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void on_hover(bool inside) override;
    bool keeps_drag(Vec2 way) const override;

protected:
    float content_width() override;
    float content_height(float width) override;

private:
    void follow(Vec2 point);
    Vec2 knob() const { return (*style(Box::grabber))->margins.sum(); }

    const double least_, step_;
    double most_, value_;
    int holder_ = PointerEvent::NONE;
    Vec2 pressed_at_{0, 0};
    bool dragged_ = false;  // along the line
    bool hovered_ = false;
};

}  // namespace kv
