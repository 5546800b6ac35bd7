#pragma once

#include <span>

#include "engine/platform/window.h"
#include "engine/ui/control.h"
#include "engine/ui/edited_text.h"
#include "engine/ui/text_block.h"

namespace kv {

// Text that the player edits: what a field of one line and an area of many have in common.
class TextEntry : public Control {
public:
    TextEntry();

    Signal<> changed;  // by the player; the program may raise it

    void set_text(std::string_view text);
    const std::string& text() const { return edited_.text(); }
    void set_placeholder(Phrase text);
    void set_limit(std::size_t characters);  // 0: none
    void set_read_only(bool on);
    bool read_only() const { return read_only_; }
    bool editing() const { return has_focus() && !read_only_; }  // typed text arrives here

    std::size_t caret() const;  // in characters
    void caret_to_end() { move(text().size()); }
    virtual Rect caret_line() const = 0;  // where it stands, as high as a line
    void select_all();
    std::string_view selected() const { return edited_.selected(); }

    bool selects_on_focus = false;
    bool has_menu = true;                  // after a right click or a long press
    TextInput keyboard = TextInput::text;  // of the system; off: the program brings its own

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void on_key(KeyEvent& event) override;
    void on_text(TextEvent& event) override;
    void on_focus(bool focused) override;
    bool keeps_drag(Vec2) const override { return !touched_; }  // the mouse selects

protected:
    virtual std::size_t place_at(Vec2 point) const = 0;  // the nearest one in the text
    virtual void text_changed() = 0;                     // or its caret or selection
    virtual void show_caret() {}                         // it has moved
    virtual void enter_pressed() = 0;
    virtual bool secret() const { return false; }  // never leaves by the clipboard
    // Where a key moves the caret, if it does.
    virtual std::optional<std::size_t> target(const KeyEvent& key) const;
    void on_language() override;

    // With what the system's input method is composing at the caret.
    std::string shown() const;
    std::size_t shown_caret() const { return edited_.caret() + composed_.size(); }
    const EditedText& edited() const { return edited_; }

    // A line of what is shown, with its selected part and the caret, if it stands there.
    struct Marks {
        std::size_t from, to;
        std::optional<std::size_t> caret;
    };
    void draw_line(Canvas& canvas, Vec2 at, std::string_view line, const Marks& marks) const;
    // The place in a line that is nearest to x.
    std::size_t nearest(std::string_view line, float x) const;
    float width(std::string_view text) const;
    std::size_t fit(std::string_view text, float width) const;
    float line_height() const;

    Sides inset() const { return (*style(Box::normal))->margins; }
    void move(std::size_t to, bool selecting = false);
    virtual void type(std::string_view text);  // as the player does

    TextBlock placeholder_;

private:
    struct Command;
    static std::span<const Command> commands();

    void take_press(bool selecting = false);
    void leave(bool back);
    void erase(KeyEvent key);
    void cut();
    void copy();
    void paste();
    void open_menu(Vec2 screen);
    void call_keyboard();

    EditedText edited_;
    std::string composed_;
    bool read_only_ = false;
    bool just_focused_ = false;  // by a press that lasts
    bool touched_ = false;       // by a finger, not the mouse
    bool twice_ = false;         // pressed in a row
    std::int64_t pressed_ms_ = 0;
    Vec2 pressed_at_{0, 0};    // on the screen
    std::size_t pressed_ = 0;  // in the text
    Timer long_press_;
};

}  // namespace kv
