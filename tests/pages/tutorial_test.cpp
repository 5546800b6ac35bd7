/*
 * Sends server messages to a tutorial window, alone or among other parts of the screen, and checks
 * what it shows, where it lies and what it sends back. A page opens at once unless a dialog is up;
 * then it waits for the dialog to close, except when the player's own press asked for it. Hints
 * queue behind a "?" button, and first deeds are reported from what the player does. The last
 * fixture checks the list of heroes in the same way, by the texts shown after a message.
 */
#include "pages/tutorial.h"

#include <fmt/format.h>

#include "activities/fighter_panel.h"
#include "activities/olympiad_messages.h"
#include "activities/olympiad_window.h"
#include "hud/hud.h"
#include "hud/joystick.h"
#include "hud/main_menu.h"
#include "hud/minimap.h"
#include "hud/status_strip.h"
#include "hud/target_panel.h"
#include "kit/hud_element.h"
#include "kit/settings_ui.h"
#include "net/world_messages.h"
#include "pages/heroes_window.h"
#include "pages/html_view.h"
#include "pages/mobile_controls.h"
#include "pages/npc_dialog.h"
#include "pages/page_messages.h"
#include "skills/shortcut_bar.h"
#include "social/chat.h"
#include "support/test_world.h"
#include "support/window_test.h"

namespace kv {
namespace {

struct Tutorials : WindowTest<Tutorial> {
    bool shows(const std::string& text) { return std::ranges::count(shown(), text) > 0; }
    // Runs a frame first, so that pending input is handled, and then takes the reports heard since
    // the last call: in hear_of_first_deeds the third call no longer sees MOVE and SIT.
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
    // The second 5 is dropped, since it is already queued. Each press then asks for the oldest
    // hint, 5 before 7, and the button goes when the queue is empty.
    for (const int hint : {5, 7, 5}) say(HintNotice{hint});
    // A notice without a hint adds nothing to the queue: just two requests follow.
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
    // The button exists only while a hint is waiting, so a HintNotice must come before this is
    // called.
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
    // Margins, size and scale are all set before the page is sent, so that it is laid out for the
    // phone from the start.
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
    // A negative value would mean that the page is taller than its view and the last answer is out
    // of sight.
    EXPECT_GE(spare_height(page), 0);
}

TEST_F(Corner, keeps_the_hint_clear_of_fighters) {
    say(HintNotice{1});
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    say(OlympiadFighter{1, 7, "Rorik"});
    say(OlympiadFighter{2, 8, "Thora"});
    // Both places are compared after this, when the panel has its two fighters and the hint its
    // button.
    run(0.6);
    EXPECT_FALSE(tree.root().find_below<FighterPanel>()->screen_rect().overlaps(mark()));
}

// A newcomer on the smallest screen.
struct Lesson : testing::Test, TestWorld {
    // The usual parts of the screen are loaded together, because the tests below are about how the
    // tutorial gets along with them.
    Lesson()
        : TestWorld(modules_of<Hud, TargetPanel, StatusStrip, Joystick, Minimap, Chat, ShortcutBar,
                               NpcDialog, Tutorial, MainMenu>()) {}
    void teach() {
        say(TutorialPage{
            "<html><title>Ashore</title><body>So this is Korvane. Your ship has sailed "
            "already: it never was one for farewells.<br><br>Tap the planks where you "
            "want to stand, or push the stick.<br><br><a action=\"link next\">Skip "
            "this page</a><br><br><a action=\"link end\">Skip them all</a></body>"
            "</html>"});
        run(0.1);
    }
    Tutorial& tutorial() { return *tree.root().find_below<Tutorial>(); }
};

TEST_F(Lesson, lies_on_nothing_that_it_explains) {
    run(1);
    for (const bool lefty : {false, true})
        for (const float scale : {1.0f, 1.25f}) {
            // Names the picture and the failure after the setting, for example
            // "tutorial_left_1.25".
            const std::string stage =
                fmt::format("tutorial_{}_{}", lefty ? "left" : "right", scale);
            kit.settings.set_value("lefty", lefty);
            kit.settings.set_value("ui_scale", scale);
            // The other parts move to their new places before the page arrives and has to find a
            // free one. No TutorialEnd is sent between the passes, so from the second pass on the
            // new page follows one that was never ended.
            run(1);
            teach();
            picture(stage);
            const Rect page = tutorial().find_below<GameWindow>()->screen_rect();
            for (const Rect& part : places_of(other_parts(tutorial())))
                EXPECT_FALSE(page.overlaps(part)) << stage << ": " << part.at.x << " " << part.at.y;
        }
}

TEST_F(Lesson, waits_while_somebody_talks) {
    say(NpcPage{5, "<html><body>You are in the book now.</body></html>"});
    teach();
    run(1);
    EXPECT_FALSE(tutorial().is_open());
    // Closing the dialog is what releases the waiting page; time alone did not, as the check above
    // shows.
    tree.root().find_below<NpcDialog>()->close();
    run(1);
    EXPECT_TRUE(tutorial().is_open());
    say(NpcPage{5, "<html><body>Anything else?</body></html>"});
    // The first end closes the page that is open. The next page has to wait for the new dialog,
    // and the second end discards it while it waits, so closing the dialog brings up nothing.
    say(TutorialEnd{});
    teach();
    say(TutorialEnd{});
    tree.root().find_below<NpcDialog>()->close();
    run(1);
    EXPECT_FALSE(tutorial().is_open()) << "that was all";
}

TEST_F(Lesson, comes_at_once_when_it_is_what_somebody_answers) {
    say(NpcPage{5, "<html><body><a action=\"bypass teach\">Teach me</a></body></html>"});
    run(0.5);
    // The press marks the next page as an answer, so it opens although nobody has closed the
    // dialog.
    press("Teach me");
    teach();
    EXPECT_TRUE(tutorial().is_open());
}

TEST_F(Lesson, comes_at_once_when_the_player_asks_for_it) {
    say(HintNotice{1});
    say(NpcPage{5, "<html><body>You are in the book now.</body></html>"});
    run(1);
    // Asking for a hint lets one page through over the open dialog. That uses up the request, so
    // the second page below has to wait like an unasked one.
    press("?");
    teach();
    EXPECT_TRUE(tutorial().is_open());
    picture("hint_upon_talk");
    say(TutorialEnd{});
    teach();
    EXPECT_FALSE(tutorial().is_open()) << "he has his hint";
}

// Each awaited deed once, and only the player's own.
TEST_F(Tutorials, hear_of_first_deeds) {
    using Deeds = std::vector<std::int32_t>;
    const auto drag_by = [&](float way) { drag({600, 300}, {600 + way, 300}); };
    // The deeds are flags joined into one mask, but they are reported one by one.
    say(AwaitedDeeds{Deed::MOVE | Deed::TURN | Deed::TURN_AGAIN | Deed::SIT});
    // Object 2 is somebody else and standing up is not sitting, so neither counts. The two drags
    // of 30 are too short for a turn, while those of 100 below are long enough.
    say(MoveToLocation{2, {}, {}});
    say(WaitTypeChange{1, WaitTypeChange::STAND, {}});
    drag_by(30);
    drag_by(30);
    EXPECT_EQ(done(), Deeds{});
    say(MoveToLocation{1, {}, {}});
    // The second move adds no report, as MOVE is no longer awaited after the first.
    say(MoveToLocation{1, {}, {}});
    say(WaitTypeChange{1, WaitTypeChange::SIT, {}});
    EXPECT_EQ(done(), (Deeds{Deed::MOVE, Deed::SIT}));
    // Three long drags give two reports, TURN and then TURN_AGAIN, whether made by finger or by
    // mouse.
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
    // The first name is long, to show that it is not shortened; the second hero has an empty clan
    // and gets the words for "without a clan".
    say(HeroList{{{"Elric of the Long Northern Gate", 88, "Northern Verge", 0, "Lanterns", 0, 3},
                  {"Ysolde", 90, "", 0, "", 0, 1}}});
    frame();
    EXPECT_TRUE(shows("Elric of the Long Northern Gate") && shows("без клана"));
    picture("heroes");
    // The second hero has just his first two fields, and the window leaves him out while it keeps
    // the complete one before him.
    say(HeroList{{{"Thora", 94, "", 0, "", 0, 2}, {"Isbrand", 98}}});  // the last one is cut off
    frame();
    EXPECT_TRUE(shows("Thora") && !shows("Isbrand"));
    say(HeroList{});
    frame();
    EXPECT_TRUE(shows("Героев сейчас нет."));
}

}  // namespace
}  // namespace kv
