/*
 * Keeps a text field to a whole number between 0 and `max_`. Typed text is filtered in `type()`,
 * and every `changed` puts the number back into its range, while `fit()` shrinks the letters until
 * all digits have room.
 */
#include "kit/number_field.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/ui/ui.h"
#include "kit/fitting_text.h"
#include "kit/num_pad.h"

namespace kv {

NumberField::NumberField(std::int64_t value, std::int64_t max) : max_(max) {
    keyboard = TextInput::number;
    selects_on_focus = true;
    set_centred(true);
    set_max(max);
    set_value(value);
    changed.connect(*this, [this] {
        // An empty text is left alone, or the player could never clear the field to type a new
        // number.
        if (!text().empty()) set_value(this->value());
    });
}

void NumberField::ready() {
    NumPad::attach(*this);
    usual_size_ = style(Measure::font_size);
    resized.connect(*this, &NumberField::fit);
}

void NumberField::text_changed() {
    TextField::text_changed();
    fit();
}

void NumberField::fit() {
    constexpr float LEAST = 10;
    if (usual_size_ == 0) return;
    const float room = size().x - inset().sum().x;
    // Always measured from the usual size, so the letters grow again when the number gets shorter.
    if (room > 0)
        set_style(Measure::font_size, fitting_size(ui().fonts(), text(), room, usual_size_, LEAST));
}

void NumberField::type(std::string_view text) {
    constexpr std::string_view DIGITS = "0123456789", MARKS = ".,";
    const auto parts_thousands = [&](std::size_t mark) {
        // A mark counts as a thousands mark only with exactly three digits after it: "12,500"
        // gives 12500, but "12.50" stops at the mark and gives 12.
        return std::min(text.find_first_not_of(DIGITS, mark + 1), text.size()) - mark == 4;
    };
    std::string digits;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (MARKS.find(text[i]) != MARKS.npos && !parts_thousands(i)) break;  // a fraction
        if (DIGITS.find(text[i]) != DIGITS.npos) digits += text[i];
    }
    if (text.empty() || !digits.empty()) TextField::type(digits);
}

std::int64_t NumberField::value() const {
    return std::clamp<std::int64_t>(leading_int(text()), 0, max_);
}

void NumberField::set_value(std::int64_t value) {
    const std::string text = std::to_string(std::clamp<std::int64_t>(value, 0, max_));
    // Returning here leaves the caret where it is.
    if (text == this->text()) return;
    set_text(text);
    caret_to_end();
}

void NumberField::set_max(std::int64_t max) {
    constexpr std::size_t USUAL = 10;       // digits
    max_ = std::max<std::int64_t>(max, 0);  // servers say all kinds of things
    // At least ten digits may be typed even for a small maximum: with 50, "99" is accepted and
    // then becomes 50.
    set_limit(std::max(USUAL, std::to_string(max_).size()));
    if (!text().empty()) set_value(value());
}

}  // namespace kv
