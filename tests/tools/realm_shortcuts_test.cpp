#include "kit/bag_messages.h"
#include "skills/shortcut_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmShortcuts, what_was_used_up_is_gone_from_the_bar_at_the_next_login) {
    RealmSession session(realm::with("bag", "shortcuts"));
    const auto items = [&] {
        const auto list = session.hears<ShortcutList>([](const ShortcutList&) { return true; });
        std::vector<std::int32_t> objs;
        for (const auto& slot : list.value_or(ShortcutList{}).slots)
            if (slot.shortcut.type == Shortcut::ITEM) objs.push_back(slot.shortcut.id);
        return objs;
    };
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    std::vector<std::int32_t> before = items();
    ASSERT_GT(before.size(), 1u);
    session.net.send(DestroyItem{before.front(), 1'000'000});
    ASSERT_TRUE(session.hears<ItemUpdate>([](const ItemUpdate&) { return true; }));

    session.net.close();
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    before.erase(before.begin());
    EXPECT_EQ(items(), before);
}

}  // namespace
}  // namespace kv
