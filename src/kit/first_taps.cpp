/*
 * Swallows pointer presses for a moment by marking them as taken in an input hook. The two entry
 * points differ in what they guard and in whose lifetime the hook is tied to.
 */
#include "kit/first_taps.h"

#include "engine/base/tree.h"
#include "engine/ui/ui.h"

namespace kv {
namespace {

// `concerns` tells of a place on the screen whether its taps are meant.
void ignore_taps(Node& owner, Ui& ui, std::function<bool(Vec2)> concerns) {
    constexpr double UNTIL_SEEN = 0.3;  // seconds
    const auto ignore = [concerns = std::move(concerns)](Event& event) {
        auto* e = std::get_if<PointerEvent>(&event);
        // With |= a press that is already taken stays so.
        if (e && e->kind == PointerEvent::Kind::down) e->taken |= concerns(e->screen);
    };
    Connection taps = ui.input.hooks.connect(owner, ignore);
    owner.after_real(UNTIL_SEEN, [taps]() mutable { taps.cut(); });
}

}  // namespace

void ignore_first_taps(Control& appeared) {
    ignore_taps(appeared, appeared.ui(), [&appeared](Vec2 at) {
        const Control* hit = appeared.ui().hit(at);
        return hit && (hit == &appeared || hit->is_below(appeared));
    });
}

void ignore_first_taps_below(Control& question) {
    // The question is about to close, so the root owns the hook, and its rectangle is copied while
    // it still has one.
    ignore_taps(question.tree().root(), question.ui(),
                [place = question.screen_rect()](Vec2 at) { return place.contains(at); });
}

}  // namespace kv
