/*
 * Gives short pages to parse_html and compares the trees that come back, which shown() writes as
 * one line of text. Pairs of page and expected tree hold the rules of the grammar, so a new rule
 * is one more pair. References to names are answered by lambdas in an HtmlNames, which keeps the
 * game's data out of it. The last tests go past MAX_HTML, MAX_NODES and MAX_DEPTH, where a page
 * has to end quietly and keep what came before.
 */
#include "pages/html_parser.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "pages/html_tree.h"

namespace kv {
namespace {

// As "table(tr(td('text')))".
std::string shown(const HtmlNode& node) {
    // Asked before is_text(), so that a line end shows as | whatever is_text() says of it.
    if (node.text == HtmlNode::LINE_END) return "|";
    if (node.is_text()) return "'" + node.text + "'";
    std::string within;
    for (const HtmlNode& child : node.children)
        within += (within.empty() ? "" : " ") + shown(child);
    // The root adds no tag of its own, so an empty page gives an empty string.
    if (node.tag == HtmlNode::ROOT) return within;
    return within.empty() ? node.tag : node.tag + "(" + within + ")";
}

TEST(HtmlParser, makes_a_tree_of_any_text) {
    // Blanks follow two rules: a run between tags that holds a line end becomes |, while a run
    // within a text becomes one space even with a line end in it.
    const std::pair<const char*, const char*> CASES[]{
        {"", ""},
        {"Hail <b>you</b>!", "'Hail ' b('you') '!'"},
        {"<P>One<BR>two</p>", "p('One' br 'two')"},
        // What is no tag is text.
        {"3 < 5 <! x> <1> a<", "'3 < 5 <! x> <1> a<'"},
        {"a<!-- <b> \n-->b<!-- c", "'a' 'b<!-- c'"},
        {"<a x=\"1 > 0\">y", "a('y')"},
        {"<a x=\"1>y", "a('y')"},
        {"<a x=\"<b>y", "a('y')"},
        {"< / b >x< b >y", "'x' b('y')"},
        // Closing tags close what is within, and nothing when nothing is open.
        {"<b><font>x</b>y", "b(font('x')) 'y'"},
        {"</td>x</table>", "'x'"},
        {"<table><tr><td>x</table>y", "table(tr(td('x'))) 'y'"},
        {"<button value=x>y</button>", "button 'y'"},
        {"<font/>x", "font 'x'"},
        // Tables get the rows and cells that their author forgot.
        {"<table><td>x", "table(tr(td('x')))"},
        {"<table>x<tbody><br>", "table(tr(td('x' br)))"},
        {"<table><br> \n<tr><td>x<td>y<tr>", "table(br | tr(td('x') td('y')) tr)"},
        {"<table><table>x", "table(tr(td(table(tr(td('x'))))))"},
        {"<table><tr><td><table><tr><td>x<tr>", "table(tr(td(table(tr(td('x')) tr))))"},
        {"<table><tr><button><td>x", "table(tr(td(button) td('x')))"},
        // Blanks
        {"a \t\r\n b", "'a b'"},
        {"<b>x</b> \n <b>y</b> \t<b>z", "b('x') | b('y') ' ' b('z')"},
    };
    for (const auto& [page, tree] : CASES) EXPECT_EQ(shown(parse_html(page)), tree) << page;
}

TEST(HtmlParser, puts_names_in_the_place_of_references) {
    // Message 1 holds a reference itself, so "&$1;" takes two steps: first "Yes &#57;", then "Yes
    // Silver". Numbers without an item fall back to the character, as 65 gives A.
    const HtmlNames names{
        .system_string = [](int id) { return id == 1 ? "Yes &#57;" : ""; },
        .item = [](int id) { return id == 57 ? "Silver" : ""; },
        .person = [](int id) { return id == 7 ? "Olga" : ""; },
    };
    // "&amp;lt;" ends as "&lt;" and goes no further. Numbers that are no character (0, a
    // surrogate, one too large) become U+FFFD.
    const std::pair<const char*, const char*> CASES[]{
        {"&$1; &amp;$1; &$2;", "'Yes Silver Yes Silver '"},
        {"&#57; &#65; &#39; &#0; &#55296; &#99999999999;", "'Silver A ' \uFFFD \uFFFD \uFFFD'"},
        {"&@7; &@8;", "'Olga NPC #8'"},
        {"a%name%b 5% c% %1%", "'ab 5% c% %1%'"},
        {"%name%", ""},
        {"&lt;a&gt; &quot; &amp;lt; x&nbsp;y", "'<a> \" &lt; x\u00A0y'"},
    };
    for (const auto& [page, tree] : CASES) EXPECT_EQ(shown(parse_html(page, names)), tree) << page;
}

TEST(HtmlParser, reads_attributes) {
    // A %x% vanishes from value but stays in action, and so does the &lt; there. Of two heights
    // the later one counts, and the digit before b is skipped.
    const HtmlNode page = parse_html(
        "<button VALUE=\"a&nbsp;%x%b\" action='bypass %x% \"&lt;\"' width = 40px height=1 height=2 "
        "bold _a=x/y 1b=c d=>");
    const HtmlNode& button = page.children.at(0);
    const std::pair<const char*, const char*> ATTRIBUTES[]{
        {"value", "a b"},  {"action", "bypass %x% \"&lt;\""},
        {"width", "40px"}, {"height", "2"},
        {"bold", ""},      {"_a", "x/y"},
        {"b", "c"},        {"d", ""}};
    for (const auto& [name, value] : ATTRIBUTES) EXPECT_EQ(button.attr(name), value) << name;
}

TEST(HtmlParser, ends_a_page_at_its_limits) {
    const std::string most(MAX_HTML, 'x');
    EXPECT_EQ(parse_html(most + "y").children.at(0).text, most);
    // The limit cuts off the ">", so "<b" is no tag any more and stays as text behind the one
    // blank that is left of the many.
    EXPECT_EQ(shown(parse_html(std::string(MAX_HTML - 2, ' ') + "<b>")), "' <b'");

    std::string many;
    for (int i = 0; i < MAX_NODES; ++i) many += "<br>";
    // The text behind the last br still gets in as one child more. In the next line the br and y
    // after it do not.
    EXPECT_EQ(parse_html(many + "x").children.size(), MAX_NODES + 1u);
    EXPECT_EQ(parse_html(many + "x<br>y").children.size(), MAX_NODES + 1u);

    std::string deep;
    for (int i = 0; i < 45; ++i) deep += "<font>";
    HtmlNode page = parse_html(deep + "x");
    // Steps down from the root, which does not count itself, until it meets the x or a node
    // without children. The 45 fonts have to be more than MAX_DEPTH for the limit to show.
    const HtmlNode* innermost = &page;
    std::size_t depth = 0;
    for (; !innermost->children.empty() && !innermost->children[0].is_text(); ++depth)
        innermost = &innermost->children[0];
    EXPECT_EQ(depth, MAX_DEPTH);
}

TEST(HtmlParser, takes_in_no_more_names_than_a_page_has_room_for) {
    const HtmlNames names{.system_string = [](int) { return std::string(1000, 'x'); }};
    // 80,000 characters of references would grow to 20 million, so the limit has to hold for the
    // text put in as well as for the page itself.
    std::string page;
    for (int i = 0; i < 20'000; ++i) page += "&$1;";
    EXPECT_LE(all_text(parse_html(page, names)).size(), MAX_HTML);
}

}  // namespace
}  // namespace kv
