/*
 * Writes a small item table to the client's files and checks the texts made from it: the line of
 * facts, the kind, the stats and the story. Body masks remembered from the server override the
 * slot in the table, and values for rare items override its stats. Text that would repeat a bonus
 * is left out.
 */
#include "kit/item_texts.h"

#include <gtest/gtest.h>

#include "kit/body_masks.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

class ItemTextsTest : public testing::Test {
protected:
    ItemTextsTest() {
        WorldFiles(client.files).write("data/items.json", R"({
            "1": {"type": "weapon", "wtype": 1, "slot": 14, "grade": "c", "weight": 1600},
            "2": {"type": "weapon", "wtype": 6, "slot": 14, "grade": "none"},
            "3": {"type": "weapon", "wtype": 0, "slot": 8},
            "4": {"type": "weapon", "wtype": 0, "slot": 7, "grade": "s80", "weight": 5},
            "5": {"type": "weapon", "wtype": 9},
            "6": {"type": "etc", "grade": "d", "weight": 30, "desc": " Сырьё. "},
            "7": {"type": "armor", "slot": 10},
            "8": {"type": "armor", "slot": 18},
            "9": {"type": "armor", "slot": 5,
                  "st": {"mpbonus": 30, "patt": 15.9, "avoid_mod": -2, "other": 1}},
            "8640": {"type": "weapon", "wtype": 1, "desc": "Тайна.",
                     "st": {"patt": 1, "speed": 379}},
            "8660": {"type": "armor", "slot": 4, "desc": "Сопротивление оглушению"}})");
    }

    TestClient client;
    const Node& root = client.tree.root();
};

TEST_F(ItemTextsTest, name_the_kind_the_grade_and_the_weight) {
    // Grade "none" is not shown, and slot 8 makes a weapon of type 0 a shield, while slot 7 leaves
    // it without a kind. Item 6 gives no facts despite its grade and weight, and item 10 does not
    // exist.
    const std::pair<int, const char*> CASES[]{{1, "Грейд: C   Меч (двуручное)   Вес: 1600"},
                                              {2, "Лук"},
                                              {3, "Щит"},
                                              {4, "Грейд: S80   Вес: 5"},
                                              {5, "Оружие"},
                                              {6, ""},
                                              {7, "Верх"},
                                              {9, "Броня"},
                                              {10, ""}};
    for (const auto& [id, facts] : CASES) EXPECT_EQ(item_facts(root, id), facts) << id;
}

TEST_F(ItemTextsTest, believe_the_server_where_armour_is_worn) {
    constexpr std::uint32_t WHOLE_BODY = 0x8000, BACK = 0x2000, EARS = 0x6;
    constexpr int COAT = 7, RIBBON = 8;
    auto& masks = client.kit.body_masks;
    masks.remember(COAT, EARS);
    // The later mask replaces the earlier one, but 0 and the unknown bit after it are ignored; the
    // table alone would say "Верх".
    masks.remember(COAT, WHOLE_BODY);
    masks.remember(COAT, 0);
    masks.remember(COAT, 1u << 31);
    EXPECT_EQ(item_kind(root, COAT), "Цельная броня");
    masks.remember(RIBBON, BACK);
    EXPECT_EQ(item_kind(root, RIBBON), "Аксессуар");
    masks.remember(RIBBON, EARS);
    EXPECT_EQ(item_kind(root, RIBBON), "Серьга");
}

TEST_F(ItemTextsTest, list_stats_with_those_of_rare_items) {
    // Fractions are cut off, 15.9 to 15, bonuses carry a sign, and the unknown "other" is skipped.
    // The order is that of the function, not of the file.
    EXPECT_EQ(item_stats(root, 9), "Физ. Атк.: 15\nМакс. MP: +30\nУклонение: -2");
    constexpr int RARE_SWORD = 8640;  // keeps its story to itself
    // The rare values replace the 1 in the file by 104 and add 73, while the speed of 379 still
    // comes from the file.
    EXPECT_EQ(item_stats(root, RARE_SWORD), "Физ. Атк.: 104\nМаг. Атк.: 73\nСкор. Атк.: 379");
    EXPECT_EQ(item_texts(root, RARE_SWORD).story, "");
}

TEST_F(ItemTextsTest, say_nothing_twice) {
    EXPECT_EQ(item_texts(root, 6).story, "Сырьё.");
    // The description only names the stun resistance that the item's special bonus already tells.
    EXPECT_EQ(item_texts(root, 8660).story, "");
    EXPECT_TRUE(item_texts(root, 10).empty());
    EXPECT_TRUE(has_details(root, 6));
    // Type, grade and weight alone do not count as details; item 6 has its description.
    EXPECT_FALSE(has_details(root, 1));
}

}  // namespace
}  // namespace kv
