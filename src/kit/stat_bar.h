#pragma once

#include <string>

#include "engine/ui/control.h"

namespace kv {

// How much there is of something: life, experience. Takes new values in every frame if need be.
class StatBar : public Control {
public:
    explicit StatBar(Colour colour, float font_size = 14);

    void set_colour(Colour colour);
    void set_value(double value, double max);
    double ratio() const;  // from 0 to 1

    // In place of the numbers; "-": none at all.
    void set_text(std::string text);
    std::string shown_text() const;

    void draw(Canvas& canvas) override;

private:
    void draw_text(Canvas& canvas);

    Colour colour_;
    double value_ = 0, max_ = 1;
    std::string text_;
};

}  // namespace kv
