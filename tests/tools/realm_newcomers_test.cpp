/*
 * Follows newcomers through their tutorial, by the pages they are shown and the arrows on their
 * radar. Two tests speak through a session and wait for the answers; the last puts a guest
 * straight into a place, where she can be teleported and time passes on demand. What comes next
 * depends on the deeds, links and talks before it, so the order of the messages is part of each
 * test.
 */
#include <gtest/gtest.h>

#include "net/actor_info.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "sampleworld/tables.h"
#include "support/realm_guest.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// Passes over other pages until one holds the title somewhere in its html, and gives false if none
// comes.
bool reads(RealmSession& session, const std::string& title) {
    const auto has_title = [&](const TutorialPage& page) {
        return page.html.find(title) != page.html.npos;
    };
    return session.hears<TutorialPage>(has_title, 50).has_value();
}

TEST(RealmNewcomers, are_led_to_the_people_of_the_village) {
    constexpr int SECOND_CHARACTER = 1;  // of a low level
    RealmSession session(realm::with("beasts", "people", "newcomers"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world(SECOND_CHARACTER));
    EXPECT_TRUE(reads(session, "Ashore"));
    session.net.send(DeedDone{Deed::MOVE});
    EXPECT_TRUE(reads(session, "Look Around"));
    session.net.send(TutorialLink{"next"});
    constexpr int HARBOUR_MASTER = 30003;
    const Vec3i home = sample::home_of(HARBOUR_MASTER);
    // The arrow must stand at the villager's home in x and y; the height is not compared.
    EXPECT_TRUE(session.hears<RadarControl>([&](const RadarControl& radar) {
        return radar.show == RadarControl::ADD && radar.pos->x == home.x && radar.pos->y == home.y;
    }));
    session.net.send(TutorialLink{"end"});
    EXPECT_TRUE(session.hears<TutorialEnd>([](const auto&) { return true; }));
}

TEST(RealmNewcomers, hear_what_comes_next_after_a_talk) {
    constexpr int SECOND_CHARACTER = 1, MIRTA = 30003;
    RealmSession session(realm::with("beasts", "people", "newcomers", "voices"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world(SECOND_CHARACTER));
    const auto mirta = session.hears<NpcInfo>(
        [](const NpcInfo& npc) { return npc.npc_id == NPC_ID_BASE + MIRTA; });
    ASSERT_TRUE(mirta && reads(session, "Ashore"));
    for (int i = 0; i < 2; ++i) session.net.send(TutorialLink{"next"});
    for (int i = 0; i < 2; ++i) session.net.send(ActionRequest{{mirta->obj_id}});
    const auto talks = [](const NpcPage&) { return true; };
    ASSERT_TRUE(session.hears<NpcPage>(talks, 100));
    // In the test above this same deed leads to "Look Around". Here the talk has come before it,
    // so the tutorial has to be further on.
    session.net.send(DeedDone{Deed::MOVE});
    EXPECT_TRUE(reads(session, "Soup"));
}

TEST(RealmNewcomers, follow_one_arrow_when_they_are_taught_again) {
    constexpr int RADOMIR = 30000, MIRTA = 30003;
    realm::Place place(realm::with("people", "newcomers", "quests"));
    realm::Guest rosa(place, "Rosa");
    rosa.say(TutorialLink{"end"});
    // Moves her at once to the villager's home and then lets time pass, so that the world can
    // notice her there.
    const auto stand = [&](int npc_id) {
        place.world.teleport(*rosa.self, sample::home_of(npc_id));
        place.pass(5000);
    };
    stand(RADOMIR);  // to whom the arrow leads
    rosa.say(BypassRequest{"tutorial"});
    for (int i = 0; i < 2; ++i) rosa.say(TutorialLink{"next"});
    stand(MIRTA);
    Vec3i last{};
    // Refusing every message makes the search run through all that she has heard, and so the arrow
    // added last is the one that remains.
    rosa.hears<RadarControl>([&last](const RadarControl& radar) {
        if (radar.show == RadarControl::ADD) last = *radar.pos;
        return false;
    });
    EXPECT_EQ(last.y, sample::home_of(MIRTA).y);
}

}  // namespace
}  // namespace kv
