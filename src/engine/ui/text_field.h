#pragma once

#include "engine/ui/text_entry.h"

namespace kv {

// One line to fill in.
class TextField : public TextEntry {
public:
    explicit TextField(Phrase placeholder = {}) { set_placeholder(std::move(placeholder)); }

    Signal<> submitted;  // by Enter, once for each press

    void set_masked(bool on);
    void set_centred(bool on);
    void set_clear_button(bool on);  // seen while there is something to clear

    Rect caret_line() const override { return area(); }
    Widget widget() const override { return Widget::text_field; }
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void on_key(KeyEvent& event) override;

protected:
    std::size_t place_at(Vec2 point) const override;
    void type(std::string_view text) override;
    void text_changed() override { redraw(); }
    void enter_pressed() override { submitted.emit(); }
    bool secret() const override { return masked_; }
    float content_width() override { return inset().sum().x; }
    float content_height(float width) override;

private:
    // What stands in the field: the text, or a dot for each letter.
    std::string visible() const;
    std::size_t visible_place(std::size_t place) const;  // of a place in `shown`

    bool clearable() const { return clears_ && !read_only() && !text().empty(); }
    Rect clear_button() const { return {{size().x - size().y, 0}, {size().y, size().y}}; }
    Rect room() const;  // of the text
    float text_start(std::string_view seen) const;
    void follow_caret(std::string_view line);

    bool masked_ = false, centred_ = false, clears_ = false;
    bool clearing_ = false;       // its button is held
    std::size_t first_seen_ = 0;  // of a text that is too long for the field
};

}  // namespace kv
