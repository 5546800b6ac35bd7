/*
 * Plays one enchantment through a session. The bag is listed, a sword and a scroll are picked from
 * it, the scroll is used, the sword is named, and a second list shows what has changed. The order
 * matters: the same request is refused before the scroll is used and granted after it.
 */
#include "items/enchant_messages.h"
#include "kit/bag_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmEnchanting, makes_the_first_sword_stronger) {
    RealmSession session(realm::with("bag", "enchanting"));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    session.net.send(ItemListRequest{});
    const auto list = session.hears<ItemList>([](const ItemList&) { return true; });
    ASSERT_TRUE(list);
    const auto sword = std::ranges::find(list->items, 48, &ItemRecord::id);
    const auto scroll = std::ranges::find(list->items, 951, &ItemRecord::id);
    ASSERT_NE(sword, list->items.end());
    ASSERT_NE(scroll, list->items.end());

    // Silence and an answer without a code both come out as -1.
    const auto result = [&](std::int32_t obj) {
        session.net.send(EnchantRequest{obj});
        const auto said = session.hears<EnchantResult>([](const auto&) { return true; });
        return said ? said->code.value_or(-1) : -1;
    };
    EXPECT_EQ(result(sword->obj), EnchantResult::IMPOSSIBLE) << "without a scroll";
    session.net.send(UseItem{scroll->obj});
    EXPECT_TRUE(
        session.hears<EnchantChoice>([](const auto& choice) { return choice.scroll == 951; }));
    EXPECT_EQ(result(sword->obj), EnchantResult::DONE);
    session.net.send(ItemListRequest{});
    // Both are found again by their obj, since the id names a kind and not the single thing.
    EXPECT_TRUE(session.hears<ItemList>([&](const ItemList& now) {
        return std::ranges::find(now.items, sword->obj, &ItemRecord::obj)->enchant == 1 &&
               std::ranges::find(now.items, scroll->obj, &ItemRecord::obj)->count ==
                   scroll->count - 1;
    }));
}

}  // namespace
}  // namespace kv
