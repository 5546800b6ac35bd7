/*
 * Plays ambient sources around the player's own actor on a fixed set of voices. Four times a
 * second step() gathers the audible emitters of the near squares, weakens those behind obstacles
 * and picks the best. A voice whose source is still picked keeps playing with a new target volume,
 * the others are sent towards silence, and what is left of the picks goes to start(). Between
 * steps update() moves the volumes to their targets and stops voices that have faded out, which
 * frees them.
 */
#include "sound/ambience.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/assets.h"
#include "engine/audio/output.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "scenery/gfx.h"
#include "sound/audio.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr int VOICES = 6;
// SILENT lies below UNHEARD so that a voice fading towards it is sure to pass the level at which
// update() stops it.
constexpr double SILENT = -80, UNHEARD = -60, FADE_START = -40;  // dB
constexpr double GAIN = 0.6;                                     // beside what happens

}  // namespace

Ambience::Voice::Voice(AudioOutput& output) : player(output, {.panning = 0.6f}), target(SILENT) {}

Ambience::Ambience(Audio& audio, World& world)
    : audio_(audio),
      world_(world),
      squares_(world.service<Workers>(), world.service<Assets>(), "ambient",
               [debug = audio.debug](const Value& file, Square square) {
                   AmbientSquare record(file, square);
                   if (const auto count = record.emitters().size(); debug && count > 0)
                       log::print("audio: амбиенты квадрата {} - {} объектов, {} звуков",
                                  square.name(), count, file["sounds"].list().size());
                   return record;
               }) {
    // A deque builds each voice in place and doesn't move the earlier ones as it grows.
    for (int i = 0; i < VOICES; ++i) voices_.emplace_back(world.service<AudioOutput>());
}

void Ambience::ready() {
    constexpr double PERIOD = 0.25;
    every(PERIOD, [this] { step(); });
    set_updating(true);
}

// --- who sounds ---

bool Ambience::is_night() const {
    // Night runs from midnight to six; 23 o'clock still counts as day.
    constexpr double DAWN = 6;  // o'clock
    return world_.gfx.day_night().hour() < DAWN;
}

void Ambience::step() {
    const Actor& me = world_.entities.own;
    if (!me.body) return;
    const AmbientListener ear{
        .at = scene_to_server(me.at()), .night = is_night(), .swimming = me.swimming};
    const Square here = Square::at(ear.at);
    squares_.follow(here);
    // Forgets the waiting times of squares left behind, which keeps the map small. On return their
    // sources may try again at once.
    std::erase_if(next_try_ms_, [this, here](const auto& entry) {
        return !squares_.near(entry.first.square, here);
    });

    const double gain = audio_.effects.volume * GAIN;
    std::vector<AmbientCandidate> heard;
    // With no gain the list stays empty, so the loop below sends every voice to silence.
    if (gain > 0) heard = ambient_candidates(squares_.records(), ear);
    muffle(heard, ear.at);
    auto chosen = choose_ambients(heard, voices_.size());
    // This must come before the starts: it marks the voices that may be taken over, and it removes
    // picks that already sound so they aren't started twice. A one-shot that has ended isn't
    // playing, so its pick stays in the list and may be tried again.
    for (Voice& voice : voices_) {
        voice.target = SILENT;
        if (!voice.source || !voice.player.playing()) continue;
        const auto same = std::ranges::find(chosen, *voice.source, &AmbientCandidate::key);
        if (same == chosen.end()) continue;
        voice.target = to_db(gain * same->score);
        chosen.erase(same);
    }
    for (const AmbientCandidate& candidate : chosen)
        if (!start(candidate, to_db(gain * candidate.score))) break;
}

// What lies behind the ground or a wall is softer. Only the best are looked for, a few at a time.
void Ambience::muffle(std::vector<AmbientCandidate>& sorted, Vec3 ear) {
    constexpr std::size_t MOST_KNOWN = 2000;
    constexpr int MOST_LOOKS = 6, GOOD_FOR_MS = 500;
    constexpr Vec3 EAR(0, 0, 120), SOURCE(0, 0, 30);  // above the ground, in server units
    // Dropping everything costs only new looks.
    if (passages_.size() > MOST_KNOWN) passages_.clear();
    const std::int64_t now = tree().clock().ms();
    int looks = 0;
    const auto best = std::min<std::size_t>(sorted.size(), 2 * VOICES);
    for (AmbientCandidate& candidate : std::span(sorted).first(best)) {
        const auto known = passages_.find(candidate.key);
        const bool fresh = known != passages_.end() && now - known->second.ms <= GOOD_FOR_MS;
        // Past six looks in a step, a candidate without a fresh result keeps its full score for
        // now. Results hold for 500 ms, about two steps, so the next step can spend its looks on
        // the others.
        if (!fresh && ++looks > MOST_LOOKS) continue;
        if (!fresh)
            passages_[candidate.key] = {
                look(server_to_scene(ear + EAR), server_to_scene(candidate.emitter->at + SOURCE)),
                now};
        candidate.score *= passages_[candidate.key].share;
    }
    // The shares have changed the order, and choose_ambients() needs the best first.
    sort_by_score(sorted);
}

float Ambience::look(Vec3 from, Vec3 to) const {
    constexpr float AT_SOURCE = 0.5f;
    const auto hit = world_.terrain.cast(from, to - from);
    // A hit within half a unit of the source counts as the source's own surroundings, not as
    // something in the way.
    if (!hit || hit->source.empty() || glm::distance(hit->point, to) <= AT_SOURCE) return 1;
    const bool massive = hit->source == "terrain" || hit->source == "bsp";
    // A score of 0.5 becomes 0.1 behind the ground or bsp, and 0.2 behind anything else.
    return massive ? 0.2f : 0.4f;
}

// --- how it sounds ---

bool Ambience::start(const AmbientCandidate& candidate, double volume) {
    const AmbientEmitter& emitter = *candidate.emitter;
    const auto sound = audio_.sounds.find(SoundCache::path_of(emitter.sound));
    // A sound not found yet is requested and this candidate passed over; a later step finds it.
    // True lets the caller go on to the next candidate.
    if (!sound) audio_.sounds.prefetch(emitter.sound);
    if (!sound || !*sound) return true;
    const double length = (*sound)->length();
    // A chance of zero or less marks a loop; otherwise it is the percentage for a single play.
    const bool loops = emitter.chance <= 0;
    if (!loops && !is_due(candidate, length)) return true;
    Voice* voice = free_voice();
    if (!voice) return false;

    constexpr double END = 0.1;  // seconds that no loop begins in
    // A random starting point keeps loops of the same sound from running in step. One of 8 seconds
    // begins somewhere in the first 7.9.
    const double offset = loops ? service<Chance>().real(0, std::max(length - END, END)) : 0;
    voice->source = candidate.key;
    voice->sound = emitter.sound;
    voice->target = volume;
    Player& player = voice->player;
    // The voice may still be fading out its former source.
    player.stop();
    player.set_place(server_to_scene(emitter.at));
    player.set_pitch(emitter.pitch);
    // A loop enters at -40 dB and update() raises it: reaching -10 takes 0.6 seconds. A one-shot
    // starts at its full volume, or its beginning would be lost.
    player.set_volume(loops ? FADE_START : volume);
    player.play(*sound, loops ? Loop::yes : Loop::no, offset);
    constexpr int MOST_NOTES = 150;
    if (audio_.debug && notes_++ < MOST_NOTES)
        log::print("audio: амбиент {} ({}, тип {}, радиус {:.0f} м, громкость {:.2f}) {}:{}",
                   emitter.sound, loops ? "петля" : fmt::format("шанс {}%", emitter.chance),
                   static_cast<int>(emitter.when), emitter.radius * 0.01f, candidate.score,
                   candidate.key.square.name(), candidate.key.number);
    return true;
}

bool Ambience::is_due(const AmbientCandidate& candidate, double length) {
    constexpr double SHORTEST = 1.5;  // seconds from one try to the next
    auto& chance = service<Chance>();
    const std::int64_t now = tree().clock().ms();
    // A new key starts at zero, so its first try comes at once.
    std::int64_t& next = next_try_ms_[candidate.key];
    if (now < next) return false;
    // The wait is set whether or not the draw succeeds, so there is one draw per wait and not one
    // per step. A sound of 4 seconds is tried again after 4 to 5.
    next = now + std::llround(1000 * (std::max(length, SHORTEST) + chance.real(0, 1)));
    return chance.real(0, 100) < candidate.emitter->chance;
}

// Prefers an idle voice, then the quietest of those on their way to silence, where a cut is least
// noticeable. Null means that all are still wanted.
Ambience::Voice* Ambience::free_voice() {
    Voice* found = nullptr;
    for (Voice& voice : voices_) {
        if (!voice.player.playing()) return &voice;
        const bool leaves = voice.target <= SILENT;
        if (leaves && (!found || voice.player.volume() < found->player.volume())) found = &voice;
    }
    return found;
}

void Ambience::update(double) {
    constexpr double FADE = 50;  // dB a second
    const double step = FADE * tree().clock().real_dt();
    for (Voice& voice : voices_) {
        Player& player = voice.player;
        if (!player.playing()) continue;
        const double volume = player.volume();
        // The clamp limits the change to one step either way and lands exactly on the target. From
        // -10 dB a fade reaches the stopping level in a second.
        player.set_volume(volume + std::clamp(voice.target - volume, -step, step));
        if (voice.target <= SILENT && player.volume() <= UNHEARD) player.stop();
    }
}

std::string Ambience::describe() const {
    std::string text;
    for (const Voice& voice : voices_)
        if (voice.player.playing())
            text += fmt::format("{}{} {:.0f}дБ", text.empty() ? "" : ", ", voice.sound,
                                voice.player.volume());
    return text;
}

}  // namespace kv
