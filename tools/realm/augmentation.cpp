/*
 * Puts two random options into a weapon in exchange for a life stone and twenty gemstones, and
 * takes them out again for 12,000 in money. The confirm handlers answer the client's steps one by
 * one; they change nothing and remember nothing between messages, so augment checks the whole
 * request again before it uses anything up. The two handlers that do change a weapon write aug1
 * and aug2 in the record in the player's bag, then call changed and show_dressed so that the
 * client and the world hear of it. add_augmentation ties the handlers to the scene.
 */
#include "engine/base/chance.h"
#include "items/augment_messages.h"
#include "kit/augments.h"
#include "net/world_messages.h"
#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "sampleworld/item_kinds.h"

namespace kv::realm {
namespace {

constexpr std::int32_t FIRST_GEM = 2130, GEMS = 20, PRICE = 12'000;
constexpr std::int32_t CANNOT = 1960, WRONG_STONE = 1961, TOO_FEW_GEMS = 1970;

// Accepts the null that belonging gives for a thing not in the bag, so handlers can pass its
// result straight in. WEAPON is 0 here to match the first value of Type2 in the bag.
bool can_augment(const ItemRecord* item) {
    constexpr int LEAST_GRADE = 2, WEAPON = 0;
    return item && item->type2 == WEAPON && !is_augmented(*item) &&
           sample::sort_of(item->id).grade >= LEAST_GRADE;
}

bool is_stone(const ItemRecord* item) { return item && 8723 <= item->id && item->id <= 8762; }

// Grades 2 to 5 need gems 2131 to 2134. A higher grade is held at 5, so grade 6 also gives 2130 +
// 5 - 1 = 2134.
std::int32_t gem_for(const ItemRecord& item) {
    constexpr int BEST_GRADE = 5;
    return FIRST_GEM + std::min(sample::sort_of(item.id).grade, BEST_GRADE) - 1;
}

// The weapon is dereferenced without a test, so callers must first have put it through
// can_augment, as both do.
bool are_gems(Actor& player, const AugmentRequest& wish) {
    const ItemRecord* pile = belonging(player, wish.pile);
    return pile && pile->id == gem_for(*belonging(player, wish.item)) && pile->count >= GEMS;
}

// --- making ---

void confirm_item(World&, Actor& player, const ConfirmAugmentItem& wish) {
    const bool fits = can_augment(belonging(player, wish.item));
    if (!fits) player.say(MessageNumber{CANNOT});
    player.say(AugmentItemAnswer{wish.item, fits});
}

void confirm_stone(World&, Actor& player, const ConfirmLifeStone& wish) {
    const ItemRecord *item = belonging(player, wish.item), *stone = belonging(player, wish.stone);
    if (can_augment(item) && is_stone(stone))
        return player.say(LifeStoneAnswer{wish.stone, stone->id, gem_for(*item), GEMS, 1});
    player.say(MessageNumber{WRONG_STONE});
    player.say(LifeStoneAnswer{wish.stone});
}

void confirm_gems(World&, Actor& player, const ConfirmGemstones& wish) {
    const bool fits = can_augment(belonging(player, wish.item)) &&
                      are_gems(player, {wish.item, wish.stone, wish.pile});
    if (!fits) player.say(MessageNumber{TOO_FEW_GEMS});
    player.say(GemstonesAnswer{wish.pile, GEMS, fits});
}

// One time in six there is a skill among the two options.
void augment(World& world, Actor& player, const AugmentRequest& wish) {
    // Plain options run from 1 to 14560 and skills from there to 16340, so a value fits the 16
    // bits that option casts to and is never 0, which is what remove_options writes to clear an
    // augmentation.
    constexpr std::int32_t FIRST_SKILL = 14561, LAST_SKILL = 16340;
    static Chance chance;
    if (!can_augment(belonging(player, wish.item)) || !is_stone(belonging(player, wish.stone)) ||
        !are_gems(player, wish))
        return player.say(AugmentResult{});
    remove(player, wish.stone, 1);
    remove(player, wish.pile, GEMS);
    // Looked up after the two removals, because remove can erase entries from the bag that holds
    // this record.
    ItemRecord& item = *belonging(player, wish.item);
    const auto option = [](std::int32_t from, std::int32_t to) {
        return static_cast<std::uint16_t>(chance.whole(from, to));
    };
    item.aug1 = option(1, FIRST_SKILL - 1);
    item.aug2 =
        chance.whole(1, 6) == 1 ? option(FIRST_SKILL, LAST_SKILL) : option(1, FIRST_SKILL - 1);
    changed(player, item);
    show_dressed(world, player);
    player.say(AugmentResult{{item.aug1, item.aug2}, 1});
}

// --- removal ---

void confirm_removal(World&, Actor& player, const ConfirmAugmentRemoval& wish) {
    const ItemRecord* item = belonging(player, wish.item);
    if (!item || !is_augmented(*item)) return player.say(AugmentRemovalAnswer{wish.item});
    player.say(AugmentRemovalAnswer{wish.item, {item->aug1, item->aug2}, PRICE, 1});
}

void remove_options(World& world, Actor& player, const AugmentRemoval& wish) {
    const ItemRecord* known = belonging(player, wish.item);
    if (!known || !is_augmented(*known)) return player.say(AugmentRemovalResult{});
    // Paying comes after the check, so a plain weapon costs nothing, and before the change, so
    // whoever cannot pay keeps the options. It can erase the money pile, which is why the record
    // is fetched anew below.
    if (!pay(player, PRICE)) return player.say(AugmentRemovalResult{});
    ItemRecord& item = *belonging(player, wish.item);
    item.aug1 = item.aug2 = 0;
    changed(player, item);
    show_dressed(world, player);
    player.say(AugmentRemovalResult{1});
}

}  // namespace

// Tove puts life into weapons, and takes it out again.
void add_augmentation(Scene& scene) {
    Person& person = resident(scene, 30017);
    person.page =
        "<html><body>A blade is only asleep. Shall I wake yours? Those below grade C I leave "
        "alone: they are merely tired.<br><br>It takes a life stone and twenty gemstones of the "
        "blade's own grade. Olkh has both, behind the amber.<br><br>"
        "<a action=\"bypass augment\">Augment a weapon</a><br>"
        "<a action=\"bypass augment_removal\">Remove an augmentation</a></body></html>";
    // Everybody here has a subscription.
    scene.on_entry([](World&, Actor& player) { player.say(CreatureSay{.text = "Premium=1"}); });
    // The commands must match the links in the page above. They merely open a window; the work
    // starts with the messages handled below.
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "augment") player.say(AugmentOpen{});
        if (wish.command == "augment_removal") player.say(AugmentRemovalOpen{});
    });
    scene.on<ConfirmAugmentItem>(confirm_item);
    scene.on<ConfirmLifeStone>(confirm_stone);
    scene.on<ConfirmGemstones>(confirm_gems);
    scene.on<AugmentRequest>(augment);
    scene.on<ConfirmAugmentRemoval>(confirm_removal);
    scene.on<AugmentRemoval>(remove_options);
}

}  // namespace kv::realm
