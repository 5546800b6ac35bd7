/*
 * Sorts colours by hue, saturation and value, so that looks can retint dark ones and spare
 * accents.
 */
#include "kit/look.h"

namespace kv {

bool is_golden(Colour colour) {
    const Hsv c = colour.hsv();
    return c.saturation > 0.22f && c.saturation < 0.68f && c.value > 0.3f && c.hue >= 0.09f &&
           c.hue <= 0.15f;
}

Colour on_ground(Colour colour, Hsv ground) {
    const Hsv c = colour.hsv();
    if (c.value >= 0.45f || c.saturation >= 0.6f || is_golden(colour)) return colour;
    // Value and alpha are kept, so darker shades stay darker than lighter ones.
    return Colour::of({ground.hue, ground.saturation, c.value}, colour.a);
}

}  // namespace kv
