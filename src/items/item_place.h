#pragma once

#include "kit/items.h"

namespace kv {

// A cell of the bag or of the body.
class ItemPlace : public ItemCell {
public:
    using ItemCell::ItemCell;

    void show_item(const ItemRecord* item, bool covered = false, const char* caption = "");
    void renew_time(const Items& items);
    std::int32_t obj() const { return obj_; }  // 0: nothing lies there

    bool exact = false;  // tells of each one in a pile: "120 500", not "120k"

private:
    std::int32_t obj_ = 0;
};

}  // namespace kv
