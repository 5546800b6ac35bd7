/*
 * Lays pages out with fonts of fixed size, so that each place can be worked out by hand. lay()
 * parses a page and calls lay_out; places() writes the items as text, in order, with rounded
 * numbers, and expect() compares many of these at once. PageForm gives the room: width is what
 * there is, design the width the page is made for, and fills lets a narrow page grow further. The
 * first groups cover text, links and controls, the later ones tables and the scale of the whole
 * page.
 */
#include "pages/page_layout.h"

#include <gtest/gtest.h>

#include "engine/base/fill.h"
#include "pages/html_parser.h"
#include "support/fixed_fonts.h"

namespace kv {
namespace {

// At a scale of 1 a letter is 6 units wide and a line 16 high.
struct PageLayoutTest : testing::Test {
    FixedFonts fonts;
    HtmlNode page;  // the last one: its items refer to it

    // Each call replaces page, so nodes from an earlier LaidPage must not be used after the next
    // one.
    LaidPage lay(std::string_view html, PageForm form = {.width = 280}) {
        page = parse_html(html);
        return lay_out(page, form, fonts, [](std::string_view name) {
            // Just one picture has a known size. Any other comes back as 0 and is laid out 32 by
            // 32 unless the page says otherwise.
            return name == "icon.sword" ? Vec2(48, 40) : Vec2(0);
        });
    }

    // As "text at 0,16 60x16; ..."
    std::string places(std::string_view html, PageForm form = {.width = 280}) {
        // Indexed by the number of the kind, so the order has to be that of PageItem::Kind. The
        // first is empty because a text shows its own words. A new kind needs a name here.
        constexpr const char* KINDS[]{"",        "button",   "field", "area", "options",
                                      "picture", "backdrop", "fill",  "frame"};
        std::string all;
        for (const PageItem& item : lay(html, form).items) {
            // Halves go away from zero: a place at 2.5 is written as 3.
            const auto whole = [](float length) { return static_cast<int>(std::lround(length)); };
            const Rect& r = item.place;
            all += fill(
                "%s%s %d,%d %dx%d", all.empty() ? "" : "; ",
                item.kind == PageItem::Kind::text ? item.text : KINDS[static_cast<int>(item.kind)],
                whole(r.at.x), whole(r.at.y), whole(r.size.x), whole(r.size.y));
        }
        return all;
    }

    void expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (const auto& [html, wanted] : cases) EXPECT_EQ(places(html), wanted) << html;
    }
};

TEST_F(PageLayoutTest, text_goes_on_in_the_next_line) {
    // One word is 120 wide. Two with a blank are 41 letters, or 246; a third would need 372 of the
    // 280 there are.
    const std::string word(20, 'x');
    EXPECT_EQ(places(word + " " + word + " " + word),
              word + " " + word + " 0,0 246x16; " + word + " 0,16 120x16");
    // An empty line is as high as any other, so "three" stands at 48. Centred text starts at half
    // the rest: (280 - 18) / 2 is 131.
    expect({
        {"one<br>two<br><br>three", "one 0,0 18x16; two 0,16 18x16; three 0,48 30x16"},
        {"one<br1><br1>two", "one 0,0 18x16; two 0,16 18x16"},
        {"<p>one</p>two", "one 0,0 18x16; two 0,16 18x16"},
        {"one\n\n<b>two </b>", "one two 0,0 42x16"},
        {"<center>one<br>three</center>two", "one 131,0 18x16; three 125,16 30x16; two 0,32 18x16"},
        {"one<hr>two", "one 0,0 18x16; fill 0,18 280x1; two 0,21 18x16"},
        {"<title>Gate</title><style>x</style><font name=HSx>big</font>", "big 0,0 23x20"},
    });
}

TEST_F(PageLayoutTest, words_that_are_too_long_shrink_or_break) {
    const PageForm narrow{.width = 60, .design = 60};  // ten letters
    EXPECT_EQ(places("a 0123456789abcde b", narrow),
              "a 0,0 6x16; 0123456789abcde 0,16 60x16; b 0,32 6x16");
    // 15 letters need 90 where there are 60, so the size goes from 12 to 12 * 60 / 90 = 8.
    EXPECT_FLOAT_EQ(lay("0123456789abcde", narrow).items[0].font_size, 8);
    // 24 letters would have to shrink to 5, which is too small to read, so the word keeps its size
    // and breaks after each ten.
    EXPECT_EQ(places("0123456789abcdefghij0123 b", narrow),
              "0123456789 0,0 60x16; abcdefghij 0,16 60x16; 0123 b 0,32 36x16");
    // Ten letters are 60 wide and miss the room by 0.2, so nine stay on the line.
    EXPECT_EQ(places("0123456789", {.width = 59.8f, .design = 59.8f}),
              "012345678 0,0 54x16; 9 0,16 6x16");
}

TEST_F(PageLayoutTest, links_stand_apart) {
    const LaidPage laid =
        lay("Go <a action=\"bypass a\">north</a> <a action=\"bypass a\" msg=x>east</a>\n"
            "<a action=\"bypass b\"><font color=f00>west</font></a><a>nowhere</a>");
    // Go, north, the blank between the links, east, west and nowhere. North and east stay apart
    // although their action is the same.
    ASSERT_EQ(laid.items.size(), 6u);
    EXPECT_EQ(laid.items[1].text, "north");
    EXPECT_EQ(laid.items[1].node->attr("action"), "bypass a");
    EXPECT_EQ(laid.items[1].colour, Colour::hex(0x79a8ec));
    EXPECT_EQ(laid.items[3].place.at.y, 0);
    EXPECT_EQ(laid.items[4].text, "west");  // written on a line of its own
    EXPECT_EQ(laid.items[4].place.at, Vec2(0, 16));
    // A colour set inside a link wins over the colour of links.
    EXPECT_EQ(laid.items[4].colour, Colour::hex(0xff0000));
    // An a without an action cannot be pressed, so its text refers to no node.
    EXPECT_EQ(laid.items[5].node, nullptr);
}

TEST_F(PageLayoutTest, colours_are_those_that_pages_know) {
    // Blanks and capitals do not matter, and of four digits the first three count. Names other
    // than "level" and numbers of a wrong length give nothing, which leaves the choice to the
    // caller.
    const std::pair<const char*, std::optional<Colour>> CASES[]{
        {"fff", WHITE},  {" #FFFFFF ", WHITE},
        {"level", GOLD}, {"#f00f", Colour::hex(0xff0000)},
        {"red", {}},     {"", {}},
        {"#12345", {}}};
    for (const auto& [name, colour] : CASES) EXPECT_EQ(page_colour(name), colour) << name;
}

TEST_F(PageLayoutTest, pictures_and_fields_have_their_sizes) {
    // Lower things stand in the middle of their line: beside a button of 21, text of 16 starts at
    // 2.5, written as 3. A height of 5 is raised to 13, one beyond all bounds is cut to 10000, and
    // a width that is no number counts as not given.
    expect({
        {"<img src=icon.sword>", "picture 0,0 48x40"},
        {"<img src=icon.sword width=24>", "picture 0,0 24x40"},
        {"<img src=a.b height=1><img width=50%>", "picture 0,16 32x1; picture 32,0 140x32"},
        {"<button value=Open>x", "button 0,0 40x21; x 40,3 6x16"},
        {"<edit><input height=5 width=50><multiedit height=9><combobox width=0>",
         "field 0,1 120x15; field 120,2 50x13; area 0,16 200x20; options 0,36 100x17"},
        {"<button width=200><button width=100>", "button 0,0 200x21; button 0,21 100x21"},
        {"<img width=1e999 height=99999999999999999999>", "picture 0,0 32x10000"},
    });
}

TEST_F(PageLayoutTest, tables_share_their_width) {
    // Text in a cell starts at 3, which is 2 between cells and 1 within, whatever cellpadding and
    // cellspacing say. So "three" stands at 3 + 18 + 1 + 2 + 1 = 25. Grounds come before what lies
    // on them: table, row, cell, then text. A cell's height of 60 beats the row's 50, and text in
    // its middle starts at 2 + (60 - 16) / 2 = 24.
    expect({
        // Without a width, each column is as wide as it needs.
        {"<table><tr><td>one</td><td>three</td></tr><tr><td>x",
         "one 3,3 18x16; three 25,3 30x16; x 3,23 6x16"},
        {"<table cellpadding=0 cellspacing=0><td>x", "x 3,3 6x16"},
        {"<table width=280><td width=100>a<td width=100>b<td>c",
         "a 3,3 6x16; b 105,3 6x16; c 207,3 6x16"},
        {"<table width=50%><td align=right>x", "x 131,3 6x16"},
        {"<table width=280 border=1><td>a<td>b",
         "frame 0,0 280x22; frame 2,2 137x18; a 3,3 6x16; frame 141,2 137x18; b 142,3 6x16"},
        // Cells over several columns
        {"<table><tr><td>aa<td>bb<td>cc<tr><td colspan=2 align=center>x<td>y",
         "aa 3,3 12x16; bb 19,3 12x16; cc 35,3 12x16; x 14,23 6x16; y 35,23 6x16"},
        {"<table><td colspan=999999999999>a<td>b", "a 3,3 7x16; b 513,3 7x16"},
        // Heights
        {"<table><tr height=50><td>a<td valign=middle>b<td valign=bottom>c<td height=60>d",
         "a 3,3 6x16; b 13,24 6x16; c 23,45 6x16; d 33,3 6x16"},
        {"<table align=center bgcolor=fff background=a.b><tr bgcolor=000><td bgcolor=888>x",
         "fill 134,0 12x22; backdrop 134,0 12x22; fill 136,2 8x18; fill 136,2 8x18; x 137,3 6x16"},
        {"<table><tr></tr>", ""},
        {"<table>", ""},
        {"x<table><td>y</table>z", "x 0,0 6x16; y 3,19 6x16; z 0,38 6x16"},
    });
}

TEST_F(PageLayoutTest, tables_that_are_too_wide_take_from_those_who_have) {
    std::string words;
    // 120 letters are 720 wide, and the last column has twice as many. Both have to be broken into
    // lines to fit.
    for (int i = 0; i < 20; ++i) words += "words ";
    const LaidPage laid = lay("<table><td width=100>a<td>" + words + "<td>" + words + words);
    // The columns give way, not the letters: the page is not made smaller.
    EXPECT_FLOAT_EQ(laid.scale, 1);
    const float middle = laid.items[1].place.at.x, last = laid.items.back().place.at.x;
    // The first column keeps the width it asked for: 2 + 100 + 2 + 1 = 105.
    EXPECT_FLOAT_EQ(middle, 105);
    // The column with fewer words gets less of what is left.
    EXPECT_LT(last - middle, 280 - last);
    // 278 is the width of 280 without the 2 at the table's right edge.
    for (const PageItem& item : laid.items) EXPECT_LE(item.place.end().x, 278) << item.text;
}

TEST_F(PageLayoutTest, a_cell_with_a_blank_at_its_end_stays_on_one_line) {
    // The last blank must not count: with it the first cell would be 6 wider, and x would not
    // stand at 3 + 42 + 1 + 2 + 1 = 49.
    EXPECT_EQ(places("<table><td>one two </td><td>x</td>"), "one two 3,3 42x16; x 49,3 6x16");
}

TEST_F(PageLayoutTest, a_page_fits_its_room) {
    EXPECT_FLOAT_EQ(lay("x", {.width = 560}).scale, 2);
    EXPECT_FLOAT_EQ(lay("x", {.width = 560}).items[0].font_size, 24);
    const PageForm board{.width = 1000, .design = 780};
    // A table of 2000 in a room of 1000 halves the whole page, letters included.
    EXPECT_FLOAT_EQ(lay("<table width=2000><td>x", board).scale, 0.5f);
    // A narrow table changes nothing without fills: the scale is that of the design width.
    EXPECT_FLOAT_EQ(lay("<table width=200><td>x", board).scale, 1000.0f / 780);
    const PageForm filled{.width = 1000, .design = 780, .fills = true};
    // 200 would have to grow by 5 to fill the room, but growth ends at 2.4. The 500 below gets
    // there with 2.
    EXPECT_FLOAT_EQ(lay("<table width=200><td>x", filled).scale, 2.4f);
    EXPECT_FLOAT_EQ(lay("<table width=500><td>x", filled).scale, 2);
    EXPECT_EQ(lay("", filled).size.y, 0);
}

// Else it would be cut off there, or stand elsewhere on a wide board.
TEST_F(PageLayoutTest, what_does_not_stand_at_the_left_takes_the_whole_room) {
    const PageForm board{.width = 1000, .design = 780, .fills = true};
    // One of these has just a title at the left with a centred table after it: a single thing that
    // stands elsewhere is enough to take the whole width.
    for (const char* html : {"<center>one", "Title<center><table width=100><td>x", "one<hr>",
                             "<table width=100 align=right><td>x"}) {
        EXPECT_FLOAT_EQ(lay(html).size.x, 280) << html;
        EXPECT_FLOAT_EQ(lay(html, board).size.x, 1000) << html;
    }
    // A page that stands at the left is only as wide as its text, three letters of 6.
    EXPECT_FLOAT_EQ(lay("one").size.x, 18);
}

}  // namespace
}  // namespace kv
