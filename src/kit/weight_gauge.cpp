/*
 * Draws the load as a bar with its numbers, in one of four levels. show only stores the two values
 * and asks for a redraw; percentage, level, picture and text are worked out anew in draw.
 */
#include "kit/weight_gauge.h"

#include <algorithm>
#include <cmath>

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {

void WeightGauge::show(std::int32_t load, std::int32_t most) {
    load_ = load, most_ = most;
    redraw();
}

void WeightGauge::draw(Canvas& canvas) {
    struct Level {
        double percent;  // at most
        Colour colour;
    };
    constexpr std::array LEVELS{
        Level{50, Colour::hex(0xd8c040)}, Level{66.66, Colour::hex(0xe0a030)},
        Level{80, Colour::hex(0xe07020)}, Level{INFINITY, Colour::hex(0xc82020)}};
    // Without a known limit there is no bar and the text is a dash. 100.0 makes the sum a double,
    // so large loads don't overflow.
    const double percent = most_ > 0 ? 100.0 * load_ / most_ : 0;
    canvas.rect(area(), BLACK.with_alpha(0.7f));
    if (percent > 0) {
        // Finds the first level whose limit is not below the percentage: exactly 50 is still the
        // first, 70 the third, with picture 3. The infinite last limit guarantees a hit.
        const auto level =
            std::ranges::lower_bound(LEVELS, percent, {}, &Level::percent) - LEVELS.begin();
        const auto picture =
            service<UiStyle>().tex(fill("ZrUI_CH3.PlayerStatusWnd.ps_weightbar%d", level + 1));
        Rect full = area();
        // At 120 percent the bar stops at full width, while the text still says 120.0%.
        full.size.x *= static_cast<float>(std::min(percent / 100, 1.0));
        picture ? canvas.texture(picture, full) : canvas.rect(full, LEVELS[level].colour);
    }
    canvas.frame(area(), BLACK);
    const std::string text =
        most_ > 0 ? fill("%s / %s  (%.1f%%)", group_digits(load_), group_digits(most_), percent)
                  : "—";
    canvas.text({0, size().y / 2 + 5}, text, {.size = 15, .outline = 3}, size().x, Align::centre);
}

}  // namespace kv
