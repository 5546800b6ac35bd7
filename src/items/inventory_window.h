#pragma once

#include "items/bag_order.h"
#include "items/item_place.h"
#include "kit/window_module.h"

namespace kv {

class BagFooter;
class HennaStrip;
class ItemCard;
class ItemDrag;
class WornPanel;

// What the player wears and what he carries.
class InventoryWindow : public WindowModule, public InventoryFace {
public:
    InventoryWindow();

    std::optional<float> worn_end() const override;

    void open() override;
    void close() override;
    void toggle() override;
    void ready() override;

private:
    void make_worn(Column& column);
    void make_bag(Column& column);
    void next_order();
    void refresh();
    void refresh_soon();
    void show_bag();
    void renew_times();

    void assign(const ItemRecord& item);
    void come_back();  // once the player has found a place for it
    void drop(std::int32_t obj, std::optional<Vec2> screen);

    WornPanel* worn_;
    HennaStrip* henna_;
    ScrollArea* area_;
    Label* hint_;  // when there is nothing in it
    Wrap* grid_;
    std::vector<ItemPlace*> cells_;  // as many as were ever needed
    Button* order_button_;
    BagFooter* footer_;
    ItemCard* card_;
    ItemDrag* drag_;
    Panel* banner_;
    Label* banner_text_;

    BagTab tab_ = BagTab::all;
    BagOrder order_ = BagOrder::as_it_came;
    std::int64_t next_refresh_ms_ = 0;  // not earlier, however much happens
    bool refresh_waits_ = false;
    bool assigning_ = false;  // the window is out of the way
};

}  // namespace kv
