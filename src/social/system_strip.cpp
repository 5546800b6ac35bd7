/*
 * Keeps up to three recent lines on a panel for ten seconds after the newest, then fades and
 * clears them together; while covered, lines still collect and run out unseen.
 */
#include "social/system_strip.h"

#include <algorithm>

#include "core/power.h"
#include "engine/ui/rich_text.h"
#include "kit/ui_style.h"
#include "social/chat_log.h"

namespace kv {

SystemStrip::SystemStrip() : Panel(UiStyle::panel(0.25f, 6, false)), text_(make<RichText>()) {
    catches = text_.catches = Catch::ignore;
    text_.set_style(Measure::outline, 5);
    set_visible(false);
}

void SystemStrip::show(const ChatLine& line) {
    constexpr std::size_t MOST = 3;
    constexpr double SECONDS = 10;
    text_.append({.text = line.text, .colour = line.colour, .size = 15});
    if (text_.count() > MOST) text_.remove_first(text_.count() - MOST);
    left_ = SECONDS;
    tint.a = 1;
    set_visible(!covered_);
    set_updating(true);
}

void SystemStrip::forget() {
    text_.clear();
    left_ = 0;
    set_visible(false);
    set_updating(false);
}

void SystemStrip::cover(bool on) {
    covered_ = on;
    set_visible(!covered_ && left_ > 0);
}

void SystemStrip::update(double dt) {
    constexpr double FADING = 1.5;  // seconds
    // Time stops while the world is covered, so lines don't expire behind it.
    if (!service<Power>().world.covered) left_ -= dt;
    // Opaque until 1.5 seconds remain, then linear: 0.75 left gives an alpha of 0.5.
    tint.a = static_cast<float>(std::clamp(left_ / FADING, 0.0, 1.0));
    if (left_ <= 0) forget();
}

}  // namespace kv
