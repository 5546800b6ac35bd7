/*
 * Checks the names of races and classes and the rule for character names. Names come from
 * data/sysstring.json where it has a usable text and from built-in ones otherwise, and numbers
 * outside the known ranges still get an answer.
 */
#include "kit/peoples.h"

#include <gtest/gtest.h>

#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

TEST(Peoples, are_called_as_the_data_says_if_it_says_anything) {
    TestClient client;
    WorldFiles(client.files)
        .write("data/sysstring.json", R"({"170": "Островитянин", "171": "", "172": {}})");
    const Node& root = client.tree.root();
    EXPECT_EQ(peoples::race_name(root, 0), "Островитянин");
    EXPECT_EQ(peoples::race_name(root, 1), "Эльф");
    EXPECT_EQ(peoples::race_name(root, 2), "Тёмный эльф");
    EXPECT_EQ(peoples::race_name(root, 5), "?");
    EXPECT_EQ(peoples::race_name(root, -1), "?");
}

TEST(Classes, have_titles_and_the_unknown_ones_their_numbers) {
    TestClient client;
    const Node& root = client.tree.root();
    std::set<std::string> titles;
    for (int id = 0; id < 130; ++id) titles.insert(peoples::class_title(root, id));
    // 130 different titles for 130 numbers: unknown classes carry their number, so no two look
    // alike.
    EXPECT_EQ(titles.size(), 130u);
    std::set<std::string_view> tags;
    for (int id = 0; id < 130; ++id) tags.insert(peoples::class_tag(id));
    // Known are 0 to 57, which are 58, and 88 to 118, which are 31. The rest share one tag.
    EXPECT_EQ(tags.size(), 58u + 31 + 1) << "none for those that are not known";
    for (const int id : {-1, 58, 87, 119})
        EXPECT_EQ(peoples::class_title(root, id), fmt::format("класс {}", id));
    for (const int id : {0, 57, 88, 118})
        EXPECT_FALSE(peoples::class_title(root, id).starts_with("класс")) << id;
    // The descriptions repeat the title as text, so changing one means changing the other.
    for (const auto& start : peoples::START_CLASSES)
        EXPECT_TRUE(std::string_view(start.description)
                        .starts_with(peoples::class_title(root, start.id) + ": "));
}

TEST(CharacterNames, are_latin_letters_and_digits) {
    // Two letters and sixteen are the limits; one and seventeen are refused below.
    for (const char* name : {"Al", "Elowen2", "ABCDEFGHIJKLMNOP"})
        EXPECT_TRUE(peoples::is_character_name(name)) << name;
    for (const char* name : {"", "A", "ABCDEFGHIJKLMNOPQ", "A b", "A_b", "Анна"})
        EXPECT_FALSE(peoples::is_character_name(name)) << name;
}

}  // namespace
}  // namespace kv
