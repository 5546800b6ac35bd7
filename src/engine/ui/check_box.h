#pragma once

#include "engine/ui/button.h"

namespace kv {

// A toggle with a mark before its text.
class CheckBox : public Button {
public:
    explicit CheckBox(std::string text = {}, bool on = false);

    Widget widget() const override { return Widget::check_box; }
    void draw(Canvas& canvas) override;

protected:
    Sides inset() const override;
    float content_height(float width) override;

private:
    Vec2 mark() const { return (*style(Box::background))->margins.sum(); }
};

}  // namespace kv
