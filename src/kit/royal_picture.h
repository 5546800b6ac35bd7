#pragma once

#include <functional>
#include <string>

#include "kit/recipe.h"
#include "kit/ui_draw.h"

namespace kv {

// A box of the royal look: a picture whose middle is stretched.
struct RoyalPicture {
    std::string key;  // equal ones show the same
    std::function<Image()> draw;
    Sides patch;     // its borders
    Sides margins;   // to the content
    float glow = 0;  // lies outside of the control
};

// Pictures are twice as fine as the units in which the interface is laid out.
constexpr float ROYAL_DENSITY = 2;

RoyalPicture royal_picture(const Recipe& recipe);

}  // namespace kv
