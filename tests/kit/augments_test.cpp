/*
 * Checks the table of augment options and the text made from it. First the rows of the table are
 * held against a pattern and looked up by number, then options are turned into lines with the
 * skill names from a small skills file. An option gives attributes, a skill or a skill with a
 * trigger, and numbers without a row must be handled as well.
 */
#include "kit/augments.h"

#include <gmock/gmock.h>

#include "engine/base/numbers.h"
#include "engine/base/regex.h"
#include "engine/base/text.h"
#include "kit/augment_options.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(AugmentOptions, are_found_by_their_numbers) {
    // The two literals join into one pattern with three choices: attributes, S with a skill, or T
    // with a skill and its trigger. A fraction has to end in 1 to 9, so 15.45 passes and 15.450
    // does not.
    static const Regex ROW(R"(^\d+ (([a-zA-Z]+=(\d+|\d+\.\d{0,2}[1-9]);?)+|S\d{4}\.\d+|)"
                           R"(T\d{4}\.\d+\.(ATTACK\.1|CRIT\.5|OFFENSIVE_MAGICAL_SKILL_USE\.2))$)");
    const auto rows = text::split(AUGMENT_OPTIONS, "\n");
    EXPECT_EQ(rows.size(), 16'394u);
    for (const std::string& row : rows) {
        EXPECT_TRUE(ROW.matches(row)) << row;
        EXPECT_EQ(augment_option(static_cast<int>(leading_int(row))),
                  row.substr(row.find(' ') + 1));
    }
    const std::pair<int, const char*> CASES[]{{1, "pDef=15.45"},
                                              {14, "pDef=7.725;mDef=6.165"},
                                              {14'561, "T3080.1.ATTACK.1"},
                                              {16'341, "STR=1"},
                                              {99'021, "S9051.1"}};
    for (const auto& [id, option] : CASES) EXPECT_EQ(augment_option(id), option);
    // Numbers below the table, in its gaps and past its end give an empty text, not a neighbour's
    // row.
    for (const int id : {-1, 0, 16'381, 99'000, 99'013, 99'022}) EXPECT_EQ(augment_option(id), "");
}

class AugmentsTest : public testing::Test {
protected:
    AugmentsTest() {
        // Keys are the skill and its level. The texts carry prefixes and spare blanks on purpose:
        // "Item Skill:" and "Active:" must not reach the lines, and "Passive: none" must give no
        // line at all.
        world.write("data/skills.json", R"({
            "3080_1": {"name": "Item Skill: Вспышка", "desc": "Шанс: Active:  Жжёт. "},
            "3088_1": {"name": "Закалка", "operate": "passive", "desc": "Passive: none"},
            "3123_2": {"name": "Рывок", "desc": "Быстрее."}})");
        world.write("data/skills_index.json", "{}");
    }

    TestClient client;
    WorldFiles world{client.files};
    const Node& root = client.tree.root();
};

TEST_F(AugmentsTest, are_told_with_their_skills_first) {
    // 7.725 becomes 7.72 but 6.165 becomes 6.17: neither is exact in binary, so they round to
    // different sides. A skill missing from the file is told by its number, as #3081, and an
    // unknown option is named, while 0 gives nothing.
    const std::pair<int, std::vector<std::string>> CASES[]{
        {0, {}},
        {1, {"Физ. Защ. +15.45"}},
        {13, {"Шанс Крит. Атк. +27.25"}},
        {14, {"Физ. Защ. +7.72, Маг. Защ. +6.17"}},
        {16'341, {"СИЛ +1"}},
        {14'561, {"Шанс (при физ. атаке, 1%): Вспышка", "    Жжёт."}},
        {14'562, {"Шанс (при физ. атаке, 1%): #3081"}},
        {14'569, {"Пассивное: Закалка"}},
        {14'582, {"Активное: #3101"}},
        {14'782, {"Активное: Рывок", "    Быстрее."}},
        {16'381, {"Неизвестный эффект (опция 16381)"}},
    };
    for (const auto& [option, lines] : CASES) EXPECT_EQ(augment_lines(root, option), lines);
    // The lines of aug1 come before those of aug2.
    EXPECT_THAT(augment_lines(root, ItemRecord{.aug1 = 16'342, .aug2 = 1}),
                ElementsAre("ВЫН +1", "Физ. Защ. +15.45"));
    EXPECT_THAT(augment_lines(root, ItemRecord{}), IsEmpty());
}

TEST_F(AugmentsTest, tell_which_skill_they_grant) {
    EXPECT_EQ(augment_skill(root, 14'561), "Вспышка");
    // Attributes, no option and an unknown option all give an empty name.
    for (const int option : {0, 1, 16'341, 16'381}) EXPECT_EQ(augment_skill(root, option), "");
}

}  // namespace
}  // namespace kv
