/*
 * Saves, removes and renames macros, then closes the connection and enters again to see that the
 * changes have lasted.
 */
#include "skills/macro_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmMacros, are_still_there_after_the_next_login) {
    RealmSession session(realm::with("macros"));
    const auto enter = [&] { return session.reach_characters() && session.enter_world(); };
    const auto hears = [&](std::string_view name) {
        return session.hears<MacroNews>(
            [&](const MacroNews& news) { return news.macro && news.macro->name == name; });
    };
    ASSERT_TRUE(enter());
    const auto first = hears("Good evening");
    ASSERT_TRUE(first);
    session.net.send(MacroSave{
        {.name = "Fight", .commands = {{.type = MacroCommand::SKILL, .value = 1, .text = "x"}}}});
    const auto fight = hears("Fight");
    ASSERT_TRUE(fight);
    session.net.send(MacroRemoval{first->macro->id});
    // A save that carries a known id changes that macro instead of adding one. So the count goes
    // from one to two with Fight, back to one with the removal, and stays at one here.
    session.net.send(MacroSave{{.id = fight->macro->id, .name = "Flight"}});
    ASSERT_TRUE(hears("Flight"));

    session.net.close();
    ASSERT_TRUE(enter());
    const auto kept = hears("Flight");
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->count, 1);
}

}  // namespace
}  // namespace kv
