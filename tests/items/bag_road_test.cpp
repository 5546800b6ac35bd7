/*
 * Plays against a realm session instead of answers written by hand: it enters the world, takes the
 * equipped weapon from the item list, crystallizes it and waits for the bag's changes.
 */
#include "kit/bag_messages.h"
#include "net/world_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(BagRoad, what_is_crystallized_leaves_gemstones) {
    constexpr std::int32_t GEM = 2131;
    RealmSession session(realm::with("bag", "skills", "enchanting"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    const auto owned = session.hears<ItemList>([](const auto&) { return true; });
    ASSERT_TRUE(owned);
    // The result points into owned->items, so owned has to live as long as sword is used.
    const auto sword = std::ranges::find_if(
        owned->items, [](const ItemRecord& item) { return item.equipped && item.type2 == 0; });
    ASSERT_NE(sword, owned->items.end());

    session.net.send(CrystallizeItem{sword->obj});
    EXPECT_TRUE(session.hears<ActionRefused>([](const auto&) { return true; })) << "he holds it";
    // Using a worn item takes it off, and only then is the second request to crystallize granted.
    session.net.send(UseItem{sword->obj});
    session.net.send(CrystallizeItem{sword->obj});
    // The pointer to a member lets one check look for an object that went and for a kind that
    // changed. It reads only the first entry of each update.
    const auto changes = [&](ItemUpdate::Entry::Change how, auto item, std::int32_t value) {
        return session.hears<ItemUpdate>([&](const ItemUpdate& update) {
            const auto& [change, changed] = update.entries.at(0);
            return change == how && changed.*item == value;
        });
    };
    EXPECT_TRUE(changes(ItemUpdate::Entry::REMOVED, &ItemRecord::obj, sword->obj));
    EXPECT_TRUE(changes(ItemUpdate::Entry::CHANGED, &ItemRecord::id, GEM));
}

}  // namespace
}  // namespace kv
