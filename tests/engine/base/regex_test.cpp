/*
 * Checks searching and replacing with patterns on UTF-8 text. A search gives the whole hit first
 * and then its groups, or an empty list when nothing is found.
 */
#include "engine/base/regex.h"

#include <gmock/gmock.h>

namespace kv {
namespace {

using testing::ElementsAre;

TEST(Regex, finds_groups_in_texts_of_any_script) {
    static const Regex WORD(R"(([\pL\pN_]+)\s*=\s*(\d+)?)");
    EXPECT_THAT(WORD.find("итог: сумма = 12, x = 3"), ElementsAre("сумма = 12", "сумма", "12"));
    // An optional group that took no part gives an empty string, so the number of groups stays the
    // same.
    EXPECT_THAT(WORD.find("сумма ="), ElementsAre("сумма =", "сумма", ""));
    EXPECT_THAT(WORD.find("сумма"), ElementsAre());

    static const Regex NAME("^[0-9A-Za-z]{2,16}$");
    EXPECT_TRUE(NAME.matches("Xa1"));
    EXPECT_FALSE(NAME.matches("Имя"));
}

TEST(Regex, replaces_every_hit) {
    static const Regex ADDRESS(R"(\b\d{1,3}(\.\d{1,3}){3}\b)");
    // The replacement is plain text: \1 is not taken for a group.
    EXPECT_EQ(ADDRESS.replace("10.0.0.1:80, 1.2.3.4 и 1.2.3", "\\1"), "\\1:80, \\1 и 1.2.3");

    static const Regex PLACE(R"(\$[a-z](\d+))");
    const auto name = [](const Regex::Groups& groups) { return "<" + groups[1] + ">"; };
    EXPECT_EQ(PLACE.replace("$s1 и $c12", name), "<1> и <12>");

    // The start of the text counts once, so the second "a" stays. Empty hits, as in the next line,
    // replace nothing.
    EXPECT_EQ(Regex("^a").replace("aab", "-"), "-ab");
    EXPECT_EQ(Regex("x*").replace("abc", "-"), "abc");
}

}  // namespace
}  // namespace kv
