/*
 * Builds the mesh of a head from a stack of rings, then shapes and textures it. The neck comes
 * first; then the skull's rings pass through a bend that undoes head_point, crowds corners towards
 * the face, adds the pushes of features and stretches the lower face. Ears and tusks follow with
 * the bend off. Texture coordinates are worked out last, from the finished positions, so they
 * follow the moved corners.
 */
#include "sampleworld/heads.h"

#include <array>
#include <cmath>
#include <numbers>

#include "sampleworld/human.h"

namespace kv::sample {
namespace {

constexpr Vec3 HEAD_AT{0.2f, 43, 0};
constexpr Colour SHADE{0.82f, 0.8f, 0.84f, 1};
constexpr float EYES = 46.9f;  // their height

// A height of the head: how far ahead its middle is, half its depth and width.
struct Row {
    float height, ahead, depth, width;
};
constexpr Row SKULL[]{
    {42.8f, 0.9f, 0.7f, 0.6f},   {43.1f, 0.9f, 1.7f, 1.35f},  {43.6f, 0.8f, 2.3f, 1.85f},
    {44.1f, 0.7f, 2.55f, 2.15f}, {44.6f, 0.6f, 2.75f, 2.35f}, {45.1f, 0.5f, 2.9f, 2.5f},
    {45.7f, 0.4f, 3.05f, 2.65f}, {46.3f, 0.35f, 3.15f, 2.8f}, {46.9f, 0.3f, 3.2f, 2.9f},
    {47.5f, 0.2f, 3.3f, 2.98f},  {48.1f, 0.15f, 3.35f, 3},    {49, 0, 3.4f, 3},
    {50, -0.1f, 3.1f, 2.8f},     {50.9f, -0.2f, 2.2f, 2},     {51.5f, -0.3f, 0.9f, 0.8f}};

Ring ring(const Row& row, float tight = 1) {
    return {head_point({row.ahead, row.height, 0}),
            Vec2(row.depth, row.width) * HEAD_SIZE * tight * 0.01f, WHITE, HEAD, HEAD};
}

// Pushes the skin around a place out or in, on both sides alike.
struct Push {
    Vec3 at, reach, by;

    // The push fades as a bell curve: whole at its middle, about 0.37 of it one reach away, 0.02
    // at two. Taking z without its sign lets one entry serve both halves, and the sideways part is
    // then turned back for negative z.
    Vec3 operator()(Vec3 point) const {
        const Vec3 away = (Vec3(point.x, point.y, std::abs(point.z)) - at) / reach;
        const Vec3 way = by * std::exp(-glm::dot(away, away));
        return {way.x, way.y, point.z < 0 ? -way.z : way.z};
    }
};

std::array<Push, 11> features(const Skull& skull) {
    const float wide = skull.nose_width, chin = 43.5f;
    return {
        {{{3.2f, EYES, 1.2f}, {1.6f, 0.55f, 0.7f}, {-0.34f * skull.brow, 0, 0}},
         {{3.2f, 47.75f, 0.9f}, {1.6f, 0.38f, 1}, {0.3f * skull.brow, 0, 0}},
         {{2.8f, 50, 0}, {1.5f, 1.2f, 2}, {-0.35f * (skull.brow - 1), 0, 0}},
         {{3.4f, 46.7f, 0}, {1.6f, 1, 0.34f * wide}, {0.34f * skull.nose, 0, 0}},
         {{3.5f, 45.8f, 0}, {1.6f, 0.5f, 0.5f * wide}, {0.72f * skull.nose, -0.08f, 0}},
         {{2.5f, 45.9f, 1.9f}, {1.2f, 0.6f, 0.7f}, {0.24f * skull.cheeks, 0, 0.2f * skull.cheeks}},
         {{2.2f, 44.7f, 2}, {1.2f, 0.7f, 0.8f}, {-0.07f * skull.cheeks, 0, -0.09f * skull.cheeks}},
         {{3.2f, 44.6f, 0}, {1.6f, 0.3f, 0.75f}, {0.24f * skull.lips, 0, 0}},
         {{3.2f, 44.05f, 0}, {1.6f, 0.22f, 0.6f}, {-0.14f, 0, 0}},
         {{2.9f, chin, 0}, {1.5f, 0.7f, 1}, {0.34f * skull.chin, -0.06f * skull.chin, 0}},
         {{0.8f, 44.7f, 2.2f},
          {1.6f, 1.1f, 1.1f},
          {0.2f * (skull.jaw - 1), 0, 0.25f + 0.9f * (skull.jaw - 1)}}}};
}

// More corners for the face, fewer for the back of the head.
Vec3 turned_ahead(Vec3 point) {
    constexpr float HALF = std::numbers::pi_v<float>;
    const float turn = std::atan2(point.z, point.x) / HALF;
    // Front and back stay put while the sides move ahead: a quarter turn gives 0.5 * (0.55 +
    // 0.1125) = 0.33, so 90 degrees become about 60.
    const float angle = turn * (0.55f + 0.45f * turn * turn) * HALF;
    return Vec3(0, point.y, 0) +
           Vec3(std::cos(angle), 0, std::sin(angle)) * std::hypot(point.x, point.z);
}

// The picture goes around the face; its edges are nothing but skin.
Vec2 on_face(Vec3 corner) {
    constexpr float AROUND = 2.9f, TOP = 51.8f, HIGH = 8.8f;
    // Straight ahead is the middle of the picture, and eyes at 46.9 land (51.8 - 46.9) / 8.8 =
    // 0.56 of the way down. Beyond about 80 degrees to a side the clamp repeats the edge column.
    return glm::clamp(Vec2(0.5f + std::atan2(corner.z, corner.x) / AROUND, (TOP - corner.y) / HIGH),
                      Vec2(0.02f, 0.08f), Vec2(0.98f));
}
// Free for the tusks, because on_face keeps the skin at 0.08 or more downwards.
constexpr Vec2 ON_IVORY{0.03f, 0.03f};  // in the picture's corner

void ear(Sculpture& shape, float side, float length) {
    const auto at = [&](float back, float height, float out, Vec2 half) {
        return Ring{head_point({0.3f - back, height, side * (2.75f + out)}),
                    half * HEAD_SIZE * 0.01f, WHITE, HEAD, HEAD};
    };
    // Short ears end round and long ones in a point: the usual 0.5 leaves blunt at 1.1, and from
    // 1.6 on it is 0.
    const float tip = 47 + length, blunt = std::max(1.6f - length, 0.0f);
    shape.tube({at(0, 45.7f, 0, {0.3f, 0.2f}), at(0.1f, 46.2f, 0.15f, {0.55f, 0.26f}),
                at(0.25f, 46.9f, 0.3f, {0.8f, 0.3f}),
                at(0.3f + length * 0.2f, 0.5f * (47.2f + tip), 0.35f + length * 0.2f, {0.6f, 0.2f}),
                at(0.3f + length * 0.5f, tip, 0.35f + length * 0.45f,
                   {0.06f + blunt * 0.5f, 0.04f + blunt * 0.2f})},
               8);
}

}  // namespace

Vec3 head_point(Vec3 at) {
    const Vec3 place = HEAD_AT + (at - HEAD_AT) * HEAD_SIZE;
    return body_point(place.x, place.y, place.z);
}

// Undoes head_point for each position, so place works in the same units as SKULL. It relies on
// body_point scaling by 0.01 without turning; a change there has to be made here and in the bend
// of head too.
void set_head_coordinates(MeshData& mesh, const std::function<Vec2(Vec3)>& place) {
    mesh.coordinates.clear();
    for (const Vec3 at : mesh.positions)
        mesh.coordinates.push_back(
            place((at - head_point(HEAD_AT)) / (HEAD_SIZE * 0.01f) + HEAD_AT));
}

MeshData head(const Skull& skull) {
    Sculpture shape;
    const auto neck = [&](float ahead, float height, HumanJoint from, HumanJoint to) {
        return Ring{
            body_point(ahead, height, 0), Vec2(0.0155f * skull.neck), SHADE, from, to, 0.5f};
    };
    shape.tube({neck(-0.1f, 41, CHEST, NECK), neck(0.1f, 44.5f, NECK, HEAD)});
    std::vector<Ring> rings;
    for (const Row& row : SKULL) rings.push_back(ring(row));
    shape.bend = [&, pushes = features(skull)](Vec3 corner) {
        Vec3 point = (corner - head_point(HEAD_AT)) / (HEAD_SIZE * 0.01f) + HEAD_AT;
        point = turned_ahead(point);
        Vec3 moved = point;
        // Each push is measured from point, not from moved, so the order of the features doesn't
        // matter.
        for (const Push& push : pushes) moved += push(point);
        // The eyes and what is above them keep their height. A length of 0.1 takes a chin at 43.5
        // down to 46.9 - 3.4 * 1.1 = 43.16.
        if (moved.y < EYES) moved.y = EYES - (EYES - moved.y) * (1 + skull.length);
        return head_point(moved);
    };
    shape.tube(rings, 20);
    shape.bend = nullptr;
    for (const float side : {-1.0f, 1.0f}) ear(shape, side, skull.ears);
    shape.bone = HEAD;
    // Marks where the corners of the tusks begin, which holds only while nothing else is laid
    // after it and finish keeps the order of corners.
    const std::size_t skin = shape.corners();
    if (skull.tusks)
        for (const float side : {-1.0f, 1.0f})
            shape.tube({{head_point({3.2f, 44.2f, side * 0.8f}), Vec2(0.003f), WHITE, HEAD, HEAD},
                        {head_point({3.7f, 44.6f, side * 0.9f}), Vec2(0.0026f), WHITE, HEAD, HEAD},
                        {head_point({3.75f, 45.2f, side}), Vec2(0.0007f), WHITE, HEAD, HEAD}},
                       5);
    MeshData mesh = shape.finish(true);
    set_head_coordinates(mesh, on_face);
    // Has to come after set_head_coordinates, which replaces the whole list.
    for (std::size_t i = skin; i < mesh.coordinates.size(); ++i) mesh.coordinates[i] = ON_IVORY;
    return mesh;
}

}  // namespace kv::sample
