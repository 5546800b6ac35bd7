#pragma once

#include "faces/item.h"
#include "faces/meetings.h"
#include "kit/window_module.h"
#include "trade/trade_messages.h"

namespace kv {

class List;
class ModalFrame;
struct MessageNumber;

// Gives things to another player for others of his. Both have to confirm it.
class TradeWindow : public WindowModule, public TradeFace {
public:
    TradeWindow();
    void ready() override;

    void request_trade(std::int32_t obj) override;
    void close() override;  // leaves the trade

private:
    void take_invitation(const TradeInvitation& invitation);
    void take_start(const TradeStart& start);
    void take_own_offer(const OwnOffer& offer) { add(mine_, offer.item); }
    void take_partner_offer(const PartnerOffer& offer) { add(theirs_, offer.item); }
    void take_rest(const TradeRest& rest);
    void take_confirmation(const PartnerConfirmed&);
    void take_end(const TradeEnd& end);
    void take_message(const MessageNumber& message);

    void add(Items& offers, const ItemRecord& item);
    void offer(std::int32_t obj);
    void confirm();
    void forget();  // the trade is over
    bool locked() const { return i_confirmed_ || partner_confirmed_; }

    void redraw();
    void show_items(List& list, const Items& items);
    void show_status();

    std::int32_t partner_ = 0;   // 0: there is no trade
    Items bag_, mine_, theirs_;  // what is left to give, and what is given
    bool i_confirmed_ = false, partner_confirmed_ = false;
    std::int64_t confirmed_ms_ = 0;
    std::string refusal_;  // of the last confirmation
    Ref<ModalFrame> count_form_;
    Coalesced redraw_{*this, &TradeWindow::redraw};

    List *bag_list_ = nullptr, *my_list_ = nullptr, *partner_list_ = nullptr;
    Label *partner_title_ = nullptr, *status_ = nullptr;
    Button* confirm_ = nullptr;
};

}  // namespace kv
