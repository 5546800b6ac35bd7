#include "kit/first_taps.h"

#include "engine/ui/ui.h"

namespace kv {

void ignore_first_taps(Control& appeared) {
    constexpr double UNTIL_SEEN = 0.3;  // seconds
    const auto ignore = [&appeared](Event& event) {
        auto* e = std::get_if<PointerEvent>(&event);
        if (!e || e->kind != PointerEvent::Kind::down) return;
        const Control* hit = appeared.ui().hit(e->screen);
        e->taken |= hit && (hit == &appeared || hit->is_below(appeared));
    };
    Connection taps = appeared.ui().input.hooks.connect(appeared, ignore);
    appeared.after_real(UNTIL_SEEN, [taps]() mutable { taps.cut(); });
}

}  // namespace kv
