#pragma once

#include "auction/sheet.h"
#include "kit/amount_picker.h"

namespace kv {

// Somebody looks for an item. The player sells him of his own, or ends his own search.
class OrderSheet : public AuctionSheet {
public:
    // `obj`: what he would sell; 0: whatever fits.
    OrderSheet(AuctionWindow& window, const AuctionOrder& order, std::int32_t obj = 0);
    void refresh() override;
    void take_bag() override;

private:
    void add_facts(Column& parent);
    void offer();  // what he has
    void choose(std::int32_t obj);
    void show_total();
    std::int64_t most() const;  // that he can sell of it
    std::int64_t count() const { return amount_ ? amount_->value() : most(); }
    bool is_possible() const;
    void sell();

    const AuctionOrder order_;
    std::int32_t obj_;
    Column* choice_ = nullptr;
    AmountPicker* amount_ = nullptr;  // only where there are several
    Paragraph* note_ = nullptr;
};

}  // namespace kv
