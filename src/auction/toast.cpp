#include "auction/toast.h"

#include <utility>

#include "kit/first_taps.h"

namespace kv {

AuctionToast::AuctionToast() {
    dock({0.5f, 0}, {0, 70});
    set_min_size({560, 60});
    set_text_wrap(true);
    set_style(Tone::text, GOLD);
    set_style(Measure::font_size, 18);
    set_visible(false);
    pressed.connect(*this, [this] {
        set_visible(false);
        if (const Task task = std::exchange(task_, {})) task();
    });
}

void AuctionToast::show(Phrase text, std::function<void()> when_pressed) {
    constexpr double SHOWN = 10;  // seconds
    set_text(std::move(text));
    task_ = std::move(when_pressed);
    set_visible(true);
    raise();
    ignore_first_taps(*this);
    end_.stop();
    end_ = after_real(SHOWN, [this] { set_visible(false); });
}

}  // namespace kv
