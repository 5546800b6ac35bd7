/*
 * Shows one message at a time as a button that hides itself after ten seconds or when pressed.
 * show() sets the text, the task and the timer together, replacing those of the message before.
 */
#include "auction/toast.h"

#include <utility>

#include "kit/hud_guest.h"

namespace kv {

AuctionToast::AuctionToast() {
    const auto look = [this](float width) { return [this, width] { set_min_size({width, 60}); }; };
    make<HudGuest>(Vec2(0.5f, 0), Vec2(0, 70), std::vector<Task>{look(420), look(320)});
    set_text_wrap(true);
    for (const Tone tone : {Tone::text, Tone::text_hover, Tone::text_pressed})
        set_style(tone, GOLD);
    const auto box = flat_box({.fill = {0.1f, 0.08f, 0.05f, 0.95f},
                               .border = GOLD.with_alpha(0.8f),
                               .border_width = {1, 1, 1, 1},
                               .radius = {4, 4, 4, 4}},
                              12);
    for (const Box state : {Box::normal, Box::hover, Box::pressed, Box::hover_pressed})
        set_style(state, box);
    set_style(Measure::font_size, 18);
    set_visible(false);
    pressed.connect(*this, [this] {
        set_visible(false);
        // The task is taken out before it runs, so it runs once, and a show() called from within
        // it can set a new one.
        if (const Task task = std::exchange(task_, {})) task();
    });
}

void AuctionToast::show(Phrase text, std::function<void()> when_pressed) {
    constexpr double SHOWN = 10;  // seconds
    set_text(std::move(text));
    task_ = std::move(when_pressed);
    set_visible(true);
    raise();
    // Otherwise the earlier message's timer would hide this one too soon.
    end_.stop();
    end_ = after_real(SHOWN, [this] { set_visible(false); });
}

}  // namespace kv
