/*
 * A button that switches between two states, sends the server the matching command and keeps the
 * choice in a file by character name. set_character() has to come before a press, since toggle()
 * saves under that name; it reads the saved choice but sends nothing.
 */
#include "hud/experience_lock.h"

#include "engine/base/tree.h"
#include "engine/files/config_file.h"
#include "kit/lock_pictures.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr auto PATH = "user:/exp_lock.cfg", SECTION = "lock";

// The tooltip belongs to the state the button is in, the command to the way into it.
struct State {
    const char *tooltip, *command;
};
constexpr State UNLOCKED{"Заблокировать получение опыта", "interface?exp_on"},
    LOCKED{"Опыт заблокирован - нажмите, чтобы получать", "interface?exp_off"};

}  // namespace

ExperienceLock::ExperienceLock() : ImageButton(Pictures{}) {
    set_min_size({34, 24});
    pressed.connect(*this, &ExperienceLock::toggle);
}

void ExperienceLock::set_character(const std::string& name) {
    if (name == name_) return;
    name_ = name;
    ConfigFile file;
    file.load(service<Files>(), PATH);
    locked_ = file.get(SECTION, name).as_bool();
    show();
}

void ExperienceLock::toggle() {
    const auto& net = service<Net>();
    if (!net.game()) return;
    locked_ = !locked_;
    // locked_ is already turned, so this is the command of the new state: a press while unlocked
    // sends interface?exp_off.
    net.send(BypassRequest{(locked_ ? LOCKED : UNLOCKED).command});
    auto& files = service<Files>();
    ConfigFile file;  // may have changed for others
    file.load(files, PATH);
    file.set(SECTION, name_, locked_);
    file.save_soon(files, PATH);
    show();
}

void ExperienceLock::show() {
    set_pictures(lock_pictures(*this, locked_));
    set_tooltip((locked_ ? LOCKED : UNLOCKED).tooltip);
}

}  // namespace kv
