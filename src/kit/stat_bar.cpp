/*
 * Draws a bar that is filled from the left by the share of a value in its maximum, with a text
 * across its middle. The setters compare before they store and ask for a redraw only after a real
 * change, which makes calls in every frame cheap. Drawing takes the style's pictures for the
 * colour, or plain rectangles when there are none.
 */
#include "kit/stat_bar.h"

#include <algorithm>
#include <utility>

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/ui_style.h"

namespace kv {

StatBar::StatBar(Colour colour, float font_size) : colour_(colour) {
    set_min_size({0, 18});
    set_style(Measure::font_size, font_size);
    set_style(Measure::outline, 3);
    set_style(Tone::text, WHITE);
}

void StatBar::set_colour(Colour colour) {
    // `exchange` stores the new colour and gives back the old one to compare.
    if (std::exchange(colour_, colour) != colour) redraw();
}

void StatBar::set_value(double value, double max) {
    if (value == value_ && max == max_) return;
    value_ = value, max_ = max;
    redraw();
}

// A maximum of zero or less gives an empty bar instead of a division by zero; 150 of 100 counts as
// 1.
double StatBar::ratio() const { return max_ > 0 ? std::clamp(value_ / max_, 0.0, 1.0) : 0; }

void StatBar::set_text(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    redraw();
}

std::string StatBar::shown_text() const {
    constexpr float LOWEST_WITH_TEXT = 12;
    if (text_ == "-" || size().y < LOWEST_WITH_TEXT) return "";
    return text_.empty() ? fill("%d / %d", value_, max_) : text_;
}

void StatBar::draw(Canvas& canvas) {
    Rect full = area();
    full.size.x *= static_cast<float>(ratio());
    if (const auto pictures = service<UiStyle>().bar_textures(colour_)) {
        canvas.texture(pictures->back, area());
        canvas.texture(pictures->fill, full);
    } else {
        constexpr float GLOSS = 0.35f;  // of the height
        canvas.rect(area(), colour_.darkened(0.75f).with_alpha(0.85f));
        canvas.rect(full, colour_);
        canvas.rect({full.at, full.size * Vec2(1, GLOSS)}, WHITE.with_alpha(0.12f));
    }
    canvas.frame(area(), BLACK.with_alpha(0.9f));
    draw_text(canvas);
}

void StatBar::draw_text(Canvas& canvas) {
    const TextStyle look = text_style();
    const Fonts& fonts = ui().fonts();
    const float ascent = fonts.ascent(look.size, look.face);
    const float descent = fonts.descent(look.size, look.face);
    // The height given is that of the baseline: a bar 18 high with ascent 13 and descent 3 has it
    // at 14, so the text reaches from 1 to 17.
    canvas.text({0, (size().y + ascent - descent) / 2}, shown_text(), look, size().x,
                Align::centre);
}

}  // namespace kv
