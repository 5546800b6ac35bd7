#pragma once

#include "kit/goods_window.h"
#include "trade/store_prices.h"

namespace kv {

// Buys from the store of another player, or sells to it.
class StoreVisit : public GoodsWindow {
public:
    static constexpr std::string_view MODULE = "62_store_visit";

    StoreVisit();
    void ready() override;

private:
    void take_selling(const SellingStore& store);
    void take_buying(const BuyingStore& store);
    void take_workshop(const Workshop&) { close(); }  // he looks into that one now
    void take_closed(std::int32_t owner);
    void show_store(Phrase title, std::vector<Line> lines);
    void show_terms();

    void count_changed() override;
    void send() override;

    StoreKind kind_{};
    std::int32_t owner_ = 0, money_ = 0;
    bool all_at_once_ = false;
    bool sells_unasked_ = false;          // all at once, in the window of another store
    std::vector<StoreSale::Line> lines_;  // as the player would answer them
};

}  // namespace kv
