#include "scenery/coarse_mesh.h"

#include <algorithm>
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

}  // namespace

MeshData coarse_mesh(const MeshData& mesh, float cell) {
    const auto place_of = [&](std::uint32_t corner) {
        const Vec3 at = glm::floor(mesh.positions[corner] / cell);
        return Place(static_cast<int>(at.x), static_cast<int>(at.y), static_cast<int>(at.z));
    };
    std::map<Place, Cell> cells;
    for (std::uint32_t i = 0; i < mesh.positions.size(); ++i) {
        Cell& into = cells[place_of(i)];
        into.sum += mesh.positions[i];
        ++into.corners;
    }

    MeshData coarse;
    for (const auto& surface : mesh.surfaces) {
        auto& kept = coarse.surfaces.emplace_back();
        kept.name = surface.name;
        kept.material = surface.material;
        if (surface.primitive != Primitive::triangles) continue;
        for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
            const std::array corners{surface.indices[i], surface.indices[i + 1],
                                     surface.indices[i + 2]};
            const std::array places{place_of(corners[0]), place_of(corners[1]),
                                    place_of(corners[2])};
            if (places[0] == places[1] || places[1] == places[2] || places[0] == places[2])
                continue;
            for (std::size_t k = 0; k < 3; ++k) {
                const Cell& into = cells[places[k]];
                kept.indices.push_back(static_cast<std::uint32_t>(coarse.positions.size()));
                coarse.positions.push_back(into.sum / into.corners);
                if (!mesh.coordinates.empty())
                    coarse.coordinates.push_back(mesh.coordinates[corners[k]]);
                if (!mesh.colours.empty()) coarse.colours.push_back(mesh.colours[corners[k]]);
            }
        }
    }
    fill_normals(coarse);
    return coarse;
}

}  // namespace kv
