/*
 * Checks the generated tables and icons for slips that would confuse a player: records that differ
 * between the two languages, shared names, numbers used for two things, and icons that look alike
 * when small. The makers of the tables are called through function pointers, so one loop can run
 * the same check over several tables. Duplicates are found by inserting into a set and asking
 * whether the insert took place.
 */
#include "sampleworld/tables.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>

#include "sampleworld/icons.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/townsfolk.h"

namespace kv::sample {
namespace {

TEST(SampleTables, say_the_same_in_both_languages) {
    for (const auto make : {items, skills_index, npcs, quests, actions, sysmsg, sysstring}) {
        const Value::Map russian = make(Tongue::russian), english = make(Tongue::english);
        // A second call has to give the same table, so nothing in the making may hang on chance or
        // on earlier calls.
        EXPECT_EQ(make(Tongue::russian), russian);
        // Has to stop the test on a mismatch: twin is moved by hand beside the loop and would run
        // past the end of a shorter table.
        ASSERT_EQ(russian.size(), english.size());
        auto twin = english.begin();
        for (const auto& [id, record] : russian) {
            const auto& [english_id, translated] = *twin++;
            EXPECT_EQ(id, english_id);
            EXPECT_EQ(record.map().size(), translated.map().size()) << id;
            for (const char* text : {"name", "text"})
                EXPECT_EQ(record[text].text().empty(), translated[text].text().empty()) << id;
        }
    }
}

TEST(SampleTables, no_two_things_share_a_name) {
    for (const Tongue tongue : {Tongue::russian, Tongue::english}) {
        std::set<std::string> names;
        for (const auto& [id, item] : items(tongue))
            EXPECT_TRUE(names.insert(item["name"].text() + item["add_name"].text()).second)
                << item["name"].text() << " " << id;
    }
}

// What is read to learn a recipe is neither worn nor thrown away as something else.
TEST(SampleTables, a_number_is_one_thing) {
    std::set<std::int32_t> scrolls;
    const auto is_a = [](std::int32_t item, std::string_view kind) {
        const Kind* own = sort_of(item).kind;
        return own && own->icon == kind;
    };
    for (const auto& [id, recipe] : recipes()) {
        // A plain 0 is also a null pointer constant, and Value is indexed by text too;
        // std::size_t{0} leaves the index as the one meaning.
        const auto scroll = static_cast<std::int32_t>(recipe[std::size_t{0}].as_int()),
                   product = static_cast<std::int32_t>(recipe[1].as_int());
        EXPECT_TRUE(is_a(scroll, "recipe") && scrolls.insert(scroll).second) << scroll;
        EXPECT_GT(stat_of(product, "weapon shot_count") + stat_of(product, "spell shot_count") +
                      stat_of(product, "pdef") + stat_of(product, "mdef") +
                      stat_of(product, "shield_pdef") + stat_of(product, "speed"),
                  0)
            << product;
        for (const Value& material : recipe[7].list())
            EXPECT_TRUE(
                is_a(static_cast<std::int32_t>(material[std::size_t{0}].as_int()), "material"))
                << material[std::size_t{0}].as_int();
    }
    std::set<std::int32_t> named;
    for (const NamedItem& item : NAMED) {
        EXPECT_TRUE(named.insert(item.id).second) << item.id;
        // Both ends of a row belong to it, so a named item may not even sit on first or last.
        for (const Row& row : ROWS) EXPECT_FALSE(row.first <= item.id && item.id <= row.last);
    }
}

TEST(SampleTables, neighbours_have_names_of_their_own) {
    std::set<std::string> names;
    const Value table = npcs(Tongue::english);
    for (const Townsman& who : TOWNSFOLK)
        EXPECT_TRUE(names.insert(table[std::to_string(who.npc)]["name"].text()).second) << who.npc;
}

// They stand in shortcuts and over heads, where there is little room.
TEST(SampleTables, what_newcomers_meet_has_a_short_name) {
    const Value beasts = npcs(Tongue::english), arts = skills_index(Tongue::russian);
    EXPECT_EQ(beasts[std::to_string(FIRST_BEAST)]["name"].text(), "Crab");
    EXPECT_EQ(arts["1"]["name"].text(), "Удар");
}

// Of how many pixels in a hundred one would say that they differ.
int difference(const Image& one, const Image& other) {
    // Summed over red, green and blue: 0.1 in each makes 0.3 and counts, 0.2 in one alone does
    // not. Alpha is left out. The second image is read at the same places, so it must not be
    // smaller.
    constexpr float VISIBLE = 0.25f;
    int different = 0;
    for (int y = 0; y < one.height(); ++y)
        for (int x = 0; x < one.width(); ++x) {
            const Colour a = one.at(x, y), b = other.at(x, y);
            different += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > VISIBLE;
        }
    // Rounds down: at 32 by 32, 81 differing pixels give 8100 / 1024 = 7 and 82 give 8, so ENOUGH
    // takes 82.
    return different * 100 / (one.width() * one.height());
}

// As small as in a shortcut bar on a phone.
TEST(SampleIcons, can_be_told_apart) {
    constexpr int SMALL = 32, ENOUGH = 8;
    std::map<std::string, Image> icons;
    for (const auto make : {items, skills_index, actions})
        for (const auto& [id, record] : make(Tongue::english)) {
            std::string file = record["icon"].text();
            const auto grade = file.find_first_of("0123456789");
            // Everything from the first digit on is replaced, so names that differ in the grade
            // alone fall together: "x3.png" becomes "x0.png".
            if (grade != file.npos) file = file.substr(0, grade) + "0.png";  // on the same ground
            if (icons.contains(file)) continue;
            const Image drawn = icon(file);
            ASSERT_FALSE(drawn.empty()) << file;
            icons[file] = drawn.resized(SMALL, SMALL, Filter::average);
        }
    // The inner loop starts after one, so each pair is compared once and no icon with itself.
    for (auto one = icons.begin(); one != icons.end(); ++one)
        for (auto other = std::next(one); other != icons.end(); ++other)
            EXPECT_GE(difference(one->second, other->second), ENOUGH)
                << one->first << " " << other->first;
}

}  // namespace
}  // namespace kv::sample
