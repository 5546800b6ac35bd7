/*
 * Shows pages written with the tags for phones on a MobileBoard and presses what they offer. Each
 * press arrives through the signal pressed as an action and a question, with the fields' values
 * already filled in. The board does not ask the question itself, so nothing here has to be
 * confirmed. What a player picks in a list is kept in the settings under the list's key, and
 * shapes the list when the page is shown again.
 */
#include "pages/mobile_board.h"

#include <fmt/format.h>

#include "engine/ui/text_field.h"
#include "pages/html_parser.h"
#include "support/test_client.h"

namespace kv {
namespace {

struct MobileBoards : testing::Test {
    TestClient ui;
    // Has to stand after ui: members are made in the order they are written, and add_board() opens
    // its layer on ui.
    MobileBoard& board = add_board();
    std::vector<std::string> asked;

    MobileBoard& add_board() {
        auto& layer = ui.open<Control>();
        layer.fill_parent();
        layer.set_theme(ui.kit.style.theme());
        auto& made = layer.make<MobileBoard>();
        made.fill_parent(20);
        return made;
    }
    MobileBoards() {
        board.pressed.connect(board, [this](const std::string& action, const std::string& msg) {
            // The question follows the action after a bar, and the bar is missing where there is
            // none: "bless|Sure", but "go".
            asked.push_back(msg.empty() ? action : action + "|" + msg);
        });
    }
    void show(std::string_view page) {
        board.show(parse_html(page));
        ui.frame();
    }
    // Joins the kept titles without anything between them, in the order they are kept.
    std::string titles(std::string_view setting) {
        std::string all;
        for (const Value& title : ui.kit.settings.kept(setting).list()) all += title.as_text();
        return all;
    }
};

TEST_F(MobileBoards, offer_tabs_tiles_and_cards) {
    show(
        "<mpage title=Services side=left>"
        "<mtabs><mtab title=All on=1></mtab><mtab title=Travel action=travel></mtab></mtabs>"
        "<mtiles cols=3><mtile title=Teleport sub=\"To any town\" icon=menu:teleport action=go>"
        "</mtile><mtile title=Shop sub=\"Things for the road\" badge=New icon=menu:shop "
        "action=shop>"
        "</mtile><mtile title=Blessings sub=\"For an hour\" icon=menu:buffer action=bless "
        "msg=Sure></mtile><mtile title=Language icon=menu:language action=tongue></mtile>"
        "<mtile title=Closed icon=menu:vote></mtile></mtiles>"
        "<mside><mcard title=You><mkv k=Fame>120</mkv><mkv k=Rank><font color=7fd0ff>Guest</font>"
        "</mkv><mnote>Ranks change at dawn.</mnote><mbtn title=More action=more></mbtn></mcard>"
        "</mside></mpage>");
    ui.picture("services");
    for (const char* button : {"Travel", "Teleport", "Blessings", "More"}) ui.press(button);
    EXPECT_EQ(asked, (std::vector<std::string>{"travel", "go", "bless|Sure", "more"}));
    EXPECT_EQ(board.title(), "Services");
}

TEST_F(MobileBoards, keep_what_the_player_chose_in_a_list) {
    // One row for each thing that can hold a player back or not: a level, a cost, a switch and a
    // row that is off.
    constexpr auto PAGE =
        "<mpage><mlist key=towns fav=1 search=1><msect>North</msect>"
        "<mrow title=Ford sub=\"Mind the stone\" icon=menu:teleport action=ford btn=Go></mrow>"
        "<mrow title=Verge minlvl=40 action=verge></mrow><msect>South</msect>"
        "<mrow title=Pier cost=57:1000 action=pier></mrow>"
        "<mrow title=Bells tog_on=on tog_off=off>ON</mrow><mrow title=Isle off=1 action=isle>"
        "</mrow></mlist></mpage>";
    // One level short of the 40 for Verge, and 250 of the 1000 that Pier costs, which leaves 750
    // missing.
    board.means = {.level = 39, .owned = [](std::int32_t) { return 250; }};
    show(PAGE);
    for (const char* row : {"Ford", "Verge", "Ford", "Bells"}) ui.press(row);
    // Verge is sent in spite of the missing level: the row gives the reason but does not refuse.
    // Bells stands at ON, so a press sends its tog_off.
    EXPECT_EQ(asked, (std::vector<std::string>{"ford", "verge", "ford", "off"}));
    // Ford was pressed twice but is kept once.
    EXPECT_EQ(titles("mb_recent_towns"), "FordVerge");  // a switch is no place to go
    for (const std::string why : {"Нужен 40 уровень", "Не хватает: 750"})
        EXPECT_TRUE(std::ranges::any_of(ui.shown(), [&](const std::string& text) {
            return text.starts_with(why);
        })) << why;

    // Gone is on no row of the page and has to do no harm. Pier then stands twice, among the
    // favourites and in its own section.
    ui.kit.settings.keep("mb_fav_towns", Value::List{"Pier", "Gone"});
    show(PAGE);
    ui.picture("list");
    EXPECT_EQ(std::ranges::count(ui.shown(), "Pier"), 2);
    // The search looks at the line below the title, too, and takes capitals for small letters.
    // Both places of Pier have to disappear with it.
    ui.fill_in(0, "STONE");
    EXPECT_EQ(std::ranges::count(ui.shown(), "Pier"), 0);
    EXPECT_EQ(std::ranges::count(ui.shown(), "Mind the stone"), 1);
}

TEST_F(MobileBoards, leave_room_for_the_words_of_a_list) {
    std::string page =
        "<mpage><mtabs><mtab title=All on=1></mtab></mtabs><mside><mcard title=You></mcard>"
        "</mside><mlist key=towns fav=1><msect>North</msect>";
    for (int i = 0; i < 9; ++i)
        page +=
            "<mrow title=\"Harbour of the old lighthouse\" sub=\"Mind the stone\" wrap=1 "
            "icon=menu:teleport action=go btn=Sail></mrow>";
    show(page + "</mlist></mpage>");
    ui.frame();
    ui.picture("narrow_list");
    // The card at the side and the button take their share of the width first, and the words must
    // not be squeezed to nothing by them.
    EXPECT_GE(find_label(board, "Harbour of the old lighthouse")->size().x, 100);
    // The side is the board's last child. The cast is not checked, so another order of children
    // would break this test.
    const auto& side = static_cast<Control&>(*board.children().back());
    EXPECT_LE(side.rect().end().x, board.size().x);
    // The rows have to end where the side begins, or its card would cover their buttons.
    EXPECT_LT(ui.button("Sail")->screen_rect().end().x, side.screen_rect().at.x);
}

TEST_F(MobileBoards, send_forms) {
    // The stepper starts at 9 with steps of 3 and a maximum of 10: "+" gives 10 and not 12, and
    // "-" then goes from there to 7. The blank choice in the list does not disturb the first one,
    // "me".
    show(
        "<mpage><mplans><mplan title=Month pct=-10% sub=\"Thirty days\" action=a></mplan>"
        "<mplan title=Year hot=1 badge=Best pct=-40% action=b btn=Take></mplan></mplans><mform>"
        "<medit var=name title=Name></medit><mcombo var=who title=For list=\"me; ;you\"></mcombo>"
        "<mstep var=count title=Count min=1 max=10 step=3 value=9></mstep>"
        "<mbtn title=Send action=\"put $name $who $count\" "
        "msg=\"$count?\"></mbtn></mform></mpage>");
    // A typed "$who" has to arrive as it is, though a field of that name stands beside it.
    ui.fill_in(0, "$who");
    ui.press("+");
    ui.picture("form");
    ui.press("Send");
    ui.press("-");
    ui.press("Send");
    ui.press("Take");
    EXPECT_EQ(asked, (std::vector<std::string>{"put $who me 10|10?", "put $who me 7|7?", "b"}));
}

TEST_F(MobileBoards, show_amounts_whole) {
    std::string steppers;
    // The maximum is beyond what 32 bits can hold, so amounts need a wider type all the way.
    for (int i = 0; i < 5; ++i) steppers += "<mstep var=n max=9000000000 value=2500000></mstep>";
    show("<mpage><mform>" + steppers + "</mform></mpage>");
    ui.picture("amounts");
    auto& field = *board.find_below<TextField>();
    // Measured against the ten digits of the maximum, not the seven of the present value, since
    // the player may go up to there.
    EXPECT_GT(field.size().x, ui.ui.fonts().width("9000000000", field.style(Measure::font_size)));
}

// Line ends of the page's source are no parts of it.
TEST_F(MobileBoards, leave_out_nothing_that_people_write) {
    std::string card, table;
    // A line end follows each pair, so the card has as many line ends among its children as pairs.
    // None of them may use up room meant for the pairs.
    for (int i = 0; i < 90; ++i) card += fmt::format("<mkv k=Rank>{}</mkv>\n", i);
    for (int i = 0; i < 400; ++i)
        table += fmt::format("<tr><td>{}</td><td>Name</td><td>5</td><td>7</td></tr>", i);
    show("<mpage><mside><mcard>\n" + card + "</mcard></mside><mhtml><table>" + table +
         "</table></mhtml></mpage>");
    ui.advance(500);
    EXPECT_EQ(std::ranges::count(ui.shown(), "Rank"), 90);
    EXPECT_EQ(std::ranges::count(ui.shown(), "Name"), 400);
}

}  // namespace
}  // namespace kv
