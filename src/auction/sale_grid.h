#pragma once

#include "auction/view.h"
#include "kit/items.h"

namespace kv {

// What the player can sell of his bag, alone or several things together.
class SaleGrid : public AuctionView {
public:
    explicit SaleGrid(AuctionWindow& window);
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;

private:
    void add_cell(const ItemRecord& item, bool sellable);
    void press(std::int32_t obj);
    void pick(std::int32_t obj);
    bool is_sellable(std::int32_t obj) const;
    bool picks() const;

    ScrollArea& area_;
    Wrap& cells_;
    Row& bar_;
    Label& count_;
    PushButton& next_;
};

}  // namespace kv
