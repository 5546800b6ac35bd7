/*
 * Checks card_page, which turns a plain page of words and links into an mpage with an mnote for
 * the words and an mlist of rows for the links, or gives nothing when the page has no links, or
 * has fields, pictures or a layout of its own.
 */
#include "pages/card_page.h"

#include <gtest/gtest.h>

#include "pages/html_parser.h"
#include "pages/html_tree.h"

namespace kv {
namespace {

TEST(CardPages, hold_words_beside_links) {
    const auto page = card_page(parse_html(
        "<title>Inn</title><br><br>Sit \n down.<br> <br><br><br>Eat.<img src=ZRUI.SquareBlank>"
        "<a action=\"#\">Drink.</a><br><a href=\" soup\" msg=Sure>A bowl<br>of\nsoup</a><button "
        "value=\"\" "
        "action=x>"));
    ASSERT_TRUE(page);
    EXPECT_EQ(find_element(*page, "mpage")->attr("title"), "Inn");
    // Breaks at the start are dropped, runs of white space become one space, and the four breaks
    // before Eat. leave one empty line. The blank picture vanishes, and a link to # counts as
    // words.
    EXPECT_EQ(all_text(*find_element(*page, "mnote")), "Sit down.\n\nEat.Drink.");
    const HtmlNode& list = *find_element(*page, "mlist");
    // The button without a label gives no row.
    ASSERT_EQ(list.children.size(), 1u);
    EXPECT_EQ(list.children[0].attr("title"), "A bowl of soup");
    EXPECT_EQ(list.children[0].attr("action"), "soup");
    EXPECT_EQ(list.children[0].attr("msg"), "Sure");
}

TEST(CardPages, keep_the_lines_of_a_page) {
    // Blocks such as center, hr, table and p begin a new line, but a break just before one is not
    // doubled.
    const std::pair<std::string, std::string> cases[]{
        {"<center>Gatekeeper</center>Where to?", "Gatekeeper\nWhere to?"},
        {"One<hr>two<table><tr><td>three</td></tr></table>four", "One\ntwo\nthree\nfour"},
        {"One<br>\n<center>two</center>", "One\ntwo"},
        {"<p>One</p><p>two</p>", "One\ntwo"}};
    for (const auto& [html, text] : cases)
        EXPECT_EQ(
            all_text(*find_element(*card_page(parse_html(html + "<a action=x>X</a>")), "mnote")),
            text);
}

TEST(CardPages, are_only_for_pages_without_looks_of_their_own) {
    const std::string link = "<a action=x>X</a>";
    // A table of one cell is a mere frame and fits; a second cell or a background colour makes it
    // a layout to be kept.
    const std::pair<std::string, bool> cases[]{
        {link, true},
        {"No links", false},
        {link + "<edit var=a>", false},
        {link + "<img src=icon.sword>", false},
        {"<table><tr><td>" + link + "</td></tr></table>", true},
        {"<table><tr><td>" + link + "</td><td>1</td></tr></table>", false},
        {"<table bgcolor=111111><tr><td>" + link + "</td></tr></table>", false},
        {link + "<button value=B action=b fore=KvUI.Button>", false},
        {link + "<button action=b fore=icon.scroll>", false},  // a picture that can be pressed
    };
    for (const auto& [html, fits] : cases)
        EXPECT_EQ(card_page(parse_html(html)).has_value(), fits) << html;
}

TEST(CardPages, have_two_columns_for_many_short_links) {
    const auto columns = [](int links, const std::string& more) {
        std::string page = more;
        for (int i = 0; i < links; ++i) page += "<a action=x>Link</a><br>";
        return find_element(*card_page(parse_html(page)), "mlist")->attr("cols");
    };
    // Six short links are enough for two columns; words beside them or a label of 35 characters
    // bring back one.
    EXPECT_EQ(columns(5, ""), "1");
    EXPECT_EQ(columns(6, ""), "2");
    EXPECT_EQ(columns(6, "Text"), "1");
    EXPECT_EQ(columns(6, "<a action=x>" + std::string(35, 'x') + "</a>"), "1");
}

}  // namespace
}  // namespace kv
