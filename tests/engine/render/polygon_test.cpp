/*
 * Cuts outlines into triangles and compares areas: with no triangle turned the wrong way, an
 * overlap would make the sum too large and a gap too small.
 */
#include "engine/render/polygon.h"

#include <gtest/gtest.h>

#include <cmath>

namespace kv {
namespace {

TEST(Polygon, triangles_cover_it_exactly_once) {
    const std::vector<Vec2> cases[]{
        {{0, 0}, {4, 0}, {4, 4}, {0, 4}},
        {{0, 0}, {0, 4}, {4, 4}, {4, 0}},                                  // the other way round
        {{0, 0}, {6, 0}, {6, 6}, {3, 2}, {0, 6}},                          // an arrow
        {{0, 0}, {6, 0}, {6, 1}, {1, 1}, {1, 5}, {6, 5}, {6, 6}, {0, 6}},  // a bracket
        {{0, 0}, {2, 0}, {4, 0}, {4, 4}, {0, 4}},                          // a corner on a side
    };
    for (const auto& points : cases) {
        const auto parts = triangulate(points);
        // A polygon of n corners gives n - 2 triangles: the bracket with 8 gives 6, or 18 indices.
        EXPECT_EQ(parts.size(), (points.size() - 2) * 3);
        float area = 0;
        for (std::size_t i = 0; i < parts.size(); i += 3) {
            const Vec2 triangle[]{points[parts[i]], points[parts[i + 1]], points[parts[i + 2]]};
            // Zero is allowed, as three corners may lie on one line.
            EXPECT_GE(signed_area(triangle), 0);
            area += signed_area(triangle);
        }
        EXPECT_NEAR(area, std::abs(signed_area(points)), 0.001f);
    }
}

}  // namespace
}  // namespace kv
