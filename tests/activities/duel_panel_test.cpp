/*
 * Plays the server's duel messages to the panel and checks when it appears, when it goes and where
 * it stands. The fixture feeds messages with say(), moves the clock with advance() and reads what
 * the panel sent with heard().
 */
#include "activities/duel_panel.h"

#include <gmock/gmock.h>

#include "kit/stat_bar.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;

struct Duel : WindowTest<DuelPanel> {
    bool shows() { return window().child<Panel>()->visible(); }
};

TEST_F(Duel, shows_the_fighters_until_the_server_ends_it) {
    const DuelParticipant rorik{"Rorik", 7, 1, 40, 500, 1000, 50, 300, 0, 400};
    say(rorik);
    EXPECT_FALSE(shows()) << "there is no duel";
    say(DuelReady{});
    picture("duel_ready");
    // The same message was ignored before DuelReady; now it fills in a fighter.
    say(rorik);
    say(DuelParticipant{"Anna", 1, 0, 41, 900, 900, 80, 300, 400, 400});
    frame();
    EXPECT_THAT(shown(), Contains("Дуэль  (приготовьтесь)"));
    EXPECT_THAT(shown(), Contains("500 / 1000"));
    EXPECT_GT(window().find_below<StatBar>()->size().x, 100);
    advance(10'000);
    say(DuelStart{});
    // 35 seconds have passed since DuelReady, more than a duel that does not begin is given in the
    // last test.
    advance(25'000);
    EXPECT_TRUE(shows()) << "one that has begun takes as long as it takes";
    picture("duel");
    press("Сдаться");
    press("Да");
    EXPECT_EQ(heard<DuelSurrender>().size(), 1);
    EXPECT_TRUE(shows());
    // The question is left open on purpose, so that DuelEnd has to close it.
    press("Сдаться");
    frame();
    say(DuelEnd{});
    EXPECT_FALSE(shows());
    EXPECT_EQ(button("Да"), nullptr) << "he would surrender in the next one";
}

TEST_F(Duel, stays_where_the_player_drags_it) {
    const auto& panel = *window().child<Panel>();
    say(DuelStart{});
    advance(1'000);
    const Vec2 at = panel.screen_rect().at;
    const Vec2 head = panel.child<Column>()->child<Row>()->screen_rect().at + Vec2(5);
    drag(head, head + Vec2(-200, 60));
    EXPECT_EQ(panel.screen_rect().at, at + Vec2(-200, 60));
    restart();
    say(DuelStart{});
    advance(1'000);
    // Looked up anew, because the earlier reference belongs to the time before the restart.
    EXPECT_EQ(window().child<Panel>()->screen_rect().at, at + Vec2(-200, 60));
}

TEST_F(Duel, is_forgotten_when_it_does_not_begin) {
    say(DuelReady{});
    advance(20'000);
    say(DuelReady{1});
    // 40 seconds after the first message but only 20 after the second; the next 10.5 make it 30.5,
    // and the panel goes.
    advance(20'000);
    EXPECT_TRUE(shows()) << "the second one counts";
    advance(10'500);
    EXPECT_FALSE(shows());
}

}  // namespace
}  // namespace kv
