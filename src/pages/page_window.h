#pragma once

#include "faces/pages.h"
#include "kit/widgets.h"
#include "kit/window_module.h"
#include "pages/html_view.h"

namespace kv {

struct AuctionFace;
class MobileBoard;

// A window for pages of the server, which hears what the player presses there. A page stands in it
// as it was written, or on a board where that suits it better.
class PageWindow : public WindowModule, public PagesFace {
public:
    PageWindow(Phrase title, GameWindow::Size size, const HtmlView::Form& form);
    void close() override;

    bool awaits_answer() const { return awaits_answer_; }  // to what was pressed on this page

protected:
    bool is_taken(const std::string& html);  // the auction has opened in its place
    void begin_page(const std::string& html, bool on_board);
    void show_money(const std::vector<std::int32_t>& items);
    std::int64_t owned(std::int32_t item) const;  // also what he wears

    // What a page in `from` has asked for. False: the auction has taken it.
    virtual bool send_command(HtmlView& from, const std::string& command);
    virtual void form_sent() {}
    void forget_command();

    HtmlView& view_;
    MobileBoard& board_;  // one of the two is visible
    PushButton& back_;
    Row& money_;

private:
    void listen(HtmlView& view);
    void send(HtmlView& from, const PageRequest& request);
    void ask(HtmlView& from, const std::string& question, const std::string& action);
    AuctionFace* auction() const;
    void offer_auction();
    void return_to_auction();

    PushButton& to_auction_;
    std::string page_, command_;  // shown and sent last; "" for none
    bool awaits_answer_ = false;
    Ref<Node> question_;  // about something on this page
};

}  // namespace kv
