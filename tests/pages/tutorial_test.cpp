#include "pages/tutorial.h"

#include "activities/olympiad_messages.h"
#include "activities/olympiad_window.h"
#include "hud/minimap.h"
#include "kit/hud_element.h"
#include "kit/news_line.h"
#include "net/world_messages.h"
#include "pages/heroes_window.h"
#include "pages/html_view.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"
#include "support/test_world.h"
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

struct Corner : testing::Test, TestWorld {
    Corner() : TestWorld(modules_of<Minimap, OlympiadWindow, Tutorial>()) { run(0.6); }
    Rect mark() { return button("?")->screen_rect(); }
};

TEST_F(Corner, leaves_the_small_map_to_the_player) {
    say(TutorialPage{"<html><body>The arrow leads to Mirta.</body></html>"});
    frame();
    EXPECT_FALSE(
        tree.root().find_below<Tutorial>()->find_below<GameWindow>()->screen_rect().overlaps(
            hud_rect(tree.root(), "minimap").value()));
}

TEST_F(Corner, shows_all_answers_on_a_phone) {
    environment.variables["TYV_SAFE"] = "60,0,60,14";
    resize({2400, 1080});
    ui.set_content_scale(1.25f);
    run(1.2);
    say(
        TutorialPage{"<html><body>News stand under the lowest button.<br><br>Should you have "
                     "forgotten how to walk, that is no shame here, and nobody will laugh."
                     "<br><br><a action=\"link a\">Show me</a><br><br>"
                     "<a action=\"link b\">I still can</a></body></html>"});
    frame();
    const auto& page = *tree.root().find_below<Tutorial>()->find_below<HtmlView>();
    EXPECT_GE(spare_height(page), 0);
}

TEST_F(Corner, keeps_the_hint_clear_of_fighters) {
    say(HintNotice{1});
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    say(OlympiadFighter{1, 7, "Rorik"});
    say(OlympiadFighter{2, 8, "Thora"});
    run(0.6);
    const auto panels = tree.group(NEWS_GROUP);
    ASSERT_EQ(panels.size(), 1u);
    EXPECT_FALSE(static_cast<Control*>(panels[0])->screen_rect().overlaps(mark()));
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
