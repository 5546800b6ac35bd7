/*
 * Pushes one-letter packets into a PacketQueue and reads the order of delivery back as a string.
 * add() files a letter under a Place and take_all() calls next() until it returns null, so "bacde"
 * shows at a glance what overtook and what waited. Both work on the one queue_ of the test, and
 * times are plain numbers handed in, with no clock behind them.
 */
#include "net/packet_queue.h"

#include <gtest/gtest.h>

#include <string>

namespace kv {
namespace {

// The kind sits from bit 56 up and the object number in the low 32 bits, so MOVE | 7 and STATUS |
// 7 stay apart.
constexpr std::uint64_t MOVE = 1ull << 56, STATUS = 2ull << 56;

class Queue : public testing::Test {
protected:
    // Packets are named by a letter.
    void add(char name, const Place& place = {}, std::int64_t now_ms = 0) {
        queue_.add(Bytes{static_cast<std::uint8_t>(name)}, place, now_ms);
    }
    std::string take_all() {
        std::string names;
        while (const auto* entry = queue_.next()) names += static_cast<char>(entry->body[0]);
        return names;
    }
    PacketQueue queue_;
};

TEST_F(Queue, delivers_the_latest_of_a_kind_in_the_place_of_the_first) {
    add('a', {.key = MOVE | 7}, 100);
    add('b', {.key = STATUS | 7});
    add('c', {.key = MOVE | 8});
    add('d', {.key = MOVE | 7}, 500);
    const auto* first = queue_.next();
    EXPECT_EQ(first->body[0], 'd');
    EXPECT_EQ(first->arrived_ms, 100);
    EXPECT_EQ(first->updated_ms, 500);
    add('e', {.key = MOVE | 7});  // the other one is being delivered already
    EXPECT_EQ(take_all(), "bce");
    EXPECT_EQ(queue_.backlog().bytes, 0);
}

TEST_F(Queue, replaces_nothing_from_before_an_object_was_forgotten) {
    constexpr std::uint32_t LAST = 0xFFFFFFFF;
    // LAST is tried as well because one more than it would carry out of the low 32 bits of the
    // key.
    for (const std::uint32_t obj : {42u, LAST}) {
        add('a', {.key = MOVE | obj});
        add('b', {.key = STATUS | obj});
        add('c', {.key = MOVE | (obj - 1)});
        add('d', {.forget = obj});
        add('e', {.key = MOVE | obj});
        add('f', {.key = STATUS | obj});
        add('g', {.key = MOVE | (obj - 1)});
        // 'g' still takes the place of 'c', since 'd' cuts off its own object alone; 'e' and 'f'
        // have to queue up anew.
        EXPECT_EQ(take_all(), "abgdef");
    }
}

TEST_F(Queue, lets_fast_packets_overtake_all_but_a_barrier) {
    add('a');
    add('b', {.lane = Lane::fast});
    add('c', {.lane = Lane::barrier});
    add('d', {.lane = Lane::fast});
    add('e');
    EXPECT_EQ(take_all(), "bacde");
    add('f');
    add('g', {.lane = Lane::fast});
    EXPECT_EQ(take_all(), "gf");
}

TEST_F(Queue, knows_what_waits_in_it) {
    add('a', {}, 1000);
    add('b', {.lane = Lane::fast}, 1000);
    add('a', {}, 1500);
    EXPECT_EQ(queue_.backlog().packets, 3);
    // A body of one byte weighs 257, so a crowd of tiny packets counts too.
    EXPECT_EQ(queue_.backlog().bytes, 3 * 257);
    EXPECT_EQ(queue_.age_ms(3000), 2000);
    EXPECT_EQ(queue_.ops(), (std::map<int, int>{{'a', 2}}));
    queue_.next();
    queue_.next();
    EXPECT_EQ(queue_.age_ms(3000), 1500);
    EXPECT_EQ(queue_.take_peak_bytes(), 3 * 257);
    // Taking the peak starts the next one from what still waits, here a single packet.
    EXPECT_EQ(queue_.take_peak_bytes(), 257);
    queue_.clear();
    EXPECT_EQ(queue_.backlog().packets, 0);
    EXPECT_EQ(queue_.age_ms(3000), 0);
}

}  // namespace
}  // namespace kv
