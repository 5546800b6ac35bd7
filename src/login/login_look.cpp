/*
 * Builds the panels, title rows, buttons and dividers of the login screen from lobby colours and
 * line icons, and animates controls with short tweens. The constructors do the whole setup; the
 * free functions work on controls made elsewhere. Press feedback hangs on the ui's common button
 * signal, not on single buttons.
 */
#include "login/login_look.h"

#include "engine/ui/tween.h"
#include "engine/ui/ui.h"
#include "kit/lobby_ui.h"

namespace kv {
namespace {

// The pivot is taken from the size at this moment, so the button shrinks about its middle even
// after a new layout.
void press_scale(Control& control, float scale) {
    control.pivot = control.size() / 2.0f;
    Tween(control).to(control.scale, Vec2(scale), {0.08});
}

}  // namespace

LoginPanel::LoginPanel(bool main) {
    Colour fill = LobbyUi::PANEL;
    fill.a = main ? 0.9f : 0.82f;
    const auto box = LoginLook::marked(
        LoginLook::box({fill, LobbyUi::GOLD_DIM.with_alpha(0.6f), 1, 8}, 18), WindowBox{0.9f, 16});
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
    // One handler serves all buttons below the control, also those made later.
    control.ui().button_down.connect(control, [&control](Button& button) {
        if (!button.is_below(control)) return;
        press_scale(button, 0.96f);
        // Once::yes drops the handler after one release; otherwise they would pile up with each
        // press.
        button.up.connect(
            button, [&button] { press_scale(button, 1); }, Once::yes);
    });
}

void fade_in(Control& control, double seconds) {
    control.tint.a = 0;
    Tween(control).to(control.tint.a, 1, {seconds});
}

}  // namespace kv
