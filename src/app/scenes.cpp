#include "app/scenes.h"

#include "app/modules.h"
#include "boot/boot.h"
#include "engine/base/scenes.h"
#include "faces/scene_names.h"
#include "lobby/lobby_screen.h"
#include "login/login_screen.h"
#include "world/world.h"

namespace kv {
namespace {

template <class T>
std::unique_ptr<Node> make() {
    return std::make_unique<T>();
}

constexpr std::pair<const char*, std::unique_ptr<Node> (*)()> SCENES[]{
    {scene::BOOT, make<Boot>},
    {scene::LOGIN, make<LoginScreen>},
    {scene::CHARACTERS, make<LobbyScreen>},
};

}  // namespace

void add_scenes(Scenes& scenes) {
    for (const auto& [name, maker] : SCENES) scenes.add(name, maker);
    scenes.add(scene::WORLD, [] { return make_world_scene(MODULES); });
}

}  // namespace kv
