#pragma once

#include <vector>

#include "engine/base/chance.h"
#include "engine/base/geometry.h"

// Numbers of effect files that are drawn by lot or follow a particle's age.
namespace kv {

struct Range {
    float from = 0, to = 0;

    float mean() const { return (from + to) / 2; }
    float pick(Chance& chance) const {
        return from == to ? from : static_cast<float>(chance.real(from, to));
    }
    friend bool operator==(const Range&, const Range&) = default;
};

struct Range3 {
    Range x, y, z;

    Vec3 mean() const { return {x.mean(), y.mean(), z.mean()}; }
    Vec3 pick(Chance& chance) const {
        const float a = x.pick(chance), b = y.pick(chance);
        return {a, b, z.pick(chance)};
    }
    bool is_zero() const { return *this == Range3{}; }
    friend bool operator==(const Range3&, const Range3&) = default;
};

// Straight between its points, which are in order of age: 0 at birth, 1 at the end of life.
struct LifeCurve {
    struct Point {
        float age = 0;
        Vec4 value{1};
    };
    std::vector<Point> points;
    float repeats = 0;  // how often it runs once more within a life

    bool empty() const { return points.empty(); }
    Vec4 at(float age) const;  // 1 when empty
};

}  // namespace kv
