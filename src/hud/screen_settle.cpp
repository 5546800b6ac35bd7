/*
 * Compares the screen and its safe area with those seen last, four times a second and at each size
 * change, and repeats size_changed once they have held still for 0.4 seconds. Coming back to the
 * window repeats it too, after half a second and after two.
 */
#include "hud/screen_settle.h"

#include "core/platform.h"
#include "engine/engine.h"

namespace kv {

void ScreenSettle::ready() {
    constexpr double LOOK_EVERY = 0.25, AWAKE = 0.5, WIDE_AWAKE = 2;  // seconds
    look();
    // The first look merely records the starting state, so the timer it set is stopped.
    settling_.stop();
    every(LOOK_EVERY, [this] { look(); });
    ui().size_changed.connect(*this, [this] {
        if (!telling_) look();
    });
    service<Window>().notice.connect(*this, [this](Notice notice) {
        if (notice != Notice::resumed && notice != Notice::focus_gained) return;
        awake_.stop();
        wide_awake_.stop();
        awake_ = after_real(AWAKE, [this] { tell(); });
        wide_awake_ = after_real(WIDE_AWAKE, [this] { tell(); });
    });
}

void ScreenSettle::look() {
    constexpr double SETTLED_AFTER = 0.4;
    const Rect screen{{0, 0}, ui().size()}, safe = service<Platform>().safe_rect();
    if (screen == screen_ && safe == safe_) return;
    screen_ = screen, safe_ = safe;
    settling_.stop();
    settling_ = after_real(SETTLED_AFTER, [this] { tell(); });
}

void ScreenSettle::tell() {
    // Keeps the signal sent here from leading back into look().
    telling_ = true;
    ui().size_changed.emit();
    telling_ = false;
}

}  // namespace kv
