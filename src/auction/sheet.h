#pragma once

#include <string>

#include "auction/auction.h"
#include "kit/modal.h"
#include "kit/widgets.h"

namespace kv {

class AuctionWindow;

// Lies over the auction's window: something that is on sale, or what an order still has to know.
// One at a time, see `AuctionWindow::open_sheet`. A tap beside it closes it.
class AuctionSheet : public ModalWindow {
public:
    AuctionSheet(AuctionWindow& window, Phrase title);

    virtual void refresh() {}               // an order has begun or ended
    virtual void take_bag() { refresh(); }  // it has changed
    // A good result of its order closes it, a bad one is read in it.
    void take_result(const Auction::Result& result);
    void press_order();  // if that is possible

    void on_pointer(PointerEvent& event) override;

protected:
    // A tile with the item, and a line below its name.
    Paragraph& make_head(std::int32_t item, Phrase name, Phrase note = {});  // that line
    // Gives the order of this name. Below the content, always in sight. While such an order is
    // under way it reads "Ждём ответа...".
    void make_order_button(const char* order, std::function<void()> when_pressed);
    void show_order(Phrase idle, bool possible);
    void say_sum(Phrase text, Colour colour);  // above its button
    void complain(Phrase text);

    AuctionWindow& window_;
    Auction& auction_;
    Column& body_;
    Paragraph &sum_, &complaint_;
    Row& foot_;
    Ref<Node> question_;  // about the order; it ends when that is out of date

private:
    Button* button_ = nullptr;
    std::string order_;
    bool under_way_ = false;   // one of its kind, perhaps of an earlier sheet
    bool given_ = false;       // here, and without a result
    bool closes_pad_ = false;  // the press beside it, which then does no more
};

// "Вы получите 950 кест после налога 5%"
std::string proceeds_text(const Node& from, std::int64_t sum, const AuctionConfig& config);

// How many the player may have on sale, and whether he has as many.
struct AuctionLimit {
    std::string text;
    bool reached;
};
enum class Own : std::uint8_t { lots, packages, orders };
AuctionLimit limit_of(const Node& from, Own kind, const Auction& auction);

// "Сумма больше 2 000 000 000 кест - она идёт слитками: ..."; "" for a smaller one.
std::string bar_text(const Node& from, std::int64_t sum, std::int32_t currency,
                     const AuctionConfig& config);

}  // namespace kv
