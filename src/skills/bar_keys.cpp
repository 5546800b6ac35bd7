/*
 * Turns key events into cell numbers and keeps the state of Ctrl and Shift in step with the
 * keyboard. A watcher passes key events on to InputModifiers, while hear() gets those that nothing
 * else has handled and decides whether they press a cell or open the chat. The tracked modifiers
 * are cleared when the window loses focus, the program pauses, the player types or this node
 * leaves.
 */
#include "skills/bar_keys.h"

#include "core/platform.h"
#include "core/power.h"
#include "engine/ui/text_entry.h"
#include "engine/ui/ui.h"
#include "faces/chat.h"
#include "kit/module.h"
#include "kit/ui_root.h"
#include "net/input_modifiers.h"

namespace kv {
namespace {

constexpr std::string_view DIGITS = "1234567890-=";

bool is_writing(const Node& from) {
    return dynamic_cast<TextEntry*>(from.service<Ui>().input.focused());
}

// A question or the loading screen may have interrupted him.
bool may_be_writing(const Node& from) {
    return is_writing(from) || from.service<UiRoot>().is_asking() ||
           from.service<Power>().world.covered;
}

}  // namespace

// Cells 0 to 11 are F1 to F12, and 12 to 23 are the characters of DIGITS: cell 12 is "1" and cell
// 23 is "=". The cell must lie in that range.
std::string BarKeys::name_of(int cell) {
    const int row = static_cast<int>(DIGITS.size());
    return cell < row ? "F" + std::to_string(cell + 1) : std::string(1, DIGITS[cell - row]);
}

int BarKeys::cell_of(const KeyEvent& event) {
    // The physical key comes first, so the cells stay in place whatever the keyboard layout. The
    // logical key serves only when no physical one is known.
    const Key key = event.physical == Key::none ? event.key : event.physical;
    const auto& [ctrl, shift, alt, meta] = event.mods;
    if (alt || meta) return -1;
    const int row = static_cast<int>(DIGITS.size());
    // F3 gives cell 2, and Shift+F3 or Ctrl+F3 gives 14, the same cell as the plain digit 3. A
    // digit with either modifier gives none.
    if (key >= Key::f1 && key <= Key::f12)
        return static_cast<int>(key) - static_cast<int>(Key::f1) + (ctrl || shift ? row : 0);
    const auto digit = DIGITS.find(static_cast<char>(key));
    // The cast to char above can turn a large key code into a digit by chance, so codes from 128
    // on are refused.
    const bool is_digit = static_cast<std::uint32_t>(key) < 128 && digit != DIGITS.npos;
    return is_digit && !ctrl && !shift ? row + static_cast<int>(digit) : -1;
}

void BarKeys::ready() {
    in_use = !service<Platform>().is_mobile();
    auto& input = service<Ui>().input;
    input.watchers.connect(*this, [this](const Event& event) {
        // A release that happens while the window is away may not arrive, and the modifier would
        // seem held from then on. Hence the clearing below.
        if (const auto* key = std::get_if<KeyEvent>(&event)) modifiers().track(*key);
        if (const auto* notice = std::get_if<Notice>(&event))
            if (*notice == Notice::focus_lost || *notice == Notice::paused)
                modifiers().clear_keys();
    });
    input.listen_unhandled(*this, [this](Event& event) { hear(event); });
    set_updating(true);
}

// What is typed into a text holds no modifier.
void BarKeys::update(double /*dt*/) {
    if (is_writing(*this)) modifiers().clear_keys();
}

void BarKeys::exit() { modifiers().clear_keys(); }

InputModifiers& BarKeys::modifiers() const { return service<InputModifiers>(); }

void BarKeys::hear(Event& event) {
    auto* key = std::get_if<KeyEvent>(&event);
    if (!key || !key->pressed || may_be_writing(*this)) return;
    const int cell = cell_of(*key);
    const bool enter = key->key == Key::enter || key->key == Key::keypad_enter;
    if (cell < 0 && !enter && key->key != Key::escape) return;
    // Sends noticed once, at the first such key on a device that was taken to have no keyboard.
    // Escape gets this far for that reason only and is not marked as taken.
    if (!std::exchange(in_use, true)) noticed.emit();
    if (cell >= 0) {
        key->taken = true;
        // A repeat is taken as well but presses nothing, so holding a key uses the cell once.
        if (!key->repeat) press(cell, key->mods);
    } else if (auto* chat = module<Module>(*this, ChatFace::MODULE);
               enter && !key->repeat && chat) {
        key->taken = true;
        chat->close();  // it may be open, but only whoever has just opened it can type at once
        chat->toggle();
    }
}

// The modifier has chosen the row; it says nothing about the skill.
void BarKeys::press(int cell, Mods mods) {
    // The signal is sent inside the call, so its handlers run while the modifier is suppressed:
    // Shift+F1 arrives as cell 12 without Shift.
    modifiers().with_suppressed(mods.ctrl || mods.shift, [&] { pressed.emit(cell); });
}

}  // namespace kv
