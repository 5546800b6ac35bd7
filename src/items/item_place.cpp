/*
 * Translates an item record into what a cell shows, and remembers its object so that the time left
 * can be renewed without building the rest again.
 */
#include "items/item_place.h"

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/item_texts.h"
#include "kit/item_time.h"

namespace kv {

void ItemPlace::show_item(const ItemRecord* item, bool covered, const char* caption) {
    obj_ = item ? item->obj : 0;
    if (!item) return show({.caption = service<I18n>().t(caption)});
    // The object is remembered even for a covered cell, though only a grey icon is shown.
    if (covered) return show({.id = item->id, .grey = true, .covered = true});
    constexpr int LAST_GEAR = 2;
    show({.id = item->id,
          .count = item->count,
          .enchant = item->enchant,
          .grade = item->type2 <= LAST_GEAR ? text::lower(item_grade(*this, item->id)) : "",
          .time_left = service<ItemTime>().label(*item),
          .pile = exact ? group_digits(item->count) : ""});
}

void ItemPlace::renew_time(const Items& items) {
    const ItemRecord* item = items.find(obj_);
    // A grey cell was shown without a time and stays so.
    if (!item || shown_item().grey) return;
    // The rest of the look is copied and kept.
    Shown now = shown_item();
    now.time_left = service<ItemTime>().label(*item);
    show(std::move(now));
}

}  // namespace kv
