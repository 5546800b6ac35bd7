#pragma once

#include "auction/sheet.h"
#include "kit/amount_picker.h"

namespace kv {

class Slider;

// Something on sale: what it is, what it costs, and how much of it the player buys. His own he
// takes back.
class LotSheet : public AuctionSheet {
public:
    LotSheet(AuctionWindow& window, const AuctionLot& lot);
    void refresh() override;
    bool is_own() const { return lot_.mine; }

private:
    void add_facts(Column& parent);
    void add_augmentation(Column& parent);
    void add_picker(Column& parent);
    void add_buttons();

    bool picks_count() const { return amount_ != nullptr; }
    std::int64_t count() const;
    void show_total();
    void buy();

    void press_favourite();
    void add_favourite();
    void ask_history();
    void show_history();
    void say_of_history(const Phrase& failure);

    const AuctionLot lot_;
    AmountPicker* amount_ = nullptr;  // only where a part can be bought
    Slider* slider_ = nullptr;
    Paragraph *total_, *bars_;
    Column* history_;
    Column* alert_;  // the price that is asked for with a new favourite
    NumberField* alert_price_;
    Button* favourite_ = nullptr;
};

// Asks before a fee is due. `window` is that of the auction.
void take_back(AuctionWindow& window, const AuctionLot& lot);

}  // namespace kv
