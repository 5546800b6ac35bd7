/*
 * Declares the merchant's window, which keeps the last list received and whether it is for
 * selling, since its sums and its request depend on both.
 */
#pragma once

#include "kit/goods_window.h"
#include "trade/shop_messages.h"

namespace kv {

// Buys from a merchant, or sells to him.
class ShopWindow : public GoodsWindow {
public:
    static constexpr std::string_view MODULE = "51_shop";

    ShopWindow();
    void ready() override;

private:
    void take_offers(const BuyList& offers);
    void take_demand(const SellList& demand);
    void show_wares(WareList list, bool selling);
    void count_changed() override;
    void send() override;

    WareList list_;
    bool selling_ = false;
};

}  // namespace kv
