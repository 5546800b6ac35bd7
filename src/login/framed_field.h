#pragma once

#include "engine/ui/containers.h"
#include "engine/ui/text_field.h"
#include "login/line_icon.h"

namespace kv {

// A text field with an icon before it, and room for more behind it, in one frame.
class FramedField : public Padding {
public:
    FramedField(LineIcon::Kind kind, std::string placeholder);

    Row& row;
    LineIcon& icon;
    TextField& field;

    void ready() override;
    Widget widget() const override { return Widget::text_field; }
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;

private:
    Sides inset() const override { return {12, 3, 8, 3}; }
};

}  // namespace kv
