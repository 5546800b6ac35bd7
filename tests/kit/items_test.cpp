/*
 * Checks how items are named, counted, asked for by number and packed into messages, and how large
 * numbers are grouped. The fixture writes a small data/items.json for a whole test session, and
 * the free functions find that data through the root of the tree. The last two tests need no
 * client: they look at message sizes and at plain text.
 */
#include "kit/items.h"

#include <gtest/gtest.h>

#include "engine/ui/text_field.h"
#include "kit/bag_messages.h"
#include "kit/module.h"
#include "support/test_session.h"
#include "support/world_files.h"

namespace kv {
namespace {

class ItemsTest : public testing::Test {
protected:
    ItemsTest() {
        world.write("data/items.json", R"({"57": {"name": "Кеста"}, "8": {"name": "Лук",
            "add_name": "Ветра"}})");
    }

    TestSession client;
    WorldFiles world{client.files};
    Node& root = client.tree.root();
};

TEST_F(ItemsTest, have_names_with_their_enchantment) {
    EXPECT_EQ(item_name(root, 8), "Лук Ветра");
    EXPECT_EQ(item_name(root, 8, 3), "+3 Лук Ветра");
    // This name does not come from the JSON above, which has no entry for -200.
    EXPECT_EQ(item_name(root, -200), "Репутация клана");
}

TEST_F(ItemsTest, are_counted_without_those_that_are_worn) {
    EXPECT_EQ(count_owned(inventory(root), 57), 0);
    client.enter_world();
    client.say(ItemList{{{.obj = 1, .id = 57, .count = 12},
                         {.obj = 2, .id = 57, .count = 30},
                         {.obj = 3, .id = 57, .count = 5, .equipped = true}}});
    // 12 + 30; the five that are worn are left out.
    EXPECT_EQ(count_owned(inventory(root), 57), 42);
    EXPECT_EQ(count_owned(inventory(root), 8), 0);
}

TEST_F(ItemsTest, a_pile_asks_how_many) {
    Control& screen = client.open<Module>();
    std::vector<std::int64_t> taken;
    const auto take = [&](std::int64_t count) { taken.push_back(count); };
    // A single item is not asked about: the callback has run before the next frame.
    ask_count(screen, {.id = 8, .count = 1}, "Продать", take);
    EXPECT_EQ(taken, std::vector<std::int64_t>{1});
    // The start value is kept within the pile: -1 and 99 both become the whole 20, while 7 stays.
    const std::pair<int, int> STARTS[]{{-1, 20}, {7, 7}, {99, 20}};
    for (const auto& [start, shown] : STARTS) {
        ask_count(screen, {.id = 57, .count = 20}, "Продать", take, start);
        client.frame();
        client.tap(*client.button("OK"));
        client.frame();
        EXPECT_EQ(taken.back(), shown);
    }
    ask_count(screen, {.id = 57, .count = 20}, "Продать", take, 1);
    client.frame();
    client.tap(*client.button("-1"));
    client.tap(*client.button("OK"));
    // One from the single item and three from the loop. The start of 1 was lowered to 0, and OK
    // then gives no answer.
    EXPECT_EQ(taken.size(), 4) << "none is no answer";
}

// The records have no opcode of their own; these two add one so that write() and read() can be
// used on them.
struct Full : ItemRecord {
    static constexpr Op op{0x27};
};
struct Listed : ListedItem {
    static constexpr Op op{0x27};
};

TEST(ItemRecord, is_shorter_in_lists_of_trades) {
    const Full sword{
        {.type1 = 1, .obj = 7, .id = 8, .equipped = true, .body = 1u << 31, .aug2 = 9}};
    // One byte is the opcode. The list form below is 12 bytes shorter, so the two must not be
    // swapped when a message is read. The top bit of body has to survive the round trip too.
    EXPECT_EQ(write(sword).data.size(), 1 + 36);
    EXPECT_EQ(read<Full>(write(sword).data), sword);
    EXPECT_EQ(write(Listed{}).data.size(), 1 + 24);
}

// The smallest 64-bit number is among the cases because its positive counterpart does not fit into
// the type, so simply negating it would overflow.
TEST(GroupDigits, puts_blanks_between_thousands) {
    const std::pair<std::int64_t, const char*> CASES[]{{0, "0"},
                                                       {-5, "-5"},
                                                       {999, "999"},
                                                       {-1000, "-1 000"},
                                                       {1234567, "1 234 567"},
                                                       {INT64_MIN, "-9 223 372 036 854 775 808"}};
    for (const auto& [number, text] : CASES) EXPECT_EQ(group_digits(number), text);
}

}  // namespace
}  // namespace kv
