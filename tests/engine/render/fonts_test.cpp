/*
 * Wraps short texts with FixedFonts, where a letter of size 2 is 1 wide, so a line's width is
 * simply its count of letters.
 */
#include <gmock/gmock.h>

#include "support/fixed_fonts.h"

namespace kv {
namespace {

using testing::ElementsAre;

std::vector<std::string_view> wrapped(std::string_view text, float characters, int most_lines = 0) {
    FixedFonts fonts;
    std::vector<std::string_view> lines;
    for (const auto& line : fonts.wrap(text, 2, characters, most_lines)) {
        EXPECT_EQ(line.width, fonts.width(line.text, 2));
        lines.push_back(line.text);
    }
    return lines;
}

TEST(Wrap, breaks_at_words_and_line_ends) {
    EXPECT_THAT(wrapped("one two  three", 7), ElementsAre("one two", "three"));
    // "one two" needs 7, so at 6 it breaks; the spaces at a break belong to neither line.
    EXPECT_THAT(wrapped("one two  three", 6), ElementsAre("one", "two", "three"));
    EXPECT_THAT(wrapped("a\n\nb c\n", 9), ElementsAre("a", "", "b c", ""));
    EXPECT_THAT(wrapped("", 9), ElementsAre(""));
    EXPECT_THAT(wrapped("one two three", 3, 2), ElementsAre("one", "two"));
}

TEST(Wrap, a_word_longer_than_the_line_is_broken_between_letters) {
    EXPECT_THAT(wrapped("мы расстояние", 5), ElementsAre("мы", "расст", "ояние"));
    EXPECT_THAT(wrapped("  indented", 5), ElementsAre("  ind", "ented"));
    // Even with no room a line takes one letter, so wrapping comes to an end.
    EXPECT_THAT(wrapped("щит", 0), ElementsAre("щ", "и", "т"));
}

}  // namespace
}  // namespace kv
