#pragma once

#include "engine/render/fonts.h"

namespace kv {

// The largest size at which a text needs no more than this width, but not below the least.
inline float fitting_size(Fonts& fonts, std::string_view text, float width, float size,
                          float least) {
    while (size > least && fonts.width(text, size) > width) --size;
    return size;
}

}  // namespace kv
