#include <fmt/format.h>
#include <gtest/gtest.h>

#include "net/world_messages.h"
#include "realm/world.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// Tells players a second after their entry how often they have come.
void add_counter(realm::Scene& scene) {
    struct Visits {
        int number = 0;
    };
    scene.on_entry([](realm::World& world, realm::Actor& player) {
        const int number = ++player.extra<Visits>().number;
        world.after(1000, player, [number](realm::World&, realm::Actor& guest) {
            guest.say(CreatureSay{.text = fmt::format("Visit {}", number)});
        });
    });
}

TEST(Realm, remembers_who_comes_back_but_not_what_was_to_happen_to_him) {
    RealmSession session(realm::with(add_counter));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    session.net.send(write(RequestRestart{}));
    ASSERT_TRUE(session.hears<RestartResponse>([](const auto&) { return true; }));
    session.net.leave_world();
    ASSERT_TRUE(session.enter_world());
    const auto said = session.hears<CreatureSay>([](const auto&) { return true; }, 50);
    ASSERT_TRUE(said);
    EXPECT_EQ(said->text, "Visit 2");
}

}  // namespace
}  // namespace kv
