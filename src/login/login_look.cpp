#include "login/login_look.h"

#include "engine/ui/tween.h"
#include "engine/ui/ui.h"
#include "kit/lobby_ui.h"
#include "kit/recipe.h"

namespace kv {
namespace {

// The flat box gives way to that of the look in force.
StyleBoxPtr marked(StyleBoxPtr box, const Recipe& recipe) {
    box->note = recipe;
    return box;
}

void press_scale(Control& control, float scale) {
    control.pivot = control.size() / 2.0f;
    Tween(control).to(control.scale, Vec2(scale), {0.08});
}

}  // namespace

StyleBoxPtr LoginLook::box(const Frame& frame, const Sides& margins) {
    const float r = frame.radius;
    return flat_box({.fill = frame.fill,
                     .border = frame.border,
                     .border_width = frame.width,
                     .radius = {r, r, r, r}},
                    margins);
}

StyleBoxPtr LoginLook::glowing_box(const Frame& frame, const Sides& margins) {
    StyleBoxPtr made = box(frame, margins);
    made->edit().shape.shadow = LobbyUi::GOLD.with_alpha(0.3f);
    made->edit().shape.shadow_size = 10;
    return made;
}

LoginPanel::LoginPanel(bool main) {
    Colour fill = LobbyUi::PANEL;
    fill.a = main ? 0.9f : 0.82f;
    const auto box = marked(LoginLook::box({fill, LobbyUi::GOLD_DIM.with_alpha(0.6f), 1, 8}, 18),
                            WindowBox{0.9f, 16});
    BoxShape& shape = box->edit().shape;
    if (main) shape.border_width.top = 2;
    shape.shadow = BLACK.with_alpha(0.45f);
    shape.shadow_size = 18;
    set_style(Box::panel, box);
}

TitleRow::TitleRow(std::string text) : Row(12, Align::centre) {
    const auto ornament = [this](LineIcon::Kind kind) {
        expand(make<LineIcon>(kind, LobbyUi::GOLD_DIM, 0.0f)).set_min_size({24, 12});
    };
    ornament(LineIcon::ORNAMENT_LEFT);
    title_ = &make<Label>(std::move(text), 24, LobbyUi::GOLD);
    ornament(LineIcon::ORNAMENT_RIGHT);
}

StatusLabel::StatusLabel() : Paragraph("", 18, LoginLook::TEXT_MUTED) { set_align(Align::centre); }

GoldButton::GoldButton(std::string text, std::function<void()> when_pressed)
    : Button(std::move(text), std::move(when_pressed)) {
    constexpr Colour INK = Colour::hex(0x1c1508), GREY{0.55f, 0.55f, 0.55f};
    constexpr Colour PALE_GOLD = Colour::hex(0xf4d99a), DARK_GOLD = Colour::hex(0xb8934a);
    const auto dress = [this](Box slot, Colour fill, Colour border, BoxState state) {
        set_style(slot, marked(LoginLook::box({fill, border}, {16, 6, 16, 6}), ButtonBox{state}));
    };
    dress(Box::normal, LobbyUi::GOLD, PALE_GOLD, BoxState::cta);
    dress(Box::hover, PALE_GOLD, WHITE, BoxState::cta);
    dress(Box::pressed, DARK_GOLD, PALE_GOLD, BoxState::pressed);
    dress(Box::disabled, {0.16f, 0.16f, 0.17f}, {0.3f, 0.3f, 0.3f}, BoxState::disabled);
    for (const Tone tone : {Tone::text, Tone::text_hover, Tone::text_focus}) set_style(tone, INK);
    set_style(Tone::text_pressed, WHITE);
    set_style(Tone::text_disabled, GREY);
    set_style(Measure::font_size, 23);
    set_min_size({0, 52});
}

IconButton::IconButton(LineIcon::Kind icon, std::string text, std::function<void()> when_pressed)
    : Button({}, std::move(when_pressed)) {
    auto& row = make<Row>(10);
    row.make<LineIcon>(icon, LobbyUi::GOLD, 22.0f);
    row.make<Label>(std::move(text), 18, LobbyUi::TEXT);
    set_min_size({0, 44});
}

void add_divider(Node& parent) {
    parent.make<LineIcon>(LineIcon::LINE, LobbyUi::GOLD_DIM.with_alpha(0.5f), 0.0f)
        .set_min_size({0, 3});
}

void follow_presses(Control& control) {
    control.ui().button_down.connect(control, [&control](Button& button) {
        if (!button.is_below(control)) return;
        press_scale(button, 0.96f);
        button.up.connect(
            button, [&button] { press_scale(button, 1); }, Once::yes);
    });
}

void fade_in(Control& control, double seconds) {
    control.tint.a = 0;
    Tween(control).to(control.tint.a, 1, {seconds});
}

}  // namespace kv
