/*
 * Plays a server that sends board pages, whole or in parts, and looks at what BoardWindow shows
 * and sends back. Pages go in as ShowBoard messages; presses and filled fields come out as
 * BypassRequest or BoardWrite. Much turns on telling the same page sent again, which keeps its
 * place and adds no step to go back, from a new page, which does add one. The settings
 * board_mobile and board_new choose the form that is asked for and the look of the window.
 */
#include "pages/board_window.h"

#include "engine/ui/scroll_area.h"
#include "engine/ui/text_field.h"
#include "net/world_messages.h"
#include "pages/mobile_flow.h"
#include "pages/page_messages.h"
#include "pages/page_sheet.h"
#include "support/window_test.h"

namespace kv {
namespace {

struct Board : WindowTest<BoardWindow> {
    // The kind stands before the first \b: 1 for a whole page, 101 to 103 for its parts, 1002 for
    // the values that fill a form.
    void say_part(const std::string& kind, const std::string& text) {
        say(ShowBoard{true, {}, kind + "\b" + text});
        frame();
    }
    void say_page(const std::string& html) { say_part("1", html); }
    bool shows(const std::string& text) { return std::ranges::count(shown(), text) > 0; }
};

constexpr auto NEWS =
                   "<html><body><font color=LEVEL>News</font><br>The tide is high.<br>"
                   "<button value=Shop action=\"bypass _bbsshop\"></body></html>",
               SHOP =
                   "<html><body>Candles and rope<br>"
                   "<button value=Buy action=\"bypass _bbsbuy\" msg=\"Buy?\"></body></html>";

TEST_F(Board, is_asked_for_and_goes_back) {
    kit.settings.set_value("board_mobile", false);
    window().toggle();
    kit.settings.set_value("board_mobile", true);
    // No page has come yet, so the second toggle asks again instead of closing.
    window().toggle();
    const auto asked = heard<OpenBoard>();
    EXPECT_EQ(asked.at(0).form, 0);
    EXPECT_EQ(asked.at(1).form, 19778);

    say_page(NEWS);
    picture("news");
    press("Shop");
    say_page(SHOP);
    // A button with msg asks first; its command leaves with the answer Да.
    press("Buy");
    press("Да");
    const auto sent = heard<BypassRequest>();
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(sent[0].command, "_bbsshop");
    EXPECT_EQ(sent[1].command, "_bbsbuy");
    press("◀");
    EXPECT_TRUE(shows("The tide is high."));
    EXPECT_FALSE(shows("◀"));
    say(ShowBoard{false});
    EXPECT_FALSE(window().is_open());
}

// Long pages come in parts; what is late joins those that are shown.
TEST_F(Board, puts_parts_together) {
    const std::string FIRST = "First<br>" + std::string(4000, ' '), SECOND = "Second<br>";
    say_part("101", FIRST);
    // Part 101 alone waits for more; 103 is the end and shows the page, even without a 102.
    EXPECT_FALSE(window().is_open());
    say_part("103", SECOND);
    EXPECT_TRUE(shows("First") && shows("Second"));
    EXPECT_FALSE(shows("◀"));

    say_part("101", "Other<br>" + FIRST);
    // No 103 comes this time: after 400 ms the part at hand is shown, and 102 is then added to it.
    advance(400);
    EXPECT_TRUE(shows("Other") && !shows("Second"));
    say_part("102", SECOND);
    EXPECT_TRUE(shows("Other") && shows("Second"));
    // One step leads back to First, so the late part has not become a page of its own.
    press("◀");
    EXPECT_TRUE(shows("First") && !shows("Other"));
    EXPECT_FALSE(shows("◀"));
}

TEST_F(Board, shows_what_is_left_of_a_list) {
    const std::string FIRST = "Boat<br>", SECOND = "Mare<br>";
    say_page(FIRST + SECOND);
    // The shorter page begins like the longer one but is whole, so it replaces it and Mare must
    // go.
    say_page(FIRST);
    EXPECT_TRUE(shows("Boat") && !shows("Mare"));
}

// What comes of it once more, and late, is still the same page.
TEST_F(Board, puts_late_parts_into_the_page_that_is_shown) {
    const auto first = [](const char* number) {
        return fmt::format("<a action=\"bypass -h {}\">Go</a><br>{}", number,
                           std::string(4000, ' '));
    };
    say_part("101", first("1ab"));
    say_part("103", "Second<br>");
    say_part("101", first("1cd"));
    // The new 101 differs in its command number alone, so it counts as the page already shown: the
    // old end stays until the new 103 replaces it, and the link sends the newest number.
    advance(400);
    EXPECT_TRUE(shows("Second"));
    say_part("103", "Third<br>");
    EXPECT_TRUE(shows("Third") && !shows("Second"));
    EXPECT_FALSE(shows("◀"));
    press("Go");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "1cd");
}

TEST_F(Board, stays_closed_whatever_follows_of_a_page_that_was_left) {
    const std::string PART = "First<br>" + std::string(4000, ' ');
    // The page and its withdrawal are both there before the frame is run, so the window must not
    // open for a page already taken back.
    lines.back().say(write(ShowBoard{true, {}, "1\b" + std::string(NEWS)}));
    say(ShowBoard{false});
    frame();
    EXPECT_FALSE(window().is_open());

    say_page(NEWS);
    // A part is waiting when the window is closed. Neither the end of the wait nor a late part may
    // open it again; a new whole page does.
    say_part("101", PART);
    window().close();
    advance(400);
    EXPECT_FALSE(window().is_open());
    say_part("102", "Second<br>");
    EXPECT_FALSE(window().is_open());
    say_page(SHOP);
    EXPECT_TRUE(shows("Buy"));
}

// The server numbers its commands anew each time.
TEST_F(Board, stays_where_it_is_when_the_same_page_comes_again) {
    const auto page = [](const std::string& number) {
        std::string html = "<a action=\"bypass -h 1" + number + " $name\">Go</a><edit var=name>";
        for (int i = 0; i < 50; ++i) html += "<p>Line " + std::to_string(i) + "</p>";
        return html;
    };
    say_page(page("ab"));
    fill_in(0, "Anna");
    const auto shown = [this] { return window().find_below<MobileFlow>()->ancestor<ScrollArea>(); };
    shown()->scroll_to({0, 30});
    say_page(page("cd"));
    EXPECT_EQ(shown()->offset().y, 30);
    advance(500);
    press("Go");
    // $name is filled from the field that was kept, and the number is that of the later page.
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "1cd Anna");
    EXPECT_FALSE(shows("◀"));

    const auto list = [](const std::string& number) {
        return "<mpage><mlist search=1><mrow title=Ford action=\"bypass -h 1" + number +
               "\"></mrow><mrow title=Pier></mrow></mlist><mlist search=1><mrow title=Isle></mrow>"
               "</mlist></mpage>";
    };
    say_page(list("ab"));
    fill_in(0, "ford");
    say_page(list("cd"));
    EXPECT_EQ(window().find_below<TextField>()->text(), "ford");
    // The two lists are searched apart: ford hides Pier in the first and leaves Isle in the
    // second.
    EXPECT_FALSE(shows("Pier"));
    EXPECT_TRUE(shows("Isle"));
    say_page(SHOP);
    say_page(list("ef"));
    // With another page shown in between, the search is not carried over.
    EXPECT_TRUE(shows("Pier"));
}

TEST_F(Board, keeps_buttons_in_reach_beside_long_texts) {
    std::string text;
    for (int i = 0; i < 50; ++i) text += "tide ";
    say_page("<table><tr><td>Rule</td><td>" + text +
             "</td><td><button value=Yes action=\"bypass yes\"></td></tr></table>");
    advance(500);
    // The 250 characters beside it must not push the button past the right edge.
    EXPECT_LT(button("Yes")->screen_rect().end().x, ui.size().x);
    press("Yes");
    EXPECT_EQ(heard<BypassRequest>().size(), 1);
}

TEST_F(Board, writes_what_the_player_fills_in) {
    // The last six words are sent as a BoardWrite. Those that name a field become its value, so
    // Title gives Found mare; Nothing names no field and gives an empty word.
    const std::string FORM =
        "<edit var=Title><multiedit var=Content><button value=Send action="
        "\"bypass Write Notice Set 7 Title Content Nothing\">";
    for (const bool mobile : {true, false}) {
        kit.settings.set_value("board_mobile", mobile);
        say_page(FORM + (mobile ? "Mobile" : "Classic"));
        // Counting from 0, entry 12 is the text for Content; its leading space is kept.
        say_part("1002", "0\b1\b2\b3\b4\b5\b6\b7\b8\b9\bLost mare \b11\b Grey, bites");
        fill_in(0, "Found mare");
        advance(500);
        press("Send");
        const auto written = heard<BoardWrite>();
        ASSERT_EQ(written.size(), 1u) << mobile;
        EXPECT_EQ(written[0].words, (std::array<std::string, 6>{"Notice", "Set", "7", "Found mare",
                                                                " Grey, bites", ""}));
        EXPECT_TRUE(heard<BypassRequest>().empty());
    }
}

// The classic form has its own menus, which the window shows in its bar.
TEST_F(Board, shows_the_menus_of_classic_pages) {
    kit.settings.set_value("board_mobile", false);
    std::string menus = "<table><tr>";
    for (const char* title : {"News", "Gates", "Shop", "Ranking"})
        menus += fmt::format(
            "<td><button value={0} action=\"bypass _bbs{0}\" "
            "fore=zrmeta_ostrel.119></td>",
            title);
    menus +=
        "</tr></table><table><tr><td><button value=Guild action=\"bypass _bbsguild\" "
        "fore=zrmeta_ostrel.135>";
    for (int i = 0; i < 9; ++i)
        menus += "<button value=\"Another guild\" action=x fore=zrmeta_ostrel.135>";
    menus +=
        "<button action=\"bypass lang ru\" fore=zrmeta_ostrel.flag1>"
        "<button action=\"bypass lang en\" fore=zrmeta_ostrel.flag2></td></tr></table>";
    say_page(menus + "<br>Welcome.");
    picture("classic");
    press("Gates");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "_bbsGates");
    press("☰ Меню");
    frame();
    picture("sections");
    press("EN");
    // heard gives what came since it was last called, so index 0 is this press and not the one on
    // Gates.
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "lang en");

    say_page(SHOP);
    picture("classic_back");
    EXPECT_TRUE(shows("◀"));
    kit.settings.set_value("board_new", false);
    advance(500);
    EXPECT_FALSE(shows("☰ Меню"));
    picture("old");
    EXPECT_TRUE(shows("◀ Назад"));
    press("Главная");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "_bbshome");
}

// A button that nobody sees is no tab, and a banner leaves no gap behind.
TEST_F(Board, clears_classic_pages_before_it_reads_their_menus) {
    kit.settings.set_value("board_mobile", false);
    std::string tabs =
        "<table><tr><td><img src=a.banner width=700 height=90></td></tr></table>"
        "<br><table><tr>";
    for (const char* title : {"News", "Gates", "Shop", "Farm"})
        tabs +=
            fmt::format("<td><button value={0} action=\"bypass {1}\" fore=zrmeta_ostrel.119></td>",
                        title, title == std::string("Farm") ? "user_mfarm" : title);
    say_page(tabs + "</tr></table><br>Welcome.");
    picture("cleared");
    // Farm is taken out before the menus are read, which leaves three tabs, still enough for a
    // menu.
    EXPECT_TRUE(shows("Shop") && !shows("Farm"));
    // With the banner and its break gone, the first item starts at the top.
    EXPECT_EQ(window().find_below<PageSheet>()->page().items.at(0).place.at.y, 0);
}

}  // namespace
}  // namespace kv
