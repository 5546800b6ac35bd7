/*
 * Draws and drives the special controls around the shortcut bar. Round buttons share one way of
 * painting and of testing touches, on which the lock only adds its picture. The modifier button
 * writes to InputModifiers and reads the result back on each update, so a finger and a keyboard
 * work on the same state. The target button compares its state before and after each pointer event
 * and tells a tap from a long hold when the finger is lifted.
 */
#include "skills/bar_buttons.h"

#include <glm/geometric.hpp>

#include "engine/base/tree.h"
#include "engine/render/texture.h"
#include "kit/lock_pictures.h"
#include "kit/palette.h"
#include "net/input_modifiers.h"

namespace kv {
namespace {

StyleBoxPtr rounded(Colour fill, Colour border, float radius) {
    return flat_box({.fill = fill,
                     .border = border,
                     .border_width = 2,
                     .radius = {radius, radius, radius, radius}});
}

}  // namespace

HintLine::HintLine() : Label("", 20, GOLD) {
    set_style(Measure::outline, 6);
    set_align(Align::centre);
}

// The backdrop is as wide as the text plus 16 on either side: 100 of text in a label 400 wide
// gives a box of 132 that starts at x = 134. It is painted first so that the words lie on top, and
// left out when there are none.
void HintLine::draw(Canvas& canvas) {
    constexpr float MARGIN = 16, ROUND = 8;
    const Vec2 room{content_width() + 2 * MARGIN, size().y};
    if (!shown_text().empty())
        canvas.box({{(size().x - room.x) / 2, 0}, room},
                   {.fill = BLACK.with_alpha(0.85f), .radius = {ROUND, ROUND, ROUND, ROUND}});
    Label::draw(canvas);
}

DiscButton::DiscButton(std::string text, std::function<void()> when_pressed, float font_size,
                       Colour fill, Colour border)
    : Button(std::move(text), std::move(when_pressed)), fill_(fill), border_(border) {
    set_style(Measure::font_size, font_size);
    // Empty boxes take the place of the usual ones, so that Button::draw adds no rectangle over
    // the disc.
    for (const Box state : {Box::normal, Box::hover, Box::pressed, Box::hover_pressed})
        set_style(state, std::make_shared<StyleBox>());
}

// The radius comes from the width alone, so the button is expected to be square. While held, its
// fill is lighter.
void DiscButton::draw(Canvas& canvas) {
    const float radius = size().x / 2;
    canvas.disc(area().centre(), radius - 1, held() ? fill_.lightened(0.25f) : fill_);
    canvas.ring(area().centre(), radius - 1.5f, border_, 2);
    Button::draw(canvas);
}

// Touches in the corners of the square, outside the circle, do not count. Round buttons can
// therefore stand close together without taking each other's touches.
bool DiscButton::contains(Vec2 local) const {
    return glm::distance(local, area().centre()) <= size().x / 2;
}

void LockButton::show(bool locked) {
    pictures_ = lock_pictures(*this, locked);
    set_tooltip(locked ? "Панель умений закреплена - нажмите, чтобы перетаскивать ярлыки"
                       : "Закрепить панель умений");
    redraw();
}

void LockButton::draw(Canvas& canvas) {
    DiscButton::draw(canvas);
    // Fits the picture, in its own proportions, into the area shrunk by a quarter of the width,
    // which keeps it off the ring.
    if (const TexturePtr& picture = pictures_.at(look().box))
        canvas.texture(picture, aspect_fit(picture->size(), area().shrunk(size().x / 4)));
}

// --- Ctrl and Shift ---

ModifierButton::ModifierButton(Key key)
    : SlotButton(key == Key::ctrl ? "CTRL" : "SHIFT"), key_(key) {
    set_toggle(true);
    set_style(Measure::font_size, 14);
    set_tooltip(key == Key::ctrl ? "Принудительная атака и применение умений"
                                 : "Атака и умения без подбегания");
    for (const Box state : {Box::pressed, Box::hover_pressed})
        set_style(state, rounded(Colour::hex(0x685224), GOLD, 6));
    for (const Tone state : {Tone::text_pressed, Tone::text_hover_pressed}) set_style(state, WHITE);
}

void ModifierButton::ready() {
    auto& modifiers = service<InputModifiers>();
    // Switching off must clear the key's state as well. If the key still counted as down, the next
    // update() would show the button as pressed again.
    pressed.connect(*this, [this, &modifiers] {
        (key_ == Key::ctrl ? modifiers.ctrl : modifiers.shift) = is_on();
        if (is_on()) return;
        key_ == Key::ctrl ? modifiers.clear_ctrl_key() : modifiers.clear_shift_key();
    });
    set_updating(true);
}

void ModifierButton::update(double /*dt*/) {
    const auto& modifiers = service<InputModifiers>();
    // Overwrites the toggle on each update, so the shared state decides how the button looks,
    // whoever changed it.
    set_on(key_ == Key::ctrl ? modifiers.ctrl_pressed() : modifiers.shift_pressed());
}

// --- targets ---

TargetButton::TargetButton() : SlotButton("Цель") {
    second_tap = SecondTap::always;
    set_style(Measure::font_size, 16);
    set_tooltip("Касание - следующая цель, удержание - ассист");
    for (const Box state : {Box::normal, Box::hover})
        set_style(state, rounded({0.08f, 0.12f, 0.17f, 0.92f}, Colour::hex(0x6aa6d9), 8));
    set_style(Tone::text, Colour::hex(0xcfe3f5));
}

// Nothing is sent while the finger is down: the time is measured when it is lifted. Down at 1000
// ms and up at 1300 is a tap, up at 1450 or later is a long hold. A cancelled press sends neither
// signal.
void TargetButton::on_pointer(PointerEvent& event) {
    constexpr int LONG_MS = 450;
    const bool was_held = held();
    SlotButton::on_pointer(event);
    const std::int64_t now = tree().clock().ms();
    if (!was_held && held()) down_ms_ = now;
    if (was_held && !held() && !event.cancelled)
        (now - down_ms_ < LONG_MS ? tapped : held_long).emit();
}

}  // namespace kv
