/*
 * Holds what auction lists share: the window, the auction, and a notice with an optional button in
 * place of an empty list.
 */
#include "auction/view.h"

namespace kv {

AuctionView::AuctionView(AuctionWindow& window)
    : window_(window),
      auction_(window.auction),
      nothing_(make<Paragraph>("", 19, DIM)),
      help_(make<PushButton>("", [this] { help_task_(); })) {
    set_sizing({.expand_x = 1, .expand_y = 1});
    nothing_.set_align(Align::centre);
    help_.set_sizing({.x = Fill::centre});
    show_something();
}

void AuctionView::show_nothing(Phrase text, Phrase help, Task when_pressed) {
    if (auction_.requests.awaits("list")) return show_something();  // it may still come
    nothing_.set_visible(true);
    nothing_.set_text(std::move(text));
    help_.set_visible(!help.empty());
    help_.set_text(std::move(help));
    help_task_ = std::move(when_pressed);
}

void AuctionView::show_something() {
    nothing_.set_visible(false);
    help_.set_visible(false);
}

}  // namespace kv
