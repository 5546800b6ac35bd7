/*
 * Keeps the player's items in step with the server. Full lists replace the contents, updates
 * change single entries, and both end in one `changed` after the whole message is worked in. What
 * the player does is only sent: `items_` stays as it is until the server reports the result.
 * `BodyMasks` and `ItemTime` must be available as services by the time messages arrive.
 */
#include "kit/bag.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/bag_messages.h"
#include "kit/body_masks.h"
#include "kit/item_time.h"
#include "net/net.h"

namespace kv {
namespace {

// The count to ask for: of a pile of 30, a wish for 50 gives 30 and one for -5 gives 0. A missing
// pile gives 0 too, and callers send nothing for 0. Clamping comes before the cast, so that a huge
// wish can't wrap round.
std::int32_t part(const ItemRecord* pile, std::int64_t count) {
    return pile ? static_cast<std::int32_t>(std::clamp<std::int64_t>(count, 0, pile->count)) : 0;
}

}  // namespace

void Bag::ready() {
    tree().provide(*this);
    auto& net = service<Net>();
    net.entered.connect(*this, [this](const Me&) {
        items_.clear();  // it may be another's
        changed.emit();
    });
    net.on(*this, &Bag::take_list);
    net.on(*this, &Bag::take_update);
}

// --- what the server tells ---

void Bag::admit(const ItemRecord& item) {
    // Entries that a shortened message didn't fill would otherwise all gather under the key 0.
    if (item.obj == 0) return;  // the message was cut off
    items_.set(item.obj, item);
    service<BodyMasks>().remember(item.id, item.body);
}

void Bag::take_list(const ItemList& list) {
    // The old contents are kept until the new ones are in, for only then can it be told which
    // objects have gone and whose times are to be forgotten.
    const Items before = std::exchange(items_, {});
    for (const ItemRecord& item : list.items) admit(item);
    for (const auto& [obj, item] : before)
        if (!items_.contains(obj)) service<ItemTime>().forget(obj);
    changed.emit();
}

void Bag::take_update(const ItemUpdate& update) {
    for (const auto& [change, item] : update.entries) {
        // Added and changed entries are treated alike, as `admit` stores by object and replaces
        // what was there.
        if (change != ItemUpdate::Entry::REMOVED) {
            admit(item);
            continue;
        }
        items_.erase(item.obj);
        service<ItemTime>().forget(item.obj);
    }
    changed.emit();
}

// --- what the player does ---

void Bag::renew() { service<Net>().send(ItemListRequest{}); }

void Bag::use(std::int32_t obj) { service<Net>().send(UseItem{obj}); }

// Null for an object that is missing as well as for one that is worn. The actions below look it up
// again when they are called, because the bag may have changed since the player chose.
const ItemRecord* Bag::spare(std::int32_t obj) const {
    const ItemRecord* item = find(obj);
    return item && !item->equipped ? item : nullptr;
}

void Bag::drop(std::int32_t obj, std::int64_t count, Vec3i place) {
    if (const std::int32_t taken = part(spare(obj), count))
        service<Net>().send(DropItemRequest{obj, taken, place});
}

void Bag::destroy(std::int32_t obj, std::int64_t count) {
    if (const std::int32_t taken = part(spare(obj), count))
        service<Net>().send(DestroyItem{obj, taken});
}

// Sends the message's default count of 1.
void Bag::crystallize(std::int32_t obj) {
    if (spare(obj)) service<Net>().send(CrystallizeItem{obj});
}

}  // namespace kv
