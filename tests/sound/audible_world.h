/*
 * Builds a test world whose sounds can be checked by name. The constructor writes the index and
 * further files, creates the audio module and keeps a pointer to its Audio. Tests then store tones
 * under the refs they expect, let time run and ask begun(), which hands over the names gathered
 * from the log and starts a new list.
 */
#pragma once

#include <utility>

#include "kit/ui_root.h"
#include "sound/audio.h"
#include "sound/audio_module.h"
#include "support/test_world.h"
#include "support/tones.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {

// The world with its sounds, which tell their names when they begin.
struct AudibleWorld : TestWorld {
    explicit AudibleWorld(std::string_view index,
                          const std::vector<std::pair<const char*, std::string>>& files = {}) {
        // The files must be there before the module is made, or it would find no index.
        WorldFiles content(TestWorld::files);
        content.write("audio/index.json", index);
        for (const auto& [path, text] : files) content.write(path, text);
        auto& module = world.ui.make<AudioModule>();
        module.set_name("95_audio");
        audio = module.find_below<Audio>();
        audio->effects.debug = true;
    }

    Audio* audio;

    // Stores the tone under the path that the ref leads to, so that playing it needs no file.
    void add_sound(const std::string& ref, double hertz = 440, double seconds = 0.2) {
        audio->sounds.store(SoundCache::path_of(ref),
                            std::make_shared<Sound>(tone(hertz, seconds)));
    }
    void add_sounds(std::initializer_list<const char*> refs) {
        for (const char* ref : refs) add_sound(ref);
    }

    // What has begun since the last call.
    std::vector<std::string> begun() { return std::exchange(begun_, {}); }

private:
    std::vector<std::string> begun_;
    // Declared after begun_, which its callback fills, so it is destroyed before the list is.
    log::Catcher catcher_{[this](const log::Entry& entry) {
        constexpr std::string_view SOUND = "audio: звук ";
        if (entry.text.starts_with(SOUND)) begun_.push_back(entry.text.substr(SOUND.size()));
    }};
};

}  // namespace kv
