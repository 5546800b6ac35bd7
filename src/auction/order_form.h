#pragma once

#include "auction/market_box.h"
#include "auction/sheet.h"
#include "kit/number_field.h"

namespace kv {

struct OrderWish {
    std::int32_t item = 0;  // 0: the player still has to find it
    int enchant = 0;        // at least
    std::string name;       // to look for
};

// The player looks for an item, and says what he pays for it.
class OrderForm : public AuctionSheet {
public:
    explicit OrderForm(AuctionWindow& window, OrderWish wish = {});
    void refresh() override;
    void take_bag() override { show_sum(); }
    void update(double dt) override;  // until the items' names are known

private:
    void add_search(Column& parent, const std::string& name);
    void add_inputs(Column& parent, int enchant);
    void search();
    void show_found();
    void choose(std::int32_t item);
    void show_item();
    void probe();

    std::optional<std::int64_t> sum() const;
    bool is_possible() const;
    void show_sum();
    void ask();

    std::int32_t item_;
    bool named_ = false;  // by the search in the lists: a full name there is a choice
    TextField* name_;
    Column *found_, *chosen_;
    NumberField *enchant_, *count_;
    PriceField* price_;
    MarketBox* market_;
    Paragraph* note_;
};

// With what he has searched for in the lists.
void order_from_query(AuctionWindow& window);

}  // namespace kv
