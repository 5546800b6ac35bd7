/*
 * Keeps the player's items in step with the server and sends his wishes about them. A full list
 * replaces everything, an update changes single records; both emit `changed` once, after the last
 * record, so listeners see the finished state. The actions only send requests: items_ stays as it
 * is until the server reports the outcome.
 */
#include "items/bag.h"

#include "core/game_data.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "faces/skills.h"
#include "items/bag_messages.h"
#include "items/bag_order.h"
#include "kit/body_masks.h"
#include "kit/item_time.h"
#include "kit/module.h"
#include "net/net.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

void Bag::ready() {
    auto& net = service<Net>();
    net.on(*this, &Bag::take_list);
    net.on(*this, &Bag::take_update);
}

// --- what the server tells ---

void Bag::admit(const ItemRecord& item) {
    if (item.obj == 0) return;  // the message was cut off
    items_.set(item.obj, item);
    service<BodyMasks>().remember(item.id, item.body);
}

void Bag::take_list(const ItemList& list) {
    // The old items are set aside to find those that are gone: with 1, 2 and 3 before and 1 and 3
    // now, ItemTime forgets only 2.
    const Items before = std::exchange(items_, {});
    for (const ItemRecord& item : list.items) admit(item);
    for (const auto& [obj, item] : before)
        if (!items_.contains(obj)) service<ItemTime>().forget(obj);
    changed.emit();
}

void Bag::take_update(const ItemUpdate& update) {
    for (const auto& [change, item] : update.entries) {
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

void Bag::drop(std::int32_t obj, std::int64_t count) {
    const ItemRecord* item = find(obj);
    if (!item || item->equipped || count < 1 || count > item->count) return;
    const auto* world = tree().find_service<World>();
    const auto& net = service<Net>();
    // Without a World the position comes from Net, which needs a character there: an obj_id of 0
    // means none.
    if (!world && net.me.obj_id == 0) return;
    const Vec3i feet = world ? scene_to_server(world->entities.own.at()) : net.me.pos;
    net.send(DropItemRequest{obj, static_cast<std::int32_t>(count), feet});
}

void Bag::destroy(std::int32_t obj, std::int64_t count) {
    // A count too large for the message is sent as the largest that fits, 2147483647, instead of
    // wrapping around.
    service<Net>().send(DestroyItem{obj, saturated<std::int32_t>(count)});
}

void Bag::crystallize(std::int32_t obj) { service<Net>().send(CrystallizeItem{obj}); }

bool Bag::can_crystallize(const ItemRecord& item) const {
    constexpr int CRYSTALLIZE = 248, LAST_GEAR = 2;
    const auto* skills = module<SkillsFace>(*this, "31_skills");
    // Without the skills module the level is 0, and no rank passes. Level 2 admits ranks 1 and 2.
    const int level = skills ? skills->skill_level(CRYSTALLIZE) : 0;
    const int rank = grade_rank(text::lower(service<GameData>().item(item.id).grade));
    return !item.equipped && item.type2 <= LAST_GEAR && rank >= 1 && rank <= level;
}

}  // namespace kv
