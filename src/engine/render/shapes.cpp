/*
 * Builds simple meshes from one routine, `surface`, which bends a flat grid into shape through a
 * function that gives place and normal for each grid corner. Box and cylinder are several such
 * grids joined into one mesh. The public functions hand their maker to `shared`, which builds a
 * mesh only when nobody holds one of that kind.
 */
#include "engine/render/shapes.h"

#include <cmath>
#include <functional>
#include <map>
#include <mutex>
#include <numbers>

namespace kv::shapes {
namespace {

constexpr int SIDES = 32;  // of round things
constexpr float TURN = 2 * std::numbers::pi_v<float>;

struct Corner {
    Vec3 at, normal;
};

// A grid of corners by shares of its width and height, bent into shape.
MeshData surface(int columns, int rows, const std::function<Corner(float, float)>& corner) {
    // The grid has one more corner than cells each way, so round shapes have two corners at their
    // seam: same place, but texture coordinates 0 and 1.
    MeshData data;
    data.surfaces.resize(1);
    auto& indices = data.surfaces[0].indices;
    for (int y = 0; y <= rows; ++y)
        for (int x = 0; x <= columns; ++x) {
            const Vec2 share{static_cast<float>(x) / static_cast<float>(columns),
                             static_cast<float>(y) / static_cast<float>(rows)};
            const auto [at, normal] = corner(share.x, share.y);
            data.positions.push_back(at);
            data.normals.push_back(glm::normalize(normal));
            data.coordinates.push_back(share);
            // The last column and row close the cells before them and begin none.
            if (x == columns || y == rows) continue;
            // With 32 columns the first cell has a = 0, b = 1 and c = 33, giving the triangles 0,
            // 33, 1 and 1, 33, 34. They run counterclockwise if the grid is seen with x to the
            // right and y downwards, so a shape must be bent to look that way from outside.
            const auto a = static_cast<std::uint32_t>(data.positions.size() - 1);
            const std::uint32_t b = a + 1, c = a + static_cast<std::uint32_t>(columns) + 1;
            indices.insert(indices.end(), {a, c, b, b, c, c + 1});
        }
    return data;
}

void join(MeshData& data, const MeshData& more) {
    // Taken before anything is added: the indices of `more` count from its own first corner and
    // must be moved up by this.
    const auto first = static_cast<std::uint32_t>(data.positions.size());
    const auto append = [](auto& to, const auto& from) {
        to.insert(to.end(), from.begin(), from.end());
    };
    append(data.positions, more.positions);
    append(data.normals, more.normals);
    append(data.coordinates, more.coordinates);
    data.surfaces.resize(1);
    for (const std::uint32_t i : more.surfaces[0].indices)
        data.surfaces[0].indices.push_back(first + i);
}

// The minus makes shares run to the right for somebody looking from outside, as the order of the
// triangles needs.
Vec3 around(float share) { return {std::cos(share * TURN), 0, -std::sin(share * TURN)}; }

MeshData flat_disc(float radius, float height, float up) {
    // Rows go from the centre to the rim. `up` is 1 or -1; for -1 the circle runs the other way,
    // which turns the triangles to face down. At the centre the corners of a row coincide, so one
    // triangle of each cell has no area.
    return surface(SIDES, 1, [=](float x, float y) {
        return Corner{around(up * x) * radius * y + Vec3(0, height, 0), {0, up, 0}};
    });
}

MeshData make_quad() {
    return surface(1, 1, [](float x, float y) {
        return Corner{{2 * x - 1, 1 - 2 * y, 0}, {0, 0, 1}};
    });
}

MeshData make_box() {
    MeshData box;
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            Vec3 out{0}, up{0};
            out[axis] = side;
            // Upwards is y, except for the top and bottom, where y is the way out and z takes its
            // place. Each side has corners of its own, as they need different normals.
            up[axis == 1 ? 2 : 1] = 1;
            const Vec3 right = glm::cross(up, out);
            join(box, surface(1, 1, [=](float x, float y) {
                     return Corner{(out + right * (2 * x - 1) + up * (1 - 2 * y)) * 0.5f, out};
                 }));
        }
    return box;
}

MeshData make_sphere() {
    return surface(SIDES, SIDES / 2, [](float x, float y) {
        // From 0 at the top to half a turn at the bottom. Half as many rows as columns makes steps
        // of 11.25 degrees both ways.
        const float down = y * TURN / 2;
        const Vec3 out = around(x) * std::sin(down) + Vec3(0, std::cos(down), 0);
        return Corner{out * 0.5f, out};
    });
}

MeshData make_cylinder() {
    // The wall shares no corners with the discs, which keeps the light sharp at the rims.
    MeshData cylinder = surface(SIDES, 1, [](float x, float y) {
        return Corner{around(x) * 0.5f + Vec3(0, 0.5f - y, 0), around(x)};
    });
    join(cylinder, flat_disc(0.5f, 0.5f, 1));
    join(cylinder, flat_disc(0.5f, -0.5f, -1));
    return cylinder;
}

MeshData make_disc() { return flat_disc(1, 0, 1); }

// Made when first asked for, and shared as long as somebody holds it.
MeshPtr shared(MeshData (*make)()) {
    static std::mutex mutex;
    static std::map<MeshData (*)(), std::weak_ptr<const Mesh>> made;
    // Held while the mesh is made, so that two threads asking at once get the same one. The map
    // holds weak pointers: once the last user lets go the mesh is freed, and made again when next
    // asked for.
    std::lock_guard lock(mutex);
    auto& known = made[make];
    MeshPtr mesh = known.lock();
    if (!mesh) known = mesh = Mesh::make(make());
    return mesh;
}

}  // namespace

MeshPtr quad() { return shared(make_quad); }
MeshPtr box() { return shared(make_box); }
MeshPtr sphere() { return shared(make_sphere); }
MeshPtr cylinder() { return shared(make_cylinder); }
MeshPtr disc() { return shared(make_disc); }

}  // namespace kv::shapes
