#pragma once

#include "items/item_place.h"
#include "items/worn_places.h"

namespace kv {

struct HennaInfo;

// What the character wears, in the places of the body.
class WornPanel : public Control {
public:
    WornPanel();

    void show(const WornItemsByPlace& worn);
    std::vector<ItemPlace*> cells() const;

    void ready() override;

private:
    static constexpr int DECO = 6;
    std::vector<ItemPlace*> places_, deco_;
};

// The symbols on the character's skin, and what they add.
class HennaStrip : public Row {
public:
    HennaStrip();
    void show(const HennaInfo& henna);

private:
    void open(std::size_t symbol);

    static constexpr int SYMBOLS = 3;
    std::vector<ItemCell*> cells_;
    Label* bonuses_;
};

}  // namespace kv
