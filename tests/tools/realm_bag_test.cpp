/*
 * Checks what becomes of things in the bag when they are worn, used or destroyed. Each test enters
 * the world with a session of its own, learns the objects from a list or from the figure's own
 * data, sends requests for them, and waits for the message that shows the effect.
 */
#include "kit/bag_messages.h"
#include "net/actor_info.h"
#include "net/game_messages.h"
#include "realm/bag.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmBag, holds_what_its_owner_wears_and_uses) {
    RealmSession session(realm::with("bag"));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    session.net.send(ItemListRequest{});
    const auto list = session.hears<ItemList>([](const ItemList&) { return true; });
    ASSERT_TRUE(list);
    const auto sword = std::ranges::find(list->items, 48, &ItemRecord::id);
    ASSERT_NE(sword, list->items.end());
    EXPECT_TRUE(sword->equipped);

    // She goes back to the characters and enters again, and the objects of the list from before
    // must still be good for use.
    session.net.send(RequestRestart{});
    ASSERT_TRUE(session.hears<RestartResponse>([](const auto&) { return true; }));
    session.net.leave_world();
    ASSERT_TRUE(session.enter_world());
    session.net.send(UseItem{sword->obj});
    const auto bare =
        session.hears<UserInfo>([](const UserInfo& who) { return who.paperdoll[7] == 0; });
    EXPECT_TRUE(bare) << "she has put it away, after a walk to the characters";

    const auto potion = std::ranges::find(list->items, 1060, &ItemRecord::id);
    ASSERT_NE(potion, list->items.end());
    session.net.send(UseItem{potion->obj});
    EXPECT_TRUE(session.hears<ItemUpdate>([&](const ItemUpdate& update) {
        // Compared with the list from the beginning: of 10 potions, 9 must be left.
        return update.entries[0].item.count == potion->count - 1;
    }));
}

TEST(RealmBag, gives_no_protection_once_it_is_destroyed) {
    constexpr int CHEST = 10;
    RealmSession session(realm::with("bag"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    // Entries of `paperdoll_obj` name the single object, which the request needs; those of
    // `paperdoll` name the kind. The first message with something on the chest gives both the
    // object and the protection to compare with.
    const auto dressed =
        session.hears<UserInfo>([](const UserInfo& who) { return who.paperdoll_obj[CHEST] != 0; });
    ASSERT_TRUE(dressed);
    session.net.send(DestroyItem{dressed->paperdoll_obj[CHEST], 1});
    const auto bare =
        session.hears<UserInfo>([](const UserInfo& who) { return who.paperdoll[CHEST] == 0; });
    ASSERT_TRUE(bare);
    EXPECT_LT(bare->pdef, dressed->pdef);
}

TEST(RealmBag, holds_scrolls_that_lead_home) {
    constexpr std::int32_t SCROLL = 736;
    // Added to the realm like one of its named parts; it hands each player a scroll on entry.
    const auto gift = [](realm::Scene& scene) {
        scene.on_entry(
            [](realm::World& world, realm::Actor& player) { realm::give(world, player, SCROLL); });
    };
    RealmSession anna(realm::with("bag", gift));
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    anna.net.send(ItemListRequest{});
    std::int32_t scroll = 0;
    // A list without the scroll is passed over, so `scroll` is no longer 0 once this holds.
    ASSERT_TRUE(anna.hears<ItemList>([&scroll](const ItemList& list) {
        for (const ItemRecord& item : list.items)
            if (item.id == SCROLL) scroll = item.obj;
        return scroll != 0;
    }));
    anna.net.send(UseItem{scroll});
    EXPECT_TRUE(anna.hears<TeleportNotice>([](const TeleportNotice& notice) {
        constexpr int CLOSE = 300;
        // Within 300 of the square in x and in y is close enough; height is not looked at.
        const Vec3i away = notice.pos - realm::SQUARE;
        return std::abs(away.x) < CLOSE && std::abs(away.y) < CLOSE;
    }));
}

}  // namespace
}  // namespace kv
