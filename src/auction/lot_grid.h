#pragma once

#include "auction/view.h"

namespace kv {

// "+3 Лук Ветра x2"
std::string lot_title(const Node& from, const AuctionLot& lot);

// What others sell, a tile each.
class LotGrid : public AuctionView {
public:
    explicit LotGrid(AuctionWindow& window);
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;

private:
    void add_tile(const AuctionLot& lot);

    ScrollArea& area_;
    Wrap& tiles_;
};

}  // namespace kv
