/*
 * Lays out paragraphs of mixed runs with FixedFonts and checks where each piece is drawn. append()
 * adds runs and wraps at once; drawn() collects the texts and their places from a TextList instead
 * of painting. Expected places can be worked out by hand from the letter sizes below.
 */
#include "engine/render/runs.h"

#include <gmock/gmock.h>

#include "support/fixed_fonts.h"
#include "support/text_list.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::Pair;

// With size 20 a letter is 10 wide, its baseline 20 below the line's top, a line 25 + 1 high.
struct ParagraphsTest : testing::Test {
    FixedFonts fonts;
    Paragraphs text;
    float width = 1000;

    // Wraps with the current width, so a test sets width and indent before it appends.
    void append(std::initializer_list<TextRun> runs) {
        text.append({runs.begin(), runs.size()});
        text.wrap(fonts, width);
    }
    std::vector<std::pair<std::string, Vec2>> drawn(const Rect& area, float scrolled = 0) {
        TextList canvas(fonts);
        text.draw(canvas, area, scrolled);
        return canvas.texts;
    }
};

TEST_F(ParagraphsTest, what_goes_on_stands_back) {
    width = 100;
    text.indent = 20;
    append({{.text = "one two three four", .size = 20}});
    append({{.text = "five", .size = 20}});
    // "one two" takes 70 of 100 and "three" would make it 130. The lines that go on start at 20,
    // where "three four" would end at 120, so it breaks again. Baselines are 26 apart.
    EXPECT_THAT(drawn({{0, 0}, {100, 200}}),
                ElementsAre(Pair("one two", Vec2(0, 20)), Pair("three", Vec2(20, 46)),
                            Pair("four", Vec2(20, 72)), Pair("five", Vec2(0, 98))));
}

TEST_F(ParagraphsTest, mixed_runs_wrap_together_on_a_common_baseline) {
    width = 100;
    append({{.text = "one ", .size = 20},
            {.text = "big", .size = 40},
            {.text = "ger two", .size = 20}});
    // "big" and "ger" come from two runs but form one word of 60 + 30, which moves down as a
    // whole. The larger run sets the baseline at 26 + 40 = 66 and the line's height at 51, so
    // "two" stands at 26 + 51 + 20 = 97.
    EXPECT_THAT(drawn({{0, 0}, {100, 100}}),
                ElementsAre(Pair("one", Vec2(0, 20)), Pair("big", Vec2(0, 66)),
                            Pair("ger", Vec2(60, 66)), Pair("two", Vec2(0, 97))));
    EXPECT_EQ(text.lines(), 3u);
    EXPECT_EQ(text.size(), Vec2(90, 26 + 51 + 26));
}

TEST_F(ParagraphsTest, every_line_end_starts_a_paragraph) {
    // Runs of one append continue the same paragraph, so "b" and "c" share a line; the next append
    // starts a new one. That gives "a", an empty one, "bc" and "d".
    append({{.text = "a\n\nb", .size = 20}, {.text = "c", .size = 20}});
    append({{.text = "d", .size = 20}});
    EXPECT_EQ(text.count(), 4u);
    EXPECT_EQ(text.size(), Vec2(20, 4 * 26));
    text.remove_first(2);
    text.remove_last(1);
    EXPECT_THAT(drawn({{0, 0}, {100, 100}}),
                ElementsAre(Pair("b", Vec2(0, 20)), Pair("c", Vec2(10, 20))));
    // Asking for more than there is removes what is left.
    text.remove_last(9);
    EXPECT_EQ(text.count(), 0u);
}

TEST_F(ParagraphsTest, only_what_is_seen_is_drawn) {
    for (const char* line : {"0", "1", "2", "3", "4"}) append({{.text = line, .size = 20}});
    EXPECT_THAT(drawn({{0, 50}, {100, 30}}, 2 * 26),
                ElementsAre(Pair("2", Vec2(0, 70)), Pair("3", Vec2(0, 96))));
}

TEST_F(ParagraphsTest, a_link_is_found_on_each_of_its_lines) {
    width = 60;
    append({{.text = "first", .size = 20}});
    append({{.text = "Old Elf", .size = 20, .link = "pl:7"}, {.text = ": hi", .size = 20}});
    // The link breaks into "Old" and "Elf". The colon after "Elf" starts at x = 30 on the same
    // line, so x = 35 is already outside the link.
    for (const auto& [point, link] : {std::pair(Vec2(5, 30), "pl:7"),
                                      {{5, 60}, "pl:7"},
                                      {{35, 60}, ""},
                                      {{5, 5}, ""},
                                      {{5, 500}, ""}})
        EXPECT_EQ(text.link_at(point), link) << point.x << " " << point.y;
}

TEST_F(ParagraphsTest, only_a_new_width_measures_again) {
    append({{.text = "one two three"}});
    // append() has measured already, so the count starts anew here; wrapping to the same width and
    // drawing must add nothing.
    fonts.measured = 0;
    text.wrap(fonts, width);
    drawn({{0, 0}, {100, 100}});
    EXPECT_EQ(fonts.measured, 0);
    text.wrap(fonts, 50);
    EXPECT_GT(fonts.measured, 0);
}

}  // namespace
}  // namespace kv
