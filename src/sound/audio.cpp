/*
 * Joins the index, the sound cache, the effect voices and the music under one node and keeps two
 * volumes in a config file. The constructor loads the index and the stored volumes; ready() offers
 * the node to others only if the index was read, and exit() makes the same check before it
 * withdraws. Updates tell the caches about scarce memory, collect what they have fetched and move
 * the music on. A new volume is heard at once but written later, so several paths end in save().
 */
#include "sound/audio.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/config.h"
#include "core/device.h"
#include "core/hang_watch.h"
#include "engine/base/log.h"
#include "engine/platform/window.h"
#include "sound/json_cache.h"

namespace kv {
namespace {

constexpr auto SETTINGS = "user:/audio.cfg", INDEX = "world:/audio/index.json";
constexpr auto SECTION = "audio", MUSIC = "music", EFFECTS = "sfx";

// A number outside the range is cut, so 3 in the file reads as 1; a missing one gives `otherwise`.
double stored(const ConfigFile& file, const char* key, double otherwise) {
    return std::clamp(file.get(SECTION, key).as_real(otherwise), 0.0, 1.0);
}

// 0.456 becomes 45.6, is rounded to 46 and stored as 0.46.
double in_percent(double share) { return std::round(share * 100) / 100; }

}  // namespace

void Audio::read_ahead(JsonCache& files) { files.load(INDEX); }

// The members are built in the order of the header: effects and music take `sounds`, and music
// takes `index`, so both must be declared before them.
Audio::Audio(Tree& tree)
    : index(JsonCache::of(tree).load(INDEX)),
      sounds(tree.service<Files>(), tree.service<Workers>(), FOLDER),
      effects(tree, sounds),
      music(tree.service<AudioOutput>(), sounds, tree.service<Workers>(), tree.service<Chance>(),
            index),
      debug(!tree.service<Config>().hook("TYV_AUDIO_TEST").empty()) {
    set_name("Audio");
    sounds.debug = effects.debug = music.debug = debug;
    settings_.load(tree.service<Files>(), SETTINGS);
    music.set_volume(stored(settings_, MUSIC, music.volume()));
    effects.volume = stored(settings_, EFFECTS, effects.volume);
}

void Audio::ready() {
    service<Device>().mix_ios_sound();
    if (!index.loaded()) return log::warn("audio: нет {}index.json - звук выключен", FOLDER);
    const auto& tracks = index["music"];
    log::print("audio: индекс загружен - npc {}, оружие {}, умений {}, треков {}, зон {}",
               index["npcs"].map().size(), index["weapons"].map().size(),
               index["skills"].map().size(), tracks["tracks"].map().size(),
               tracks["zones"].map().size());
    tree().provide<Volumes>(*this);
    tree().provide<SoundBoard>(*this);
    join_group(Preparation::GROUP);
    tree().leaving.connect(*this, &Audio::save);
    service<Window>().notice.connect(*this, [this](Notice notice) {
        if (notice == Notice::paused) save();
        if (notice == Notice::memory_low) trim();
    });
    sounds.prefetch(index["ui"]["click"]);
    set_updating(true);
}

void Audio::update(double) {
    service<HangWatch>().at(HangWatch::PHASE_AUDIO);
    const bool low = service<Device>().is_memory_low();
    // Trims only when memory turns low, not on each update while it stays so. `sounds.memory_low`
    // still holds the last answer here, so the test must come before the next line overwrites it.
    if (low && !sounds.memory_low) trim();
    sounds.memory_low = effects.pcm.memory_low = low;
    sounds.collect();
    effects.pcm.collect();
    music.update(tree().clock().real_dt());
}

// Once: what is heard again after it stays.
void Audio::trim() {
    sounds.trim();
    effects.pcm.trim();
}

void Audio::exit() {
    save();
    if (!index.loaded()) return;
    tree().withdraw<Volumes>();
    tree().withdraw<SoundBoard>();
}

// --- volumes ---

void Audio::set_music_volume(float share) {
    // The volume is read back from the music, so the file gets what the music has really taken.
    music.set_volume(share);
    save_soon(MUSIC, music.volume());
}

void Audio::set_sfx_volume(float share) {
    effects.volume = std::clamp<double>(share, 0, 1);
    save_soon(EFFECTS, effects.volume);
}

void Audio::save_soon(const char* volume, double share) {
    constexpr double SAVE_DELAY = 0.5;  // the player may still drag a slider
    settings_.set(SECTION, volume, in_percent(share));
    unsaved_ = true;
    // Each change starts the wait anew, so dragging a slider ends in one save, half a second after
    // the last move.
    saving_.stop();
    saving_ = after_real(SAVE_DELAY, [this] { save(); });
}

void Audio::save() {
    // The timer, a pause, leaving and exit() may all come here; clearing the flag lets only the
    // first after a change write.
    if (!std::exchange(unsaved_, false)) return;
    settings_.save_soon(service<Files>(), SETTINGS);
}

// --- what others let be heard ---

void Audio::click() {
    constexpr double VOLUME = 0.7;
    effects.play(index["ui"]["click"].text(), VOLUME);
}

void Audio::play_event(const std::string& name) { effects.play(index["events"][name].text()); }

void Audio::play_theme(std::string_view screen, std::string_view people) {
    const Value& track = index["music"][screen];
    // A screen without a track leaves the present music as it is.
    if (track.is_null()) return;
    music.play(track.is_map() ? track[people].text() : track.text(), Loop::yes,
               std::string(screen));
}

// --- for the loading screen ---

const char* Audio::what() const { return "звуки"; }  // untranslated

// Nobody knows how many are still to come.
float Audio::progress() const { return 1 / (1 + static_cast<float>(waiting())); }

}  // namespace kv
