/*
 * Fixes the byte layout that Packet writes and the way PacketReader takes it apart again, above
 * all where the body is shorter than what is asked of it. Writing chains calls that append to
 * data; reading moves a position through a view of those bytes. A read that does not fit raises no
 * error: it gives zero, an empty text or the bytes there are, and overrun() stays true for the
 * caller to check afterwards.
 */
#include "net/packet.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Packet, cuts_numbers_to_their_width) {
    EXPECT_EQ(Packet(0x0D).d(2).h(0).data, (Bytes{0x0D, 2, 0, 0, 0, 0, 0}));
    EXPECT_EQ(Packet(1).c(0x1FF).h(-2).d(-1).data,
              (Bytes{1, 0xFF, 0xFE, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}));
    // Texts are UTF-16, low byte first, closed by a zero unit. U+0436 gives 0x36, 4, and the emoji
    // needs the surrogate pair D83D DE00.
    EXPECT_EQ(Packet(1).s("").s("Aж😀").data,
              (Bytes{1, 0, 0, 'A', 0, 0x36, 4, 0x3D, 0xD8, 0, 0xDE, 0, 0}));
}

TEST(Packet, comes_back_as_it_was_written) {
    const Packet packet = Packet(7)
                              .c(200)
                              .h(65535)
                              .d(0xFFFFFFFF)
                              .q(INT64_MIN)
                              .f(-1.5)
                              .s("Привет, 😀")
                              .b(Bytes{1, 2, 3});
    // Without a start position the reader begins behind the opcode, so the first rc() gives 200
    // and not 7.
    PacketReader in(packet.data);
    EXPECT_EQ(in.rc(), 200);
    EXPECT_EQ(in.rh(), 65535);
    // rc() and rh() are unsigned but rd() is signed: the 0xFFFFFFFF that was written comes back as
    // -1.
    EXPECT_EQ(in.rd(), -1);
    EXPECT_EQ(in.rq(), INT64_MIN);
    EXPECT_EQ(in.rf(), -1.5);
    EXPECT_EQ(in.rs(), "Привет, 😀");
    const ByteView raw = in.rb(3);
    EXPECT_EQ(Bytes(raw.begin(), raw.end()), (Bytes{1, 2, 3}));
    EXPECT_EQ(in.remaining(), 0);
    EXPECT_FALSE(in.overrun());
}

TEST(PacketReader, moves_on_past_the_end_and_never_back) {
    const Bytes body{1, 2, 3};
    PacketReader in(body, 0);
    EXPECT_EQ(in.rd(), 0);
    EXPECT_EQ(in.pos(), 7);
    EXPECT_EQ(in.rc(), 0);
    EXPECT_EQ(in.rs(), "");
    EXPECT_EQ(in.pos(), 10);
    EXPECT_TRUE(in.rb(INT32_MAX).empty());
    // From 7, rc() adds one and rs() two, though nothing is left to read. The sum here exceeds an
    // int, so the position has to be wider than 32 bits.
    EXPECT_EQ(in.pos(), 10ll + INT32_MAX);
    EXPECT_EQ(in.remaining(), 0);
    EXPECT_TRUE(in.overrun());
}

TEST(PacketReader, gives_the_bytes_that_there_are) {
    const Bytes body{1, 2, 3};
    PacketReader in(body, 1);
    EXPECT_TRUE(in.rb(0).empty());
    // Asking for nothing, or for less than nothing, neither moves the position nor counts as an
    // overrun.
    EXPECT_TRUE(in.rb(-1).empty());
    EXPECT_EQ(in.pos(), 1);
    EXPECT_FALSE(in.overrun());
    EXPECT_EQ(in.rb(5).size(), 2u);
    EXPECT_EQ(in.pos(), 6);
    EXPECT_TRUE(in.overrun());
}

TEST(PacketReader, reads_texts_up_to_their_end_their_limit_or_that_of_the_body) {
    struct Case {
        Bytes body;
        int max_units;
        std::string text;
        int pos;
        bool overrun;
    };
    // The closing zero is part of the distance: "A" ends at 4. Where it is missing the position
    // still moves by its two bytes, so {} ends at 2 with an overrun. Limits of 1 and -5 come out
    // alike.
    const Case cases[]{
        {{'A', 0, 0, 0}, 100, "A", 4, false},
        {{0, 0}, 100, "", 2, false},
        {{}, 100, "", 2, true},
        {{'A', 0, 'B', 0}, 100, "AB", 6, true},
        {{'A', 0, 'B'}, 100, "A", 4, true},  // an odd byte belongs to no text
        {{'A', 0, 'B', 0, 'C', 0, 'D', 0, 0, 0}, 1, "AB", 6, false},
        {{'A', 0, 'B', 0, 'C', 0, 'D', 0, 0, 0}, -5, "AB", 6, false},
    };
    for (const auto& [body, max_units, text, pos, overrun] : cases) {
        PacketReader in(body, 0);
        EXPECT_EQ(in.rs(max_units), text);
        EXPECT_EQ(in.pos(), pos) << text;
        EXPECT_EQ(in.overrun(), overrun) << text;
    }
}

TEST(PacketReader, clamps_counts_to_what_the_body_can_hold) {
    struct Case {
        int count, bytes_left, min_bytes, max, result;
        bool overrun;
    };
    // The cap is the smaller of max and bytes_left / min_bytes: 12 / 8 leaves 1 of 1000. A count
    // that had to be changed sets the overrun, and a min_bytes of 0 must not end in a division by
    // zero.
    const Case cases[]{
        {3, 24, 8, 65536, 3, false}, {1000, 12, 8, 65536, 1, true},
        {-5, 24, 8, 65536, 0, true}, {7, 24, 1, 5, 5, true},
        {7, 24, 0, 65536, 7, false}, {INT32_MAX, 0, 8, 65536, 0, true},
    };
    for (const auto& [count, bytes_left, min_bytes, max, result, overrun] : cases) {
        const Packet packet = Packet(1).d(count).b(Bytes(bytes_left));
        PacketReader in(packet.data);
        EXPECT_EQ(in.clamped(in.rd(), min_bytes, max), result) << count;
        EXPECT_EQ(in.overrun(), overrun) << count;
    }
}

}  // namespace
}  // namespace kv
