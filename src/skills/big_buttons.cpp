/*
 * Keeps a character's extra buttons in step with its class and shortcuts, and stores them under
 * one settings key per class. Renewed character data leads to load(), which acts when the class
 * differs. Edits change buttons_ and go through save(), which writes the whole list and then emits
 * `changed`. News of shortcuts start a timer that ends in search(), which points buttons at the
 * slots their shortcuts have moved to.
 */
#include "skills/big_buttons.h"

#include <algorithm>
#include <array>

#include "engine/base/numbers.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "skills/shortcuts.h"
#include "world/own_character.h"

namespace kv {
namespace {

// Settings of a character. The second is older, without shortcuts; the third tells which class has
// taken that over.
constexpr auto LIST = "big_btns_c", OLD_LIST = "big_btns", OLD_LIST_OWNER = "big_btns_cls";
constexpr int NOBODY = -1;

std::string list_of(int class_id) { return LIST + std::to_string(class_id); }

// The class from which each one is reached.
constexpr std::int8_t PARENTS[]{
    -1, 0,  1,  1,  0,  4,  4,  0,  7,  7,  -1, 10, 11, 11, 11, 10, 15, 15, -1, 18, 19, 19, 18, 22,
    22, -1, 25, 26, 26, 25, 29, -1, 31, 32, 32, 31, 35, 35, -1, 38, 39, 39, 38, 42, -1, 44, 45, 44,
    47, -1, 49, 50, 50, -1, 53, 54, 53, 56, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1,
    -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, 2,  3,  5,  6,  9,  8,  12, 13,
    14, 16, 17, 20, 21, 23, 24, 27, 28, 30, 33, 34, 36, 37, 40, 41, 43, 46, 48, 51, 52, 55, 57};

// From 3 the way leads to 1, 0 and then NOBODY, which an id outside the table gives at once.
int parent_of(int class_id) {
    const bool known = class_id >= 0 && std::cmp_less(class_id, std::size(PARENTS));
    return known ? PARENTS[class_id] : NOBODY;
}

}  // namespace

void BigButtons::ready() {
    owner_ = service<Net>().me.name;
    service<OwnCharacter>().renewed.connect(*this, [this](const UserInfo&) { load(); });
    load();
    shortcuts_.told.connect(*this, [this] {
        told_ = true;
        search_soon();
    });
    // The buttons take over what fills the slot now; otherwise search() would send them after the
    // old shortcut.
    shortcuts_.refilled.connect(*this, [this](int slot) {
        for (int button = 0; button < count(); ++button)
            if (buttons_[button].slot == slot) bind(button, slot);
    });
}

// --- what the player changes ---

bool BigButtons::add() {
    if (count() == MOST || class_ == NOBODY) return false;
    buttons_.emplace_back();
    save();
    return true;
}

void BigButtons::remove(int button) {
    if (!has(button)) return;
    buttons_.erase(buttons_.begin() + button);
    // Later buttons have moved down: without button 1, the former 2 is now 1.
    renumbered.emit();
    save();
}

// An empty slot leaves type 0, and search() can fill in a shortcut that comes there later.
void BigButtons::bind(int button, int slot) {
    if (!has(button)) return;
    const Shortcut* shortcut = shortcuts_.at(slot);
    buttons_[button] = shortcut ? Button{slot, shortcut->type, shortcut->id} : Button{slot};
    save();
}

void BigButtons::follow_move(int from, int to, bool swapped) {
    const std::vector<Button> before = buttons_;
    // One branch per button, so swapping 3 and 7 does not send a button back. Without a swap,
    // those at `to` stay there.
    for (Button& button : buttons_)
        if (button.slot == from)
            button.slot = to;
        else if (button.slot == to && swapped)
            button.slot = from;
    if (buttons_ != before) save();
}

// --- lists ---

void BigButtons::save() {
    Value::List list;
    for (const auto& [slot, type, id] : buttons_) list.push_back(Value::List{slot, type, id});
    service<SettingsUi>().set_char_value(owner_, list_of(class_), std::move(list));
    changed.emit();
}

// Without a list, buttons_ stays as it was, which carry_over() relies on. A stored empty list
// counts as read, so load() then looks no further.
bool BigButtons::read(const std::string& key) {
    const Value& list = service<SettingsUi>().char_value(owner_, key);
    if (!list.is_list()) return false;
    buttons_.clear();
    for (const Value& entry : list.list()) {
        if (count() == MOST) break;
        const auto number = [&](std::size_t i) {
            return saturated<std::int32_t>(entry[i].as_int());
        };
        // An entry is a triple from save() or a bare slot number. A slot out of range becomes -1,
        // but the button stays.
        const std::int64_t slot = (entry.is_list() ? entry[0] : entry).as_int(-1);
        const bool exists = slot >= 0 && slot < Shortcuts::SLOTS;
        buttons_.push_back({exists ? static_cast<int>(slot) : -1, number(1), number(2)});
    }
    return true;
}

void BigButtons::load() {
    const auto& own = service<OwnCharacter>();
    if (owner_.empty() || !own.complete || own.info.class_id == class_) return;
    class_ = own.info.class_id;
    if (!read(list_of(class_)) && !inherit() && !take_old_list()) carry_over();
    renumbered.emit();
    changed.emit();
    search_soon();
}

// Whoever is promoted keeps the buttons of his class.
bool BigButtons::inherit() {
    auto& settings = service<SettingsUi>();
    for (int from = parent_of(class_); from != NOBODY; from = parent_of(from)) {
        if (!read(list_of(from))) continue;
        settings.set_char_value(owner_, list_of(from), {});
        // The list moves to the new class, so the note of who took the old one follows;
        // carry_over() would otherwise look under the key given up here.
        if (settings.char_value(owner_, OLD_LIST_OWNER).as_int(NOBODY) == from)
            settings.set_char_value(owner_, OLD_LIST_OWNER, class_);
        save();
        return true;
    }
    return false;
}

bool BigButtons::take_old_list() {
    auto& settings = service<SettingsUi>();
    const bool taken = settings.char_value(owner_, OLD_LIST_OWNER).as_int(NOBODY) != NOBODY;
    if (taken || !read(OLD_LIST)) return false;
    settings.set_char_value(owner_, OLD_LIST_OWNER, class_);
    save();
    return true;
}

// A new class begins with the buttons of the last one, as far as it has their shortcuts.
void BigButtons::carry_over() {
    const auto& old_owner = service<SettingsUi>().char_value(owner_, OLD_LIST_OWNER);
    // buttons_ still holds those of the class before. At the first load it is empty, and the list
    // of the class noted as owner serves instead.
    if (buttons_.empty()) read(list_of(saturated<int>(old_owner.as_int(NOBODY))));
    // Type and id stay, so search() can find the slots in this class.
    for (Button& button : buttons_) button.slot = -1;
}

// --- shortcuts that lie elsewhere now ---

// When all news are there, also those of the player's own changes.
void BigButtons::search_soon() {
    constexpr double QUIET = 1.5;
    search_.stop();
    if (told_ && class_ != NOBODY) search_ = after(QUIET, [this] { search(); });
}

void BigButtons::search() {
    if (!shortcuts_.known_to_server()) return search_soon();
    const std::vector<Button> before = buttons_;
    for (Button& button : buttons_) {
        const Shortcut* shortcut = shortcuts_.at(button.slot);
        const Button there =
            shortcut ? Button{button.slot, shortcut->type, shortcut->id} : Button{button.slot};
        // With type 0 the button adopts what lies in its slot. If the slot holds something other
        // than noted, the button follows its type and id; a match changes nothing.
        if (button.type == 0)
            button = there;
        else if (button != there)
            button.slot = shortcuts_.find(button.type, button.id);
    }
    if (buttons_ != before) save();
}

}  // namespace kv
