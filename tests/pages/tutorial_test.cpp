#include "pages/tutorial.h"

#include "net/world_messages.h"
#include "pages/heroes_window.h"
#include "pages/page_messages.h"
#include "support/window_test.h"

namespace kv {
namespace {

struct Tutorials : WindowTest<Tutorial> {
    bool shows(const std::string& text) { return std::ranges::count(shown(), text) > 0; }
    std::vector<std::int32_t> done() {
        frame();
        std::vector<std::int32_t> deeds;
        for (const DeedDone& done : heard<DeedDone>()) deeds.push_back(done.deed);
        return deeds;
    }
};

TEST_F(Tutorials, lead_the_player_on) {
    say(
        TutorialPage{"<html><title>Ashore</title><body>You have arrived. It is a start.<br><br>"
                     "<a action=\"link next\">And now?</a><br>"
                     "<a action=\"bypass leave\" msg=\"Sure?\">Enough</a></body></html>"});
    frame();
    EXPECT_TRUE(shows("Ashore"));
    picture("tutorial");
    press("And now?");
    press("Enough");
    EXPECT_EQ(heard<TutorialLink>().at(0).link, "next");
    say(TutorialEnd{});
    EXPECT_FALSE(window().is_open());
}

TEST_F(Tutorials, keep_hints_until_the_player_asks) {
    for (const int hint : {5, 7, 5}) say(HintNotice{hint});
    say(HintNotice{});
    frame();
    press("?");
    press("?");
    const auto asked = heard<HintRequest>();
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[0].hint, 5);
    EXPECT_EQ(asked[1].hint, 7);
    EXPECT_FALSE(shows("?"));
}

// Each awaited deed once, and only the player's own.
TEST_F(Tutorials, hear_of_first_deeds) {
    using Deeds = std::vector<std::int32_t>;
    const auto drag_by = [&](float way) { drag({600, 300}, {600 + way, 300}); };
    say(AwaitedDeeds{Deed::MOVE | Deed::TURN | Deed::TURN_AGAIN | Deed::SIT});
    say(MoveToLocation{2, {}, {}});
    say(WaitTypeChange{1, WaitTypeChange::STAND, {}});
    drag_by(30);
    drag_by(30);
    EXPECT_EQ(done(), Deeds{});
    say(MoveToLocation{1, {}, {}});
    say(MoveToLocation{1, {}, {}});
    say(WaitTypeChange{1, WaitTypeChange::SIT, {}});
    EXPECT_EQ(done(), (Deeds{Deed::MOVE, Deed::SIT}));
    for (const bool by_finger : {true, false, false}) {
        touch = by_finger;
        drag_by(100);
    }
    EXPECT_EQ(done(), (Deeds{Deed::TURN, Deed::TURN_AGAIN}));
}

struct Heroes : WindowTest<HeroesWindow> {
    bool shows(const std::string& text) { return std::ranges::count(shown(), text) > 0; }
};

TEST_F(Heroes, have_a_list) {
    say(HeroList{{{"Elric of the Long Northern Gate", 88, "Northern Verge", 0, "Lanterns", 0, 3},
                  {"Ysolde", 90, "", 0, "", 0, 1}}});
    frame();
    EXPECT_TRUE(shows("Elric of the Long Northern Gate") && shows("без клана"));
    picture("heroes");
    say(HeroList{{{"Thora", 94, "", 0, "", 0, 2}, {"Isbrand", 98}}});  // the last one is cut off
    frame();
    EXPECT_TRUE(shows("Thora") && !shows("Isbrand"));
    say(HeroList{});
    frame();
    EXPECT_TRUE(shows("Героев сейчас нет."));
}

}  // namespace
}  // namespace kv
