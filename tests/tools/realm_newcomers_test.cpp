#include <gtest/gtest.h>

#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/features.h"
#include "sampleworld/tables.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmNewcomers, are_led_to_the_people_of_the_village) {
    constexpr int SECOND_CHARACTER = 1;  // of a low level
    RealmSession session(realm::with(realm::add_beasts, realm::add_people, realm::add_newcomers));
    ASSERT_TRUE(session.reach_characters() && session.enter_world(SECOND_CHARACTER));
    const auto reads = [&](const std::string& title) {
        return session
            .hears<TutorialPage>(
                [&](const TutorialPage& page) { return page.html.find(title) != page.html.npos; },
                50)
            .has_value();
    };
    EXPECT_TRUE(reads("Ashore"));
    session.net.send(DeedDone{Deed::MOVE});
    EXPECT_TRUE(reads("Look Around"));
    session.net.send(TutorialLink{"next"});
    constexpr int HARBOUR_MASTER = 30003;
    const Vec3i home = sample::home_of(HARBOUR_MASTER);
    EXPECT_TRUE(session.hears<RadarControl>([&](const RadarControl& radar) {
        return radar.show == RadarControl::ADD && radar.pos->x == home.x && radar.pos->y == home.y;
    }));
    session.net.send(TutorialLink{"end"});
    EXPECT_TRUE(session.hears<TutorialEnd>([](const auto&) { return true; }));
}

}  // namespace
}  // namespace kv
