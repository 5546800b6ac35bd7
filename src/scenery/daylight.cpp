/*
 * Works out the light of a clear day: colours are interpolated from a table of moments, while the
 * direction of the sun or moon comes from a formula. Any two results can be blended, and an
 * overcast sky is such a blend, towards a grey derived from the horizon of the same moment.
 * Nothing here keeps state.
 */
#include "scenery/daylight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kv {
namespace {

// The table below has almost black light at these two hours, and has to keep it: the direction
// leaps across the sky there, as sun and moon change places.
constexpr float DAWN = 5.5f, DUSK = 20.5f;  // hours

// The sun crosses the sky by day, the moon in its place by night.
Vec3 way_to_light(float hour) {
    const bool day = hour >= DAWN && hour < DUSK;
    const float length = day ? DUSK - DAWN : 24 - (DUSK - DAWN);
    // Adding 24 keeps the difference positive after midnight: 2 o'clock is 5.5 hours after dusk,
    // which out of 9 gives 110 degrees.
    const float since = std::fmod(hour - (day ? DAWN : DUSK) + 24, 24.0f);
    const float angle = since / length * std::numbers::pi_v<float>;
    // The 0.14 keeps the light above the horizon even at both ends of its way.
    return glm::normalize(Vec3(std::cos(angle), 0.14f + 0.9f * std::sin(angle), 0.5f));
}

struct Moment {
    float hour;
    Vec3 light, ambient, zenith, horizon;
    float stars;
};
const Moment NIGHT{
    0, {0.19f, 0.24f, 0.37f}, {0.23f, 0.27f, 0.40f}, {0.02f, 0.04f, 0.11f}, {0.08f, 0.12f, 0.22f},
    1};
// Hours have to rise strictly, for the search and for the division by their difference. The first
// and last rows are the same night, so midnight passes without a jump.
const Moment MOMENTS[]{
    NIGHT,
    {4.5f, NIGHT.light, {0.28f, 0.32f, 0.44f}, NIGHT.zenith, NIGHT.horizon, 1},
    {5.5f,
     {0.02f, 0.02f, 0.03f},
     {0.41f, 0.42f, 0.52f},
     {0.12f, 0.18f, 0.36f},
     {0.47f, 0.39f, 0.43f},
     0.3f},
    {6.5f,
     {0.50f, 0.33f, 0.22f},
     {0.42f, 0.42f, 0.49f},
     {0.21f, 0.33f, 0.56f},
     {0.78f, 0.61f, 0.50f},
     0},
    {8.5f,
     {0.56f, 0.47f, 0.35f},
     {0.50f, 0.50f, 0.53f},
     {0.29f, 0.47f, 0.70f},
     {0.68f, 0.73f, 0.76f},
     0},
    {13,
     {0.56f, 0.51f, 0.42f},
     {0.55f, 0.55f, 0.57f},
     {0.27f, 0.48f, 0.74f},
     {0.65f, 0.77f, 0.84f},
     0},
    {17,
     {0.58f, 0.47f, 0.33f},
     {0.50f, 0.49f, 0.52f},
     {0.27f, 0.43f, 0.67f},
     {0.70f, 0.71f, 0.70f},
     0},
    {19.3f,
     {0.62f, 0.36f, 0.20f},
     {0.42f, 0.40f, 0.49f},
     {0.19f, 0.26f, 0.50f},
     {0.80f, 0.56f, 0.40f},
     0},
    {20.5f,
     {0.02f, 0.02f, 0.03f},
     {0.44f, 0.42f, 0.54f},
     {0.10f, 0.14f, 0.33f},
     {0.52f, 0.35f, 0.37f},
     0.2f},
    {22, NIGHT.light, {0.28f, 0.32f, 0.44f}, {0.04f, 0.07f, 0.17f}, {0.13f, 0.17f, 0.30f}, 0.8f},
    {24, NIGHT.light, NIGHT.ambient, NIGHT.zenith, NIGHT.horizon, 1},
};

}  // namespace

Daylight Daylight::at(double time) {
    const auto hour = static_cast<float>(time);
    // Finds the first moment later than the hour: 7.5 lies between 6.5 and 8.5, so the share is
    // 0.5 and the red of the light 0.53.
    const auto* next = std::ranges::upper_bound(MOMENTS, hour, {}, &Moment::hour);
    // At 24 the search runs off the end; this falls back on the last pair, and the share of 1
    // gives its later moment.
    next = std::clamp(next, std::begin(MOMENTS) + 1, std::end(MOMENTS) - 1);
    const Moment &a = *(next - 1), &b = *next;
    const float share = std::clamp((hour - a.hour) / (b.hour - a.hour), 0.0f, 1.0f);
    const auto between = [&](auto part) { return glm::mix(a.*part, b.*part, share); };
    return {way_to_light(hour),
            between(&Moment::light),
            between(&Moment::ambient),
            between(&Moment::zenith),
            between(&Moment::horizon),
            between(&Moment::stars),
            0.42f};
}

Daylight Daylight::mixed(const Daylight& o, float share) const {
    const auto between = [&](auto part) { return glm::mix(this->*part, o.*part, share); };
    // A blend of two unit vectors is shorter than one.
    return {glm::normalize(between(&Daylight::to_light)),
            between(&Daylight::light),
            between(&Daylight::ambient),
            between(&Daylight::zenith),
            between(&Daylight::horizon),
            between(&Daylight::stars),
            between(&Daylight::cover)};
}

Daylight Daylight::overcast(float share) const {
    // Takes the brightness of the horizon, so clouds are dark at night: at 13 o'clock it is 0.748,
    // and the grey about (0.55, 0.58, 0.63).
    const Vec3 grey = Vec3(glm::dot(horizon, Vec3(0.3f, 0.5f, 0.2f))) * Vec3(0.74f, 0.78f, 0.84f);
    // Direct light falls to a quarter while ambient light hardly changes, which flattens the
    // scene. With a share of 0 the clear day stays as it was.
    return mixed({to_light, light * 0.25f, ambient * 0.98f, grey * 0.72f, grey, 0, 1.25f}, share);
}

}  // namespace kv
