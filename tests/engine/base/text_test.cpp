/*
 * Checks text functions that count in characters of UTF-8 and not in bytes: measuring, cutting,
 * searching, changing case, splitting and conversion to UTF-16. Positions from one function can be
 * passed to another because they share this count. Damaged input is mended with U+FFFD and doesn't
 * make a call fail.
 */
#include "engine/base/text.h"

#include <gmock/gmock.h>

namespace kv {
namespace {

using testing::ElementsAre;

TEST(Text, counts_cuts_and_finds_characters_not_bytes) {
    const std::string name = "Ёлка 💧 №1";
    EXPECT_EQ(text::length(name), 9);
    EXPECT_EQ(text::cut(name, 6), "Ёлка 💧");
    EXPECT_EQ(text::cut(name, 99), name);
    EXPECT_EQ(text::part(name, 5, 1), "💧");
    // Without a count the part runs to the end, and a start beyond the end gives an empty text.
    EXPECT_EQ(text::part(name, 7), "№1");
    EXPECT_EQ(text::part(name, 99), "");
    EXPECT_EQ(text::find(name, "№"), 7);
    // The search begins at character 1, but the position found is still counted from the start of
    // the text.
    EXPECT_EQ(text::find("абаб", "аб", 1), 2);
    EXPECT_EQ(text::find(name, "ё"), std::nullopt);
}

TEST(Text, invalid_input_is_repaired) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"Привет, 💧", "Привет, 💧"},
        {"a\xD0", "a\uFFFD"},                                // cut in half
        {"\xD0z", "\uFFFDz"},                                // the next character survives
        {"\x80|\xFF", "\uFFFD|\uFFFD"},                      // no start of a character
        {"\xC0\xAF|\xE0\x80\xAF", "\uFFFD|\uFFFD"},          // longer than needed: a hidden slash
        {"\xED\xA0\x80|\xF4\x90\x80\x80", "\uFFFD|\uFFFD"},  // surrogate, beyond the last character
    };
    // A broken sequence gives one mark as a whole: the three bytes E0 80 AF become a single
    // U+FFFD.
    for (const auto& [raw, good] : cases) EXPECT_EQ(text::repaired(raw), good);
}

TEST(Text, letter_case_keeps_the_number_of_characters) {
    struct Case {
        std::string_view upper, lower;
    };
    const Case cases[] = {{"HELLO, ÄÉØŸŽŞ 1", "hello, äéøÿžş 1"},
                          {"ЁЛКА ЇҐЎҚӘӁ", "ёлка їґўқәӂ"},
                          {"ΆΈΌΏ ΣΑΣ", "άέόώ σασ"},
                          {"ẤỮ × ÷ ẞ", "ấữ × ÷ ẞ"}};
    for (const auto& [upper, lower] : cases) {
        EXPECT_EQ(text::lower(upper), lower);
        EXPECT_EQ(text::upper(lower), upper);
    }
    // Letters without a single-character counterpart stay as they are, since turning ß into SS
    // would change the number of characters.
    EXPECT_EQ(text::upper("straße İ"), "STRAßE İ");
    // Greek has two small forms of sigma, and folding makes them equal, which lower alone need not
    // do.
    EXPECT_EQ(text::fold("ΟΔΟΣ"), text::fold("οδος"));

    const std::string title = "Ÿ Ẁ Меч ДРАКОНА";  // some lower-case forms differ in bytes
    // The position is found in the folded title but used on the original one. This works because
    // folding keeps the number of characters, even where it changes the number of bytes.
    const auto at = text::find(text::fold(title), text::fold("дракона"));
    ASSERT_TRUE(at);
    EXPECT_EQ(text::part(title, *at), "ДРАКОНА");
}

TEST(Text, split_trim_and_replace) {
    EXPECT_THAT(text::split("a||b|", "|"), ElementsAre("a", "", "b", ""));
    EXPECT_THAT(text::split("a||b|", "|", text::Empty::drop), ElementsAre("a", "b"));
    // Empty text is still one empty piece, unless empty pieces are dropped.
    EXPECT_THAT(text::split("", "|"), ElementsAre(""));
    EXPECT_THAT(text::split("", "|", text::Empty::drop), ElementsAre());
    EXPECT_THAT(text::split("один, два", ", "), ElementsAre("один", "два"));
    // The no-break space is not trimmed, so it also shields the word before it from the cut.
    EXPECT_EQ(text::trim("\t\r\n меч щит\u00A0 "), "меч щит\u00A0");
    EXPECT_EQ(text::trim(" \n"), "");
    // The text put in is not searched again, otherwise the X in XY would never come to an end.
    EXPECT_EQ(text::replace("aXXbX", "X", "XY"), "aXYXYbXY");
}

TEST(Text, utf16_goes_both_ways_and_survives_lone_surrogates) {
    const std::string message = "Да 💧!";
    const Bytes units = text::to_utf16(message);
    // The low byte comes first. The drop lies beyond 16 bits and takes two units, D83D and DCA7.
    EXPECT_THAT(units,
                ElementsAre(0x14, 0x04, 0x30, 0x04, 0x20, 0, 0x3D, 0xD8, 0xA7, 0xDC, '!', 0));
    EXPECT_EQ(text::from_utf16(units), message);

    // A high half before a letter, a low half alone, and a high half followed by a single odd
    // byte. Each gives one mark, the last two pieces together, and the letters between survive.
    const Bytes lone{0x3D, 0xD8, 'a', 0, 0xA7, 0xDC, 'b', 0, 0x3D, 0xD8, 0xFF};
    EXPECT_EQ(text::from_utf16(lone), "\uFFFDa\uFFFDb\uFFFD");
}

}  // namespace
}  // namespace kv
