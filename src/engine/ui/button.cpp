/*
 * Draws a button with icon and text, and turns pointer, key and hover events into its signals. The
 * pointer that comes down is kept in holder_ and is the only one heeded until it lets go or is
 * cancelled. A release inside goes through click, which flips a toggle and then emits pressed. The
 * look is worked out from the state at each draw, so a change of state needs only a redraw, while
 * new text or a new icon goes through content_changed because the needed size may differ.
 */
#include "engine/ui/button.h"

#include <algorithm>
#include <cassert>

#include "engine/render/texture.h"
#include "engine/ui/picture.h"
#include "engine/ui/ui.h"

namespace kv {

namespace {

// An amount, a page: who taps twice goes two steps.
SecondTap second_tap_of(const std::string& text) {
    static constexpr std::string_view STEPS[]{"+", "−", "-", "<", ">", "‹", "›", "◀",
                                              "▶", "▲", "▼", "←", "→", "↑", "↓"};
    std::string sign = text;
    // Digits are dropped before the comparison, so "+10" counts as a step like "+". Anything else
    // left over, even a space, makes it an ordinary button.
    std::erase_if(sign, [](char c) { return c >= '0' && c <= '9'; });
    return std::ranges::find(STEPS, sign) == std::end(STEPS) ? SecondTap::never : SecondTap::always;
}

}  // namespace

Button::Button(Phrase phrase, std::function<void()> when_pressed) : block_(std::move(phrase)) {
    catches = Catch::stop;
    second_tap = second_tap_of(text());
    block_.align_x = Align::centre;
    if (when_pressed) pressed.connect(*this, std::move(when_pressed));
}

// --- what it shows ---

void Button::set_text(Phrase phrase) {
    if (!block_.set(std::move(phrase))) return;
    second_tap = second_tap_of(text());
    content_changed();
}

void Button::set_text_align(Align x) {
    block_.align_x = x;
    redraw();
}

void Button::set_text_wrap(bool on) {
    block_.wraps = on;
    content_changed();
}

void Button::set_ellipsis(bool on) {
    block_.ellipsis = on;
    content_changed();
}

void Button::set_icon(TexturePtr icon, float width) {
    if (icon == icon_ && width == icon_width_) return;
    icon_ = std::move(icon), icon_width_ = width;
    content_changed();
}

void Button::on_language() {
    block_.language_changed();
    content_changed();
}

float Button::content_width() {
    const float gap = icon_ && !block_.text().empty() ? style(Measure::gap) : 0;
    // An icon of width 0 adds only the gap to the need, since it takes its size from the room at
    // drawing.
    const float own = icon_width_ + gap + block_.width(*this, text_style());
    // Padding's width holds the inset already, so the inset is added to the button's own content
    // only.
    return std::max(own + inset().sum().x, Padding::content_width());
}

float Button::content_height(float width) {
    const Vec2 margins = inset().sum();
    const float text =
        block_.text().empty() ? 0 : block_.height(*this, text_style(), width - margins.x);
    // The icon is reckoned as high as it is wide.
    return std::max({text + margins.y, icon_width_ + margins.y, Padding::content_height(width)});
}

Button::Look Button::look() const {
    if (disabled_) return {Box::disabled, Tone::text_disabled};
    // A held button whose pointer has slid outside looks released, as letting go there would not
    // press it.
    const bool down = on_ || (held() && held_inside_);
    // Whoever has set a pressed look alone means it for the mouse, too.
    const auto either = [this](auto with_mouse, auto pressed) {
        // With an own style for Box::pressed and none for Box::hover_pressed the former is taken;
        // with both or neither it stays Box::hover_pressed.
        return has_own_style(pressed) && !has_own_style(with_mouse) ? pressed : with_mouse;
    };
    if (down && hovered_)
        return {either(Box::hover_pressed, Box::pressed),
                either(Tone::text_hover_pressed, Tone::text_pressed)};
    if (down) return {Box::pressed, Tone::text_pressed};
    if (hovered_) return {Box::hover, Tone::text_hover};
    return {Box::normal, has_focus() ? Tone::text_focus : Tone::text};
}

void Button::draw(Canvas& canvas) {
    const Look now = look();
    style(now.box)->draw(canvas, area());
    if (has_focus()) style(Box::focus)->draw(canvas, area());

    Rect room = area().shrunk(inset());
    if (icon_) {
        const bool alone = block_.text().empty();
        // With width 0, in a room of 100 by 20, an icon alone gets 100 and one beside text gets
        // 20.
        const float width = icon_width_ > 0 ? icon_width_ : alone ? room.size.x : room.size.y;
        Rect place{room.at, {width, room.size.y}};
        if (alone) place.at.x += (room.size.x - width) / 2;
        canvas.texture(icon_, aspect_fit(icon_->size(), place));
        if (!alone) room = room.shrunk({width + style(Measure::gap), 0, 0, 0});
    }
    block_.draw(*this, canvas, room, text_style(now.text));
}

std::size_t Button::reads() const { return Sight::words(block_.last_shown()); }

// --- how it is pressed ---

void Button::on_pointer(PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    if (!event.presses()) return;
    if (event.kind == Kind::down && !disabled_ && !held()) {
        holder_ = event.pointer;
        held_inside_ = true;
        redraw();
        ui().button_down.emit(*this);
        return down.emit();
    }
    // This also drops a second finger that comes down while the first still holds the button.
    if (event.pointer != holder_) return;
    if (event.kind == Kind::up) return event.cancelled ? lose() : let_go(contains(event.local));
    if (event.kind != Kind::move) return;
    const bool inside = contains(event.local);
    // The exchange gives the former value, so moves redraw only when the pointer crosses the
    // border.
    if (std::exchange(held_inside_, inside) != inside) redraw();
    dragged.emit(event);
}

void Button::let_go(bool inside) {
    const Ref<Button> self = *this;
    // Cleared before the click, so that listeners of pressed find the button no longer held.
    holder_ = PointerEvent::NONE;
    redraw();
    if (inside) click();
    // A listener of pressed may have freed the button; then nothing more is emitted.
    if (self) up.emit();
}

// Somebody hides, disables or frees it at this moment: nobody else should act in between, and a
// freed button tells nothing at all.
void Button::lose() {
    holder_ = PointerEvent::NONE;
    redraw();
    defer([this] { up.emit(); });
}

void Button::click() {
    // The button that is on in a group stays on, yet pressed is still emitted. The flip comes
    // first, so listeners read the new state.
    if (toggles_ && !(on_ && group_)) set_on(!on_);
    pressed.emit();
}

void Button::on_key(KeyEvent& event) {
    const bool presses = event.key == Key::enter || event.key == Key::space;
    // A disabled button leaves the key untaken.
    if (!presses || !event.pressed || disabled_) return;
    event.taken = true;
    click();
}

void Button::on_hover(bool inside) {
    hovered_ = inside;
    redraw();
}

void Button::set_disabled(bool disabled) {
    if (disabled == disabled_) return;
    disabled_ = disabled;
    if (disabled && in_tree()) ui().input.cancel_below(*this);
    redraw();
}

void Button::set_group(std::shared_ptr<ButtonGroup> group) {
    // Joining while on would leave the group's entry without this button, and a second one could
    // then be on beside it.
    assert(!on_);
    group_ = std::move(group);
    toggles_ = true;
}

void Button::set_on(bool on) {
    // Also keeps a button that is already off from clearing the group's entry for another one.
    if (on == on_) return;
    // The other goes off first because its set_on clears the group's entry: with A on, switching B
    // on empties the entry through A, then B writes itself into it.
    if (on && group_ && group_->on) group_->on->set_on(false);
    if (group_) group_->on = on ? this : nullptr;
    on_ = on;
    redraw();
}

}  // namespace kv
