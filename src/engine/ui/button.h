#pragma once

#include <functional>
#include <memory>

#include "engine/ui/containers.h"
#include "engine/ui/text_block.h"

namespace kv {

class Button;

// Toggle buttons of which one at most is on. A press on that one changes nothing.
struct ButtonGroup {
    Ref<Button> on;
};

// Pressed by any finger, the left mouse button or code. Its children lie on it: small buttons among
// them take their own presses. A listener may free the button.
class Button : public Padding {
public:
    explicit Button(Phrase phrase = {}, std::function<void()> when_pressed = {});

    Signal<> down;                  // a pointer came down on it
    Signal<> pressed;               // and was let go inside
    Signal<> up;                    // let go anywhere, or lost; exactly once for each `down`
    Signal<PointerEvent&> dragged;  // moves while it is held

    void set_text(Phrase phrase);
    const std::string& text() const { return block_.text(); }
    const std::string& shown_text() { return block_.shown(*this); }
    void set_text_align(Align x);
    void set_text_wrap(bool on);
    void set_ellipsis(bool on);
    // Left of the text, no wider than this; 0: as large as the button allows.
    void set_icon(TexturePtr icon, float width = 0);

    void set_disabled(bool disabled);
    bool disabled() const { return disabled_; }
    bool held() const { return holder_ != PointerEvent::NONE; }

    void set_toggle(bool toggles) { toggles_ = toggles; }
    void set_group(std::shared_ptr<ButtonGroup> group);
    void set_on(bool on);  // silently
    bool is_on() const { return on_; }

    // Runs the listeners, whatever state it is in; flips no toggle.
    void press() { pressed.emit(); }

    Widget widget() const override { return Widget::button; }
    std::size_t reads() const override;
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void on_key(KeyEvent& event) override;
    void on_hover(bool inside) override;
    void on_focus(bool focused) override { redraw(); }

protected:
    Sides inset() const override { return (*style(Box::normal))->margins; }
    float content_width() override;
    float content_height(float width) override;
    void on_language() override;

    struct Look {
        Box box;
        Tone text;
    };
    Look look() const;  // by its state

private:
    void let_go(bool inside);
    void lose();
    void click();

    TextBlock block_;
    TexturePtr icon_;
    float icon_width_ = 0;
    std::shared_ptr<ButtonGroup> group_;
    int holder_ = PointerEvent::NONE;  // the pointer that holds it
    bool held_inside_ = false;
    bool hovered_ = false, disabled_ = false, toggles_ = false, on_ = false;
};

}  // namespace kv
