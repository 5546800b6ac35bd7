#include "engine/base/chance.h"
#include "items/enchant_messages.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "realm/bag.h"
#include "realm/skills.h"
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
    static const Value TABLE = sample::enchanting();
    return item ? TABLE[section][std::to_string(item->id)].as_text() : "";
}

void use_scroll(World&, Actor& player, const UseItem& wish) {
    const ItemRecord* scroll = belonging(player, wish.obj);
    if (kind_of("scrolls", scroll).empty()) return;
    player.extra<Enchanting>().scroll = scroll->obj;
    player.say(EnchantChoice{scroll->id});
}

// Gemstones that are left of it: as many as it is worth, which may be none.
EnchantResult::Crystals gems_of(const ItemRecord& item) {
    constexpr int BEST_GRADE = 5, FIRST_GEM = 2130;
    const std::int32_t gem = FIRST_GEM + std::min(sample::sort_of(item.id).grade, BEST_GRADE) - 1;
    return {gem, price_of(item.id) / price_of(gem)};
}

EnchantResult::Crystals shatter(World& world, Actor& player, const ItemRecord& item) {
    const auto gems = gems_of(item);
    remove(player, item.obj, 1);
    if (gems.count > 0) give(world, player, gems.id, gems.count);
    return gems;
}

void crystallize(World& world, Actor& player, const CrystallizeItem& wish) {
    const ItemRecord* item = belonging(player, wish.obj);
    const int grade = item ? sample::sort_of(item->id).grade : 0;
    if (grade == 0 || item->equipped || grade > player.extra<Skills>().levels[CRYSTALLIZE])
        return player.say(ActionRefused{});
    constexpr std::int32_t TOO_CHEAP = 114;
    if (gems_of(*item).count == 0)
        return player.say(ServerMessage{TOO_CHEAP, {{ServerMessage::Argument::ITEM, item->id}}});
    shatter(world, player, *item);
}

// Up to a level nothing can go wrong; beyond it, one try in three breaks the item.
void enchant(World& world, Actor& player, const EnchantRequest& wish) {
    constexpr int SAFE = 3;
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
        player.say(
            EnchantResult{.code = EnchantResult::BROKEN, .crystals = shatter(world, player, item)});
    }
    show_dressed(world, player);
}

}  // namespace

void add_enchanting(Scene& scene) {
    scene.on<UseItem>(use_scroll);
    scene.on<EnchantRequest>(enchant);
    scene.on<CrystallizeItem>(crystallize);
}

}  // namespace kv::realm
