#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/ui/scroll_area.h"
#include "pages/html_node.h"
#include "pages/page_fields.h"
#include "pages/page_request.h"

namespace kv {

struct LaidPage;

// Shows a page of the server, and makes requests of what the player presses on it. It sends
// nothing: that is up to its window, which hears of them.
//
//     auto& view = expand(window.body.make<HtmlView>(), 1, 1);
//     view.requested.connect(*this, &NpcDialog::send);
//     view.show(page.text);
class HtmlView : public ScrollArea {
public:
    struct Form {
        float design = 280;  // width for which the pages are written, in units of their own
        bool fills = false;  // narrow ones are made larger, and stand in the middle
    };
    HtmlView() : HtmlView(Form{}) {}
    explicit HtmlView(const Form& form);
    void ready() override;

    // From its beginning. A window that changes a page first parses it itself: see html_parser.h
    // and html_tree.h.
    void show(std::string_view html);
    void show(HtmlNode page);
    void clear();
    const std::string& title() const { return title_; }  // "" where the page has none
    float height_for(float width) const;                 // of the whole page

    PageFields fields;

    Signal<const PageRequest&> requested;
    Signal<> form_sent;  // after a request that had something filled in
    // A question before an action. On yes, the window calls `run`.
    Signal<const std::string& /*question*/, const std::string& /*action*/> asked;

    // At once, or after the question that `msg` stands for: also what buttons around the page do,
    // and a page that is shown in another way.
    void run(const std::string& action, const std::string& msg = {});
    void open_url(const std::string& url);  // in the browser, once the player agrees

protected:
    float content_width() override { return 0; }  // the page follows the view, never the reverse

private:
    LaidPage laid_out(float width) const;
    void build();
    void follow_width();
    void press(const std::string& action, const std::string& msg);
    void submit(const std::string& field);
    void request(const std::string& action);
    bool scrolls() const;
    bool repeats(const std::string& press);

    const Form form_;
    Column& content_;  // nothing in it is translated
    std::optional<HtmlNode> page_;
    std::string title_;
    float laid_width_ = 0, laid_in_ = 0;  // of the page, and of the view with its bar

    static constexpr std::int64_t NEVER = -1'000'000;
    bool dragged_ = false;
    std::int64_t scrolled_ms_ = NEVER, pressed_ms_ = NEVER;
    std::string pressed_;
};

}  // namespace kv
