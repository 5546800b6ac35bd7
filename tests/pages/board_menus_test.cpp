/*
 * Checks how take_menus lifts the menu buttons out of a classic board page and leaves the rest.
 * Pages are put together from repeated buttons, parsed to a tree, and compared by the number of
 * menu entries and an outline of what remains; language_title then names the language buttons.
 */
#include "pages/board_menus.h"

#include <gtest/gtest.h>

#include "pages/html_parser.h"
#include "pages/html_tree.h"

namespace kv {
namespace {

std::string repeated(int count, const std::string& text) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
}

// The title News comes out without its spaces, and the case of the picture name makes no
// difference.
const std::string TOP = "<button value=' News ' action=n fore=ZRMETA_ostrel.119>",
                  LEFT = "<button value=Shop action=s fore=zrmeta_ostrel.135>",
                  FLAG = "<button action=\"lang en\" fore=zrmeta_ostrel.flagru>", TEXT = "Hello";

TEST(BoardMenus, leave_the_page_with_their_frames) {
    // Two top buttons stay in the page, three become a menu, and two tables of two do not add up.
    // The emptied frame goes too, with blank breaks and paragraphs around it, but a table that
    // holds something else stays with that content.
    const struct {
        std::string page;
        std::size_t top, left, languages;
        std::string rest;  // tags and texts
    } CASES[]{
        {"<table><tr><td>" + repeated(2, TOP) + "</table>" + TEXT, 0, 0, 0,
         "table tr td button button Hello "},
        {"<br><table><tr><td>" + repeated(3, TOP) + "</table><p> </p>" + TEXT, 3, 0, 0, "Hello "},
        {repeated(2, "<table><tr><td>" + repeated(2, TOP) + "</table>") + TEXT, 0, 0, 0,
         repeated(2, "table tr td button button ") + "Hello "},
        {"<table><tr><td>" + repeated(3, TOP) + "<tr><td>" + TEXT + "</table>", 3, 0, 0,
         "table tr td Hello "},
        {"<table><tr><td>" + repeated(5, LEFT) + repeated(2, FLAG) + "<td>" + TEXT + "</table>", 0,
         5, 2, "table tr td Hello "},
        {"<table><tr><td>" + LEFT + "</table>", 0, 0, 0, "table tr td button "},
        {"<table><tr><td>" + repeated(3, TOP) + "</table><img src=x><br>" + TEXT, 3, 0, 0,
         "img br Hello "},
    };
    // Lists tags and texts in document order with a space after each; the root gives no word of
    // its own.
    const std::function<std::string(const HtmlNode&)> outline = [&](const HtmlNode& node) {
        std::string text = node.is_text() ? node.text + " " : "";
        if (!node.is_text() && node.tag != HtmlNode::ROOT) text = node.tag + " ";
        for (const HtmlNode& child : node.children) text += outline(child);
        return text;
    };
    for (const auto& [page, top, left, languages, rest] : CASES) {
        HtmlNode tree = parse_html(page);
        const BoardMenus menus = take_menus(tree);
        EXPECT_EQ(menus.top.size(), top) << page;
        EXPECT_EQ(menus.left.size(), left) << page;
        EXPECT_EQ(menus.languages.size(), languages) << page;
        EXPECT_EQ(outline(tree), rest) << page;
        EXPECT_TRUE(top == 0 || menus.top[0].title == "News");
    }
}

TEST(BoardMenus, name_languages) {
    // The name comes from the word after lang, the end of the picture's name or the title; failing
    // these, it is the index counted from one, so 2 gives 3.
    EXPECT_EQ(language_title({.action = "bypass lang en"}, 0), "EN");
    EXPECT_EQ(language_title({.action = "bypass open", .picture = "flag.RU"}, 1), "RU");
    EXPECT_EQ(language_title({.title = "Français", .action = "bypass open"}, 1), "Français");
    EXPECT_EQ(language_title({.action = "bypass open"}, 2), "3");
}

}  // namespace
}  // namespace kv
