/*
 * Takes usual pages apart into rows for a small screen and judges each row by what it holds.
 * flow_rows() works on the tree of parse_html and lists rows in the order of reading, with tables
 * inside tables laid flat; kind() then decides how a row looks. MobileFlow builds its controls
 * from such a tree, and the last test sends a form through it.
 */
#include "pages/mobile_flow.h"

#include "pages/html_parser.h"
#include "support/test_client.h"

namespace kv {
namespace {

using Kind = FlowRow::Kind;

TEST(FlowRows, are_told_apart_by_what_they_hold) {
    const std::string cell = "<td><img src=icon.a><a action=x>A</a></td>";
    // The pairs lie close to the borders between kinds. 41 plain letters are a paragraph, and so
    // are 61 in the colour of headings. A table on a background has column heads as long as its
    // cells are plain words: "Lv. 40" in place of "Level" makes it data, and so does a black
    // background.
    const std::pair<std::string, Kind> cases[]{
        {"<font color=LEVEL>Prizes</font>", Kind::heading},
        {"Prizes:", Kind::heading},
        {"A short line", Kind::data},
        {std::string(41, 'x'), Kind::paragraph},
        {"<font color=LEVEL>" + std::string(61, 'x') + "</font>", Kind::paragraph},
        {"<a action=x>A</a><a action=y>B</a>", Kind::presses},
        {"<table><tr>" + cell + cell + "</tr></table>", Kind::icon_items},
        {"<table bgcolor=#333333><tr><td>Name</td><td>Level</td></tr></table>", Kind::column_heads},
        {"<table bgcolor=#333333><tr><td>Name</td><td>Lv. 40</td></tr></table>", Kind::data},
        {"<table bgcolor=000000><tr><td>Name</td><td>Level</td></tr></table>", Kind::data},
        {"Sum <edit var=a>", Kind::data},
    };
    for (const auto& [html, kind] : cases) {
        const HtmlNode page = parse_html(html);
        const auto rows = flow_rows(page);
        // Has to stop here when there is no row, since the next line reads the first one.
        ASSERT_EQ(rows.size(), 1u) << html;
        EXPECT_EQ(rows[0].kind(), kind) << html;
    }
}

TEST(FlowRows, of_tables_within_tables_follow_each_other) {
    const HtmlNode page = parse_html(
        "<table><tr><td>One<br>Two</td><td><table><tr><td>3</td><td>4</td></tr></table></td></tr>"
        "</table>");
    std::vector<std::size_t> cells;
    for (const FlowRow& row : flow_rows(page)) cells.push_back(row.cells.size());
    // The outer row has two cells but gives no row of its own. Its first cell falls into the lines
    // One and Two, its second into the inner row with 3 and 4.
    EXPECT_EQ(cells, (std::vector<std::size_t>{1, 1, 2}));
}

TEST(FlowRows, of_a_frame_around_a_page_are_its_lines) {
    const HtmlNode page = parse_html(
        "<table><tr><td><font color=LEVEL>Tide</font><br>High water comes at dusk, as it does."
        "</td></tr></table>");
    const auto rows = flow_rows(page);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].kind(), Kind::heading);
    // With 37 letters the line stays below the 41 that make a paragraph.
    EXPECT_EQ(rows[1].kind(), Kind::data);
}

TEST(FlowRows, lose_nothing_however_much_stands_in_one) {
    std::string links, cells;
    for (int i = 0; i < 80; ++i) {
        const std::string link = "<a action=\"bypass " + std::to_string(i) + "\">Go</a>\n";
        links += link;
        cells += "<td>" + link + "</td>";
    }
    // The same 80 links stand in a bare line, in one cell and in 80 cells. They may be spread over
    // several rows, so the presses of all rows are added up.
    for (const std::string& page : {links, "<table><tr><td>" + links + "</td></tr></table>",
                                    "<table><tr>" + cells + "</tr></table>"}) {
        std::size_t presses = 0;
        const HtmlNode tree = parse_html(page);
        for (const FlowRow& row : flow_rows(tree)) presses += row.whole().presses.size();
        EXPECT_EQ(presses, 80);
    }
}

TEST(MobileFlows, send_what_was_filled_in) {
    TestClient ui;
    auto& flow = ui.open<Control>().make<MobileFlow>(
        parse_html("<font color=LEVEL>Bank</font><br>Sum: <edit var=n><edit var=n2><br>"
                   "<a action=\"put $n2 $n\" msg=\"All $n?\">Put</a>"),
        "BANK:");
    flow.set_size({800, 600});
    std::string asked;
    flow.pressed.connect(flow, [&](const std::string& action, const std::string& msg) {
        asked = action + "|" + msg;
    });
    ui.fill_in(0, " 5 ");
    ui.fill_in(1, "7");
    ui.press("Put");
    // Blanks around the 5 are gone, both in the action and in the question. $n2 is looked up as a
    // name of its own, not as $n with a 2 behind it.
    EXPECT_EQ(asked, "put 7 5|All 5?");
}

}  // namespace
}  // namespace kv
