#include "engine/base/chance.h"
#include "engine/base/json.h"
#include "items/bag_messages.h"
#include "items/enchant_messages.h"
#include "realm/bag.h"
#include "realm/features.h"
#include "realm/world.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

struct Enchanting {
    std::int32_t scroll = 0;  // the object that waits for the player's choice
};

// "weapon_c" is what a scroll is for, and what an item is; "" for others.
std::string kind_of(const char* section, const ItemRecord* item) {
    static const Value TABLE = parse_json(sample::enchanting(), "enchanting");
    return item ? TABLE[section][std::to_string(item->id)].as_text() : "";
}

void use_scroll(World&, Actor& player, const UseItem& wish) {
    const ItemRecord* scroll = belonging(player, wish.obj);
    if (kind_of("scrolls", scroll).empty()) return;
    player.extra<Enchanting>().scroll = scroll->obj;
    player.say(EnchantChoice{scroll->id});
}

// Up to a level nothing can go wrong; beyond it, one try in three leaves only gemstones.
void enchant(World& world, Actor& player, const EnchantRequest& wish) {
    constexpr int SAFE = 3, FIRST_GEM = 2130, GEMS = 25;
    static Chance chance;
    const std::int32_t scroll = std::exchange(player.extra<Enchanting>().scroll, 0);
    const std::string wanted = kind_of("scrolls", belonging(player, scroll));
    if (wanted.empty() || kind_of("equipment", belonging(player, wish.obj)) != wanted)
        return player.say(EnchantResult{.code = EnchantResult::IMPOSSIBLE});
    remove(player, scroll, 1);
    ItemRecord& item = *belonging(player, wish.obj);
    if (item.enchant < SAFE || chance.whole(1, 3) > 1) {
        ++item.enchant;
        changed(player, item);
        player.say(EnchantResult{.code = EnchantResult::DONE});
    } else {
        const int grade = std::min(sample::sort_of(item.id).grade, 5);
        remove(player, item.obj, 1);
        const std::int32_t gem = FIRST_GEM + grade - 1;
        give(world, player, gem, GEMS);
        player.say(EnchantResult{.code = EnchantResult::BROKEN, .crystals = {{gem, GEMS}}});
    }
    show_dressed(world, player);
}

}  // namespace

void add_enchanting(Scene& scene) {
    scene.on<UseItem>(use_scroll);
    scene.on<EnchantRequest>(enchant);
}

}  // namespace kv::realm
