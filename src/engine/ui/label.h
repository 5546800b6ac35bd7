#pragma once

#include "engine/ui/control.h"
#include "engine/ui/text_block.h"

namespace kv {

class Label : public Control {
public:
    explicit Label(std::string text = {}) : block_(std::move(text)) {}
    Label(std::string text, float size, Colour colour) : Label(std::move(text)) {
        set_style(Measure::font_size, size);
        set_colour(colour);
    }

    void set_text(std::string text) {
        if (block_.set_text(std::move(text))) content_changed();
    }
    const std::string& text() const { return block_.text(); }
    const std::string& shown_text() { return block_.shown(*this); }

    void set_colour(Colour colour) { set_style(Tone::text, colour); }
    void set_align(Align x, Align y = Align::centre) {
        block_.align_x = x, block_.align_y = y;
        redraw();
    }
    void set_wrap(bool on, int most_lines = 0) {
        block_.wraps = on, block_.most_lines = most_lines;
        content_changed();
    }
    void set_ellipsis(bool on) {
        block_.ellipsis = on;
        content_changed();
    }

    Widget widget() const override { return Widget::label; }
    void draw(Canvas& canvas) override { block_.draw(*this, canvas, area(), text_style()); }

protected:
    float content_width() override { return block_.width(*this, text_style()); }
    float content_height(float width) override { return block_.height(*this, text_style(), width); }
    void on_language() override {
        block_.language_changed();
        content_changed();
    }

private:
    TextBlock block_;
};

// Text that goes on in further lines where its width ends.
class Paragraph : public Label {
public:
    explicit Paragraph(std::string text = {}) : Label(std::move(text)) { set_wrap(true); }
    Paragraph(std::string text, float size, Colour colour) : Label(std::move(text), size, colour) {
        set_wrap(true);
    }
};

}  // namespace kv
