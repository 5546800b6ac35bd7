#include "kit/bag_messages.h"
#include "net/actor_info.h"
#include "realm/features.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmBag, holds_what_its_owner_wears_and_uses) {
    RealmSession session(realm::with(realm::add_bag));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    session.net.send(ItemListRequest{});
    const auto list = session.hears<ItemList>([](const ItemList&) { return true; });
    ASSERT_TRUE(list);
    const auto sword = std::ranges::find(list->items, 48, &ItemRecord::id);
    ASSERT_NE(sword, list->items.end());
    EXPECT_TRUE(sword->equipped);

    session.net.send(UseItem{sword->obj});
    const auto bare =
        session.hears<UserInfo>([](const UserInfo& who) { return who.paperdoll[7] == 0; });
    EXPECT_TRUE(bare) << "she has put it away";

    const auto potion = std::ranges::find(list->items, 1060, &ItemRecord::id);
    ASSERT_NE(potion, list->items.end());
    session.net.send(UseItem{potion->obj});
    EXPECT_TRUE(session.hears<ItemUpdate>([&](const ItemUpdate& update) {
        return update.entries[0].item.count == potion->count - 1;
    }));
}

}  // namespace
}  // namespace kv
