/*
 * Checks how held or switched-on Ctrl and Shift change outgoing action packets, and how the state
 * of those keys is followed. Packets go straight into apply and key events into track, with no
 * window or connection. The held clock decides how long an action counts as recent.
 */
#include "net/input_modifiers.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

class Modifiers : public testing::Test {
protected:
    Modifiers() { clock_.hold(); }

    // The key that moved and the modifiers the system reports are separate, so that a test can
    // make them disagree.
    void key(Key key, bool pressed, Mods mods = {}) {
        modifiers_.track({.physical = key, .pressed = pressed, .mods = mods});
    }

    Clock clock_;
    InputModifiers modifiers_{clock_};
};

TEST_F(Modifiers, rewrite_actions_and_nothing_else) {
    const auto move = [](std::uint8_t op, std::uint8_t flag) {
        return Packet(op).d(7).d(100).d(200).d(-300).c(flag);
    };
    const auto use = [](std::uint8_t op, int ctrl, int shift) {
        return Packet(op).d(1177).d(ctrl).c(shift);
    };
    const Packet item = Packet(0x14).d(5).d(0);
    // Each row has the packet as sent, then as expected with Ctrl, with Shift and with both. Ctrl
    // turns move 0x04 into 0x0A, while Shift sets its last byte. Item packet 0x14 knows Ctrl only,
    // and one that is a byte too short stays as it is, as do 0x30 and the empty packet.
    const struct {
        Packet packet, forced, stayed, both;
    } cases[]{
        {move(0x04, 0), move(0x0A, 0), move(0x04, 1), move(0x0A, 1)},
        {move(0x0A, 0), move(0x0A, 0), move(0x0A, 1), move(0x0A, 1)},
        {use(0x2F, 0, 0), use(0x2F, 1, 0), use(0x2F, 0, 1), use(0x2F, 1, 1)},
        {use(0x45, 0, 0), use(0x45, 1, 0), use(0x45, 0, 1), use(0x45, 1, 1)},
        {item, Packet(0x14).d(5).d(1), item, Packet(0x14).d(5).d(1)},
        {use(0x30, 0, 0), use(0x30, 0, 0), use(0x30, 0, 0), use(0x30, 0, 0)},
        {Packet(0x14).d(5).b(Bytes(3)), Packet(0x14).d(5).b(Bytes(3)),
         Packet(0x14).d(5).b(Bytes(3)), Packet(0x14).d(5).b(Bytes(3))},
        {Packet(), Packet(), Packet(), Packet()},
    };
    const auto applied = [&](const Packet& packet, bool ctrl, bool shift) {
        modifiers_.ctrl = ctrl;
        modifiers_.shift = shift;
        // Applying twice must give the same as once, so the changes have to set values and not
        // toggle them.
        return modifiers_.apply(modifiers_.apply(packet)).data;
    };
    for (const auto& [packet, forced, stayed, both] : cases) {
        EXPECT_EQ(applied(packet, false, false), packet.data);
        EXPECT_EQ(applied(packet, true, false), forced.data);
        EXPECT_EQ(applied(packet, false, true), stayed.data);
        EXPECT_EQ(applied(packet, true, true), both.data);
    }
}

TEST_F(Modifiers, leave_marked_packets_alone_but_count_them_as_actions) {
    EXPECT_FALSE(modifiers_.acted_recently());
    modifiers_.ctrl = true;
    // With 17 bytes after the code this is as long as a real move, so only the mark keeps Ctrl
    // from rewriting it.
    Packet packet = Packet(0x04).b(Bytes(17));
    packet.no_mods = true;
    EXPECT_EQ(modifiers_.apply(packet).data, packet.data);
    const auto pass = [this](double ms) { clock_.advance(ms), clock_.begin_frame(); };
    // At 1499 ms the action is still recent, and at 1500 it no longer is.
    pass(999), pass(500);
    EXPECT_TRUE(modifiers_.acted_recently());
    pass(1);
    EXPECT_FALSE(modifiers_.acted_recently());
}

TEST_F(Modifiers, follow_the_keyboard) {
    key(Key::left_ctrl, true);
    EXPECT_TRUE(modifiers_.ctrl_pressed());
    // The report lacks Shift, yet the press of its own key is enough.
    key(Key::right_shift, true, {.ctrl = true});
    EXPECT_TRUE(modifiers_.ctrl_pressed() && modifiers_.shift_pressed());
    modifiers_.mods_suppressed = true;
    EXPECT_FALSE(modifiers_.ctrl_pressed() || modifiers_.shift_pressed());
    modifiers_.mods_suppressed = false;
    // Some systems still report a modifier with the release of its own key.
    key(Key::left_ctrl, false, {.ctrl = true, .shift = true});
    EXPECT_FALSE(modifiers_.ctrl_pressed());
    EXPECT_TRUE(modifiers_.shift_pressed());
    // An event that reports no modifiers clears a Shift whose release was never seen.
    key(Key::escape, true);
    EXPECT_FALSE(modifiers_.shift_pressed());

    modifiers_.ctrl = true;
    key(Key::left_shift, true);
    // This forgets the keys of the keyboard but keeps the ctrl switch, which only the reset below
    // turns off.
    modifiers_.clear_keys();
    EXPECT_TRUE(modifiers_.ctrl_pressed() && !modifiers_.shift_pressed());
    modifiers_.reset();
    EXPECT_FALSE(modifiers_.ctrl_pressed());
}

}  // namespace
}  // namespace kv
