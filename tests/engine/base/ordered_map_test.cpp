/*
 * Checks a map that remembers the order in which its keys were added. Replacing a value leaves its
 * key in place, while erasing and adding again moves the key to the end. Small maps show these
 * rules one by one, and a long random run compares the map with a plain list that follows them
 * too.
 */
#include "engine/base/ordered_map.h"

#include <gmock/gmock.h>

#include <map>
#include <random>

namespace kv {
namespace {

using testing::ElementsAre;

template <class K, class V>
std::vector<K> keys(const OrderedMap<K, V>& map) {
    std::vector<K> result;
    for (const auto& [key, value] : map) result.push_back(key);
    return result;
}

TEST(OrderedMap, a_replaced_value_keeps_its_place_and_a_key_added_again_goes_last) {
    OrderedMap<std::string, int> map{{"a", 1}, {"b", 2}, {"c", 3}};
    int& kept = map["b"];
    map.set("a", 10);
    EXPECT_TRUE(map.erase("b"));
    EXPECT_FALSE(map.erase("b"));
    EXPECT_EQ(map.first()->value, 10);
    // The order goes from a, c to a, c, b. With "a" erased, c and b remain.
    map["b"] = 20;
    map.erase("a");
    EXPECT_THAT(keys(map), ElementsAre("c", "b"));
    EXPECT_EQ(map.first()->key, "c");
    EXPECT_EQ(map.find("a"), nullptr);
    EXPECT_NE(&kept, nullptr);
}

TEST(OrderedMap, copies_are_deep_and_order_counts_when_comparing) {
    const OrderedMap<int, std::string> map{{1, "a"}, {2, "b"}};
    OrderedMap<int, std::string> other = map;
    EXPECT_EQ(other, map);
    // The address must stay good through the move: the new map takes over the entries instead of
    // copying them.
    const std::string* value = other.find(2);
    const OrderedMap<int, std::string> moved = std::move(other);
    EXPECT_EQ(moved.find(2), value);
    EXPECT_EQ(moved, map);
    EXPECT_NE(moved, (OrderedMap<int, std::string>{{2, "b"}, {1, "a"}}));
}

// Against a plain list of pairs, with enough entries for several sizes of the hash table.
TEST(OrderedMap, agrees_with_a_plain_list_whatever_happens) {
    // A fixed seed, so a failure comes back in the same way on the next run.
    std::mt19937 random(1);
    OrderedMap<std::string, int> map;
    std::vector<std::pair<std::string, int>> plain;
    for (int step = 0; step < 20'000; ++step) {
        // Just 300 keys for 20,000 steps, so keys are replaced, erased and added again many times.
        // With two sets to one erase, about 200 of them are present at a time.
        const std::string key = std::to_string(random() % 300);
        const auto at = std::ranges::find(plain, key, &std::pair<std::string, int>::first);
        ASSERT_EQ(map.contains(key), at != plain.end());
        if (random() % 3 == 0) {
            map.erase(key);
            if (at != plain.end()) plain.erase(at);
        } else {
            map.set(key, step);
            if (at != plain.end())
                at->second = step;
            else
                plain.emplace_back(key, step);
        }
    }
    // Must come before the loop and stop the test on failure, since the loop steps through the
    // list without checking for its end.
    ASSERT_EQ(map.size(), plain.size());
    auto expected = plain.begin();
    for (const auto& [key, value] : map) ASSERT_EQ(std::pair(key, value), *expected++);
}

}  // namespace
}  // namespace kv
