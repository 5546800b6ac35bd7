/*
 * Turns melodies and chords written as text into sound and stores each piece as an Ogg file.
 * record() reads a Tune, works out the pitches and lets several Musicians add their notes to one
 * Tape. Each note is read from two waves, a bright and a mellow one, which wave() builds for its
 * pitch. Hall and level come last, when all notes are on the tape. write_tunes() records the
 * pieces side by side, each with its own tape and players.
 */
#include "sampleworld/tunes.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <future>
#include <glm/common.hpp>
#include <iterator>
#include <sstream>
#include <string>

#include "sampleworld/ogg_writer.h"
#include "sampleworld/output.h"
#include "sampleworld/synth.h"

namespace kv::sample {
namespace {

// Frames in a second. Times in seconds become places on the tape through this, and wave() takes
// its highest partial from it.
constexpr int RATE = 32'000;

// --- instruments ---

using Partials = std::array<float, 8>;

// `attack` and `release` have no default and are divided by in moment(), so each instrument must
// name both, above zero. Partials that are not listed are 0.
struct Instrument {
    Partials bright, mellow;  // how it begins, and what it comes to
    // Partials past the eighth exist only through this. For a flute at 440 Hz the tenth gets 0.06
    // * exp(-4400 / 4000), about 0.02.
    float sheen = 0;          // what each partial has at least, softer the higher it sounds
    float breath = 0;         // air, or the hair of a bow, beside the tone
    float attack, release;    // seconds
    // The rate in exp(-time * fall): a harp, at 2.1, is down to about an eighth after one second.
    float fall = 0;           // how fast it fades; 0: it is held
    // At 0.004 a note of 440 Hz sways by up to 1.76 Hz either way.
    float vibrato = 0;        // share of the pitch
    bool brass = false;       // bright while it is loud, not while the note is new
};

constexpr Instrument HARP{.bright = {1, .55f, .32f, .22f, .12f, .07f, .04f},
                          .mellow = {1, .12f, .02f},
                          .sheen = .035f,
                          .attack = .006f,
                          .release = .5f,
                          .fall = 2.1f};
constexpr Instrument BELLS{.bright = {1, .05f, .3f, 0, .12f},
                           .mellow = {1, 0, .05f},
                           .attack = .004f,
                           .release = .9f,
                           .fall = 1.6f};
constexpr Instrument BASS{
    .bright = {1, .4f, .12f}, .mellow = {1, .15f}, .attack = .02f, .release = .3f, .fall = .9f};
constexpr Instrument STRINGS{.bright = {1, .5f, .3f, .16f, .1f, .05f},
                             .mellow = {1, .4f, .2f, .1f, .05f},
                             .sheen = .08f,
                             .breath = .11f,
                             .attack = .7f,
                             .release = 1.1f,
                             .vibrato = .0015f};
constexpr Instrument FLUTE{.bright = {1, .45f, .22f, .1f, .05f, .03f},
                           .mellow = {1, .3f, .12f, .06f, .03f},
                           .sheen = .06f,
                           .breath = .25f,
                           .attack = .07f,
                           .release = .16f,
                           .vibrato = .004f};
constexpr Instrument HORN{.bright = {1, .8f, .6f, .4f, .25f, .16f, .1f, .07f},
                          .mellow = {1, .45f, .2f, .1f, .05f},
                          .sheen = .13f,
                          .breath = .04f,
                          .attack = .09f,
                          .release = .22f,
                          .fall = .08f,
                          .vibrato = .0025f,
                          .brass = true};
constexpr Instrument FIDDLE{.bright = {1, .6f, .42f, .28f, .2f, .12f, .07f},
                            .mellow = {1, .5f, .3f, .18f, .1f, .05f},
                            .sheen = .17f,
                            .breath = .1f,
                            .attack = .08f,
                            .release = .2f,
                            .vibrato = .004f};

// One wave of a note.
std::vector<float> wave(const Partials& partials, float sheen, float hertz) {
    constexpr std::size_t SIZE = 1024, MOST = 80;
    // `HIGHEST` is 14400 Hz, below half the rate, since partials above 16000 Hz would fold back as
    // false tones. A note of 440 Hz thus gets 32 partials, while one of 110 Hz is stopped by
    // `MOST`. The note itself must lie below `HIGHEST`, or there is no partial to divide by at the
    // end.
    constexpr float HIGHEST = RATE * 0.45f, FADING = 4000;  // Hz
    // Filled once, by whichever thread comes first; the others wait, as the language promises for
    // a static local.
    static const auto SINE = [] {
        std::array<float, SIZE> sine;
        for (std::size_t i = 0; i < SIZE; ++i)
            sine[i] = std::sin(TURN * static_cast<float>(i) / SIZE);
        return sine;
    }();
    // One value more than a turn: the last repeats the first, so that play() can blend a cell with
    // the next without wrapping round.
    std::vector<float> wave(SIZE + 1);
    float power = 0;
    for (std::size_t k = 1; k <= MOST && hertz * static_cast<float>(k) < HIGHEST; ++k) {
        const float share = std::max(k <= partials.size() ? partials[k - 1] : 0,
                                     sheen * std::exp(-hertz * static_cast<float>(k) / FADING));
        // Sines of different partials add up by their squares, so dividing by the root of this sum
        // gives each wave the same power, however many partials fit.
        power += share * share;
        // Going through the one sine table in steps of k gives the k-th partial, without a call to
        // sin() for each value.
        for (std::size_t i = 0; i <= SIZE; ++i) wave[i] += share * SINE[i * k % SIZE];
    }
    for (float& value : wave) value /= std::sqrt(power);  // all are equally loud
    return wave;
}

// Noise around 4 kHz, softer the further it lies from there.
class Breath {
public:
    // Each stage smooths the one before it, so they must be updated in this order. What the last
    // stage lets through is then taken away, which leaves a band: neither the hiss above nor the
    // rumble below.
    float operator()() {
        soft_ += (dice_() - soft_) * 0.45f;
        softer_ += (soft_ - softer_) * 0.45f;
        low_ += (softer_ - low_) * 0.4f;
        return softer_ - low_;
    }

private:
    Dice dice_{11};
    float soft_ = 0, softer_ = 0, low_ = 0;
};

// Plays one instrument onto a tape. Notes are added to what is there, so they may overlap, and
// players may follow each other in any order. The tape is held by reference and must outlive the
// player.
class Musician {
public:
    Musician(Tape& tape, const Instrument& instrument) : tape_(tape), how_(instrument) {}

    // `side` from -1, left, to 1.
    void play(double start, double seconds, float hertz, float loudness, float side = 0) {
        // 64 frames are 2 ms. The costly moment() is worked out once for each piece; the loudness
        // is blended from one to the next, as steps in it would be heard as a buzz.
        constexpr int PIECE = 64;       // frames, between two looks at how it sounds now
        constexpr float FORTE = 0.22f;  // the loudness at which brass is at its brightest
        const auto first = std::llround((start + LEAD_IN) * RATE);
        const auto length = static_cast<float>(seconds);
        // The release comes on top of the length: a flute note of 0.5 s sounds for 0.66 s, which
        // is 330 pieces, and one more for the rest.
        const int pieces = static_cast<int>((length + how_.release) * RATE / PIECE) + 1;
        // The middle is full on both sides, and only the far side gets softer: at 0.4 the left has
        // 0.6 and the right 1.
        const float left = std::min(1.0f, 1 - side), right = std::min(1.0f, 1 + side);
        const auto bright_wave = wave(how_.bright, how_.sheen, hertz);
        const auto mellow_wave = wave(how_.mellow, how_.brass ? 0 : how_.sheen / 2, hertz);
        const auto size = static_cast<float>(bright_wave.size() - 1);
        Moment now = moment(0, length);
        // In turns, from 0 to just below 1, so `cell + 1` never passes the extra value at the end
        // of the wave. It is summed up from frame to frame, not taken from the time, so a change
        // of pitch bends the wave without a jump.
        float phase = 0;
        for (int piece = 0; piece < pieces; ++piece) {
            const float time = static_cast<float>((piece + 1) * PIECE) / RATE;
            const Moment next = moment(time, length);
            for (int i = 0; i < PIECE; ++i) {
                const float place = phase * size;
                const auto cell = static_cast<std::size_t>(place);
                const float within = place - static_cast<float>(cell);
                const float bright = glm::mix(bright_wave[cell], bright_wave[cell + 1], within);
                const float mellow = glm::mix(mellow_wave[cell], mellow_wave[cell + 1], within);
                const float share = glm::mix(now.share, next.share, static_cast<float>(i) / PIECE);
                // Brass grows brighter with the square of its force: at a loudness of 0.2 and a
                // full share it is 0.2 / 0.22 = 0.91, which makes 0.83 of the bright wave.
                const float force = share * loudness / FORTE;
                const float tone =
                    glm::mix(mellow, bright, how_.brass ? force * force : now.newness);
                const float air = how_.breath * breath_() * (0.5f + 2 * now.newness + tone);
                // Air is heard before the tone, and a little longer.
                const float value = loudness * (share * tone + std::sqrt(share) * air);
                // The right side is reached through the pointer to the left one, so this relies on
                // the two lying next to each other on the tape.
                float* const sides = &tape_.at(first + piece * PIECE + i);
                sides[0] += value * left;
                sides[1] += value * right;
                phase += hertz * now.pitch / RATE;
                phase -= std::floor(phase);
            }
            now = next;
        }
    }

private:
    struct Moment {
        float share, newness, pitch;
    };
    // The share is attack times release times fading. Until `length` the release term gets more
    // than 1, and after the release less than 0, so this counts on swell() staying level outside 0
    // to 1. Vibrato sets in after 0.35 s and is full at 0.85 s, so short notes stay plain.
    Moment moment(float time, float length) const {
        constexpr float VIBRATO_HERTZ = 5.2f, BEFORE_VIBRATO = 0.35f, DULLS = 3;
        const float sway = how_.vibrato * swell((time - BEFORE_VIBRATO) * 2);
        return {swell(time / how_.attack) * swell(1 - (time - length) / how_.release) *
                    std::exp(-time * how_.fall),
                std::exp(-time * DULLS), 1 + sway * std::sin(TURN * VIBRATO_HERTZ * time)};
    }

    static constexpr double LEAD_IN = 0.05;  // nothing begins before the tape does

    Tape& tape_;
    const Instrument how_;
    Breath breath_;
};

// --- the pieces ---

// Notes are steps of the scale from the root, which is 1; 8 lies an octave higher, -1 just below
// the root, and 0 is silence. A length in beats follows a colon, else it is one beat.
struct Tune {
    const char* file;
    float root;  // Hz
    std::array<int, 7> scale;
    int beats;    // in a bar
    float tempo;  // beats a minute
    const Instrument& lead;
    // Spread evenly over the bar, whatever their number: eight in four beats, or six in three, are
    // half a beat apart. Values go to chord_tone() and must not be negative.
    std::vector<int> harp;  // a bar of it, in tones of the chord
    float drum;             // its loudness
    // Their number also sets how long the piece is.
    const char* chords;     // one for each bar
    // Bar lines are only for the reader, but the beats must add up to the number of chords times
    // `beats`, which record() asserts.
    const char* melody;
};

// Semitones above the root for each step. The last two differ only in the sixth: 9 against 8.
constexpr std::array MAJOR{0, 2, 4, 5, 7, 9, 11}, DORIAN{0, 2, 3, 5, 7, 9, 10},
    MINOR{0, 2, 3, 5, 7, 8, 10};

// Each melody ends with a bar of silence over chord 1, so the accompaniment closes the piece
// alone. The first has 32 bars of 4 beats at 78 a minute, about 98 seconds.
const Tune TUNES[]{
    {"lanterns",
     293.66f,
     MAJOR,
     4,
     78,
     FLUTE,
     {0, 2, 3, 4, 5, 4, 3, 2},
     0,
     "1 6 4 1 4 3 2 5  1 6 4 1 4 5 1 1  6 3 4 1 2 6 4 5  1 6 4 1 4 5 1 1",
     "5:1.5 6:.5 5 3 | 3 2:.5 1:.5 -2:2 | 4:1.5 5:.5 6 8 | 5:3 0 |"
     "6:1.5 8:.5 6 4 | 5:1.5 6:.5 5 3 | 4 3 2 1 | 2:3 0 |"
     "5:1.5 6:.5 5 3 | 3 2:.5 1:.5 -2:2 | 4:1.5 5:.5 6 8 | 8 7:.5 6:.5 5:2 |"
     "6:1.5 5:.5 4 6 | 5:1.5 4:.5 3 2 | 1:4 | 0:4 |"
     "8:2 10 9 | 7:1.5 8:.5 7 5 | 6:1.5 7:.5 8 6 | 5:3 0 |"
     "4 5 6 9 | 8:2 6:2 | 6:1.5 5:.5 4 3 | 5:2 2:2 |"
     "5:1.5 6:.5 5 3 | 3 2:.5 1:.5 -2:2 | 4:1.5 5:.5 6 8 | 8 7:.5 6:.5 5:2 |"
     "6:1.5 5:.5 4 6 | 5:1.5 4:.5 3 2 | 1:4 | 0:4"},
    {"harbour",
     392,
     MAJOR,
     3,
     104,
     FIDDLE,
     {0, 2, 3, 4, 3, 2},
     0.05f,
     "1 1 4 1 6 4 5 5  1 1 4 1 6 5 1 1  4 1 5 6 4 1 5 5  1 1 4 1 6 5 1 1",
     "5 3 5 | 8:2 7 | 6:1.5 7:.5 8 | 5:3 | 3 5 6 | 6 5 4 | 5 4 2 | 2:3 |"
     "5 3 5 | 8:2 7 | 6:1.5 7:.5 8 | 5:3 | 3 5 6 | 7:1.5 6:.5 5 | 8:3 | 0:3 |"
     "11:2 10 | 10:1.5 9:.5 8 | 9:2 7 | 8:2 6 | 6 8 6 | 5 3 1 | 2 3 4 | 5:3 |"
     "5 3 5 | 8:2 7 | 6:1.5 7:.5 8 | 5:3 | 3 5 6 | 7:1.5 6:.5 5 | 8:3 | 0:3"},
    {"amber_coast",
     329.63f,
     DORIAN,
     4,
     66,
     FLUTE,
     {0, 2, 4, 5, 6, 5, 4, 2},
     0,
     "1 7 4 1 3 7 5 1  1 7 4 1 3 7 5 1  3 7 4 4 3 7 1 1",
     "5:2 4 3 | 4:1.5 3:.5 2:2 | 4 6 8:2 | 7 5:3 |"
     "7:1.5 8:.5 7 5 | 4 5 4 2 | 2:1.5 3:.5 2 -1 | 1:3 0 |"
     "5:2 4 3 | 4:1.5 3:.5 2:2 | 4 6 8:2 | 8 7 5:2 |"
     "7:1.5 8:.5 7 5 | 4 5 4 2 | 2 3 4 2 | 1:4 |"
     "5 7 10:2 | 9:2 8 7 | 8:1.5 7:.5 6 4 | 6:3 0 |"
     "7 5 3:2 | 4:1.5 3:.5 2:2 | 1:4 | 0:4"},
    {"old_stones",
     261.63f,
     MINOR,
     4,
     88,
     HORN,
     {0, 2, 3, 2, 4, 3, 2, 3},
     0.16f,
     "1 1 6 7 1 3 7 1  1 1 6 7 1 3 7 1  6 7 3 1 6 7 1 1",
     "1:1.5 2:.5 3:2 | 5:1.5 4:.5 3 2 | 3:1.5 4:.5 3 1 | 2:3 0 |"
     "1:1.5 2:.5 3 5 | 7:1.5 6:.5 5:2 | 4 5:.5 4:.5 2:2 | 1:3 0 |"
     "1:1.5 2:.5 3:2 | 5:1.5 4:.5 3 2 | 3:1.5 4:.5 3 1 | 2:3 0 |"
     "1:1.5 2:.5 3 5 | 7:1.5 6:.5 5:2 | 4 5:.5 4:.5 2:2 | 1:4 |"
     "8:2 6 8 | 9:2 7:2 | 10:1.5 9:.5 7:2 | 8:3 0 |"
     "8 7 6 8 | 7:2 9:2 | 8:4 | 0:4"},
};

float pitch(const Tune& tune, int step) {
    const int from_root = step < 0 ? step : step - 1;
    // Adding 70 before and taking off 10 after rounds downwards, where plain division would round
    // towards zero. Step 8 gives octave 1 and tone 0; step -1 gives octave -1 and the seventh
    // tone. It holds down to ten octaves below the root.
    const int octave = (from_root + 70) / 7 - 10;
    const int tone = tune.scale[static_cast<std::size_t>(from_root - octave * 7)];
    return tune.root * std::exp2(static_cast<float>(octave) + static_cast<float>(tone) / 12);
}

// The tones of a chord, the lowest within the first octave: 0, 1, 2, then an octave higher.
int chord_tone(int chord, int tone) {
    // Chord 6 has the steps 6, 8 and 10, which fold to 6, 1 and 3 and are sorted to 1, 3, 6; tone
    // 4 is then 3 an octave higher, 10. Folding keeps all chords in one range, so the strings move
    // little between bars.
    std::array steps{chord, chord + 2, chord + 4};
    for (int& step : steps) step = (step - 1) % 7 + 1;
    std::ranges::sort(steps);
    return steps[static_cast<std::size_t>(tone % 3)] + tone / 3 * 7;
}

// Halving keeps the tone and changes only the octave: 293.66 Hz becomes 73.4 Hz. What comes in
// above 110 Hz ends between 55 and 110.
float bass_pitch(float hertz) {
    constexpr float HIGHEST = 110;
    while (hertz > HIGHEST) hertz /= 2;
    return hertz;
}

void add_drum(Tape& tape, double start, float loudness) {
    constexpr float LOW = 58, DROP = 55, LENGTH = 0.5f;
    const auto first = std::llround(start * RATE);
    float phase = 0;
    for (int i = 0; i < static_cast<int>(LENGTH * RATE); ++i) {
        const float time = static_cast<float>(i) / RATE;
        // The pitch drops from 113 Hz towards 58 within about a tenth of a second, so the phase
        // has to be summed up; time multiplied by the present pitch would be wrong.
        phase += (LOW + DROP * std::exp(-time * 30)) / RATE;
        const float value = loudness * swell(time / 0.004f) * swell(1 - time / LENGTH) *
                            std::exp(-time * 7) * std::sin(TURN * phase);
        for (int side = 0; side < 2; ++side) tape.at(first + i, side) += value;
    }
}

Pcm record(const Tune& tune) {
    const double beat = 60 / tune.tempo, bar = beat * tune.beats;
    std::string notes = tune.melody;
    // Must come before reading: a lone bar line would reach std::stoi, which throws on it, and
    // where two lines of text meet it sticks to the next note.
    std::ranges::replace(notes, '|', ' ');
    std::istringstream chords(tune.chords), melody(notes);
    const std::vector<int> harmony{std::istream_iterator<int>(chords), {}};
    Tape tape(RATE, 2, bar * static_cast<double>(harmony.size()));
    Musician harp(tape, HARP), strings(tape, STRINGS), bass(tape, BASS), lead(tape, tune.lead),
        bells(tape, BELLS);
    Dice dice(7);
    const auto about = [&](float value) { return value * (1 + 0.12f * dice()); };

    for (std::size_t i = 0; i < harmony.size(); ++i) {
        const double start = bar * static_cast<double>(i);
        const int chord = harmony[i];
        bass.play(start, bar * 0.9, bass_pitch(pitch(tune, chord)), 0.2f);
        // Each pair lies 0.32 % apart, so at 220 Hz the two drift against each other about 0.7
        // times a second, which widens the sound.
        for (int tone = 0; tone < 3; ++tone)
            for (const float side : {-1.0f, 1.0f})  // two of them, never quite in tune
                strings.play(start, bar,
                             pitch(tune, chord_tone(chord, tone)) / 2 * (1 + side * 0.0016f),
                             0.035f, side * 0.7f);
        // A pluck sounds for a whole beat though the next follows after half of one, so they ring
        // into each other. The first of a bar is louder and marks it.
        for (std::size_t k = 0; k < tune.harp.size(); ++k) {
            const double hand = 0.006 * dice();
            harp.play(
                start + bar * static_cast<double>(k) / static_cast<double>(tune.harp.size()) + hand,
                beat, pitch(tune, chord_tone(chord, tune.harp[k])) / 2,
                about(k == 0 ? 0.2f : 0.13f), 0.3f * dice());
        }
        if (tune.drum > 0) add_drum(tape, start, tune.drum * 2);
        if (tune.drum > 0) add_drum(tape, start + beat * 2, tune.drum);
    }
    // Lengths are whole or half beats, which a double holds exactly, so the comparison after the
    // loop may use ==. Thirds of a beat could make it fail.
    double at = 0;  // beats
    for (std::string note; melody >> note;) {
        const auto colon = note.find(':');
        // std::stoi stops at the colon, so "-2:2" gives -2.
        const int step = std::stoi(note);
        const double length = colon == std::string::npos ? 1 : std::stod(note.substr(colon + 1));
        const bool second_half = at * beat * RATE * 2 > static_cast<double>(tape.frames());
        // Silence only moves `at` on; pitch() has no step 0.
        if (step != 0) {
            // Held a little short, so that a repeated note is heard as two.
            lead.play(at * beat, length * beat * 0.94, pitch(tune, step), about(0.2f));
            if (second_half && length >= 1)
                bells.play(at * beat, beat, pitch(tune, step) * 2, 0.035f, 0.4f);
        }
        at += length;
    }
    assert(at == static_cast<double>(harmony.size()) * tune.beats);
    // The hall adds to what is on the tape, so the level is set after it.
    tape.add_hall(0.42f);
    tape.level(0.6f);
    return tape.pcm();
}

}  // namespace

void write_tunes(const std::filesystem::path& folder) {
    std::vector<std::future<void>> players;
    for (const Tune& tune : TUNES)
        players.push_back(std::async(std::launch::async, [&folder, &tune] {
            // The tasks hold `folder` by reference. That works because none outlives this
            // function: get() waits for each, and if one throws, the remaining futures wait in
            // their destructors.
            write_file(folder / "audio/music" / (std::string(tune.file) + ".ogg"),
                       encode_ogg(record(tune), 0.25f));
        }));
    // get() also passes on an exception from a thread, so a failed piece is not lost in silence.
    for (auto& player : players) player.get();
}

}  // namespace kv::sample
