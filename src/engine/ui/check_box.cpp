/*
 * A toggling button whose left inset is widened by the mark and a gap, so that Button's measuring
 * and drawing leave room for the mark.
 */
#include "engine/ui/check_box.h"

#include <algorithm>

namespace kv {

CheckBox::CheckBox(std::string text, bool on) : Button(std::move(text)) {
    set_toggle(true);
    set_on(on);
    set_text_align(Align::start);
}

Sides CheckBox::inset() const {
    Sides sides = Button::inset();
    sides.left += mark().x + style(Measure::gap);
    return sides;
}

float CheckBox::content_height(float width) {
    return std::max(Button::content_height(width), mark().y + Button::inset().sum().y);
}

void CheckBox::draw(Canvas& canvas) {
    Button::draw(canvas);
    // Takes Button's inset, not the widened one: the mark stands in the room which that adds.
    const Rect box{{Button::inset().left, (size().y - mark().y) / 2}, mark()};
    style(Box::background)->draw(canvas, box);
    if (is_on()) style(Box::fill)->draw(canvas, box);
}

}  // namespace kv
