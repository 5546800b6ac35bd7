/*
 * Checks the rules that decide, from the raw bytes of a packet, what happens to it on the way to
 * the game. place_of() yields the key under which a newer packet replaces an older one, the object
 * to forget and the lane; is_droppable() and is_too_late() tell which packets may be left out. The
 * packets are built by hand from an opcode and numbers, and the outcome often depends on whether
 * the object is the player's own. What cannot be read in full gets the cautious answer: no key,
 * the normal lane, not droppable.
 */
#include "net/receive_rules.h"

#include <gtest/gtest.h>

#include "net/packet.h"

namespace kv {
namespace {

// ME has its top bit set and so is negative when read as a signed number; a sign extended by
// mistake would spoil the comparisons below.
constexpr std::uint32_t ME = 0x80000001, OTHER = 7, THIRD = 8;

Packet about(std::uint32_t obj, std::uint8_t op) { return Packet(op).d(obj); }
// Object, count, then eight bytes for each attribute: its number and a value, here 100.
Packet status(std::uint32_t obj, std::initializer_list<int> attributes) {
    Packet packet = about(obj, 0x0E).d(attributes.size());
    for (const int attribute : attributes) packet.d(attribute).d(100);
    return packet;
}
std::uint64_t key(const Packet& packet) { return place_of(packet.data, ME).key; }

TEST(ReceiveRules, let_the_latest_state_of_an_object_replace_the_older) {
    const Packet moves = about(OTHER, 0x01);
    EXPECT_EQ(key(moves), key(about(OTHER, 0x47)));
    EXPECT_EQ(key(moves), key(about(OTHER, 0x60)));
    // This opcode has one place whatever number follows it, so its key names no object and the
    // loop over the low halves below passes it by.
    EXPECT_EQ(key(about(1, 0x7F)), key(about(2, 0x7F)));

    // One packet for each place that must stay separate. The object stands at different offsets:
    // behind 16 bytes for 0x03, behind another number for 0xEE. For a status the list of
    // attributes counts, and its order too, since {9, 11} and {11, 9} differ.
    const std::vector<Packet> apart{
        moves,
        about(THIRD, 0x01),
        about(OTHER, 0x61),
        about(OTHER, 0x29),
        about(OTHER, 0x52),
        about(OTHER, 0xCE).b(Bytes(16)),
        Packet(0x03).b(Bytes(16)).d(OTHER),
        Packet(0xEE).d(0).d(OTHER).d(0),
        Packet(0xEE).d(1).d(OTHER).d(0),
        status(OTHER, {9}),
        status(OTHER, {9, 11}),
        status(OTHER, {11, 9}),
        about(1, 0x7F),
    };
    for (const Packet& a : apart)
        for (const Packet& b : apart) EXPECT_EQ(&a == &b, key(a) == key(b));
    for (const Packet& packet : apart) {
        if (packet.data[0] == 0x7F) continue;
        // The cast keeps the low 32 bits, the part by which a queue finds the entries of an object
        // to forget.
        const auto obj = static_cast<std::uint32_t>(key(packet));
        EXPECT_EQ(obj, &packet == &apart[1] ? THIRD : OTHER);
    }
}

TEST(ReceiveRules, replace_nothing_they_cannot_read) {
    // Most of these stop just short: 15 bytes where 16 are needed, 19 where 20 are, or a count of
    // 2 with the eight bytes of one attribute. A key for them could let a broken packet replace a
    // whole one.
    const Packet cut[]{Packet(0x01).h(0),         about(OTHER, 0xCE).b(Bytes(15)),
                       Packet(0x03).b(Bytes(19)), Packet(0xEE).d(0).d(OTHER),
                       about(OTHER, 0x0E),        about(OTHER, 0x0E).d(2).q(0),
                       about(OTHER, 0x0E).d(0),   about(OTHER, 0x0E).d(-1).q(0),
                       about(OTHER, 0x64)};
    for (const Packet& packet : cut) EXPECT_EQ(key(packet), 0u) << int{packet.data[0]};
    // 32 attributes are the limit for a key; with 33 the packet is complete but replaces nothing.
    EXPECT_EQ(key(about(OTHER, 0x0E).d(33).b(Bytes(33 * 8))), 0u);
    EXPECT_NE(key(about(OTHER, 0x0E).d(32).b(Bytes(32 * 8))), 0u);
    EXPECT_EQ(place_of({}, ME).key, 0u);
}

TEST(ReceiveRules, forget_objects_that_are_gone) {
    EXPECT_EQ(place_of(about(OTHER, 0x12).data, ME).forget, OTHER);
    EXPECT_EQ(place_of(about(ME, 0x28).data, ME).forget, ME);
    EXPECT_EQ(place_of(Packet(0x04).b(Bytes(16)).d(ME).data, 0).forget, ME)
        << "all of the player is told anew: a later status must not come before it";
}

TEST(ReceiveRules, let_what_concerns_the_player_overtake) {
    const struct {
        Packet packet;
        Lane lane;
    } cases[]{
        {about(ME, 0x01), Lane::fast},    {about(OTHER, 0x01), Lane::normal},
        {about(ME, 0x28), Lane::barrier}, {about(OTHER, 0x28), Lane::normal},
        {about(ME, 0x2D), Lane::normal},  {Packet(0x25), Lane::fast},
        {about(OTHER, 0x64), Lane::fast}, {Packet(0x01), Lane::normal},
    };
    for (const auto& [packet, lane] : cases) {
        EXPECT_EQ(place_of(packet.data, ME).lane, lane) << int{packet.data[0]};
        // With 0 as the own number no packet leaves the normal lane, not even those that are fast
        // whoever they concern.
        EXPECT_EQ(place_of(packet.data, 0).lane, Lane::normal);
    }
}

TEST(ReceiveRules, drop_only_what_others_do_and_say_in_public) {
    const auto say = [](std::uint32_t speaker, int type) {
        return Packet(0x4A).d(speaker).d(type);
    };
    const struct {
        Packet packet;
        bool droppable;
    } cases[]{
        {about(OTHER, 0x05), true},  {about(ME, 0x05), false},   {about(OTHER, 0x48), true},
        {about(OTHER, 0x76), true},  {about(OTHER, 0x2D), true}, {about(OTHER, 0x01), false},
        {say(OTHER, 0), true},       {say(OTHER, 1), true},      {say(OTHER, 8), true},
        {say(OTHER, 2), false},      {say(ME, 0), false},        {say(0, 0), false},
        {about(OTHER, 0x4A), false}, {Packet(0x05), false},
    };
    for (const auto& [packet, droppable] : cases)
        EXPECT_EQ(is_droppable(packet.data, ME), droppable) << int{packet.data[0]};
}

TEST(ReceiveRules, skip_what_comes_too_late) {
    const OwnPlayer player{ME, THIRD};
    const Packet hit = about(OTHER, 0x05).d(OTHER), hit_on_me = about(OTHER, 0x05).d(ME);
    const Packet cast = about(OTHER, 0x48).d(ME).q(0).d(1000);
    const Packet talk = about(OTHER, 0x4A).d(0), talk_of_target = about(THIRD, 0x4A).d(0);
    const Packet gesture = about(THIRD, 0x2D), move = about(OTHER, 0x01);
    const struct {
        Packet packet;
        int delay_ms, age_ms;
        bool too_late;
    } cases[]{
        {hit, 300, 300, false},
        {hit, 301, 301, true},
        {hit_on_me, 301, 1100, false},
        {hit_on_me, 301, 1101, true},
        {cast, 301, 1700, false},
        {cast, 301, 1701, true},
        {talk, 301, 0, true},
        {talk_of_target, 2000, 2000, false},
        {talk_of_target, 2001, 2001, true},
        {gesture, 700, 700, false},
        {gesture, 701, 701, true},
        {move, 9999, 9999, false},
    };
    for (const auto& [packet, delay_ms, age_ms, too_late] : cases)
        EXPECT_EQ(is_too_late(packet.data, player, {age_ms, delay_ms}), too_late)
            << int{packet.data[0]} << ", " << age_ms;
}

}  // namespace
}  // namespace kv
