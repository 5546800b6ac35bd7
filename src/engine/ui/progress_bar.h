#pragma once

#include <algorithm>

#include "engine/ui/control.h"

namespace kv {

// How far something is. May be set in every frame.
class ProgressBar : public Control {
public:
    void set_share(float share) {                       // from 0 to 1
        share = share > 0 ? std::min(share, 1.0f) : 0;  // 0 of 0 is no number
        if (std::exchange(share_, share) != share) redraw();
    }
    float share() const { return share_; }

    Widget widget() const override { return Widget::progress_bar; }
    void draw(Canvas& canvas) override {
        const auto back = style(Box::background);
        back->draw(canvas, area());
        if (share_ <= 0) return;
        Rect full = area().shrunk((*back)->margins);
        full.size.x = std::max(full.size.x * share_, full.size.y);  // round ends stay round
        style(Box::fill)->draw(canvas, full);
    }

private:
    float share_ = 0;
};

}  // namespace kv
