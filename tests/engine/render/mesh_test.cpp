/*
 * Builds meshes from a small triangle and checks what is refused, what is kept in memory and how
 * often the card is written to. Mesh::make() gives one mesh or null, Mesh::frames() one mesh for
 * each set of positions or none at all. Uploads are counted by a CountingGpu.
 */
#include "engine/render/mesh.h"

#include <gtest/gtest.h>

#include <functional>

#include "engine/render/counting_gpu.h"

namespace kv {
namespace {

MeshData triangle() {
    MeshData data;
    data.positions = {{0, 0, 0}, {2, 0, 0}, {0, 1, 0}};
    data.surfaces.push_back({.indices = {0, 1, 2}, .name = "cloth"});
    return data;
}

TEST(Mesh, refuses_bad_data) {
    // Each damage breaks one rule: an index past the last position, 2 normals for 3 positions,
    // joints without weights, and indices with no positions.
    const std::function<void(MeshData&)> damages[]{
        [](MeshData& data) { data.surfaces[0].indices[1] = 3; },
        [](MeshData& data) { data.normals.resize(2); },
        [](MeshData& data) { data.joints.resize(3); },  // without weights
        [](MeshData& data) { data.positions.clear(); },
    };
    for (const auto& damage : damages) {
        MeshData data = triangle();
        damage(data);
        EXPECT_FALSE(Mesh::make(data));
        EXPECT_TRUE(Mesh::frames(data, {&data.positions, 1}).empty());
    }
    EXPECT_TRUE(Mesh::make({}));  // nothing at all is good
}

TEST(Mesh, keeps_its_arrays_only_when_somebody_needs_them) {
    MeshData data = triangle();
    EXPECT_FALSE(Mesh::make(data)->data());
    EXPECT_TRUE(Mesh::make(data, Mesh::Copy::always)->data());
    // Joints together with weights make the mesh keep its arrays without being asked.
    data.joints.resize(3);
    data.weights.resize(3);
    EXPECT_TRUE(Mesh::make(data)->data());
}

TEST(Mesh, frames_share_all_but_their_positions) {
    const MeshData data = triangle();
    // The second set is the triangle moved to z = 5, so the bounds must come from the set and the
    // surfaces from the shared data.
    const std::vector<std::vector<Vec3>> sets{data.positions, {{0, 0, 5}, {2, 0, 5}, {0, 1, 5}}};
    const auto frames = Mesh::frames(data, sets);
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[1]->bounds().least.z, 5);
    EXPECT_EQ(frames[1]->surfaces()[0].name, "cloth");

    CountingGpu gpu;
    for (const auto& frame : frames) frame->upload(gpu);
    // Both frames are uploaded, yet the card is written to once for the two.
    EXPECT_EQ(gpu.counts().uploads, 1);
}

TEST(Mesh, may_be_rewritten_in_every_frame) {
    CountingGpu gpu;
    const auto mesh = Mesh::make(triangle());
    mesh->upload(gpu);
    MeshData line;
    // The new data has fewer positions and another primitive, so a rewrite is not bound to the old
    // shape.
    line.positions = {{1, 1, 1}, {3, 1, 1}};
    line.surfaces.push_back({.indices = {0, 1}, .primitive = Primitive::lines});
    ASSERT_TRUE(mesh->rewrite(line));
    mesh->upload(gpu);
    EXPECT_EQ(mesh->bounds().most.x, 3);
    EXPECT_EQ(gpu.counts().uploads, 2);
    ASSERT_TRUE(mesh->rewrite({}));
    EXPECT_TRUE(mesh->surfaces().empty());
}

}  // namespace
}  // namespace kv
