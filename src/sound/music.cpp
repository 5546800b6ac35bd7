/*
 * Plays one track at a time on two voices, fading the old one out while the new one comes in.
 * play() turns a track into a path and starts it from the cache, or leaves the path in wanted_
 * until a background load is stored and the cache's signal starts it. update() moves the fades and
 * collects loads, so it has to run in each frame. update_zone() lets the zone at a place choose
 * tracks, with pauses between them. An empty track_ means that nothing is asked for, and source_
 * decides what may follow.
 */
#include "sound/music.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/regex.h"
#include "engine/base/text.h"

namespace kv {
namespace {

constexpr double SILENT = -80, FADE_START = -40;  // dB
constexpr double FADE_TIME = 1.5;                 // seconds

}  // namespace

// Half volume gives 20 * log10(0.5), about -6 dB. Near zero the logarithm would run off to minus
// infinity, so SILENT stands in.
double to_db(double volume) { return volume > 0.001 ? 20 * std::log10(volume) : SILENT; }

Music::Music(AudioOutput& output, SoundCache& sounds, Workers& workers, Chance& chance,
             const AudioIndex& index)
    : sounds_(sounds),
      chance_(chance),
      index_(index),
      voices_{Voice(output), Voice(output)},
      loading_(workers),
      zones_(index["music"]["zones"]) {
    for (Voice& voice : voices_) {
        voice.player.set_volume(SILENT);
        // Captures the address of a voice, as current_ does, so a Music must stay where it was
        // built. The end of the voice that is fading out is ignored.
        voice.player.finished.connect(*this, [this, &voice] {
            if (&voice == current_ && wanted_.empty()) ended();  // else the next one is on its way
        });
    }
    sounds_.stored.connect(*this, [this](const std::string& path, const SoundPtr& sound) {
        // The cache reports other sounds as well, and loads that were overtaken by a newer wish.
        if (path != wanted_) return;
        wanted_.clear();
        start(sound);
    });
}

void Music::play(std::string_view track, Loop loop, std::string source, Restart restart) {
    const std::string path = path_of(track);
    if (path.empty()) return stop();
    const bool runs = track == track_ && current_->player.playing();
    // Taken over even when the track just runs on, so that ended() goes by whoever asked last.
    source_ = std::move(source);
    if (runs && restart == Restart::no) return;
    track_ = track;
    loop_ = loop;
    wanted_.clear();
    // The track is remembered without sound; set_volume() starts it once there is volume.
    if (volume_ <= 0) return;
    if (const auto sound = sounds_.find(path)) return start(*sound);
    wanted_ = path;
    load_wanted();
}

// The server names tracks, too, so a file that the index does not list must have a harmless name.
std::string Music::path_of(std::string_view track) const {
    const std::string& listed = index_["music"]["tracks"][track].text();
    if (!listed.empty()) return listed;
    static const Regex PLAIN(R"(^[\pL\pN _-]+(/[\pL\pN _-]+)*$)");
    if (!PLAIN.matches(track)) return "";
    // For an unlisted "Town/Day 1" this gives "music/town/day 1.ogg", if that exists. A dot or a
    // leading slash fails the pattern.
    const std::string path = "music/" + text::lower(track) + ".ogg";
    return sounds_.exists(path) ? path : "";
}

void Music::load_wanted() {
    // One load at a time: a wish made meanwhile waits in wanted_ until update() calls here again.
    if (wanted_.empty() || loading_.running()) return;
    loading_.start("tyv audio music", [this, path = wanted_](StopFlag) {
        return std::pair(path, sounds_.load(path));
    });
}

void Music::start(const SoundPtr& sound) {
    if (volume_ <= 0) return;
    if (!sound) {  // counts as a track that ended, or nothing would follow it
        stop();
        return ended();
    }
    // Order matters: the old voice is faded before current_ moves on, the new one is made quiet
    // before it plays, and its fade is set after play(), because fade() does nothing for a player
    // at rest.
    fade(*current_, SILENT);
    current_ = current_ == &voices_[0] ? &voices_[1] : &voices_[0];
    current_->player.set_volume(FADE_START);
    current_->player.play(sound, loop_);
    fade(*current_, to_db(volume_));
    sounds_.music = sound;
    log::print("audio: музыка {} ({})", track_, source_);
}

// Leaves source_ alone, as ended() may still need it. Clearing wanted_ keeps a late load from
// starting.
void Music::stop() {
    track_.clear();
    wanted_.clear();
    fade(*current_, SILENT);
}

void Music::ended() {
    if (from_zone()) {
        // A zone rests 20 to 60 seconds between tracks. After a server track the zone takes over
        // again within 3 to 10; after other sources nothing follows.
        pause_ = chance_.real(20, 60);
    } else if (source_ == "server" && !zone_key_.empty()) {
        source_ = "zone:" + zone_key_;
        pause_ = chance_.real(3, 10);
    }
    track_.clear();
}

void Music::fade(Voice& voice, double target) {
    voice.fading = voice.player.playing();
    voice.target = target;
    // From -40 dB to volume 0.6, about -4.4 dB, this is some 23.7 dB a second.
    voice.speed = (target - voice.player.volume()) / FADE_TIME;
}

std::string Music::current() const { return current_->player.playing() ? track_ : ""; }

void Music::set_volume(double volume) {
    volume_ = std::clamp(volume, 0.0, 1.0);
    if (track_.empty()) return;  // what may still be heard is fading out
    if (!current_->player.playing()) {
        // Passes a copy, because play() takes a view and assigns or clears track_ while using it.
        if (volume_ > 0) play(std::string(track_), loop_, source_, Restart::yes);
        return;
    }
    // A fade still under way would otherwise pull the volume to its old target.
    current_->fading = false;
    current_->player.set_volume(to_db(volume_));
    if (volume_ == 0) current_->player.stop();
}

void Music::update(double real_seconds) {
    if (const auto loaded = loading_.take()) {
        sounds_.store(loaded->first, loaded->second);
        load_wanted();  // another track was asked for meanwhile
    }
    for (Voice& voice : voices_) {
        if (!voice.fading) continue;
        const double left = voice.target - voice.player.volume();
        const double step = voice.speed * real_seconds;
        // The last step would overshoot, so the target is set exactly; the comparison with SILENT
        // depends on that.
        if (std::abs(step) < std::abs(left)) {
            voice.player.set_volume(voice.player.volume() + step);
            continue;
        }
        voice.fading = false;
        voice.player.set_volume(voice.target);
        if (voice.target == SILENT) voice.player.stop();
    }
}

void Music::update_zone(Vec3 place, double seconds) {
    const MusicZone* zone = zones_.at(place);
    const std::string key = zone ? Square::at(place).name() + "/" + zone->name : "";
    if (key != zone_key_) {
        if (debug)
            log::print("audio: зона {} в {} ({}, {}, {})", key.empty() ? "(вне MusicVolume)" : key,
                       Square::at(place).name(), place.x, place.y, place.z);
        return enter_zone(zone, key);
    }
    // The pause runs down only while no track is set and the zone was the last source.
    if (!zone || !track_.empty() || !from_zone()) return;
    pause_ -= seconds;
    if (pause_ <= 0) play_zone();
}

void Music::enter_zone(const MusicZone* zone, std::string key) {
    zone_key_ = std::move(key);
    pause_ = 0;
    if (!zone) {
        if (from_zone()) stop();
        return;
    }
    zone_tracks_ = zone->tracks;
    zone_loop_ = zone->loop ? Loop::yes : Loop::no;
    // A track the new zone also has plays on under the new key, so crossing a border does not cut
    // it.
    if (!track_.empty() && zone->has(track_))
        source_ = "zone:" + zone_key_;
    else
        play_zone();
}

void Music::play_zone() {
    const std::string source = "zone:" + zone_key_;
    play(pick(zone_tracks_, chance_), zone_loop_, source);
    // Still empty when the picked track has no file. Then source_ must be set by hand and a pause
    // drawn, or update_zone() would not try again.
    if (!track_.empty()) return;
    source_ = source;
    ended();  // another track may do better later
}

}  // namespace kv
