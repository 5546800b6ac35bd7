#pragma once

#include "pages/page_fields.h"
#include "pages/page_layout.h"

namespace kv {

class PagePress;

// A page that was laid out. It draws what only stands there, and holds what can be pressed or
// filled in.
class PageSheet : public Control {
public:
    // The tree from which the page was made outlives its use. Whatever can be filled in is added to
    // the fields.
    PageSheet(LaidPage page, PageFields& fields);
    void ready() override;

    Signal<const HtmlNode&> pressed;       // a link or button
    Signal<const std::string&> submitted;  // the field of this name, by Enter

    const LaidPage& page() const { return page_; }
    void draw(Canvas& canvas) override;

private:
    Rect place_of(const PageItem& item) const;
    void draw(Canvas& canvas, const PageItem& item);

    void dress_fields();
    void add(std::unique_ptr<Control> control, const PageItem& item);
    void add_press(std::unique_ptr<PagePress> press, const PageItem& item);
    void add_link(const PageItem& item);
    void add_button(const PageItem& item);
    void add_input(std::unique_ptr<Control> input, const PageItem& item);
    void add_field(const PageItem& item);
    void add_options(const PageItem& item);

    const LaidPage page_;
    PageFields& fields_;
    std::size_t served_ = 0;  // items that have their controls
};

}  // namespace kv
