/*
 * Watches pointer events and, once a frame, decides whether the hovered control or the nearest one
 * around it with a tooltip text has been rested on long enough. The watcher only notes the kind
 * and time of the last event; update() does the showing and hiding.
 */
#include "engine/ui/tooltip.h"

#include <algorithm>

#include "engine/ui/containers.h"
#include "engine/ui/label.h"

namespace kv {
namespace {

struct Bubble : Panel {
    Bubble() { catches = Catch::ignore; }
    Widget widget() const override { return Widget::tooltip; }
};

}  // namespace

Tooltip::Tooltip(Tree& tree, Ui& ui) : ui_(ui), clock_(tree.clock()) {
    ui.input.watchers.connect(*this, [this](const Event& event) {
        const auto* e = std::get_if<PointerEvent>(&event);
        if (!e) return;
        wanted_ = e->kind == PointerEvent::Kind::hover;
        moved_ms_ = clock_.ms();
    });
    tree.frame_start.connect(*this, &Tooltip::update);
}

void Tooltip::update() {
    constexpr std::int64_t REST_MS = 500;
    Control* owner = wanted_ ? ui_.input.hovered() : nullptr;
    while (owner && owner->tooltip().empty()) owner = owner->parent_control();
    // A new owner starts the wait afresh. While the owner stays the same, moving the mouse does
    // not hide a bubble that is already shown.
    if (owner_ != Ref<Control>(owner)) {
        hide();
        owner_ = owner;
        moved_ms_ = clock_.ms();
    }
    if (owner && !shown_ && clock_.ms() - moved_ms_ >= REST_MS) show(*owner);
}

// Below its owner, whose looks and language it takes and with which it goes.
void Tooltip::show(Control& owner) {
    constexpr float WIDEST = 400;
    const Vec2 BELOW_POINTER{12, 20};
    auto& layer = owner.make<CanvasLayer>(CanvasLayer::TOP);
    shown_ = layer;
    auto& bubble = layer.make<Bubble>();
    auto& text = bubble.make<Label>(owner.tooltip());
    // Measured before wrapping is turned on, so this is the natural width: a text of 250 keeps
    // 250, one of 900 gets 400 and wraps.
    const float width = std::min(text.measure().x, WIDEST);
    text.set_wrap(true);
    text.set_min_size({width, 0});

    const Rect place{ui_.input.pointer_position() + BELOW_POINTER, bubble.measure()};
    bubble.set_position(place.clamped_into({{0, 0}, ui_.size()}).at);
}

void Tooltip::hide() {
    if (shown_) shown_->free();
    shown_ = nullptr;
}

}  // namespace kv
