/*
 * Sizes a scroll area by its content, up to a share of the screen's height, and measures again
 * when the screen changes.
 */
#include "kit/fitting_area.h"

#include <algorithm>

#include "engine/ui/ui.h"

namespace kv {

void FittingArea::ready() {
    ui().size_changed.connect(*this, [this] { content_changed(); });
}

float FittingArea::content_height(float width) {
    const float bar = ScrollArea::content_width() - widest();
    float height = 0;
    // The tallest child counts, not the sum.
    for (Control* child : placed()) height = std::max(height, child->needed_height(width - bar));
    return std::min(height, ui().size().y * most_);
}

}  // namespace kv
