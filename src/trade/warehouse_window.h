#pragma once

#include "kit/goods_window.h"
#include "trade/warehouse_messages.h"

namespace kv {

// Stores things with a keeper, fetches them, or sends them to another character of the player.
class WarehouseWindow : public GoodsWindow {
public:
    static constexpr std::string_view MODULE = "63_warehouse";

    WarehouseWindow();
    void ready() override;

private:
    enum Mode { DEPOSIT, WITHDRAWAL, FREIGHT };

    void take_deposit(const DepositList& list) { show_items(DEPOSIT, list); }
    void take_withdrawal(const WithdrawalList& list) { show_items(WITHDRAWAL, list); }
    void take_freight(const FreightList& list);
    void take_receivers(const FreightReceivers& list);

    void show_items(Mode mode, StoreList list);
    void show_title();
    void count_changed() override;
    void send() override;
    void press(std::size_t line) override;
    std::int64_t limit(std::size_t line) const override;

    Mode mode_ = DEPOSIT;
    StoreList list_;
    std::int32_t receiver_ = 0;  // of the freight
};

}  // namespace kv
