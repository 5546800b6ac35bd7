#pragma once

#include <utility>

#include "engine/base/clock.h"
#include "engine/platform/events.h"
#include "net/packet.h"

namespace kv {

// Ctrl (force) and Shift (stay) as the player holds them, on the screen or on the keyboard, and
// what they make of the actions that are sent. No window has to know about them.
class InputModifiers {
public:
    explicit InputModifiers(const Clock& clock) : clock_(clock) {}

    bool ctrl = false, shift = false;  // the toggles on the screen
    bool mods_suppressed = false;      // while the keys only choose a shortcut
    bool acts_by_itself = false;       // what is sent meanwhile is no action of the player's

    // Sends what a press has led to as the press itself was sent.
    template <class Deed>
    void with_suppressed(bool suppressed, const Deed& deed) {
        const bool before = std::exchange(mods_suppressed, suppressed);
        deed();
        mods_suppressed = before;
    }

    bool ctrl_pressed() const { return ctrl || (key_ctrl_ && !mods_suppressed); }
    bool shift_pressed() const { return shift || (key_shift_ && !mods_suppressed); }

    void track(const KeyEvent& event);  // every key, before the controls see it
    void clear_ctrl_key() { key_ctrl_ = false; }
    void clear_shift_key() { key_shift_ = false; }
    void clear_keys() { key_ctrl_ = key_shift_ = false; }
    void reset();

    Packet apply(Packet packet);  // the same again when applied twice

    // Whether the player's last action was sent less than 1.5 s ago.
    bool acted_recently() const { return clock_.awake_ms() - last_action_ms_ < ACTED_MS; }

private:
    static constexpr std::int64_t ACTED_MS = 1500;

    const Clock& clock_;
    bool key_ctrl_ = false, key_shift_ = false;
    std::int64_t last_action_ms_ = 0;
};

}  // namespace kv
