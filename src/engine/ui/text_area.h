/*
 * Declares a text field whose lines stand on a page of their own inside a scroll area. The page
 * asks its owner for its height and its drawing, so text, caret and lines stay in the outer class.
 * The key and pointer handling comes from TextEntry, which reaches the lines through the
 * overridden hooks.
 */
#pragma once

#include <vector>

#include "engine/ui/scroll_area.h"
#include "engine/ui/text_entry.h"

namespace kv {

// Text of many lines, wrapped at words; it scrolls.
class TextArea : public TextEntry {
public:
    explicit TextArea(std::string placeholder = {});

    Rect caret_line() const override;
    void draw(Canvas& canvas) override;
    Widget widget() const override { return Widget::text_area; }
    bool places_children() const override { return true; }
    bool fits_children() const override { return false; }

protected:
    std::size_t place_at(Vec2 point) const override;
    std::optional<std::size_t> target(const KeyEvent& key) const override;
    void text_changed() override;
    void show_caret() override;
    void enter_pressed() override { type("\n"); }
    void arrange() override { place(scroll_, area().shrunk(inset())); }

private:
    // The text itself, as high as its lines.
    struct Page : Control {
        explicit Page(TextArea& owner);
        bool keeps_drag(Vec2 way) const override { return owner.keeps_drag(way); }
        void draw(Canvas& canvas) override { owner.draw_lines(canvas, seen()); }
        float content_height(float width) override;

        using Control::content_changed;
        TextArea& owner;
    };

    void wrap(float width);
    void draw_lines(Canvas& canvas, const Rect& seen);
    std::size_t line_of(std::size_t place) const;
    std::size_t start_of(std::size_t line) const {
        // Holds only while the line is a view into wrapped_; a line with text of its own would
        // give a meaningless number.
        return lines_[line].text.data() - wrapped_.data();
    }
    Rect caret_on_page() const;
    std::size_t place_on_page(Vec2 point) const;

    ScrollArea& scroll_ = make<ScrollArea>();
    // Made inside scroll_, so it has to be declared after it.
    Page& page_ = scroll_.make<Page>(*this);

    std::string wrapped_;                         // what is shown
    // Begins with one empty line, so that line_of() works before the first wrap. It views wrapped_
    // and so must follow it here.
    std::vector<TextLine> lines_{{wrapped_, 0}};  // of it
    float width_ = 0;
    TextStyle look_;
};

}  // namespace kv
