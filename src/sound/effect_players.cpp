/*
 * Plays effects on two fixed pools of voices, one for sounds at a place and one for flat ones. A
 * request first fetches its sound and picks a voice only when the sound has come, so the crowd is
 * judged at that moment and not when the request was made. Placed sounds go through `pcm` on their
 * way to the player; flat ones are played as fetched.
 */
#include "sound/effect_players.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "core/frame_prof.h"
#include "engine/audio/output.h"
#include "engine/base/chance.h"
#include "engine/base/log.h"
#include "sound/music.h"

namespace kv {
namespace {

constexpr int PLACED = 20, FLAT = 6;
constexpr Hearing HEARING{.panning = 0.7f, .near = 3, .reach = 22};
constexpr int MOST_COPIES = 3;  // of one sound

// By the level of the fight: from so many on, others than the player are not heard.
constexpr std::array CROWDED{PLACED + 1, 12, 8};

}  // namespace

EffectPlayers::Placed::Placed(AudioOutput& output) : player(output, HEARING) {}

EffectPlayers::EffectPlayers(Tree& tree, SoundCache& sounds)
    : pcm(tree.service<Workers>()),
      output_(tree.service<AudioOutput>()),
      sounds_(sounds),
      chance_(tree.service<Chance>()),
      frames_(tree.service<FrameProf>()),
      clock_(tree.clock()) {
    // A deque doesn't move its elements as it grows at the end, so the voices stay where they were
    // built.
    for (int i = 0; i < PLACED; ++i) placed_.emplace_back(output_);
    for (int i = 0; i < FLAT; ++i) flat_.emplace_back(output_);
}

// What is heard long after it happened is worse than silence.
void EffectPlayers::fetch(const std::string& ref, SoundCache::Use use) {
    constexpr int LATEST_MS = 300;
    // Callers needn't check their refs: an empty one, as for a sound the index lacks, ends here.
    if (ref.empty() || volume <= 0) return;
    sounds_.fetch(ref, [this, use = std::move(use), since = clock_.ms()](const SoundPtr& sound) {
        if (clock_.ms() - since <= LATEST_MS) use(sound);
    });
}

void EffectPlayers::play_at(const std::string& ref, Vec3 place, const How& how) {
    const FrameProf::Section timing(frames_, "audio play3d");
    const auto& ear = output_.listener;
    // Refused before fetching, so distant events load nothing. Without a listener there is no
    // distance to judge by, and the sound goes on.
    if (ear && glm::distance(ear->at, place) > HEARING.reach) return;
    fetch(ref, [=, this](const SoundPtr& sound) { begin_at(ref, place, how, sound); });
}

void EffectPlayers::begin_at(const std::string& ref, Vec3 place, const How& how,
                             const SoundPtr& sound) {
    const std::string path = SoundCache::path_of(ref);
    Placed* const voice = choose(path, how.own);
    if (!voice) return;
    // Kept for later calls of choose(), which counts copies by path and spares the player's own
    // sounds.
    voice->path = path;
    voice->own = how.own;
    Player& player = voice->player;
    player.stop();  // as it was
    player.set_place(place);
    player.set_volume(to_db(volume * how.volume));
    // A jitter of 0.04 gives a pitch between 0.96 and 1.04, so that repeated blows differ.
    player.set_pitch(1 + chance_.real(-how.jitter, how.jitter));
    player.play(pcm.twin(path, sound));
    note(ref);
}

EffectPlayers::Placed* EffectPlayers::choose(const std::string& path, bool own) {
    Placed *free = nullptr, *oldest = nullptr, *oldest_other = nullptr;
    int busy = 0, copies = 0;
    for (Placed& one : placed_) {
        if (!one.player.playing()) {
            if (!free) free = &one;
            continue;
        }
        ++busy;
        copies += one.path == path;
        const auto is_past = [&one](const Placed* other) {
            // The oldest is the one furthest into its sound, not the one that was started first.
            return !other || one.player.position() > other->player.position();
        };
        if (is_past(oldest)) oldest = &one;
        if (!one.own && is_past(oldest_other)) oldest_other = &one;
    }
    // This holds for the player's own sounds too: a fourth copy is not heard.
    if (copies >= MOST_COPIES) return nullptr;
    // At level 0 the limit is 21, which 20 voices can't reach. At level 2, with 8 busy, others are
    // refused, and an own sound takes the oldest voice that isn't own, or none if all 8 are own.
    // The level is an index here and must stay from 0 to 2.
    if (busy >= CROWDED[fight_level]) return own ? oldest_other : nullptr;
    return free ? free : oldest;
}

void EffectPlayers::play(const std::string& ref, double loudness) {
    fetch(ref, [=, this](const SoundPtr& sound) {
        const auto free = std::ranges::find(flat_, false, &Player::playing);
        // With all six busy the first gives way, whatever it plays.
        Player& player = free == flat_.end() ? flat_.front() : *free;
        player.stop();
        player.set_volume(to_db(volume * loudness));
        player.play(sound);
        note(ref);
    });
}

void EffectPlayers::note(const std::string& ref) {
    constexpr int MOST_NOTES = 60;
    if (debug && played_ < MOST_NOTES) log::print("audio: звук {}", ref);
    ++played_;
}

int EffectPlayers::playing() const {
    const auto placed =
        std::ranges::count_if(placed_, [](const Placed& voice) { return voice.player.playing(); });
    return static_cast<int>(placed + std::ranges::count(flat_, true, &Player::playing));
}

}  // namespace kv
