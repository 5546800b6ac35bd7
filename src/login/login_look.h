#pragma once

#include <string>

#include "engine/ui/label.h"
#include "kit/lobby_look.h"
#include "login/line_icon.h"

// What the login screen is made of, beside the lobby's theme.
namespace kv {

struct LoginLook : LobbyLook {
    static constexpr Colour GREEN = Colour::hex(0x6fdc8c), RED = Colour::hex(0xe06b5b);  // up, down
};

// The main one of a screen stands out a little.
class LoginPanel : public Panel {
public:
    explicit LoginPanel(bool main = false);
};

// Between two ornaments.
class TitleRow : public Row {
public:
    explicit TitleRow(std::string text = {});
    void set_text(std::string text) { title_->set_text(std::move(text)); }

private:
    Label* title_;
};

class IconButton : public Button {
public:
    IconButton(LineIcon::Kind icon, std::string text, std::function<void()> when_pressed);
};

void add_divider(Node& parent);

// Buttons below the control yield a little while they are held.
void follow_presses(Control& control);

void fade_in(Control& control, double seconds = 0.22);

}  // namespace kv
