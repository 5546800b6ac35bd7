#include "app/app.h"

#include <SDL_filesystem.h>
#include <SDL_stdinc.h>

#include <string>

#include "app/scenes.h"
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/render/font_set.h"
#include "engine/render/gles_gpu.h"
#include "engine/ui/default_theme.h"
#include "faces/scene_names.h"
#include "hud/disconnect_dialog.h"
#include "kit/bag.h"
#include "net/handover.h"
#include "net/net.h"
#include "net/session_report.h"
#include "world/own_character.h"

namespace kv {
namespace {

namespace fs = std::filesystem;

fs::path take(char* path) {
    const std::string text = path ? path : "";
    SDL_free(path);
    return text;
}

// Beside the program, or above it where it was built.
fs::path package_folder() {
    fs::path folder = take(SDL_GetBasePath());
    while (!fs::exists(folder / "content") && folder.has_relative_path())
        folder = folder.parent_path();
    return folder / "content";
}

// The programs of the graphics card that earlier runs have stored are read one by one, when
// something new is drawn. Having been read once they lie in memory, and no frame waits for the
// disk.
void read_stored_programs(Engine& engine) {
    engine.workers.run("stored programs", Priority::low, [&files = engine.files](StopFlag stop) {
        constexpr std::size_t LARGEST = 16 << 20;
        const std::string folder = "user:/shader_cache/";
        for (const auto& [name, is_folder] : files.list(folder))
            if (!is_folder && !stop.stopped()) files.read(folder + name, LARGEST);
    });
}

// Saves what the screen shows after so many frames, and leaves.
Flow shoot(Node& root, std::string file, int frames) {
    co_await frames_drawn(frames);
    root.service<Graphics>().save_picture(fs::absolute(file), "screenshot saved: ");
    root.service<Engine>().quit();
}

}  // namespace

App::App(const Environment& environment, std::unique_ptr<Window> window, const std::string& session)
    : engine_(
          {.environment = environment,
           .process = desktop_process(),
           .window = std::move(window),
           .gpu = std::make_unique<GlesGpu>(!environment.variable("TYV_POWER_BENCH").empty()),
           .fonts = std::make_unique<FontSet>(package_folder() / "fonts"),
           .folders = {.user = take(SDL_GetPrefPath("", "korvane")), .app = package_folder()}}) {
    Net& net = engine_.tree.root().make<Net>(engine_.tree);
    take_over(net, session);
    net.characters.connect(net, [this](const auto&) { core_.power.enter_lobby(); });
    net.entered.connect(net, [this](const Me&) {
        core_.power.enter_world();
        kit_.crests.reset();
    });
    net.packet.connect(net, [this](ByteView body) { kit_.crests.body_received(body); });
    DisconnectDialog::follow(net);
    engine_.tree.root().make<SessionReport>(net);
    engine_.tree.root().make<OwnCharacter>();
    engine_.tree.root().make<Bag>();

    const fs::path world = fs::path(take(SDL_GetBasePath())) / "world";  // made by the build
    if (fs::exists(world)) engine_.files.mount(world.string());

    fill_default_theme(*engine_.ui.theme);
    add_scenes(engine_.scenes, engine_.tree);
    const bool lobby_demo = !core_.config.hook("TYV_LOBBY_DEMO").empty();
    engine_.scenes.change(lobby_demo ? scene::CHARACTERS : scene::BOOT);
    if (const auto file = engine_.environment.arg("--shot="); file && !file->empty()) {
        const std::string frames = engine_.environment.arg("--shot-frames=").value_or("30");
        shoot(engine_.tree.root(), *file, saturated<int>(leading_int(frames)));
    }
}

std::optional<std::string> App::run() {
    // Without a display nobody could close the program, unless the caller knows what it does.
    const bool told = engine_.environment.arg("--shot=") ||
                      !engine_.environment.variable("SDL_VIDEODRIVER").empty();
    if (!engine_.window->has_display() && !told) {
        constexpr int SECONDS = 10;
        log::print("No display found: drawing off screen for {} seconds", SECONDS);
        engine_.tree.root().after_real(SECONDS, [this] { engine_.quit(); });
    }
    read_stored_programs(engine_);
    engine_.audio.open_device(engine_.workers);
    core_.diag.start();
    core_.report.start();
    core_.hang_watch.start();
    core_.power.start();
    if (!engine_.run()) return {};
    return session_of(engine_.tree.service<Net>());
}

}  // namespace kv
