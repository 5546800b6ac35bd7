/*
 * Merges the corners of a mesh by grid cell. A first pass sums the positions in each cell, then
 * each triangle is rebuilt from merged corners that stand at the mean of their cell. Those are
 * made on demand while the surfaces are walked, so a corner that no surviving triangle uses never
 * reaches the result. The old normals only help to tell corners apart; new ones are computed at
 * the end.
 */
#include "scenery/coarse_mesh.h"

#include <algorithm>
#include <bit>
#include <map>
#include <tuple>

#include "engine/scene/mesh_parts.h"

namespace kv {
namespace {

struct Cell {
    Vec3 sum{0};
    float corners = 0;
};
using Place = std::tuple<int, int, int>;

// Rounds down, since a bare cast goes towards zero and would join the cells on both sides of it:
// with a cell of 2, x = -1 belongs to cell -1 and x = 1 to cell 0.
Place place_in(Vec3 at, float cell) {
    at = glm::floor(at / cell);
    return {static_cast<int>(at.x), static_cast<int>(at.y), static_cast<int>(at.z)};
}

// Corners of a cell that look alike and face about the same way become one. The picture on them may
// slip as far as they do.
using Corner = std::tuple<Place, Place, Place, std::uint32_t>;

}  // namespace

MeshData coarse_mesh(const MeshData& mesh, float cell) {
    const auto place_of = [&](std::uint32_t corner) {
        return place_in(mesh.positions[corner], cell);
    };
    std::map<Place, Cell> cells;
    for (std::uint32_t i = 0; i < mesh.positions.size(); ++i) {
        Cell& into = cells[place_of(i)];
        into.sum += mesh.positions[i];
        ++into.corners;
    }

    MeshData coarse;
    std::map<Corner, std::uint32_t> known;
    const auto corner_for = [&](std::uint32_t old, const Place& place) {
        constexpr float TURN = 0.5f;       // of a normal, along each axis
        constexpr float SLIP = 1.0f / 16;  // of a picture
        const Vec3 normal = mesh.normals.empty() ? Vec3(0) : mesh.normals[old];
        const Vec2 uv = mesh.coordinates.empty() ? Vec2(0) : mesh.coordinates[old];
        const Pixel colour = mesh.colours.empty() ? Pixel{} : mesh.colours[old];
        // Half a step is added so that a flat component lies in the middle of its range: anything
        // from -0.25 up to 0.25 counts as 0, and slight noise does not split a corner.
        const Corner look{place, place_in(normal + TURN / 2, TURN), place_in(Vec3(uv, 0), SLIP),
                          std::bit_cast<std::uint32_t>(colour)};
        const auto next = static_cast<std::uint32_t>(coarse.positions.size());
        const auto [entry, is_new] = known.try_emplace(look, next);
        if (is_new) {
            // The mean is that of the whole cell, whatever its corners look like, so corners split
            // by normal or picture still share one position and no crack opens. The first pass has
            // seen each position, hence the count is at least 1.
            const Cell& into = cells[place];
            coarse.positions.push_back(into.sum / into.corners);
            if (!mesh.coordinates.empty()) coarse.coordinates.push_back(uv);
            if (!mesh.colours.empty()) coarse.colours.push_back(colour);
        }
        return entry->second;
    };
    for (const auto& surface : mesh.surfaces) {
        auto& kept = coarse.surfaces.emplace_back();
        kept.name = surface.name;
        kept.material = surface.material;
        // Leaves an empty surface behind, so that surfaces keep their number and order.
        if (surface.primitive != Primitive::triangles) continue;
        for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
            const std::array corners{surface.indices[i], surface.indices[i + 1],
                                     surface.indices[i + 2]};
            const std::array places{place_of(corners[0]), place_of(corners[1]),
                                    place_of(corners[2])};
            // Two corners in one cell would get the same position, and the triangle no area.
            if (places[0] == places[1] || places[1] == places[2] || places[0] == places[2])
                continue;
            for (std::size_t k = 0; k < 3; ++k)
                kept.indices.push_back(corner_for(corners[k], places[k]));
        }
    }
    fill_normals(coarse);
    return coarse;
}

}  // namespace kv
