/*
 * Checks the two texts of an item card, the short facts and the longer story, for a sword and for
 * a pile of coins.
 */
#include "items/card_texts.h"

#include <gtest/gtest.h>

#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

TEST(CardTexts, tell_of_this_very_item) {
    TestClient client;
    WorldFiles(client.files).write("data/items.json", R"({
        "1": {"type": "weapon", "wtype": 1, "grade": "s80", "weight": 1600, "desc": "Поёт. ",
              "st": {"patt": 24}},
        "2": {"type": "etc", "grade": "d"}})");
    const Node& root = client.tree.root();
    // The story joins the description, without its trailing space, the stats and the option
    // 16'341, which reads "СИЛ +1".
    const ItemRecord sword{.id = 1, .equipped = true, .aug1 = 16'341};
    EXPECT_EQ(card_facts(root, sword), "Грейд: S80   Меч   Вес: 1600   надето");
    EXPECT_EQ(card_story(root, sword), "Поёт.\nФиз. Атк.: 24\nАугментация:\nСИЛ +1");
    // The file gives this kind a grade, but the card tells only the count.
    const ItemRecord coins{.id = 2, .count = 12'500, .type2 = 4};
    EXPECT_EQ(card_facts(root, coins), "Количество: 12 500");
    EXPECT_EQ(card_story(root, coins), "");
}

}  // namespace
}  // namespace kv
