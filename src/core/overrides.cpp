/*
 * Reads and edits the settings file that applies from the next start. Each function loads the file
 * afresh and changes only its own section, so the renderer and the sound settings survive each
 * other.
 */
#include "core/overrides.h"

#include "engine/files/config_file.h"

namespace kv {
namespace {

constexpr auto PATH = "user:/override.cfg";
constexpr auto METHOD = "renderer/rendering_method",
               PHONE_METHOD = "renderer/rendering_method.mobile";

ConfigFile load(Files& files) {
    ConfigFile file;
    file.load(files, PATH);
    return file;
}

}  // namespace

std::string next_renderer(Files& files) {
    const std::string chosen = load(files).get("rendering", PHONE_METHOD).as_text();
    return chosen.empty() ? Renderers::VULKAN : chosen;
}

// Vulkan is what phones take without being told.
void set_next_renderer(Files& files, const std::string& name) {
    ConfigFile file = load(files);
    if (name == Renderers::GL) {
        for (const char* key : {METHOD, PHONE_METHOD}) file.set("rendering", key, name);
    } else {
        // Drops the whole section, with any other key in it. If nothing else is left, the file
        // goes too.
        file.erase("rendering");
    }
    if (file.sections().empty()) {
        files.remove(PATH);
    } else {
        file.save_soon(files, PATH);
    }
}

bool mix_ios_sound(Files& files) {
    constexpr int PLAYBACK = 3;  // the system's number for sound that is not muted
    ConfigFile file = load(files);
    // Has to be a copy: it is compared after the edits, so that an unchanged file is not written
    // again.
    const auto before = file.sections();
    file.set("audio", "general/ios/session_category", PLAYBACK);
    file.set("audio", "general/ios/mix_with_others", true);
    const bool news = file.sections() != before;
    if (news) file.save_soon(files, PATH);
    return news;
}

}  // namespace kv
