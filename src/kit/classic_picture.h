#pragma once

#include "kit/recipe.h"
#include "kit/ui_draw.h"

// What the classic look draws itself.
namespace kv {

struct TitleStrip {
    explicit TitleStrip(float asked);
    float height, left, right;  // widths of the ends, which are not stretched
    Image draw() const;
};

Image classic_close(float size, BoxState state);

}  // namespace kv
