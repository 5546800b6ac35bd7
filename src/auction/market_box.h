#pragma once

#include "auction/auction.h"
#include "auction/price_field.h"

namespace kv {

// What an item has cost lately and costs now; a press takes the price over.
class MarketBox : public Column {
public:
    MarketBox(Auction& auction, PriceField& field);

    enum class Enchant : std::uint8_t { exactly, at_least };
    void ask(std::int32_t item, int enchant, Enchant match, bool orders);

    // How many the price in the field is for; those of the market are for one.
    std::function<std::int64_t()> pieces = [] { return 1; };

    // Somebody looks for this very item, and pays the most of all.
    Signal<const AuctionOrder&> wanted;

private:
    void take_lots(const AuctionList& list);
    void take_orders(const AuctionList& list);
    void take_history();
    void show();

    Auction& auction_;
    PriceField& field_;
    Row& row_;
    std::int32_t item_ = 0;
    int enchant_ = 0;
    Enchant match_ = Enchant::exactly;

    struct Price {
        bool known = false;
        std::int64_t value = 0;  // 0: there is none
    } average_, least_;
};

}  // namespace kv
