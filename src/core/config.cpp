/*
 * Holds the settings that outlast a run, and finds out which deployment and which packs to use.
 * The constructor reads the deployment and then the stored login; the graphics quality has a file
 * of its own and is read earlier, in the initializer list. Test hooks go before stored values.
 */
#include "core/config.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/files/config_file.h"

namespace kv {
namespace {

constexpr auto SETTINGS_PATH = "user:/settings.cfg";
constexpr int UPDATE_SETTINGS_VERSION = 2;

std::string deployment_path(const Environment& environment) {
    std::string own = environment.variable(Hook("TYV_DEPLOYMENT").name);
    // The argument beats the variable; when the winner is empty, the bundled file is taken.
    if (const auto argument = environment.arg("--deployment=")) own = *argument;
    return own.empty() ? "app:/bundle/deployment.cfg" : std::filesystem::absolute(own).string();
}

}  // namespace

Config::Config(Files& files, const Environment& environment)
    : files_(files), environment_(environment), gfx_quality_(first_gfx_quality()) {
    deployment = Deployment::read(files, deployment_path(environment), build.development);
    // The deployment can switch the extensions on, but not off.
    build.meta_extensions |= deployment.gateway.extensions;
    load();
}

std::string Config::packs_dir() const {
    const std::string own = hook("TYV_PACKS_DIR");
    // The empty last part adds the closing slash, which `mount_packs` needs, as it simply appends
    // names to the folder.
    return own.empty() ? "user:/packs/"
                       : std::filesystem::absolute(std::filesystem::path(own) / "").string();
}

void Config::load() {
    ConfigFile file;
    if (file.load(files_, SETTINGS_PATH) == ConfigFile::Loaded::missing) return;
    login = file.get("login", "login").as_text();
    // An older file is written anew, after the login was read from it, or that would be lost.
    if (file.get("update", "v").as_int() < UPDATE_SETTINGS_VERSION) save();
}

void Config::save() const {
    ConfigFile file;
    file.set("login", "login", login);
    file.set("update", "url", update_url);
    file.set("update", "v", UPDATE_SETTINGS_VERSION);
    file.save_soon(files_, SETTINGS_PATH);
}

int Config::first_gfx_quality() const {
    constexpr int MEDIUM = 1;
    ConfigFile file;
    file.load(files_, GFX_PATH);
    const auto stored = file.get("gfx", "quality").as_int(MEDIUM);
    // Without hook and file this gives 1; a hook of 7 gives 2.
    return std::clamp(saturated<int>(strict_int(hook("TYV_GFX")).value_or(stored)), 0, 2);
}

void Config::set_gfx_quality(int quality) {
    quality = std::clamp(quality, 0, 2);
    if (quality == gfx_quality_) return;
    gfx_quality_ = quality;
    ConfigFile file;
    file.set("gfx", "quality", quality);
    file.save_soon(files_, GFX_PATH);
    // Last, so that listeners who ask `gfx_quality()` get the new value.
    gfx_quality_changed.emit(quality);
}

}  // namespace kv
