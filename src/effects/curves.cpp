/*
 * Mixes the two points around an age, which repeats fold first: with `repeats` 1, age 0.75 reads
 * the curve at 0.5.
 */
#include "effects/curves.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

namespace kv {

Vec4 LifeCurve::at(float age) const {
    if (points.empty()) return Vec4(1);
    if (repeats > 0) age = std::fmod(age * (repeats + 1), 1.0f);
    const auto next = std::ranges::find_if(points, [&](const Point& p) { return age <= p.age; });
    if (next == points.begin()) return next->value;
    if (next == points.end()) return points.back().value;
    const Point& before = *(next - 1);
    // Here `before.age < age <= next->age`, so the divisor is above zero.
    return glm::mix(before.value, next->value, (age - before.age) / (next->age - before.age));
}

}  // namespace kv
