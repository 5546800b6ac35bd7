#pragma once

#include "engine/ui/scroll_area.h"

namespace kv {

// As high as its content, up to a part of the screen; then it scrolls.
class FittingArea : public ScrollArea {
public:
    explicit FittingArea(float most) : most_(most) {}
    void ready() override;

protected:
    float content_height(float width) override;

private:
    const float most_;  // of the screen's height
};

}  // namespace kv
