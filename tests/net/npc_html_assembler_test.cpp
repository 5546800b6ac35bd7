/*
 * Sends long NPC pages in numbered pieces and checks when they come out as one whole packet. A
 * test first sets the text, which also fixes its hash, and then sends pieces of it by offset and
 * count. Offsets and counts are in UTF-16 units, so each stands for two bytes. Finished pages are
 * gathered by the fixture, and a page that breaks a rule simply never appears there.
 */
#include "net/npc_html_assembler.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"

namespace kv {
namespace {

// The defaults describe an empty piece of page 1 from NPC 7.
struct Piece {
    std::uint32_t id = 1, offset = 0, count = 0;
    std::int32_t obj = 7;
};

class NpcHtml : public testing::Test, public Object {
protected:
    NpcHtml() {
        // The result has to look like an ordinary page packet: code, NPC, text, one more number
        // and nothing after it.
        assembler_.completed.connect(*this, [this](ByteView page) {
            PacketReader in(page);
            EXPECT_EQ(page[0], 0x0F);
            EXPECT_EQ(in.rd(), 7);
            pages_.push_back(in.rs(262144));
            EXPECT_EQ(in.rd(), 9);
            EXPECT_EQ(in.remaining(), 0);
            EXPECT_FALSE(in.overrun());
        });
    }

    void page_is(const std::string& text) { set_units(text::to_utf16(text)); }
    void set_units(Bytes units) {
        units_ = std::move(units);
        hash_ = 0x811C9DC5;
        // The hash covers the whole page, so each piece carries the same one.
        for (const auto byte : units_) hash_ = (hash_ ^ byte) * 0x01000193;
    }

    // Tells whether the assembler claimed the packet, not whether it accepted the piece. The piece
    // must lie within the text that was set.
    bool send(const Piece& piece, std::int64_t now_ms = 1000, std::uint32_t type = 26) {
        Packet packet(0x8D);
        packet.b(Bytes{'K', 'V', 'U', 'I'}).d(1).d(type).d(piece.id);
        packet.d(units_.size() / 2).d(piece.offset).d(piece.count).d(piece.obj).d(9).d(hash_);
        packet.b(ByteView(units_).subspan(piece.offset * 2, piece.count * 2));
        return assembler_.handle(packet.data, now_ms);
    }

    NpcHtmlAssembler assembler_;
    std::vector<std::string> pages_;
    Bytes units_;
    std::uint32_t hash_ = 0;
};

TEST_F(NpcHtml, comes_as_one_page_whatever_its_length) {
    const std::string text(3501, 'x');
    page_is(text);
    EXPECT_TRUE(send({1, 0, 3500}));
    EXPECT_TRUE(pages_.empty());
    EXPECT_TRUE(send({1, 3500, 1}));
    page_is("<b>Ключ 😀</b>");
    // The face takes two units, so the text has 3 + 4 + 1 + 2 + 4 = 14.
    EXPECT_TRUE(send({2, 0, 14}));
    EXPECT_EQ(pages_, (std::vector<std::string>{text, "<b>Ключ 😀</b>"}));
}

TEST_F(NpcHtml, is_dropped_when_its_pieces_do_not_follow_each_other) {
    page_is("abcdef");
    // The rows share one assembler, so page numbers rise from row to row. In the last, 0x80000005
    // is exactly 0x80000000 away from page 5.
    const std::vector<std::vector<Piece>> broken{
        {{1, 0, 2}, {1, 3, 3}, {1, 2, 4}},  // a gap, and then nothing mends it
        {{2, 0, 2}, {2, 2, 4, 8}},          // another NPC
        {{3, 0, 2}, {9, 2, 4}},             // another page
        {{4, 0, 2}, {5, 0, 3}, {4, 2, 4}},  // a newer page has begun
        {{5, 0, 6}, {4, 0, 6}, {0, 0, 6}},  // pages from before
        {{0x80000005, 0, 6}},               // half the circle away counts as before
    };
    for (const auto& pieces : broken)
        for (const Piece& piece : pieces) EXPECT_TRUE(send(piece));
    EXPECT_TRUE(pages_.empty());
}

TEST_F(NpcHtml, has_15_seconds_from_its_first_piece) {
    page_is("abcdef");
    send({1, 0, 3}, 1000);
    // Exactly 15000 ms after the first piece is still in time; 15001 below is too late.
    send({1, 3, 3}, 16000);
    EXPECT_EQ(pages_.size(), 1u);
    send({2, 0, 3}, 20000);
    send({2, 3, 3}, 35001);
    EXPECT_EQ(pages_.size(), 1u);
}

TEST_F(NpcHtml, is_numbered_upwards_and_around) {
    page_is("a");
    // A fresh assembler takes any number first. The next is 0x7FFFFFEF ahead, just under half the
    // circle, and 1 is two further on. The repeated 1 is dropped, which leaves three pages.
    for (const std::uint32_t id : {0x80000010u, 0xFFFFFFFFu, 1u, 1u}) send({id, 0, 1});
    EXPECT_EQ(pages_.size(), 3u);
    // The reset forgets the last number, so page 1 is new again.
    assembler_.reset();
    send({1, 0, 1});
    EXPECT_EQ(pages_.size(), 4u);
}

TEST_F(NpcHtml, holds_sound_text_only) {
    // Units are stored low byte first, so 0x3D, 0xD8 is the unit 0xD83D.
    const Bytes broken[]{
        {'a', 0, 0, 0},        // a zero unit
        {'a', 0, 0x3D, 0xD8},  // half a pair at the end
        {0x3D, 0xD8, 'a', 0},  // half a pair
        {0, 0xDE, 'a', 0},     // the other half
    };
    std::uint32_t id = 0;
    for (const Bytes& units : broken) {
        set_units(units);
        // The hash is right and the number new each time, so only the text can be the reason for
        // dropping.
        EXPECT_TRUE(send({++id, 0, 2}));
    }
    page_is("ok");
    ++hash_;
    EXPECT_TRUE(send({++id, 0, 2}));
    EXPECT_TRUE(pages_.empty());
}

TEST_F(NpcHtml, leaves_other_packets_to_others) {
    page_is("a");
    EXPECT_FALSE(send({1, 0, 1}, 1000, 25));
    EXPECT_FALSE(assembler_.handle({}, 0));
    EXPECT_FALSE(assembler_.handle(Bytes{0x8D, 'K', 'V', 'U', 'I'}, 0));
    // The code 0x8D is not enough: the four letters and the type must match too, or the packet is
    // left unclaimed.
    EXPECT_FALSE(assembler_.handle(Packet(0x8D).b(Bytes{'K', 'V', 'S', '1'}).d(1).d(26).data, 0));
}

}  // namespace
}  // namespace kv
