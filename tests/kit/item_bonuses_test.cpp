/*
 * Flattens the coloured text runs of item_bonuses into lines and checks what an item says about
 * its set, given what is worn. Full sets, sets with a missing part, rare sets and mixtures of rare
 * and normal parts are tried, then items in no set. A last test compares the tables of sets and
 * rare items with the records of the sample world.
 */
#include "kit/item_bonuses.h"

#include <gmock/gmock.h>

#include "engine/base/text.h"
#include "kit/armour_sets.h"
#include "kit/palette.h"
#include "sampleworld/tables.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Set 4 in armour_sets.cpp with its rare form and a shield.
constexpr int CHEST = 398, LEGS = 399, HEAD = 396, GLOVES = 397, FEET = 400, SHIELD = 395;
constexpr int RARE = 7680;  // from a normal part to the rare one

class ItemBonusesTest : public testing::Test {
protected:
    // With no items in the file, names fall back to "#" and the number, which keeps the expected
    // lines independent of real names.
    ItemBonusesTest() { WorldFiles(client.files).write("data/items.json", "{}"); }

    // A line each, those in force with a "+" in front.
    std::vector<std::string> told(int item, const WornItems& worn) {
        std::string text;
        // The colour alone tells whether a bonus is in force, so it is turned into a "+" that can
        // be compared as text.
        for (const TextRun& run : item_bonuses(client.tree.root(), item, worn))
            text += run.colour == GOOD ? " +" + text::trim(run.text) : run.text;
        // An item without bonuses has to give no lines at all, not one empty line.
        return text.empty() ? std::vector<std::string>{} : text::split(text, "\n");
    }

    TestClient client;
};

TEST_F(ItemBonusesTest, tell_which_parts_of_a_set_are_worn) {
    // The chest is missing, so neither the bonus of the set nor that of the shield is in force,
    // although the shield is worn.
    EXPECT_THAT(
        told(HEAD, {GLOVES, LEGS, HEAD, FEET, SHIELD}),
        ElementsAre("Комплект: #398 (4/5)", "○ #398", "● #399", "● #396", "● #397", "● #400",
                    "Бонус комплекта: Физ. Защ. +5%, Макс. HP +120",
                    "Со щитом «#395»: Шанс блока +6%", "Все части +6 и выше: Макс. HP +80"));
    const auto whole = told(HEAD, {GLOVES, LEGS, HEAD, FEET, SHIELD, CHEST});
    EXPECT_EQ(whole[0], "Комплект: #398 (5/5)");
    EXPECT_EQ(whole[6], "Бонус комплекта: +Физ. Защ. +5%, Макс. HP +120");
    EXPECT_EQ(whole[7], "Со щитом «#395»: +Шанс блока +6%");
    EXPECT_EQ(told(HEAD, {GLOVES, LEGS, HEAD, FEET, CHEST})[7], "Со щитом «#395»: Шанс блока +6%");
}

TEST_F(ItemBonusesTest, tell_of_rare_sets_with_their_mixed_form) {
    // Seen from the rare set only one part of five is worn, and "◐" marks normal parts in the
    // place of rare ones. The normal set is complete all the same, because a rare part also counts
    // as its normal one, so the normal bonus applies.
    const WornItems mixed{CHEST + RARE, LEGS, HEAD, GLOVES, FEET};
    EXPECT_THAT(
        told(CHEST + RARE, mixed),
        ElementsAre("★ Редкий предмет (Rare)", "Особый бонус: +Макс. HP +50",
                    "Комплект: #8078 (1/5)", "● #8078", "◐ #399", "◐ #396", "◐ #397", "◐ #400",
                    "Бонус комплекта: Физ. Защ. +8%, Макс. HP +200",
                    "С обычными частями - бонус обычного комплекта: +Физ. Защ. +5%, "
                    "Макс. HP +120",
                    "Со щитом «#395»: Шанс блока +6%", "Все части +6 и выше: Макс. HP +80"));
    const auto normal = told(HEAD, mixed);
    EXPECT_EQ(normal[0], "Комплект: #398 (5/5)") << "the rare chest counts, too";
    EXPECT_EQ(normal[6], "Бонус комплекта: +Физ. Защ. +5%, Макс. HP +120");

    const WornItems rare{CHEST + RARE, LEGS + RARE, HEAD + RARE, GLOVES + RARE, FEET + RARE};
    EXPECT_EQ(told(CHEST + RARE, rare)[2], "Комплект: #8078 (5/5)");
    // Asked about the normal chest, the text gains a line that names the stronger bonus now in
    // force.
    EXPECT_EQ(told(CHEST, rare)[7], "Надет полный редкий комплект: +Физ. Защ. +8%, Макс. HP +200");
}

TEST_F(ItemBonusesTest, are_few) {
    EXPECT_THAT(told(57, {CHEST}), IsEmpty());
    EXPECT_FALSE(has_bonuses(57));
    constexpr int RING = 8660;  // rare, in no set
    // The special bonus of a rare item is shown as in force even though nothing is worn here.
    EXPECT_THAT(told(RING, {}), ElementsAre("★ Редкий предмет (Rare)",
                                            "Особый бонус: +Сопротивление оглушению +10%"));
    EXPECT_TRUE(has_bonuses(RING) && has_bonuses(SHIELD));
    constexpr int ROBE = 1430;  // without trousers
    // The set has no legs, so it counts to four instead of five.
    EXPECT_EQ(told(ROBE, {ROBE})[0], "Комплект: #1430 (1/4)");
}

// The tables name items by the numbers that they have in the sample world.
TEST(ArmourSets, are_made_of_what_there_is) {
    // Runs parallel to set.parts, so both must keep the same order: chest, legs, head, gloves,
    // feet. Shields are checked apart, against slot 8.
    constexpr std::array SLOTS{10, 11, 6, 9, 12, 0};
    const Value::Map items = sample::items(sample::Tongue::russian);
    const auto record = [&](int id) { return items.find(std::to_string(id))->map(); };
    for (const ArmourSet& set : ARMOUR_SETS) {
        // The first chest item sets the grade that all other parts and shields must share, so each
        // set needs at least one chest.
        const Value grade = record(set.parts[0].front())["grade"];
        const auto expect = [&](const ArmourSet::Items& part, int slot) {
            for (const int id : part) {
                EXPECT_EQ(record(id)["slot"].as_int(), slot) << id;
                EXPECT_EQ(record(id)["grade"], grade) << id;
            }
        };
        for (std::size_t i = 0; i < set.parts.size(); ++i) expect(set.parts[i], SLOTS[i]);
        expect(set.shields, 8);
    }
    // A rare item has to beat its own record in each stat listed for it.
    for (const RareItem& rare : RARE_ITEMS)
        for (const auto& [stat, value] : rare.stats)
            EXPECT_GT(value, record(rare.id)["st"][stat].as_int()) << rare.id << " " << stat;
}

}  // namespace
}  // namespace kv
