/*
 * Makes short sounds from a table instead of recordings. A Recipe lists its Parts; record() lays
 * them on a Tape through add(), sets the peak, and write_noises() encodes each take as an Ogg
 * file. One Dice, seeded from the take and the number of parts, makes every random choice of a
 * recording in the order of the calls, so the result repeats from run to run, and a call added or
 * moved alters what is drawn after it. takes() and write_noises() both get names from name_of(),
 * so the names handed out match the files.
 */
#include "sampleworld/noises.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "sampleworld/ogg_writer.h"
#include "sampleworld/output.h"
#include "sampleworld/synth.h"

namespace kv::sample {
namespace {

// Samples in a second. Half of it, 12000 Hz, is the highest pitch that such a recording can hold.
constexpr int RATE = 24'000;

// Tones glide from one pitch to another, noise is heard around it, and a throat has a pitch, too.
enum Source { TONE, THROAT, NOISE };
// One layer of a sound. The recipes fill it by position, so the order of the fields must stay and
// a new one belongs at the end.
struct Part {
    Source source;
    // Both have to be above zero, because add() glides by their ratio.
    float from, to;    // Hz
    float at, length;  // seconds
    float loudness = 1;
    // Has to be shorter than length: add() divides by the difference.
    float attack = 0.004f;  // seconds; then it fades
    int times = 1;
    // Counts only when times is above 1; a single sound stays where `at` puts it.
    float apart = 0;   // seconds; 0: at any time
    // In octaves for the pitch, as a share for the loudness: with dice from -1 to 1, a spread of
    // 0.5 moves the pitch by up to half an octave and the loudness between 0.5 and 1.5 times.
    float spread = 0;  // how much one time differs from the next
};

struct Recipe {
    const char* name;
    float seconds;
    float peak;  // of its samples
    std::vector<Part> parts;
    int takes = 1;  // numbered from 1 when there are several
    // Lets sounds run on past the end of the tape instead of being cut there.
    bool loops = false;
};

// Lets pass what lies around a pitch.
class Band {
public:
    // A state-variable filter, run twice in a row so that the sides fall off more steeply. It
    // remembers earlier samples, so each sound needs a Band of its own and has to feed it in
    // order.
    float pass(float in, float hertz) {
        constexpr float WIDTH = 0.6f, LOUDER = 3;
        // Sets the pitch that passes. The cap of RATE / 6.5, about 3692 Hz, keeps step at 0.93 or
        // below, where the filter stays stable. The noise of blow/blade, which begins at 4200 Hz,
        // is therefore heard at the cap until it has glided below it.
        const float step = 2 * std::sin(TURN / 2 * std::min(hertz, RATE / 6.5f) / RATE);
        // By reference, or the state would be lost after every sample.
        for (auto& [low, middle] : stages_) {
            low += step * middle;
            // Works with the low updated just above, so the two lines cannot change places. The
            // filter raises a tone at its centre by 1 / WIDTH, which the factor WIDTH on the way
            // out takes back.
            middle += step * (in - low - WIDTH * middle);
            in = middle * WIDTH;
        }
        return in * LOUDER;
    }

private:
    struct Stage {
        float low = 0, middle = 0;
    };
    std::array<Stage, 2> stages_;
};

// How strongly an open mouth lets a tone pass.
float mouth(float hertz) {
    // A peak of 1 at the middle that falls to a half one width away: the first gives 1 at 680 Hz
    // and 0.5 at 570 and 790. The three peaks are the formants of an open vowel.
    const auto around = [hertz](float middle, float width) {
        const float off = (hertz - middle) / width;
        return 1 / (1 + off * off);
    };
    return around(680, 110) + 0.6f * around(1150, 130) + 0.25f * around(2500, 220);
}

// Adds up the overtones of a pitch, each as strong as mouth() lets it through. At 150 Hz there are
// 21 of them, the last at 3150 Hz; at 900 Hz there are three. The pitch must be above zero, or the
// loop would not end.
float throat(float phase, float hertz) {
    // Here mouth() is down to about 0.03, so an overtone that comes or goes during a glide makes
    // hardly any jump.
    constexpr float HIGHEST = 3200;
    float value = 0;
    for (int k = 1; static_cast<float>(k) * hertz < HIGHEST; ++k)
        value +=
            mouth(static_cast<float>(k) * hertz) * std::sin(TURN * phase * static_cast<float>(k));
    return value * 0.5f;
}

// The overtones have a fifth and a sixteenth of the strength of the ground tone. The phase counts
// whole turns, and since the multiples are whole numbers, wrapping it at 1 leaves no seam.
float tone(float phase) {
    return 0.8f * std::sin(TURN * phase) + 0.16f * std::sin(2 * TURN * phase) +
           0.05f * std::sin(3 * TURN * phase);
}

// Mixes one sounding of a part into what the tape already holds, beginning at `start` seconds.
void add(Tape& tape, const Part& part, double start, Dice& dice, bool loops) {
    // Both dice are thrown even when spread is 0, so giving a part some spread does not shift the
    // random numbers after it.
    const float higher = std::exp2(part.spread * dice()),
                loudness = part.loudness * (1 + part.spread * dice());
    const auto first = std::llround(start * RATE);
    const auto count = static_cast<int>(part.length * RATE);
    Band band;
    float phase = 0;
    // Without looping, a sound is cut at the end of the tape. With it, the last swell of
    // ambient/waves starts at 9 seconds and lasts 5.4 on a tape of 12, so tape.at() is asked for
    // frames past the end.
    for (int i = 0; i < count && (loops || first + i < tape.frames()); ++i) {
        const float time = static_cast<float>(i) / RATE, share = time / part.length;
        // Equal times give equal ratios, as the ear hears pitch: halfway from 500 to 250 Hz this
        // is about 354, not 375.
        const float hertz = higher * part.from * std::pow(part.to / part.from, share);
        // Stays at 1 during the attack, then falls in a line to 0 at the end. With a length of 0.1
        // and an attack of 0.004 it is 0.5 at 0.052 seconds, which the square below turns into
        // 0.25.
        const float fading = std::min(1.0f, (part.length - time) / (part.length - part.attack));
        const float envelope = swell(time / part.attack) * fading * fading;
        // Summed up step by step, because the pitch changes all the time; pitch times time would
        // give wrong pitches during a glide. Dropping the whole turns keeps the float precise.
        phase += hertz / RATE;
        phase -= std::floor(phase);
        // Noise throws the dice once for every sample, tones and throats not at all.
        const float value = part.source == NOISE    ? band.pass(dice(), hertz)
                            : part.source == THROAT ? throat(phase, hertz)
                                                    : tone(phase);
        tape.at(first + i) += loudness * envelope * value;
    }
}

Pcm record(const Recipe& recipe, int take) {
    Tape tape(RATE, 1, recipe.seconds);
    // The same take of the same recipe always gets the same seed: take 1 of step/dirt, with two
    // parts, gets 33, and take 2 gets 64. Adding a part to a recipe changes its seed and so all of
    // its random choices.
    Dice dice(static_cast<unsigned>(take) * 31 + static_cast<unsigned>(recipe.parts.size()));
    // Moves the whole take up or down by at most 0.12 of an octave, about 8 percent. A recipe with
    // one take throws no dice here, so giving it a second one also alters the first.
    const float lift =
        std::exp2(recipe.takes > 1 ? 0.12f * dice() : 0);  // each take is another one
    // A copy, since the lift must not reach the table.
    for (Part part : recipe.parts) {
        part.from *= lift;
        part.to *= lift;
        for (int i = 0; i < part.times; ++i) {
            // Without the test of times, a single sound with apart at 0 would land at a random
            // moment.
            const bool scattered = part.times > 1 && part.apart == 0;
            // What is left for moving a sound about. In spell/fire_hit it is 1.1 - (0.1 + 0.02) =
            // 0.98 seconds, so the latest crackle starts at 1.08 and ends with the tape. A loop
            // has no end to respect and uses its full length.
            const double room = recipe.seconds - (recipe.loops ? 0 : part.at + part.length);
            // The sum maps dice from -1 to 1 onto 0 to room. Regular sounds are counted out
            // instead: 12 of them 0.06 apart start up to 0.66 seconds late.
            const double later = scattered ? room * (dice() + 1) / 2 : i * part.apart;
            add(tape, part, part.at + later, dice, recipe.loops);
        }
    }
    // Has to come after the last part, as the peak is that of the whole mixture.
    tape.level(recipe.peak);
    return tape.pcm();
}

// --- all of them ---

const std::vector<Recipe> RECIPES{
    // Steps
    {"step/dirt", .16f, .5f, {{NOISE, 500, 250, 0, .1f}, {NOISE, 1800, 900, 0, .05f, .4f}}, 4},
    {"step/grass",
     .2f,
     .42f,
     {{NOISE, 3200, 1900, 0, .14f, .6f, .025f}, {NOISE, 420, 220, .01f, .08f, .9f}},
     4},
    {"step/sand",
     .24f,
     .42f,
     {{NOISE, 2300, 1300, 0, .19f, .9f, .035f}, {NOISE, 300, 180, .01f, .07f, .5f}},
     4},
    {"step/stone",
     .14f,
     .5f,
     {{NOISE, 1500, 1000, 0, .05f},
      {TONE, 220, 150, 0, .07f, .45f},
      {NOISE, 3600, 3000, 0, .02f, .4f}},
     4},
    {"step/wood", .16f, .5f, {{TONE, 185, 125, 0, .12f}, {NOISE, 900, 550, 0, .06f, .7f}}, 4},
    {"step/water",
     .32f,
     .5f,
     {{NOISE, 1300, 500, 0, .26f, 1, .02f},
      {TONE, 480, 880, .07f, .07f, .16f},
      {TONE, 650, 1050, .15f, .06f, .12f}},
     4},

    // Blows
    {"blow/blade",
     .34f,
     .62f,
     {{NOISE, 4200, 2600, 0, .1f, .7f},
      {TONE, 2310, 2270, .005f, .3f, .16f},
      {TONE, 3170, 3130, .005f, .22f, .1f},
      {NOISE, 420, 200, .005f, .12f}},
     3},
    {"blow/blunt",
     .3f,
     .65f,
     {{NOISE, 320, 140, 0, .16f}, {TONE, 140, 70, 0, .2f, .8f}, {NOISE, 1500, 700, 0, .05f, .4f}},
     3},
    {"blow/arrow",
     .34f,
     .6f,
     {{NOISE, 3400, 1500, 0, .13f, .4f, .08f},
      {NOISE, 700, 350, .12f, .08f},
      {TONE, 240, 180, .12f, .14f, .4f}},
     3},
    {"blow/fist", .2f, .6f, {{NOISE, 520, 250, 0, .1f}, {TONE, 120, 70, 0, .14f, .7f}}, 3},
    {"blow/parry",
     .4f,
     .3f,
     {{TONE, 1830, 1815, 0, .36f, .5f},
      {TONE, 2790, 2780, 0, .26f, .3f},
      {NOISE, 2800, 2000, 0, .03f, .8f}},
     3},
    {"skillsound/critical_hit",
     .6f,
     .6f,
     {{TONE, 90, 45, 0, .4f},
      {NOISE, 3600, 900, 0, .25f, .6f},
      {TONE, 660, 1320, .02f, .3f, .25f, .02f}}},

    // Voices
    {"voice/man_strikes",
     .26f,
     .5f,
     {{THROAT, 150, 112, 0, .22f, 1, .02f}, {NOISE, 900, 600, 0, .16f, .5f, .03f}},
     3},
    {"voice/woman_strikes",
     .24f,
     .46f,
     {{THROAT, 262, 205, 0, .2f, 1, .02f}, {NOISE, 1300, 900, 0, .15f, .5f, .03f}},
     3},
    {"voice/man_hurt", .34f, .5f, {{THROAT, 172, 104, 0, .3f, 1, .015f}}, 2},
    {"voice/woman_hurt", .32f, .46f, {{THROAT, 300, 196, 0, .28f, 1, .015f}}, 2},
    {"voice/man_dies",
     1,
     .5f,
     {{THROAT, 160, 78, 0, .9f, 1, .04f}, {NOISE, 700, 350, .3f, .6f, .4f, .2f}}},
    {"voice/woman_dies",
     1,
     .46f,
     {{THROAT, 270, 150, 0, .9f, 1, .04f}, {NOISE, 900, 500, .3f, .6f, .4f, .2f}}},
    {"voice/beast_strikes",
     .5f,
     .55f,
     {{THROAT, 92, 70, 0, .42f, 1, .05f}, {NOISE, 420, 260, 0, .42f, .8f, .05f}},
     3},
    {"voice/beast_hurt",
     .4f,
     .5f,
     {{THROAT, 130, 180, 0, .12f, .7f}, {THROAT, 180, 84, .1f, .28f, 1, .02f}},
     2},

    // Spells: as they are cast, and as they hit
    {"spell/art_cast", .5f, .42f, {{NOISE, 600, 2200, 0, .45f, 1, .3f}}},
    {"spell/art_hit", .4f, .6f, {{NOISE, 1900, 500, 0, .25f}, {TONE, 130, 62, 0, .3f, .8f}}},
    {"spell/fire_cast",
     .9f,
     .45f,
     {{NOISE, 300, 1300, 0, .85f, 1, .6f}, {NOISE, 2600, 1500, 0, .02f, .5f, .002f, 14, 0, .4f}}},
    {"spell/fire_hit",
     1.1f,
     .65f,
     {{NOISE, 800, 180, 0, 1, 1, .01f},
      {TONE, 95, 44, 0, .5f, .7f},
      {NOISE, 2600, 1500, .1f, .02f, .4f, .002f, 16, 0, .4f}}},
    {"spell/frost_cast",
     1,
     .36f,
     {{TONE, 2100, 2120, 0, .3f, .3f, .01f, 12, .06f, .5f}, {NOISE, 2400, 3400, 0, .9f, .4f, .5f}}},
    {"spell/frost_hit",
     .8f,
     .5f,
     {{NOISE, 3500, 1800, 0, .2f},
      {TONE, 2500, 2480, 0, .35f, .3f, .003f, 8, .04f, .5f},
      {TONE, 200, 120, 0, .15f, .5f}}},
    {"spell/storm_cast",
     1,
     .42f,
     {{NOISE, 180, 700, 0, .95f, 1, .6f}, {NOISE, 2600, 2900, .2f, .04f, .3f, .004f, 8, 0, .4f}}},
    {"spell/storm_hit",
     1.6f,
     .7f,
     {{NOISE, 2600, 500, 0, .18f}, {NOISE, 240, 70, .03f, 1.5f, 1.3f, .02f}}},
    {"spell/light_cast",
     1.5f,
     .4f,
     {{TONE, 523.3f, 523.3f, 0, 1.1f, .5f, .12f},
      {TONE, 659.3f, 659.3f, .12f, 1.1f, .4f, .12f},
      {TONE, 784, 784, .24f, 1.1f, .35f, .12f}}},
    {"spell/light_hit",
     1.4f,
     .42f,
     {{TONE, 1046.5f, 1046.5f, 0, 1.1f, .4f, .02f},
      {TONE, 1318.5f, 1318.5f, .07f, 1.1f, .3f, .02f},
      {TONE, 1568, 1568, .14f, 1.2f, .25f, .02f}}},
    {"spell/dark_cast",
     1.1f,
     .42f,
     {{THROAT, 82, 74, 0, 1, 1, .4f},
      {THROAT, 87, 78, 0, 1, .8f, .4f},
      {NOISE, 300, 200, 0, 1, .5f, .4f}}},
    {"spell/dark_hit",
     .9f,
     .5f,
     {{TONE, 220, 98, 0, .8f, 1, .01f}, {TONE, 233, 104, 0, .8f, .7f, .01f}}},

    // Doors
    {"door/open",
     .9f,
     .45f,
     {{NOISE, 1800, 900, 0, .04f, .8f},
      {THROAT, 210, 300, .1f, .6f, .5f, .15f},
      {TONE, 120, 80, .7f, .15f}}},
    {"door/close",
     .5f,
     .55f,
     {{TONE, 125, 66, 0, .25f}, {NOISE, 420, 200, 0, .16f}, {NOISE, 2000, 1200, .06f, .03f, .5f}}},

    // The interface
    {"ui/click",
     .06f,
     .3f,
     {{TONE, 1150, 820, 0, .045f}, {NOISE, 2600, 2000, 0, .012f, .5f, .001f}}},
    {"event/level_up",
     2.2f,
     .5f,
     {{TONE, 392, 392, 0, .9f, .5f, .02f},
      {TONE, 523.3f, 523.3f, .14f, .9f, .5f, .02f},
      {TONE, 659.3f, 659.3f, .28f, .9f, .5f, .02f},
      {TONE, 784, 784, .42f, 1.7f, .5f, .02f},
      {TONE, 1046.5f, 1046.5f, .42f, 1.7f, .3f, .05f}}},
    {"event/fall",
     .5f,
     .55f,
     {{NOISE, 300, 130, 0, .2f},
      {NOISE, 240, 110, .14f, .26f, .8f},
      {TONE, 84, 50, .14f, .25f, .7f}}},
    {"event/start",
     2.5f,
     .55f,
     {{TONE, 147, 146, 0, 2.4f, 1, .01f},
      {TONE, 221, 220, 0, 1.8f, .5f, .01f},
      {TONE, 353, 352, 0, 1.2f, .3f}}},
    {"event/count", .25f, .4f, {{TONE, 880, 880, 0, .2f}}},
    {"event/success",
     1,
     .42f,
     {{TONE, 587.3f, 587.3f, 0, .5f, 1, .01f}, {TONE, 880, 880, .16f, .8f, 1, .01f}}},
    {"event/failure",
     1,
     .42f,
     {{TONE, 440, 440, 0, .5f, 1, .01f}, {TONE, 329.6f, 329.6f, .18f, .8f, 1, .01f}}},
    {"event/horn",
     2.6f,
     .5f,
     {{THROAT, 146.8f, 147, 0, 1.2f, 1, .12f}, {THROAT, 220, 220.2f, .8f, 1.7f, 1, .12f}}},

    // The land
    {"ambient/waves",
     12,
     .5f,
     {{NOISE, 650, 300, 0, 5.4f, 1, 2.2f, 4, 3, .15f},
      {NOISE, 2600, 1300, .9f, 3.6f, .35f, 1.7f, 4, 3, .15f}},
     1,
     true},
    {"ambient/wind",
     14,
     .42f,
     {{NOISE, 300, 520, 0, 7, 1, 3.2f, 4, 3.5f, .3f},
      {NOISE, 760, 470, 1.5f, 6, .4f, 3, 3, 4.7f, .3f}},
     1,
     true},
    {"ambient/mill",
     8,
     .45f,
     {{NOISE, 260, 150, 0, .2f, 1, .01f, 8, 1, .1f},
      {THROAT, 176, 148, .45f, .4f, .25f, .12f, 4, 2, .05f},
      {NOISE, 420, 420, 0, 4, .2f, 1.9f, 4, 2}},
     1,
     true},
    {"ambient/bell",
     6,
     .5f,
     {{TONE, 165, 164.8f, 0, 5.9f, .6f},
      {TONE, 330, 329.7f, 0, 5, 1},
      {TONE, 392.6f, 392.4f, 0, 3.8f, .6f},
      {TONE, 495, 494.8f, 0, 2.8f, .4f},
      {TONE, 660, 659.8f, 0, 2.2f, .5f},
      {TONE, 894, 893, 0, 1.1f, .25f}}},
    {"ambient/fire",
     9,
     .5f,
     {{NOISE, 330, 260, 0, 3, .4f, 1.4f, 6, 1.5f, .2f},
      {NOISE, 2400, 1500, 0, .016f, .8f, .001f, 70, 0, .7f},
      {NOISE, 900, 600, 0, .03f, .6f, .001f, 25, 0, .6f}},
     1,
     true},
    {"ambient/tavern",
     14,
     .42f,
     {{THROAT, 135, 118, 0, .2f, .6f, .05f, 85, 0, .35f},
      {THROAT, 215, 190, 0, .18f, .45f, .05f, 55, 0, .3f},
      {TONE, 2350, 2340, 0, .2f, .12f, .002f, 6, 0, .3f},
      {NOISE, 260, 200, 0, .12f, .5f, .01f, 8, 0, .3f}},
     1,
     true},
    {"ambient/market",
     14,
     .42f,
     {{THROAT, 150, 132, 0, .22f, .5f, .05f, 70, 0, .35f},
      {THROAT, 235, 205, 0, .2f, .5f, .05f, 80, 0, .35f},
      {NOISE, 900, 500, 0, .08f, .35f, .01f, 20, 0, .5f}},
     1,
     true},
    {"ambient/gulls",
     2.6f,
     .4f,
     {{THROAT, 900, 640, 0, .42f, 1, .06f, 1, 0, .1f},
      {THROAT, 980, 700, .55f, .3f, .8f, .05f, 4, .38f, .1f}}},
    {"ambient/creak",
     1.6f,
     .35f,
     {{THROAT, 190, 255, 0, .8f, 1, .3f}, {THROAT, 240, 180, .8f, .7f, .7f, .2f}}},
    {"ambient/frogs",
     1.6f,
     .36f,
     {{THROAT, 150, 190, 0, .1f, 1, .015f, 5, .14f, .05f},
      {THROAT, 118, 140, .8f, .12f, .8f, .02f, 4, .17f, .05f}}},
    {"ambient/hum",
     12,
     .4f,
     {{TONE, 110, 110, 0, 6, 1, 2.9f, 4, 3},
      {TONE, 164.8f, 164.8f, 1, 6, .5f, 2.9f, 4, 3},
      {TONE, 220.6f, 220.6f, 2, 5, .25f, 2.4f, 3, 4}},
     1,
     true},
    {"ambient/deep",
     12,
     .45f,
     {{NOISE, 150, 105, 0, 6, 1, 2.8f, 4, 3, .2f},
      {TONE, 330, 720, 0, .09f, .1f, .02f, 16, 0, .6f}},
     1,
     true},
    {"ambient/birds",
     2.4f,
     .34f,
     {{TONE, 2900, 3700, 0, .09f, 1, .02f, 4, .13f, .12f},
      {TONE, 3900, 3100, .7f, .16f, .8f, .03f, 2, .24f, .08f},
      {TONE, 2700, 3300, 1.4f, .07f, .7f, .02f, 7, .1f, .06f}}},
    {"ambient/crickets",
     8,
     .3f,
     {{TONE, 4300, 4330, 0, .035f, 1, .01f, 16, .5f, .01f},
      {TONE, 4300, 4330, .05f, .035f, 1, .01f, 16, .5f, .01f},
      {TONE, 4300, 4330, .1f, .035f, .9f, .01f, 16, .5f, .01f},
      {TONE, 3850, 3870, .2f, .03f, .35f, .01f, 13, .62f, .01f}},
     1,
     true},
};

// Take 3 of step/dirt becomes step/dirt_3, while ui/click keeps its bare name. The slash puts the
// file into a folder.
std::string name_of(const Recipe& recipe, int take) {
    return recipe.takes == 1 ? recipe.name : fmt::format("{}_{}", recipe.name, take);
}

}  // namespace

// The name has to be one from RECIPES, without a take number. The answer is a single string for
// ui/click, but a list of voice/man_hurt_1 and voice/man_hurt_2 for voice/man_hurt, so callers
// must be ready for both.
Value takes(std::string_view name) {
    const auto recipe = std::ranges::find(RECIPES, name, &Recipe::name);
    if (recipe->takes == 1) return name;
    Value::List all;
    for (int take = 1; take <= recipe->takes; ++take) all.emplace_back(name_of(*recipe, take));
    return all;
}

// Each take has its own Tape and Dice, so the order of writing does not affect the sounds.
void write_noises(const std::filesystem::path& folder) {
    for (const Recipe& recipe : RECIPES)
        for (int take = 1; take <= recipe.takes; ++take)
            write_file(folder / (name_of(recipe, take) + ".ogg"),
                       encode_ogg(record(recipe, take), 0.4f));
}

}  // namespace kv::sample
