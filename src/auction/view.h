#pragma once

#include "auction/auction_window.h"

namespace kv {

class AuctionWindow;

// What a tab of the auction shows, or a part of it: a list of something.
class AuctionView : public Column {
public:
    explicit AuctionView(AuctionWindow& window);

    virtual bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const = 0;
    virtual void refresh() = 0;

protected:
    // In place of the list, perhaps with a button that helps on.
    void show_nothing(Phrase text, Phrase help = {}, Task when_pressed = {});
    void show_something();

    AuctionWindow& window_;
    Auction& auction_;

private:
    Paragraph& nothing_;
    PushButton& help_;
    Task help_task_;
};

}  // namespace kv
