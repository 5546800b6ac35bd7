/*
 * Runs can_enchant() over a table of scrolls and items. Some scrolls are listed in the package's
 * file, which then decides; for the others general rules on the body part, the grade and the level
 * apply.
 */
#include "items/enchant_rules.h"

#include <gtest/gtest.h>

#include "support/test_client.h"

namespace kv {
namespace {

// Bits of the body part on which an item is worn.
constexpr std::uint32_t HAND = 0x80, CHEST = 0x400, HAIR = 0x10000;

TEST(CanEnchant, asks_the_packages_file_then_the_rules) {
    constexpr int SWORD = 768, COAT = 782, OLD_COAT = 14;  // of the grade A, and without any
    constexpr int WEAPON_SCROLL = 729, ARMOUR_SCROLL = 730;
    constexpr int FINE_WEAPON_SCROLL = 731, FINE_ARMOUR_SCROLL = 732;  // not in the file
    // The first scroll takes a sword at +30, so the file sets no such limit. By the rules a weapon
    // may be enchanted at 17 but not at 18, and a chest piece at 13 but not at 14. The same coat
    // worn as HAIR passes by the file and fails by the rules. Empty items, a count of 0 and scroll
    // numbers such as 57 or 0 are refused.
    const struct {
        int scroll;
        ItemRecord item;
        bool allowed;
    } CASES[]{
        {WEAPON_SCROLL, {.id = SWORD, .body = HAND, .enchant = 30}, true},
        {WEAPON_SCROLL, {.id = COAT, .body = CHEST}, false},
        {ARMOUR_SCROLL, {.id = COAT, .body = HAIR}, true},
        {FINE_WEAPON_SCROLL, {.id = SWORD, .body = HAND, .enchant = 17}, true},
        {FINE_WEAPON_SCROLL, {.id = SWORD, .body = HAND, .enchant = 18}, false},
        {FINE_WEAPON_SCROLL, {.id = SWORD, .body = CHEST}, false},
        {FINE_ARMOUR_SCROLL, {.id = COAT, .body = CHEST, .enchant = 13}, true},
        {FINE_ARMOUR_SCROLL, {.id = COAT, .body = CHEST, .enchant = 14}, false},
        {FINE_ARMOUR_SCROLL, {.id = COAT, .body = HAIR}, false},
        {FINE_ARMOUR_SCROLL, {.id = OLD_COAT, .body = CHEST}, false},
        {9978, {.id = COAT, .body = CHEST}, false},
        {WEAPON_SCROLL, {.id = SWORD, .count = 0, .body = HAND}, false},
        {WEAPON_SCROLL, {}, false},
        {57, {.id = SWORD, .body = HAND}, false},
        {0, {.id = SWORD, .body = HAND}, false},
    };
    TestClient client;
    for (const auto& [scroll, item, allowed] : CASES)
        EXPECT_EQ(can_enchant(client.tree.root(), scroll, item), allowed)
            << scroll << " " << item.id << " +" << item.enchant;
}

}  // namespace
}  // namespace kv
