/*
 * Makes the flat boxes of the screens outside the world and the golden button that wears them.
 * Each of the button's boxes carries a recipe as its note, beside the flat drawing it has by
 * itself. Once ready, the button also listens for Enter keys left unhandled, and presses itself if
 * it is shown, enabled and uncovered.
 */
#include "kit/lobby_look.h"

#include "engine/ui/ui.h"
#include "kit/lobby_ui.h"

namespace kv {

StyleBoxPtr LobbyLook::box(const Frame& frame, const Sides& margins) {
    const float r = frame.radius;
    return flat_box({.fill = frame.fill,
                     .border = frame.border,
                     .border_width = frame.width,
                     .radius = {r, r, r, r}},
                    margins);
}

StyleBoxPtr LobbyLook::glowing_box(const Frame& frame, const Sides& margins) {
    StyleBoxPtr made = box(frame, margins);
    made->edit().shape.shadow = LobbyUi::GOLD.with_alpha(0.3f);
    made->edit().shape.shadow_size = 10;
    return made;
}

StyleBoxPtr LobbyLook::marked(StyleBoxPtr box, const Recipe& recipe) {
    box->note = recipe;
    return box;
}

GoldButton::GoldButton(std::string text, std::function<void()> when_pressed, float height,
                       float font_size)
    : Button(std::move(text), std::move(when_pressed)) {
    using Look = LobbyLook;
    // The margins are the same for each state, so the text does not shift when the box changes.
    const auto dress = [this](Box slot, Colour fill, Colour border, BoxState state) {
        set_style(slot, Look::marked(Look::box({fill, border}, {16, 6, 16, 6}), ButtonBox{state}));
    };
    dress(Box::normal, LobbyUi::GOLD, Look::PALE_GOLD, BoxState::cta);
    dress(Box::hover, Look::PALE_GOLD, WHITE, BoxState::cta);
    dress(Box::pressed, Look::DARK_GOLD, Look::PALE_GOLD, BoxState::pressed);
    dress(Box::disabled, {0.16f, 0.16f, 0.17f}, {0.3f, 0.3f, 0.3f}, BoxState::disabled);
    // The boxes of the enabled states are all some shade of gold, so one dark ink suits these five
    // tones.
    for (const Tone tone : {Tone::text, Tone::text_hover, Tone::text_focus, Tone::text_pressed,
                            Tone::text_hover_pressed})
        set_style(tone, Look::INK);
    set_style(Tone::text_disabled, Look::GREY);
    set_style(Measure::font_size, font_size);
    set_min_size({0, height});
}

void GoldButton::ready() {
    ui().input.listen_unhandled(*this, [this](Event& event) {
        auto* key = std::get_if<KeyEvent>(&event);
        const bool enter = key && (key->key == Key::enter || key->key == Key::keypad_enter);
        if (!enter || !key->pressed || key->repeat || disabled() || !shown()) return;
        // Returning before the key is marked as taken leaves it to others.
        if (ui().hit(screen_rect().centre()) != this) return;  // a window lies upon it
        // Taken even if the press is refused below, so a quick second Enter goes no further.
        key->taken = true;
        constexpr int TWICE_MS = 300;  // a second press is not meant for what has come meanwhile
        const std::int64_t now = tree().clock().ms();
        // The time is stored for a refused press too, so the gap counts from the last Enter. After
        // a pause, Enters at 1000, 1200 and 1400 ms press once, and one at 1701 presses again.
        if (now - std::exchange(entered_ms_, now) > TWICE_MS) press();
    });
}

}  // namespace kv
