#pragma once

#include "auction/price_field.h"
#include "auction/sheet.h"

namespace kv {

// The price of several things that the player sells together.
class PackageSale : public AuctionSheet {
public:
    explicit PackageSale(AuctionWindow& window);
    void refresh() override;
    void take_bag() override;

private:
    void add_content(Column& parent);
    void remove(std::int32_t obj);
    void renew();
    void show_sum();
    bool is_possible() const;
    void ask();

    Column* content_;
    PriceField* price_;
    Paragraph* note_;
};

void open_package_sale(AuctionWindow& window);  // unless nothing is picked

// What was picked may leave the bag, or be used up in part. Tells whether something has.
bool forget_lost_picks(AuctionWindow& window);

}  // namespace kv
