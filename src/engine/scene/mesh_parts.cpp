/*
 * Works on raw mesh arrays before they become a Mesh: joining corners, completing normals and
 * deriving a simpler form. The optional arrays are either empty or as long as the positions, and
 * the code here relies on that and keeps it. A zero normal means a missing one, which lets
 * fill_normals() complete what add_corners() padded.
 */
#include "engine/scene/mesh_parts.h"

#include <meshoptimizer.h>

namespace kv {

std::uint32_t add_corners(MeshData& to, const MeshData& from) {
    const std::size_t before = to.positions.size(), after = before + from.positions.size();
    // Pads both sides to keep the arrays in step: 3 corners without normals joined by 2 with them
    // give three zero normals, then the two. An array that both lack stays empty. Indices of the
    // added mesh must be raised by the returned number, here 3.
    const auto append = [&]<class T>(std::vector<T>& all, const std::vector<T>& more, T neutral) {
        if (all.empty() && more.empty()) return;
        all.resize(before, neutral);
        all.insert(all.end(), more.begin(), more.end());
        all.resize(after, neutral);
    };
    append(to.positions, from.positions, Vec3(0));
    append(to.normals, from.normals, Vec3(0));
    append(to.coordinates, from.coordinates, Vec2(0));
    append(to.colours, from.colours, {255, 255, 255, 255});
    append(to.joints, from.joints, {});
    append(to.weights, from.weights, {1, 0, 0, 0});
    return static_cast<std::uint32_t>(before);
}

void fill_normals(MeshData& mesh) {
    mesh.normals.resize(mesh.positions.size(), Vec3(0));
    std::vector<Vec3> sums(mesh.positions.size(), Vec3(0));
    for (const auto& surface : mesh.surfaces) {
        if (surface.primitive != Primitive::triangles) continue;
        for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
            const std::uint32_t* corner = &surface.indices[i];
            const Vec3 a = mesh.positions[corner[0]];
            const Vec3 face =
                glm::cross(mesh.positions[corner[1]] - a, mesh.positions[corner[2]] - a);
            // The cross product is left unnormalised: its length is twice the triangle's area, so
            // larger faces weigh more in the mean.
            for (int k = 0; k < 3; ++k) sums[corner[k]] += face;
        }
    }
    for (std::size_t i = 0; i < sums.size(); ++i) {
        if (mesh.normals[i] != Vec3(0)) continue;
        const float length = glm::length(sums[i]);
        // Corners of no triangle, or whose faces cancel out, have no direction to normalise and
        // get straight up.
        mesh.normals[i] = length > 0 ? sums[i] / length : Vec3(0, 1, 0);
    }
}

MeshPtr coarse_form(const MeshData& mesh) {
    constexpr float ERROR = 0.03f;  // of the mesh's size: less than a pixel there
    constexpr std::uint32_t NEW = ~0u;
    MeshData coarse;
    std::vector<std::uint32_t> places(mesh.positions.size(), NEW);
    // Copies a corner at its first use and answers the same new number afterwards, across all
    // surfaces: 7, 2, 7 becomes 0, 1, 0. Corners no longer used are never copied.
    const auto corner_for = [&](std::uint32_t old) {
        const auto take = [old](auto& corners, const auto& from) {
            if (!from.empty()) corners.push_back(from[old]);
        };
        if (places[old] != NEW) return places[old];
        places[old] = static_cast<std::uint32_t>(coarse.positions.size());
        take(coarse.positions, mesh.positions);
        take(coarse.normals, mesh.normals);
        take(coarse.coordinates, mesh.coordinates);
        take(coarse.colours, mesh.colours);
        take(coarse.joints, mesh.joints);
        take(coarse.weights, mesh.weights);
        return places[old];
    };
    std::size_t before = 0, after = 0;
    for (const auto& surface : mesh.surfaces) {
        auto& indices = coarse.surfaces.emplace_back(surface).indices;
        // The target count is 0, so only the error limit stops the simplifying. The copied indices
        // give the output as much room as the input needs.
        if (surface.primitive == Primitive::triangles && !indices.empty())
            indices.resize(meshopt_simplify(
                indices.data(), surface.indices.data(), surface.indices.size() / 3 * 3,
                &mesh.positions[0].x, mesh.positions.size(), sizeof(Vec3), 0, ERROR, 0, nullptr));
        for (std::uint32_t& index : indices) index = corner_for(index);
        before += surface.indices.size();
        after += indices.size();
    }
    // Worth it only below two thirds of the indices: of 900, 597 pass and 600 do not. An empty
    // mesh gives null as well.
    return after * 3 < before * 2 ? Mesh::make(std::move(coarse)) : nullptr;
}

}  // namespace kv
