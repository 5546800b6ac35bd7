/*
 * Follows Ctrl and Shift through key events and writes them into action packets just before they
 * are sent. `ACTIONS` tells where each kind of packet keeps its flags; a packet that isn't listed
 * passes unchanged.
 */
#include "net/input_modifiers.h"

#include <algorithm>

namespace kv {
namespace {

constexpr std::uint8_t ACTION = 0x04, ATTACK = 0x0A;

// Where a packet holds its flags; 0: it has none. Shorter packets are left alone.
struct ActionForm {
    std::uint8_t op;
    std::size_t length, ctrl_at, shift_at;
};
constexpr ActionForm ACTIONS[]{
    {ACTION, 18, 0, 17}, {ATTACK, 18, 0, 17}, {0x14, 9, 5, 0},  // use of an item
    {0x2F, 10, 5, 9},                                           // of a skill
    {0x45, 10, 5, 9},                                           // of an action
};

}  // namespace

void InputModifiers::reset() {
    ctrl = shift = false;
    clear_keys();
}

void InputModifiers::track(const KeyEvent& event) {
    const Key key = event.physical != Key::none ? event.physical : event.key;
    const bool is_ctrl = key == Key::left_ctrl || key == Key::right_ctrl;
    const bool is_shift = key == Key::left_shift || key == Key::right_shift;
    // An event of Ctrl itself counts by its press or release, any other by the mods it carries, so
    // a missed release is put right by the next key.
    key_ctrl_ = is_ctrl ? event.pressed : event.mods.ctrl;
    key_shift_ = is_shift ? event.pressed : event.mods.shift;
}

Packet InputModifiers::apply(Packet packet) {
    Bytes& data = packet.data;
    const auto form = std::ranges::find_if(
        ACTIONS, [&](const ActionForm& f) { return !data.empty() && f.op == data[0]; });
    if (form == std::end(ACTIONS)) return packet;
    // Noted before the checks below, so an action that keeps its flags as they are still counts as
    // recent.
    if (!acts_by_itself) last_action_ms_ = clock_.awake_ms();
    if (packet.no_mods || data.size() < form->length) return packet;

    if (ctrl_pressed()) {
        // Both codes have the same length and Shift byte, so `form` still fits after the change. A
        // second pass finds ATTACK and leaves it.
        if (form->op == ACTION) data[0] = ATTACK;
        if (form->ctrl_at) store<std::int32_t>(&data[form->ctrl_at], 1);
    }
    if (shift_pressed() && form->shift_at) data[form->shift_at] = 1;
    return packet;
}

}  // namespace kv
