#include "kit/bag_messages.h"
#include "net/effect_messages.h"
#include "net/world_messages.h"
#include "skills/auto_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmShots, go_with_every_spell_while_they_are_on) {
    constexpr int SHOT = 2510, WARD = 109;
    RealmSession session(realm::with("bag", "shots", "skills"));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    session.net.send(AutoShotRequest{SHOT, true});
    ASSERT_TRUE(session.hears<AutoShotState>([](const AutoShotState& now) {
        return now.item == SHOT && now.state == AutoShotState::ON;
    }));
    session.net.send(SkillRequest{WARD});
    EXPECT_TRUE(session.hears<AbnormalStatusUpdate>(
        [](const AbnormalStatusUpdate& now) { return now.effects.size() == 1; }, 50));
    EXPECT_TRUE(session.hears<ItemUpdate>(
        [](const ItemUpdate& update) {
            return update.entries[0].item.id == SHOT && update.entries[0].item.count == 299;
        },
        50));
    EXPECT_TRUE(session.hears<AbnormalStatusUpdate>(
        [](const AbnormalStatusUpdate& now) { return now.effects.empty(); }, 500));
}

}  // namespace
}  // namespace kv
