#pragma once

#include <functional>

#include "items/item_place.h"

namespace kv {

class Wrap;

// Those of the player's things that fit, of which he chooses one.
class ItemChoice : public ScrollArea {
public:
    explicit ItemChoice(int columns);

    Signal<std::int32_t> chosen;  // by the player: its object
    bool worn_last = false;       // else what he wears comes first

    using Order = std::function<std::int64_t(const ItemRecord&)>;  // the least first
    void offer(const std::function<bool(const ItemRecord&)>& fits, const Order& order,
               Phrase when_none = {});
    void mark(std::int32_t obj);  // as the chosen one

private:
    class Place;

    Label* hint_;
    Wrap* grid_;
    std::vector<Place*> places_;  // as many as were ever needed
};

}  // namespace kv
