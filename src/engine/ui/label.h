/*
 * Shows a phrase, with the measuring, wrapping and drawing left to a text block. The label passes
 * the block its own style and area and decides what a change calls for: new contents, wrapping or
 * language may alter the size and report changed content, while alignment needs just a new
 * drawing. A paragraph is the same label with wrapping switched on.
 */
#pragma once

#include "engine/ui/control.h"
#include "engine/ui/sight.h"
#include "engine/ui/text_block.h"

namespace kv {

class Label : public Control {
public:
    explicit Label(Phrase phrase = {}) : block_(std::move(phrase)) {}
    Label(Phrase phrase, float size, Colour colour) : Label(std::move(phrase)) {
        set_style(Measure::font_size, size);
        set_colour(colour);
    }

    void set_text(Phrase phrase) {
        // Setting the same phrase again reports no change, so callers may do it often.
        if (block_.set(std::move(phrase))) content_changed();
    }
    // Needs at least one value, so that a call with a text alone goes to the overload above.
    template <class... A>
    requires(sizeof...(A) > 0) void set_text(std::string pattern, const A&... values) {
        set_text(Phrase(std::move(pattern), values...));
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
    // Uses the words as last shown, because shown_text() is not const and can't be called here.
    std::size_t reads() const override { return Sight::words(block_.last_shown()); }
    void draw(Canvas& canvas) override { block_.draw(*this, canvas, area(), text_style()); }

protected:
    float content_width() override { return block_.width(*this, text_style()); }
    float content_height(float width) override { return block_.height(*this, text_style(), width); }
    void on_language() override {
        // The block has to know of the new language before the label is measured again.
        block_.language_changed();
        content_changed();
    }

private:
    TextBlock block_;
};

// Text that goes on in further lines where its width ends.
class Paragraph : public Label {
public:
    explicit Paragraph(Phrase phrase = {}) : Label(std::move(phrase)) { set_wrap(true); }
    Paragraph(Phrase phrase, float size, Colour colour) : Label(std::move(phrase), size, colour) {
        set_wrap(true);
    }
};

}  // namespace kv
