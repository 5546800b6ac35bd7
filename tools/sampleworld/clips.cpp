/*
 * Makes the animation clips of players and villagers from hand-set poses. A motion is a function
 * from the share of the clip that has passed, 0 to 1, to a pose; the helpers build such functions
 * by passing through keyed poses or by adding waves to a pose. `player_clips` and `villager_clips`
 * join them with a stance's arms and hand them to `make_clip`. The motions written as lambdas copy
 * what they are given, so they may outlive the poses they were built from. Clips that follow each
 * other rely on shared end poses, such as guard, seated or lying.
 */
#include "sampleworld/clips.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kv::sample {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// --- how people stand ---

const Pose AT_EASE{{L_THIGH, {5, -4, 3}},  {R_THIGH, {5, -4, -2}}, {L_CALF, {0, 0, -5}},
                   {R_CALF, {0, 0, -3}},   {L_FOOT, {-5, 0, 2}},   {R_FOOT, {-5, 0, 5}},
                   {L_ARM, {-3, 0, 4}},    {R_ARM, {-3, 0, 2}},    {L_FOREARM, {0, 8, 18}},
                   {R_FOREARM, {0, 8, 18}}};
// The last numbers along each leg cancel out: 28 - 34 + 6 = 0 on the left and -14 - 22 + 36 = 0 on
// the right. That keeps the feet level, so a change to one joint of a leg needs an answer in
// another.
const Pose READY{{L_THIGH, {12, 0, 28}}, {R_THIGH, {14, -20, -14}}, {L_CALF, {0, 0, -34}},
                 {R_CALF, {0, 0, -22}},  {L_FOOT, {-12, 0, 6}},     {R_FOOT, {-14, 0, 36}},
                 {SPINE, {0, -12, -8}},  {HEAD, {0, 10, 4}}};

// Arms with each weapon: at ease and ready to strike.
struct Stance {
    // `carry` goes over the relaxed or walking body, `guard` over `READY`. The two flags tell
    // `with_left` how to find the left arm of a blow; with both false, as for `ONE_HAND` and
    // `BOW`, it adds none.
    Pose carry, guard;
    bool two_handed = false, left_too = false;
};
const Stance ONE_HAND{{{R_ARM, {12, 0, -8}}, {R_FOREARM, {0, 6, 42}}},
                      {{R_ARM, {20, 10, 30}},
                       {R_FOREARM, {0, 10, 55}},
                       {L_ARM, {22, 0, 18}},
                       {L_FOREARM, {0, 30, 70}}}};
const Stance TWO_HANDS{{{R_ARM, {8, 14, 12}},
                        {R_FOREARM, {0, 34, 62}},
                        {L_ARM, {4, 26, 18}},
                        {L_FOREARM, {0, 46, 58}}},
                       {{R_ARM, {14, 20, 34}},
                        {R_FOREARM, {0, 38, 52}},
                        {L_ARM, {6, 34, 40}},
                        {L_FOREARM, {0, 44, 46}}},
                       true};
const Stance TWINS{
    {{R_ARM, {14, 0, -8}}, {R_FOREARM, {0, 6, 42}}, {L_ARM, {14, 0, -8}}, {L_FOREARM, {0, 6, 42}}},
    {{R_ARM, {26, 6, 24}},
     {R_FOREARM, {0, 14, 62}},
     {L_ARM, {26, 10, 38}},
     {L_FOREARM, {0, 20, 48}}},
    false,
    true};
const Stance BOW{{{L_ARM, {14, 0, 4}}, {L_FOREARM, {0, 10, 34}}},
                 {{L_ARM, {16, 0, 44}},
                  {L_FOREARM, {0, 6, 22}},
                  {R_ARM, {14, 20, 26}},
                  {R_FOREARM, {0, 44, 60}}}};
const Stance POLE{{{R_ARM, {16, 0, 22}}, {R_FOREARM, {0, 0, 66}}},
                  {{R_ARM, {18, 0, -16}},
                   {R_FOREARM, {0, 24, 44}},
                   {L_ARM, {4, 34, 34}},
                   {L_FOREARM, {0, 30, 34}}},
                  true};
const Stance FISTS{
    {{R_ARM, {12, 0, 8}}, {R_FOREARM, {0, 20, 46}}, {L_ARM, {12, 0, 8}}, {L_FOREARM, {0, 20, 46}}},
    {{R_ARM, {12, 10, 34}},
     {R_FOREARM, {0, 30, 108}},
     {L_ARM, {12, 10, 52}},
     {L_FOREARM, {0, 24, 88}}},
    false,
    true};
// The empty `carry` leaves the arms to the stand or gait itself; in a fight, bare hands are held
// as `FISTS` are.
const Stance BARE{{}, FISTS.guard, false, true};
// Must keep the order of `STANCES`, since one index serves both. An entry left out would still
// compile and leave a null pointer at the end.
const std::array<const Stance*, STANCES.size()> ARMS{&ONE_HAND, &TWO_HANDS, &TWINS, &BOW,
                                                     &POLE,     &FISTS,     &BARE};

// --- how they go ---

struct Gait {
    // Bends are in degrees, while `hop` lifts the body. `stride` and `arms` are how far a limb
    // swings to either side of its middle, `knee` is the extra bend at the top of a step, and
    // `elbow` is the middle of the forearm's swing.
    float stride, knee, lean, arms, elbow, hop;
};
constexpr Gait WALK{27, 42, 3, 24, 20, 0}, RUN{44, 88, 13, 42, 74, 0.012f};

Motion going(const Gait& gait, const Pose& carry, float hips = 0) {
    return [=](float share) {
        Pose pose;
        for (const bool left : {false, true}) {
            // The legs are half a cycle apart. `lifted` runs a quarter cycle off `ahead` and is
            // cut at zero, so a knee bends during one half of the cycle and keeps its small
            // resting bend in the other.
            const float ahead = wave(share, left ? 0.5f : 0),
                        lifted = std::max(wave(share, left ? 0.75f : 0.25f), 0.0f);
            // The distance from a right joint to its left twin. It is taken from the collarbones
            // but used for arms and legs too, so the skeleton must number both sides in the same
            // order.
            const int side = left ? L_CLAVICLE - R_CLAVICLE : 0;
            // The swing is centred a quarter stride forward: in `WALK` the thigh goes from 27 +
            // 6.75 = 33.75 in front to -27 + 6.75 = -20.25 behind. A fully lifted knee adds 42 *
            // 0.18 = 7.56.
            const float thigh =
                            gait.stride * ahead + gait.stride * 0.25f + lifted * gait.knee * 0.18f,
                        knee = -6 - gait.knee * lifted;
            pose.bends[R_THIGH + side] = {2, 0, thigh};
            pose.bends[R_CALF + side] = {0, 0, knee};
            // Undoes most of what thigh and knee add up to, so that the sole stays near level: for
            // 33.75 - 6 = 27.75 the foot bends by -22.2. While the leg is lifted less is undone,
            // and the toes hang down.
            pose.bends[R_FOOT + side] = {
                -2, 0, -(thigh + knee) * (lifted > 0 ? 0.45f : 0.8f) - lifted * 12};
            // The minus sets each arm against the leg of its own side.
            pose.bends[R_ARM + side] = {9, 0, -gait.arms * ahead};
            pose.bends[R_FOREARM + side] = {0, 14, gait.elbow - ahead * gait.arms * 0.4f};
        }
        const float turn = wave(share);
        // The turns along the back nearly cancel, 5 - 7 - 6 + 7 = -1, so the face stays ahead
        // while hips and shoulders twist. The head takes back most of the lean in the same way.
        pose.bends[PELVIS] = {wave(share, 0.25f) * hips, turn * 5, 0};
        pose.bends[SPINE] = {0, -turn * 7, -gait.lean};
        pose.bends[CHEST] = {0, -turn * 6, 0};
        pose.bends[HEAD] = {0, turn * 7, gait.lean * 0.8f};
        // Joints that hold a weapon take their bend from `carry` and keep just 22 percent of the
        // swing: with `ONE_HAND` in `WALK`, the right arm goes back to -8 - 24 * 0.22 = -13.28.
        // This reads the swing set above, so it has to come after it.
        for (const auto& [joint, bend] : carry.bends)
            pose.bends[joint] = bend + Vec3(0, 0, pose.bends[joint].z * 0.22f);
        // The size of the wave is used without its sign, so the body rises twice in a cycle, once
        // for each step.
        return pose.moved({0, gait.hop * std::abs(wave(share, 0.12f)), 0});
    };
}

// Breathing and shifting the weight a little, twice in a clip.
Motion standing(const Pose& pose, float lively = 1) {
    return [=](float share) {
        // Both waves make whole cycles, so the clip ends as it began and can repeat. In the pose
        // below the spine undoes the tilt of the pelvis, which keeps the shoulders level while the
        // hips shift.
        const float breath = wave(share * 2) * lively, weight = wave(share) * lively;
        return pose + Pose{{CHEST, {0, 0, breath * 1.5f}},  {L_ARM, {breath, 0, breath}},
                           {R_ARM, {breath, 0, breath}},    {PELVIS, {weight * 1.2f, 0, 0}},
                           {SPINE, {-weight * 1.2f, 0, 0}}, {HEAD, {0, weight * 5, breath * -1}}};
    };
}

// --- how they strike ---

struct Blow {
    Pose back, hit;
};
const Pose LUNGE{{L_THIGH, {10, 0, 42}},    {L_CALF, {0, 0, -46}}, {L_FOOT, {-10, 0, 4}},
                 {R_THIGH, {12, -15, -30}}, {R_CALF, {0, 0, -14}}, {R_FOOT, {-12, 0, 30}}};
// Blows are chosen by index, so their order counts: the plain attacks take the first three, and
// the fourth comes up only in `special`. They name just the right arm and leave the left to
// `with_left`. Casting the fishing line borrows the `back` of the first.
const std::array BLOWS{
    // from above
    Blow{{{SPINE, {0, -18, 10}},
          {CHEST, {0, -16, 6}},
          {R_ARM, {22, -10, 158}},
          {R_FOREARM, {0, 0, 62}}},
         {{SPINE, {0, 16, -16}},
          {CHEST, {0, 16, -10}},
          {R_ARM, {4, 18, 52}},
          {R_FOREARM, {0, 6, 4}},
          {R_HAND, {0, 0, -38}}}},
    // from the side
    Blow{{{SPINE, {0, -34, 0}},
          {CHEST, {0, -26, 4}},
          {R_ARM, {76, -30, 30}},
          {R_FOREARM, {0, 0, 50}},
          {R_HAND, {0, 0, -20}}},
         {{SPINE, {0, 30, -8}},
          {CHEST, {0, 26, -4}},
          {R_ARM, {46, 62, 60}},
          {R_FOREARM, {0, 20, 8}},
          {R_HAND, {0, 0, -60}}}},
    // straight ahead
    Blow{{{SPINE, {0, -28, 0}},
          {CHEST, {0, -14, 0}},
          {R_ARM, {16, 0, -42}},
          {R_FOREARM, {0, 10, 92}},
          {R_HAND, {0, 0, -46}}},
         {{SPINE, {0, 22, -14}},
          {CHEST, {0, 16, -4}},
          {R_ARM, {6, 8, 86}},
          {R_FOREARM, {0, 0, 6}},
          {R_HAND, {0, 0, -84}}}},
    // from below
    Blow{{{SPINE, {0, -20, -20}},
          {CHEST, {0, -20, -6}},
          {R_ARM, {20, -10, -30}},
          {R_FOREARM, {0, 0, 16}}},
         {{SPINE, {0, 14, 8}},
          {CHEST, {0, 14, 6}},
          {R_ARM, {16, 20, 132}},
          {R_FOREARM, {0, 0, 24}}}},
};

// The left arm goes along: to hold the same hilt, or with a weapon of its own.
Pose with_left(Pose pose, const Stance& stance) {
    const Vec3 arm = pose.bends[R_ARM], forearm = pose.bends[R_FOREARM];
    // For the start of the blow from above, {22, -10, 158} and {0, 0, 62} on the right give {6.6,
    // 12, 158} and {0, 26, 74} on the left: just as high, but turned further in to reach the hilt.
    if (stance.two_handed)
        return pose | Pose{{L_ARM, {arm.x * 0.3f, arm.y + 22, arm.z}},
                           {L_FOREARM, {0, forearm.y + 26, forearm.z + 12}}};
    // The second weapon follows lower and with the elbow bent more: the same blow gives {22, -6,
    // 126.4} and {0, 0, 82}.
    if (stance.left_too)
        return pose |
               Pose{{L_ARM, arm * Vec3(1, 0.6f, 0.8f)}, {L_FOREARM, forearm + Vec3(0, 0, 20)}};
    return pose;
}

// Spine and chest turn 34 + 36 = 70 to one side and the head 62 back, so the archer still looks
// almost straight at the target.
const Pose DRAWN{{SPINE, {0, -34, 0}},    {CHEST, {0, -36, 2}},   {HEAD, {0, 62, 0}},
                 {L_ARM, {0, -68, 86}},   {L_FOREARM, {0, 0, 4}}, {R_ARM, {64, 34, 40}},
                 {R_FOREARM, {0, 60, 96}}};

Motion strike(const Stance& stance, std::size_t blow) {
    const Pose guard = READY | stance.guard;
    // The bow is known by its address, so callers must pass the stance itself and not a copy.
    // `blow` plays no part here: each attack is the same shot, nocked at 0.25, held drawn from
    // 0.55 to 0.62 and let go by 0.7.
    if (&stance == &BOW) {
        const Pose nocked = guard | DRAWN | Pose{{R_ARM, {20, 60, 76}}, {R_FOREARM, {0, 30, 12}}};
        const Pose loose = guard | DRAWN | Pose{{R_ARM, {84, 10, 30}}, {R_FOREARM, {0, 40, 70}}};
        return through({{0, guard},
                        {0.25f, nocked},
                        {0.55f, guard | DRAWN},
                        {0.62f, guard | DRAWN},
                        {0.7f, loose},
                        {1, guard}});
    }
    const Pose back = guard | with_left(BLOWS[blow].back, stance),
               hit = guard | LUNGE | with_left(BLOWS[blow].hit, stance);
    // Starts and ends in the guard that `AtkWait` sways around, so the two clips join. The swing
    // takes 0.18 of the clip, less than the 0.32 for drawing back, and the hit then stands still
    // until 0.62.
    return through({{0, guard}, {0.32f, back}, {0.5f, hit}, {0.62f, hit}, {1, guard}});
}

// Stronger blows: one after the other, with a leap or a spin.
Motion special(const Stance& stance, int number) {
    // Number 5 gives blow 5 % 4 = 1, then (2 + 1) % 4 = 3, and spins, as 5 % 3 = 2. Number 1 gives
    // blow 1 twice and leaps.
    const auto first = static_cast<std::size_t>(number) % BLOWS.size(),
               second = static_cast<std::size_t>(number / 2 + 1) % BLOWS.size();
    const bool leaps = number % 3 == 1, spins = number % 3 == 2;
    const Motion one = strike(stance, first), two = strike(stance, second);
    return [=](float share) {
        Pose pose = share < 0.5f ? one(share * 1.6f) : two(0.2f + (share - 0.5f) * 1.6f);
        // Here a blend of two still poses takes over, so the guard between the two strikes is
        // never shown. Its ends meet the line above without a jump: 0.4 * 1.6 = 0.64 in the first
        // strike and 0.2 + 0.1 * 1.6 = 0.36 in the second. Change the pace above and these numbers
        // must change as well.
        if (share > 0.4f && share < 0.6f) pose = one(0.64f).mixed(two(0.36f), (share - 0.4f) * 5);
        // Leap and spin fill the middle half of the clip, from 0.25 to 0.75. The sine is zero at
        // both ends, so the leap comes down again; the spin eases up to 360 and stays there, which
        // looks the same as no turn.
        const float middle = glm::clamp((share - 0.25f) * 2, 0.0f, 1.0f);
        if (leaps) pose.move.y += 0.16f * std::sin(middle * TURN / 2);
        if (spins) pose.bends[HIPS].y += 360 * middle * middle * (3 - 2 * middle);
        return pose;
    };
}

// --- all else that they do ---

const Pose CROUCH{{L_THIGH, {14, 0, 92}}, {R_THIGH, {10, 0, 30}}, {L_CALF, {0, 0, -100}},
                  {R_CALF, {0, 0, -112}}, {L_FOOT, {-10, 0, 12}}, {R_FOOT, {0, 0, 30}},
                  {SPINE, {0, 0, -26}},   {HEAD, {0, 0, 8}}};
// The legs cancel out here too, 150 - 106 - 44 = 0, so the soles lie flat.
const Pose SEATED{{L_THIGH, {10, 0, 150}}, {R_THIGH, {10, 0, 150}},  {L_CALF, {0, 0, -106}},
                  {R_CALF, {0, 0, -106}},  {L_FOOT, {0, 0, -44}},    {R_FOOT, {0, 0, -44}},
                  {SPINE, {0, 0, -12}},    {HEAD, {0, 0, 8}},        {L_ARM, {16, 0, 10}},
                  {R_ARM, {16, 0, 10}},    {L_FOREARM, {0, 20, 70}}, {R_FOREARM, {0, 20, 70}},
                  {L_HAND, {0, 0, -70}},   {R_HAND, {0, 0, -70}}};
const Pose RIDING{{L_THIGH, {38, 0, 56}},   {R_THIGH, {38, 0, 56}},  {L_CALF, {-30, 0, -84}},
                  {R_CALF, {-30, 0, -84}},  {L_FOOT, {0, 0, 24}},    {R_FOOT, {0, 0, 24}},
                  {SPINE, {0, 0, -4}},      {L_ARM, {2, 10, 24}},    {R_ARM, {2, 10, 24}},
                  {L_FOREARM, {0, 24, 46}}, {R_FOREARM, {0, 24, 46}}};
// The bend at `HIPS` tips the whole body onto its back; the other joints just let the limbs fall
// unevenly.
const Pose LYING{{HIPS, {0, 0, 88}},      {L_ARM, {46, 0, -6}},   {R_ARM, {62, 0, -4}},
                 {L_FOREARM, {0, 20, 4}}, {R_FOREARM, {0, 0, 4}}, {L_THIGH, {12, 0, 4}},
                 {R_THIGH, {8, 0, 16}},   {R_CALF, {0, 0, -26}},  {HEAD, {0, 26, 0}},
                 {L_HAND, {0, 0, -92}},   {R_HAND, {0, 0, -92}}};
// Tipped the other way from `LYING`, face down, with the head bent up again by 54 of the 72.
const Pose SWIMMING{{HIPS, {0, 0, -72}}, {HEAD, {0, 0, 54}}, {SPINE, {0, 0, 8}}};
const Pose CASTING{{SPINE, {0, 0, 4}},    {R_ARM, {34, 14, 84}},    {R_FOREARM, {0, 20, 40}},
                   {L_ARM, {34, 14, 84}}, {L_FOREARM, {0, 20, 40}}, {HEAD, {0, 0, 10}},
                   {R_HAND, {0, 0, -50}}, {L_HAND, {0, 0, -50}}};
const Pose THROWN{{SPINE, {0, 10, -14}},  {CHEST, {0, 14, -4}},  {R_ARM, {8, 6, 92}},
                  {R_FOREARM, {0, 0, 4}}, {L_ARM, {24, 0, -20}}, {L_FOREARM, {0, 10, 30}},
                  {R_HAND, {0, 0, -55}}};
const Pose RAISED{{SPINE, {0, 0, 8}},    {R_ARM, {26, 0, 160}},   {R_FOREARM, {0, 0, 12}},
                  {L_ARM, {26, 0, 160}}, {L_FOREARM, {0, 0, 12}}, {HEAD, {0, 0, 22}},
                  {R_HAND, {0, 0, -80}}, {L_HAND, {0, 0, -80}}};
const Pose FISHING{{SPINE, {0, 0, -4}},
                   {R_ARM, {8, 16, 30}},
                   {R_FOREARM, {0, 22, 38}},
                   {L_ARM, {4, 26, 36}},
                   {L_FOREARM, {0, 36, 34}}};

Motion there_and_back(const Pose& from, const Pose& to, float held = 0.3f) {
    // `held` is half the time spent at `to`: 0.1 keeps it from 0.4 to 0.6. It must stay below 0.5,
    // or the keys fall out of order.
    return through({{0, from}, {0.5f - held, to}, {0.5f + held, to}, {1, from}});
}

// Around a pose, some joints swing so often in a clip.
Motion swaying(const Pose& pose, const Pose& swing, float times, float slow = 0.12f) {
    return [=](float share) {
        // Grows from 0 to 1 over the first `slow` of the clip and shrinks again over the last:
        // with 0.12, a share of 0.06 gives one half. With `slow` at 0 this value is not used, and
        // the clip stays around `pose` up to its ends, as `Fishing_control` needs to meet
        // `Fishing_pull`.
        const float here = std::min({share / slow, (1 - share) / slow, 1.0f});
        const Pose at = slow > 0 ? AT_EASE.mixed(pose, here * here * (3 - 2 * here)) : pose;
        // Mixing from an empty pose scales the swing, and the wave is negative half the time, so
        // the joints go to both sides of the pose.
        return at + Pose{}.mixed(swing, wave(share * times) * (slow > 0 ? here : 1));
    };
}

Motion weaving(const Pose& pose) {
    return [=](float share) {
        // The two waves of an arm are a quarter cycle apart, so the hand goes round in a loop
        // instead of to and fro. The left arm is half a cycle off the right.
        return (AT_EASE | pose) +
               Pose{{R_ARM, {wave(share) * 12, 0, wave(share, 0.25f) * 14}},
                    {L_ARM, {wave(share, 0.5f) * 12, 0, wave(share, 0.75f) * 14}},
                    {R_FOREARM, {0, wave(share) * 16, 0}},
                    {L_FOREARM, {0, wave(share, 0.5f) * 16, 0}},
                    {SPINE, {0, wave(share) * 4, 0}}};
    };
}

Motion swim(float strength) {
    return [=](float share) {
        // Strength also picks the posture: above 0.5 the body lies flat, otherwise it stays nearly
        // upright to tread water.
        Pose pose = strength > 0.5f ? SWIMMING : Pose{{HIPS, {0, 0, -12}}, {HEAD, {0, 0, 8}}};
        for (const bool left : {false, true}) {
            const int side = left ? L_CLAVICLE - R_CLAVICLE : 0;
            const float kick = wave(share * 2, left ? 0.5f : 0);
            const float stroke = wave(share, 0.25f);
            pose.bends[R_THIGH + side] = {4, 0, 6 + kick * 18 * strength + 8};
            pose.bends[R_CALF + side] = {0, 0, -14 + kick * 12};
            pose.bends[R_FOOT + side] = {0, 0, -40};
            // At strength 1 the arm swings between 40 and 160, at 0.3 between 33 and 69. The legs
            // kick twice in each such stroke.
            pose.bends[R_ARM + side] = {30 + 42 * (1 - stroke) * strength + 20, 0,
                                        30 + (70 + stroke * 60) * strength};
            pose.bends[R_FOREARM + side] = {0, 10, 24 - stroke * 20};
            pose.bends[R_HAND + side] = {0, 0, -80};
        }
        pose.floats = true;
        return pose.moved({0, wave(share) * 0.01f, 0});
    };
}

Motion dance() {
    return [](float share) {
        constexpr Gait STEPS{18, 50, 0, 30, 70, 0.02f};
        // Six rounds of the gait fit into the clip; `fmod` turns each back into a share from 0 to
        // 1.
        Pose pose = going(STEPS, {}, 8)(std::fmod(share * 6, 1.0f));
        const float high = wave(share * 3) * 40;
        pose.bends[R_ARM] = {60 + high, 0, 60 + wave(share * 6) * 30};
        pose.bends[L_ARM] = {60 - high, 0, 60 + wave(share * 6, 0.5f) * 30};
        pose.bends[HIPS] = {0, 360 * share, 0};
        // Fades the dance in over the first twelfth and out over the last, so that it starts and
        // ends at ease.
        return AT_EASE.mixed(pose, std::min({share * 12, (1 - share) * 12, 1.0f}));
    };
}

// Both arms alike.
Pose arms(Vec3 arm, Vec3 forearm) {
    return {{R_ARM, arm}, {L_ARM, arm}, {R_FOREARM, forearm}, {L_FOREARM, forearm}};
}
Pose right_arm(Vec3 arm, Vec3 forearm) { return {{R_ARM, arm}, {R_FOREARM, forearm}}; }

struct Deed {
    const char* name;
    float length;
    Motion motion;
};

// What needs no weapon.
std::vector<Deed> deeds() {
    // The poses up to the list are used by several deeds, so a change to one of them can move more
    // than one clip.
    const Pose start = AT_EASE, down = AT_EASE | CROUCH;
    const Pose kneel = CROUCH | arms({8, 10, 40}, {0, 16, 30});
    const Pose cast = start | CASTING, thrown = start | LUNGE | THROWN, raised = start | RAISED;
    const Pose aim = start | right_arm({40, -20, 130}, {0, 0, 70}) | Pose{{SPINE, {0, -30, 6}}};
    const Pose shield{{L_ARM, {10, 20, 80}}, {L_FOREARM, {0, 40, 30}}, {SPINE, {0, -20, -16}}};
    const Pose armed = READY | ONE_HAND.guard;
    const Pose push = READY | LUNGE | shield | Pose{{SPINE, {0, 34, -20}}};
    const Pose fish = start | FISHING, pull = READY | FISHING | Pose{{SPINE, {0, 0, 10}}};
    const Pose cast_line = fish | right_arm({6, 12, 66}, {0, 10, 6}) | Pose{{SPINE, {0, 8, -14}}};
    const Pose hauled = pull | right_arm({10, 10, 60}, {0, 20, 80}) | Pose{{SPINE, {0, -10, 24}}};

    const Pose bowed = start | right_arm({4, 40, 30}, {0, 60, 70}) |
                       Pose{{SPINE, {0, 0, -40}}, {CHEST, {0, 0, -14}}, {L_ARM, {14, 0, -20}}};
    const Pose cheering = start | right_arm({18, 0, 165}, {0, 0, 10}) |
                          Pose{{L_ARM, {30, 0, 6}}, {L_FOREARM, {0, 60, 90}}, {HEAD, {0, 0, 16}}};
    const Pose pointing = READY | right_arm({6, 0, 94}, {0, 0, 4}) | Pose{{L_ARM, {16, 0, -10}}};
    const Pose refusing = start | right_arm({12, 10, 46}, {0, 20, 70});
    const Pose shrugging = start | arms({26, -10, 24}, {0, -30, 76}) | Pose{{HEAD, {12, 0, 0}}};
    const Pose arms_crossed = start | arms({10, 34, 26}, {0, 78, 74});
    const Pose laughing =
        start | arms({14, 30, 20}, {0, 60, 84}) | Pose{{SPINE, {0, 0, 10}}, {HEAD, {0, 0, 14}}};
    const Pose clapping = start | arms({6, 18, 46}, {0, 26, 56});
    const Pose grieving =
        start | arms({2, 10, 12}, {0, 8, 18}) | Pose{{SPINE, {0, 0, -18}}, {HEAD, {0, 0, -30}}};
    const Pose stretching =
        start | arms({-14, 0, 166}, {0, 10, 22}) | Pose{{SPINE, {0, 0, 9}}, {HEAD, {0, 0, 20}}};
    const Pose looking = start | ONE_HAND.carry | Pose{{HEAD, {0, 20, 0}}};
    const Pose thinking = start | right_arm({34, 30, 10}, {0, 60, 100}) | Pose{{HEAD, {6, 0, -6}}};

    // Clips that follow each other meet in one pose: `Sit` ends and `Stand` begins in `SEATED`,
    // `Death` ends and `Rebirth` begins in `LYING`, `Fishing_pull` ends and `Fishing_end` begins
    // in `pull`. If just one of a pair is changed, the body jumps between them.
    return {
        {"Death", 1.4f, through({{0, start}, {0.42f, SEATED}, {0.85f, LYING}, {1, LYING}})},
        {"Rebirth", 1.6f, through({{0, LYING}, {0.3f, LYING}, {0.65f, kneel}, {1, start}})},
        {"Sit", 0.9f, through({{0, start}, {0.5f, down}, {1, SEATED}})},
        {"SitWait", 4, standing(SEATED)},
        {"Stand", 0.9f, through({{0, SEATED}, {0.5f, down}, {1, start}})},
        {"Ride", 3, standing(RIDING, 0.8f)},
        {"SpWait", 4, swaying(thinking, {{HEAD, {4, 16, 0}}}, 1)},
        {"Swim", 1.2f, swim(1)},
        {"SwimWait", 2.4f, swim(0.3f)},
        {"PicItem", 0.9f, there_and_back(start, kneel, 0.1f)},

        {"CastShort", 0.8f, weaving(CASTING)},
        {"CastMid", 1.4f, weaving(CASTING | arms({40, 6, 110}, {0, 20, 40}))},
        {"CastLong", 2.2f, weaving(RAISED)},
        {"CastEnd", 0.6f, through({{0, cast}, {1, start}})},
        {"MagicShot", 0.8f, through({{0, cast}, {0.35f, thrown}, {0.6f, thrown}, {1, start}})},
        {"MagicThrow", 0.9f, through({{0, cast}, {0.25f, aim}, {0.5f, thrown}, {1, start}})},
        {"MagicNotarget", 0.9f, through({{0, cast}, {0.4f, raised}, {0.65f, raised}, {1, start}})},
        {"ShieldAtk", 0.8f,
         through({{0, armed}, {0.3f, READY | shield}, {0.5f, push}, {1, armed}})},

        {"Social_bow", 2, there_and_back(start, bowed, 0.2f)},
        {"Social_victory", 2.2f, swaying(cheering, {{R_ARM, {10, 0, 10}}}, 3)},
        {"Social_Atk", 1.8f, swaying(pointing, {{R_ARM, {0, 0, 10}}}, 2)},
        {"Social_no", 1.8f, swaying(refusing, {{HEAD, {0, 26, 0}}, {R_FOREARM, {0, 24, 0}}}, 3)},
        {"Social_yes", 1.6f, swaying(start, {{HEAD, {0, 0, 18}}, {SPINE, {0, 0, 3}}}, 3)},
        {"Social_unaware", 2, swaying(shrugging, {{HEAD, {8, 6, 0}}}, 2)},
        {"Social_waiting", 2.6f,
         swaying(arms_crossed, {{R_FOOT, {0, 0, 16}}, {HEAD, {0, 12, 0}}}, 4)},
        {"Social_laugh", 2.2f, swaying(laughing, {{SPINE, {0, 0, 7}}, {CHEST, {0, 0, 4}}}, 6)},
        {"Social_clap", 2,
         swaying(clapping, {{R_FOREARM, {0, 16, 0}}, {L_FOREARM, {0, 16, 0}}}, 7)},
        {"Social_dance", 4, dance()},
        {"Social_sad", 2.6f, swaying(grieving, {{HEAD, {0, 10, 0}}}, 2)},
        {"Social_SpWait01", 3.2f, swaying(stretching, {{SPINE, {6, 0, 0}}}, 1)},
        {"Social_SpWait02", 3.2f, swaying(looking, {{HEAD, {0, 30, 0}}}, 1)},

        {"Fishing_fly", 1.1f,
         through({{0, fish}, {0.35f, fish | BLOWS[0].back}, {0.55f, cast_line}, {1, fish}})},
        {"Fishing_wait", 4, standing(fish)},
        {"Fishing_control", 1.6f,
         swaying(pull, {{SPINE, {0, 10, 5}}, {R_FOREARM, {0, 6, 10}}}, 2, 0)},
        {"Fishing_pull", 0.9f, there_and_back(pull, hauled, 0.1f)},
        {"Fishing_end", 1.2f, through({{0, pull}, {0.4f, raised}, {0.6f, raised}, {1, start}})},
    };
}

}  // namespace

std::vector<Clip> player_clips(bool female, const Build& build, const Pose& bearing) {
    constexpr int SPECIALS = 28;
    const char* body = female ? "FFighter" : "MFighter";
    const Gait walk{
        female ? 25.0f : WALK.stride, WALK.knee, WALK.lean, WALK.arms, WALK.elbow, WALK.hop};
    const Joints joints = build.joints();
    std::vector<Clip> clips;
    const auto add_clip = [&](const std::string& name, float length, const Motion& motion) {
        // Adds the bearing to each pose as it is sampled, so the motions themselves need not know
        // the body. `own` refers to `motion` and must not be kept after this call.
        const auto own = [&](float share) { return motion(share) + bearing; };
        clips.push_back(make_clip(name, length, own, joints, build.scale));
    };
    for (std::size_t i = 0; i < STANCES.size(); ++i) {
        const Stance& stance = *ARMS[i];
        const auto add = [&](const std::string& role, float length, const Motion& motion) {
            add_clip(fmt::format("{}_{}_{}", role, STANCES[i], body), length, motion);
        };
        add("Wait", 4, standing(AT_EASE | stance.carry));
        add("Walk", 0.62f, going(walk, stance.carry, female ? 5.0f : 2.0f));
        add("Run", 0.6f, going(RUN, stance.carry));
        add("AtkWait", 1.6f, standing(READY | stance.guard, 1.6f));
        // With the bow these three differ in name alone, since `strike` gives it one shot for any
        // blow.
        for (int k = 0; k < 3; ++k)
            add(fmt::format("Atk{:02}", k + 1), &stance == &BOW ? 1.2f : 0.9f,
                strike(stance, static_cast<std::size_t>(k)));
        // Twelve numbers serve all the names, so they come round again: `SpAtk13` is the same
        // motion as `SpAtk01`.
        for (int k = 0; k < SPECIALS; ++k)
            add(fmt::format("SpAtk{:02}", k + 1), 1.3f, special(stance, k % 12));
    }
    // Deeds are added once, outside the loop over stances, and their names carry neither stance
    // nor body.
    for (const Deed& deed : deeds()) add_clip(deed.name, deed.length, deed.motion);
    return clips;
}

std::vector<Clip> villager_clips(std::string_view stance) {
    // The place of the name in `STANCES` is the index into `ARMS`, so `stance` must be one of
    // those listed; any other would lead past the end.
    const Stance& arms =
        *ARMS[static_cast<std::size_t>(std::ranges::find(STANCES, stance) - STANCES.begin())];
    std::vector<Clip> clips;
    const auto add = [&](const char* role, float length, const Motion& motion) {
        // Unlike players, villagers get no bearing and all use the `HUMAN` joints, and the role
        // alone is the clip's name.
        clips.push_back(make_clip(role, length, motion, HUMAN));
    };
    add("Wait", 4, standing(AT_EASE | arms.carry));
    add("Walk", 0.7f, going(WALK, arms.carry));
    add("Run", 0.6f, going(RUN, arms.carry));
    add("AtkWait", 1.6f, standing(READY | arms.guard, 1.6f));
    add("Atk01", 0.9f, strike(arms, 0));
    add("Atk02", 0.9f, strike(arms, 1));
    // For all but the bow, number 1 is the blow from the side twice over, with a leap.
    add("SpAtk01", 1.3f, special(arms, 1));
    // Deeds are picked by name, so one that is renamed in `deeds` drops out here without an error.
    for (const Deed& deed : deeds())
        for (const char* name : {"Death", "SpWait", "CastMid", "MagicShot"})
            if (deed.name == std::string_view(name)) add(name, deed.length, deed.motion);
    return clips;
}

}  // namespace kv::sample
