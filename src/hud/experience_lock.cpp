#include "hud/experience_lock.h"

#include "core/drawn_texture.h"
#include "engine/engine.h"
#include "engine/files/config_file.h"
#include "kit/menu_icons.h"
#include "kit/ui_style.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr auto PATH = "user:/exp_lock.cfg", SECTION = "lock";

struct State {
    const char *picture, *drawing, *tooltip, *command;
};
constexpr State UNLOCKED{"ZrUI_CH3.ShortcutWnd.joypad_unlock",
                         "M9 22 H39 V43 H9 Z M15 22 V14 a9 9 0 0 1 18 0 M24 30 V35",
                         "Заблокировать получение опыта", "interface?exp_on"},
    LOCKED{"ZrUI_CH3.ShortcutWnd.joypad_lock",
           "M9 22 H39 V43 H9 Z M15 22 V14 a9 9 0 0 1 18 0 V22 M24 30 V35",
           "Опыт заблокирован - нажмите, чтобы получать", "interface?exp_off"};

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
    net.send(BypassRequest{(locked_ ? LOCKED : UNLOCKED).command});
    auto& files = service<Files>();
    ConfigFile file;  // may have changed for others
    file.load(files, PATH);
    file.set(SECTION, name_, locked_);
    file.save_soon(files, PATH);
    show();
}

void ExperienceLock::show() {
    const State& state = locked_ ? LOCKED : UNLOCKED;
    const std::string name = state.picture;
    auto& style = service<UiStyle>();
    Pictures pictures{style.tex(name), style.tex(name + "_over"), style.tex(name + "_down")};
    if (!pictures.normal)
        pictures.normal = drawn_texture(
            service<Engine>(), [&state] { return MenuIcons::draw(state.drawing); }, 1,
            Sampling::mipmaps);
    set_pictures(std::move(pictures));
    set_tooltip(state.tooltip);
}

}  // namespace kv
