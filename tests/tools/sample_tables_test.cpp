#include "sampleworld/tables.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "sampleworld/icons.h"
#include "support/test_folder.h"

namespace kv::sample {
namespace {

TEST(SampleTables, say_the_same_in_both_languages) {
    for (const auto make : {items, skills_index, npcs, quests, actions, sysmsg, sysstring}) {
        const Value::Map russian = make(Tongue::russian), english = make(Tongue::english);
        EXPECT_EQ(make(Tongue::russian), russian);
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

// When it fails: `build/dev/sampleworld /tmp/world content/bundle`.
TEST(SampleTables, suit_the_scrolls_of_the_application_package) {
    std::ifstream file(source_folder() / "content/bundle/enchant_746.txt");
    EXPECT_TRUE(std::string(std::istreambuf_iterator(file), {}) == enchanting());
}

TEST(SampleIcons, are_drawn_for_every_name) {
    for (const char* name : {"sword_3.png", "potion_red.png", "skill_song.png"})
        EXPECT_EQ(icon(name).width(), 64) << name;
    EXPECT_NE(icon("skill_song.png"), icon("skill_dance.png"));
}

}  // namespace
}  // namespace kv::sample
