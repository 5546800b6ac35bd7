#pragma once

#include <string>

#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "login/line_icon.h"

// What the login screen is made of, beside the lobby's theme.
namespace kv {

struct LoginLook {
    static constexpr Colour TEXT_MUTED = Colour::hex(0xa0a4b0), BG_COLOR = Colour::hex(0x13161f);
    static constexpr Colour GREEN = Colour::hex(0x6fdc8c), RED = Colour::hex(0xe06b5b);  // up, down

    struct Frame {
        Colour fill, border;
        float width = 1, radius = 6;
    };
    static StyleBoxPtr box(const Frame& frame, const Sides& margins = 0);
    static StyleBoxPtr glowing_box(const Frame& frame, const Sides& margins = 0);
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

class StatusLabel : public Paragraph {
public:
    StatusLabel();
};

// The one that its panel is about.
class GoldButton : public Button {
public:
    explicit GoldButton(std::string text, std::function<void()> when_pressed = {});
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
