/*
 * Registers a factory for each of four scenes under its name; a call of the factory makes a new
 * screen. Login and character screens get their sounds here, while the world is built from
 * MODULES.
 */
#include "app/scenes.h"

#include "app/modules.h"
#include "boot/boot.h"
#include "engine/base/scenes.h"
#include "faces/scene_names.h"
#include "lobby/lobby_screen.h"
#include "login/login_screen.h"
#include "sound/audio.h"
#include "sound/json_cache.h"
#include "world/world.h"

namespace kv {
namespace {

// With sounds of its own.
template <class T>
std::unique_ptr<Node> make_audible(Tree& tree) {
    auto screen = std::make_unique<T>();
    screen->template make<Audio>(tree);
    return screen;
}

}  // namespace

void add_scenes(Scenes& scenes, Tree& tree) {
    // The factories keep a reference to tree, so it has to live as long as they can be called.
    scenes.add(scene::BOOT, [&tree] {
        return std::make_unique<Boot>([&files = JsonCache::of(tree)] { Audio::read_ahead(files); });
    });
    scenes.add(scene::LOGIN, [&tree] { return make_audible<LoginScreen>(tree); });
    scenes.add(scene::CHARACTERS, [&tree] { return make_audible<LobbyScreen>(tree); });
    scenes.add(scene::WORLD, [] { return make_world_scene(MODULES); });
}

}  // namespace kv
