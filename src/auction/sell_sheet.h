#pragma once

#include "auction/market_box.h"
#include "auction/sheet.h"
#include "kit/amount_picker.h"

namespace kv {

class Slider;
struct ItemRecord;

// Something of the player's bag comes on sale: how much of it, and for what.
class SellSheet : public AuctionSheet {
public:
    SellSheet(AuctionWindow& window, const ItemRecord& item);
    void refresh() override;
    void take_bag() override;

private:
    void add_picker(Column& parent);
    void add_price(Column& parent);
    void add_currencies(Column& parent);
    void offer(const AuctionOrder& order);
    Phrase owned_text() const;

    const ItemRecord* item() const;  // null once it has left the bag
    std::int64_t count() const;
    std::int64_t price() const;  // of a piece, or of the whole; -1: none
    std::optional<std::int64_t> sum() const;
    bool is_possible() const;

    std::string tax_text() const;  // for putting it on sale
    void show_sum();
    void show_notes(std::int64_t sum);
    void ask();

    const std::int32_t obj_, id_;
    const bool in_batches_;  // others may buy a part
    std::int32_t owned_;     // pieces
    Paragraph& head_;
    AmountPicker* amount_ = nullptr;
    Slider* slider_ = nullptr;
    PriceField* price_ = nullptr;         // in the larger auction
    NumberField* plain_price_ = nullptr;  // in the plain one
    Column* offers_;
    Paragraph* note_;
};

void open_sale(AuctionWindow& window, std::int32_t obj);

}  // namespace kv
