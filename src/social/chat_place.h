#pragma once

#include <string>

#include "engine/ui/control.h"
#include "kit/hud_layout.h"
#include "social/chat_panel.h"
#include "social/system_strip.h"

namespace kv {

class HudGuest;

// Where the chat lies on the screen: clear of the shortcut bar and above the system's keyboard.
// While it is collapsed, its latest lines and a button stay; in its compact form only the button.
class ChatPlace : public Control {
public:
    ChatPlace();
    void ready() override;
    void update(double dt) override;

    ChatPanel& panel;
    SystemStrip& strip;
    Signal<> changed;  // there is room for other lines

    bool is_expanded() const { return expanded_; }
    bool is_covered() const;  // by a window, where lines of the system come
    bool is_above_keyboard() const { return keyboard_ > 0; }
    void set_expanded(bool on);
    void set_compact(bool on);
    float top() const;  // y of the screen

    // In the compact form: what was said last.
    void show_bubble(const std::string& text, Colour colour);

private:
    Rect room() const;  // of the screen, that the HUD may use
    ChatPanel::Form form();
    float bottom() const;
    float highest() const;
    float expanded_width() const;
    Vec2 open_spot(int spot);
    void lay_out();
    void place_panel();
    HudGuest& make_strip_place();
    void place_strip();
    Rect shortcuts() const;
    void keep_clear();
    void choose_spot();
    void watch_keyboard();
    void set_keyboard(float height);
    void set_background();

    HudGuest& strip_place_;
    Button *open_, *round_, *bubble_;
    bool expanded_ = false, compact_ = false;
    Vec2 strip_corner_{0, 0};  // on the screen, the lower left one
    Rect bar_;                 // of shortcuts, as planned for the right hand
    float fit_width_ = 520, highest_ = 8;
    static constexpr int ABOVE_PANEL = 2;     // the first spot there
    int spot_ = 0;                            // of the button in use
    float keyboard_ = 0, read_keyboard_ = 0;  // interface units; 0: it is down
    double bubble_left_ = 0;                  // seconds
};

}  // namespace kv
