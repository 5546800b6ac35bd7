#pragma once

#include "engine/ui/style.h"
#include "kit/recipe.h"

namespace kv {

// One way for the whole interface to look.
class Look {
public:
    virtual ~Look() = default;

    virtual StyleBoxPtr box(const Recipe& recipe) = 0;  // a new one; null when it has none

    // What becomes of the flat boxes and text colours that screens choose themselves.
    virtual BoxShape adapted(const BoxShape& own) const { return own; }
    virtual Colour adapted_text(Colour text) const { return text; }

    virtual bool draws_crosses() const { return false; }    // of close buttons; others write them
    virtual bool has_bar_textures() const { return true; }  // for gauges
};

// Gold and sand, which looks treat as an accent.
bool is_golden(Colour colour);
// Dark colours with the hue of a look's ground; golden, bright and strong ones stay.
Colour on_ground(Colour colour, Hsv ground);

}  // namespace kv
