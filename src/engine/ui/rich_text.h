#pragma once

#include "engine/render/runs.h"
#include "engine/ui/control.h"

namespace kv {

// Paragraphs in many looks, with links. As high as its text: in a scroll area it may grow long, and
// only what shows is drawn.
class RichText : public Control {
public:
    explicit RichText(float indent = 0);  // of each paragraph's lines but the first

    Signal<const std::string&> link_pressed;

    void append(std::span<const TextRun> runs);  // see Paragraphs
    void append(const TextRun& run) { append({&run, 1}); }
    void remove_first(std::size_t paragraphs);
    void remove_last(std::size_t paragraphs);
    void clear() { remove_first(count()); }
    std::size_t count() const { return text_.count(); }  // of paragraphs
    const std::string& text(std::size_t paragraph) const { return text_.text(paragraph); }
    std::size_t lines();

    Widget widget() const override { return Widget::rich_text; }
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;

protected:
    float content_height(float width) override;

private:
    Paragraphs text_;
    std::string held_link_;
    int holder_ = PointerEvent::NONE;  // the pointer that holds it
};

}  // namespace kv
