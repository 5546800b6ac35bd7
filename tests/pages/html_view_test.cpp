/*
 * Puts an HtmlView into a test client, shows it pages and taps them as a player would. A press
 * ends in one of two ways: requested carries the command at once, or asked carries a question and
 * the action that run() sends later. The fixture gathers the values of the requests in order, and
 * most tests compare that list. The others look at what outlives a new layout, at the reach of
 * small buttons and at the question before a website opens.
 */
#include "pages/html_view.h"

#include <gtest/gtest.h>

#include "engine/ui/option_list.h"
#include "engine/ui/text_area.h"
#include "engine/ui/text_field.h"
#include "support/page_texts.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

// The view is 600 by 400 unless a test sets another size. Nothing clears requests between taps, so
// expectations name all that was sent since the start.
struct HtmlViewTest : testing::Test {
    TestClient ui;
    HtmlView& view = ui.open<Control>().make<HtmlView>();
    std::vector<std::string> requests;

    HtmlViewTest() {
        view.set_size({600, 400});
        // Only the value is kept, so a bypass and a link look alike here.
        view.requested.connect(view, [this](const PageRequest& r) { requests.push_back(r.value); });
        ui.frame();
    }
    void show(std::string_view page) {
        view.show(page);
        ui.frame();
    }
    void tap(std::string_view text) {
        // button() gives null where nothing bears the text, so the text has to be on the page
        // already.
        ui.tap(*ui.button(text));
        ui.frame();
    }
};

TEST_F(HtmlViewTest, a_press_asks_the_server_once) {
    show(
        "<title>Gate</title><a action=\"bypass -h go 1\">North</a> <button value=South "
        "action=\"link s\">");
    EXPECT_EQ(view.title(), "Gate");
    tap("North");
    tap("North");
    tap("South");
    // The second North comes too soon after the first and is dropped, while South has another
    // action and goes out at once. The value is what remains without "bypass -h" or "link".
    EXPECT_EQ(requests, (std::vector<std::string>{"go 1", "s"}));
    ui.advance(400);
    tap("South");
    EXPECT_EQ(requests.size(), 3u);
}

TEST_F(HtmlViewTest, a_page_of_any_height_comes_to_rest) {
    view.set_style(Measure::bar_width, 12);
    show("The arrow leads to Mirta.<br>Should you have forgotten how to walk, that is no shame.");
    // A bar takes 12 from the width, which can make the text longer and so call for the bar again.
    // Each height from 20 to 199 is tried because only a few lie on that edge. No expectation is
    // needed: frame() has to come to an end.
    for (float height = 20; height < 200; ++height) {
        view.set_size({600, height});
        ui.frame();
    }
}

TEST_F(HtmlViewTest, a_question_comes_first) {
    // The number before the semicolon in msg picks the message, and the rest fills its $s1 after
    // $n has been replaced: "9;Sell $n?" becomes "A deal? Sell 5?".
    WorldFiles(ui.files).write("data/sysmsg.json", R"({"9": "A deal? $s1"})");
    std::string question, action;
    view.asked.connect(
        view, [&](const std::string& q, const std::string& a) { question = q, action = a; });
    show("<edit var=n><button value=Sell action=\"bypass sell $n\" msg=\"9;Sell $n?\">");
    view.fields.set("n", "5");
    tap("Sell");
    EXPECT_EQ(question, "A deal? Sell 5?");
    EXPECT_TRUE(requests.empty());
    // Whoever hears asked has to hand the action back through run(); until then nothing is sent.
    view.run(action);
    EXPECT_EQ(requests, std::vector<std::string>{"sell 5"});
}

TEST_F(HtmlViewTest, what_was_filled_in_goes_along) {
    int sent = 0;
    view.form_sent.connect(view, [&] { ++sent; });
    show(
        "<edit var=count><edit var=count2><combobox var=who list=\"me;;you\">"
        "<button value=Put action=\"bypass put $count2 $count $who $none\"><button value=Leave "
        "action=x>");
    // What a player types is not searched for names again, so "$who" arrives as typed. $none
    // belongs to no field and stays, $count2 is not taken for $count with a 2 behind it, and the
    // untouched list gives its first choice, "me".
    view.fields.set("count", "$who");
    view.fields.set("count2", "2");
    tap("Put");
    tap("Leave");
    EXPECT_EQ(requests, (std::vector<std::string>{"put 2 $who me $none", "x"}));
    // Leave names no field, so it sends its request without counting as a form.
    EXPECT_EQ(sent, 1);
}

TEST_F(HtmlViewTest, enter_presses_the_only_button_for_a_field) {
    show(
        "<edit var=a><edit var=b><button value=1 action=\"find $a\"><button value=2 action=\"x "
        "$b\">"
        "<button value=3 action=\"y $b\">");
    // The first field is a, and only the first button's action names it. Two buttons name b, so
    // for that field there would be no single one to press.
    view.find_below<TextField>()->grab_focus();
    ui.type("owl");
    ui.press(Key::enter);
    EXPECT_EQ(requests, std::vector<std::string>{"find owl"});
}

TEST_F(HtmlViewTest, enter_asks_what_the_button_asks) {
    std::string question;
    view.asked.connect(view, [&](const std::string& text, const std::string&) { question = text; });
    show("<edit var=n><button value=Buy action=\"bypass buy $n\" msg=\"Pay $n?\">");
    view.find_below<TextField>()->grab_focus();
    ui.type("5");
    ui.press(Key::enter);
    // Enter takes the same way as a tap, question included, so it cannot send what a tap would
    // first ask about.
    EXPECT_EQ(question, "Pay 5?");
    EXPECT_TRUE(requests.empty());
}

// 61 lines, more than a view of 400 can show, so the page can be scrolled. Each link's action is
// its number, which tells the tests what was hit.
std::string long_page() {
    std::string page = "<a action=top>Top</a>";
    for (int i = 0; i < 60; ++i)
        page += "<br><a action=" + std::to_string(i) + ">Line " + std::to_string(i) + "</a>";
    return page;
}

TEST_F(HtmlViewTest, a_finger_that_scrolls_presses_nothing) {
    show(long_page());
    view.scroll_to({0, 40});
    ui.frame();
    ui.hasty = true;
    // Right after the scrolling a tap counts as part of it and is dropped. The same tap goes
    // through once 300 have passed, so the button itself was within reach.
    tap("Line 5");
    EXPECT_TRUE(requests.empty());
    ui.advance(300);
    tap("Line 5");
    EXPECT_EQ(requests, std::vector<std::string>{"5"});
}

TEST_F(HtmlViewTest, another_width_keeps_what_the_player_has_done) {
    show("<edit var=a><multiedit var=b><combobox var=c list=\"x;y\">" + long_page());
    view.fields.set("a", "owl");
    view.fields.set("b", "two\nlines");
    view.find_below<OptionList>()->select(1);
    view.scroll_to({0, 100});
    // From 600 to 900 the page grows by half; asking for more than 1.4 leaves some play for
    // rounding.
    const float before = ui.button("Line 1")->size().x;
    view.set_size({900, 400});
    ui.frame();
    EXPECT_GT(ui.button("Line 1")->size().x, before * 1.4f);
    EXPECT_EQ(view.fields.value("a"), "owl");
    EXPECT_EQ(view.fields.value("b"), "two\nlines");
    EXPECT_EQ(view.fields.value("c"), "y");
    EXPECT_EQ(view.offset().y, 100);
    // A new page starts empty and at the top, even though its field has the same name as one
    // before.
    show("<edit var=a>");
    EXPECT_EQ(view.fields.value("a"), "");
    EXPECT_EQ(view.offset().y, 0);
}

TEST_F(HtmlViewTest, small_buttons_are_easily_hit_but_not_in_place_of_others) {
    // The br leaves a line above the buttons, so that the tap 8 above the first one still falls on
    // the page.
    show(
        "<br><button value=- width=10 height=10 action=less><button value=+ width=10 height=10 "
        "action=more>");
    const Rect less = ui.button("-")->screen_rect(), more = ui.button("+")->screen_rect();
    ui.tap({less.centre().x, less.at.y - 8});
    EXPECT_EQ(requests.back(), "less");
    // Close to the neighbour, but inside the first button. Were the neighbour's wider reach to win
    // here, "more" would be sent as a second request.
    ui.tap({less.end().x - 3, less.centre().y});
    EXPECT_EQ(requests.size(), 1u);  // the same once more
    ui.tap({more.at.x + 3, more.centre().y});
    EXPECT_EQ(requests.back(), "more");
}

TEST_F(HtmlViewTest, a_page_for_phones_may_hold_a_usual_one) {
    const std::string start = "<mpage title=x><mnote>Out</mnote><mhtml>", end = "</mhtml></mpage>";
    show(start + "In<input>" + end);
    // Of the outer page only what stands in mhtml is shown; the note "Out" is left out.
    EXPECT_EQ(page_texts(view), std::vector<std::string>{"In"});
    show(start + "In <a action=x>Go</a>" + end);
    ui.press("Go");
    EXPECT_EQ(requests, std::vector<std::string>{"x"});
}

TEST_F(HtmlViewTest, websites_open_when_the_player_agrees) {
    view.parent_control()->fill_parent();
    view.parent_control()->set_theme(ui.kit.style.theme());
    // An address that is no website brings up no question at all.
    view.open_url("file:///etc/passwd");
    EXPECT_EQ(ui.shown(), std::vector<std::string>{});
    view.open_url("https://known.site@a.b/c");
    ui.frame();
    // What stands before the @ is no part of the site's name. The question therefore names only
    // the part behind it, with the whole address below.
    EXPECT_EQ(ui.shown().at(2), "Открыть в браузере сайт\na.b ?\n\nhttps://known.site@a.b/c");
    ui.picture("website");
    ui.press("Открыть");
    EXPECT_EQ(ui.process.links, std::vector<std::string>{"https://known.site@a.b/c"});
    // On this system the question comes without the button that opens the browser.
    ui.process.answers.machine.system = "iOS";
    view.open_url("https://a.b/c");
    ui.frame();
    EXPECT_EQ(ui.button("Открыть"), nullptr);
}

TEST_F(HtmlViewTest, a_page_of_nothing_but_controls_stays_within_bounds) {
    std::string page;
    for (int i = 0; i < 20'000; ++i) page += "<input>";
    show(page);
    // Out of 20,000 fields 2000 become controls; the rest of the page is dropped instead of
    // slowing down the client.
    EXPECT_EQ(view.child<Column>()->children()[0]->children().size(), 2000u);
}

}  // namespace
}  // namespace kv
