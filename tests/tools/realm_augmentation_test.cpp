/*
 * Takes the newcomer's sword through the whole augmentation and back, as the window would. Sword,
 * stone and gems are each confirmed before the request itself, and the number of gems comes from
 * the answer to the stone. After both the augmentation and its removal the bag is asked for again,
 * so that the change is seen in the item and not just in the answer.
 */
#include "items/augment_messages.h"
#include "kit/bag_messages.h"
#include "net/world_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmAugmentation, wakes_the_first_sword_and_lets_it_sleep_again) {
    RealmSession session(realm::with("bag", "augmentation"));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    const auto bag = session.hears<ItemList>([](const ItemList&) { return true; });
    ASSERT_TRUE(bag);
    const auto of_kind = [&](std::int32_t kind) {
        return std::ranges::find(bag->items, kind, &ItemRecord::id)->obj;
    };
    const std::int32_t sword = of_kind(48), stone = of_kind(8723), gems = of_kind(2131);
    const auto becomes = [&](std::int32_t option) {
        session.net.send(ItemListRequest{});
        // The sword is found by its object, which stays the same while its options change; lists
        // that show another option are passed over.
        const auto now = session.hears<ItemList>([&](const ItemList& list) {
            return std::ranges::find(list.items, sword, &ItemRecord::obj)->aug1 == option;
        });
        return now.has_value();
    };
    const auto accepted = [](const auto& answer) { return answer.answer == 1; };

    session.net.send(BypassRequest{"augment"});
    EXPECT_TRUE(session.hears<AugmentOpen>([](const auto&) { return true; }));
    session.net.send(ConfirmAugmentItem{sword});
    EXPECT_TRUE(session.hears<AugmentItemAnswer>(accepted));
    session.net.send(ConfirmLifeStone{sword, stone});
    const auto price = session.hears<LifeStoneAnswer>(accepted);
    ASSERT_TRUE(price);
    session.net.send(ConfirmGemstones{sword, stone, gems, price->gems});
    EXPECT_TRUE(session.hears<GemstonesAnswer>(accepted));
    session.net.send(AugmentRequest{sword, stone, gems, price->gems});
    const auto result = session.hears<AugmentResult>(accepted);
    ASSERT_TRUE(result);
    // The first option of the result must stand in `aug1` of the sword.
    EXPECT_TRUE(becomes(result->options[0]));

    session.net.send(AugmentRemoval{sword});
    EXPECT_TRUE(session.hears<AugmentRemovalResult>(accepted));
    // An option of 0 means that the sword is plain again.
    EXPECT_TRUE(becomes(0));
}

}  // namespace
}  // namespace kv
