/*
 * Changes the graphics quality while the camera stands still in a loaded square, and checks that
 * the grass is built anew with the range that belongs to it.
 */
#include "scenery/grass.h"

#include <gtest/gtest.h>

#include "core/config.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "faces/coordinates.h"
#include "support/sample_square.h"
#include "support/test_client.h"
#include "support/wait_until.h"

namespace kv {
namespace {

TEST(Grass, stands_as_far_as_the_player_wants_also_where_he_is_already) {
    TestClient client;
    WorldFiles map(client.files);
    write_sample_square(map, {20, 18});
    auto& world = client.tree.root().make<World3D>();
    auto& camera = world.make<Camera>();
    camera.make_current();
    camera.set_position({0.4f * SQUARE_EDGE, sample_height(0.4f, 0.4f), 0.4f * SQUARE_EDGE});
    auto& gfx = world.make<Gfx>(world);
    const auto& grass = world.make<Grass>(world, gfx);
    client.core.config.set_gfx_quality(0);
    gfx.load_square("20_18", world.make<Node3D>());
    wait_until([&] {
        client.frame();
        return gfx.queue_size() == 0;
    });
    // The lowest quality has no grass, even when the square is fully loaded.
    EXPECT_FALSE(grass.child<MeshNode>());

    for (const int quality : {2, 1}) {
        client.core.config.set_gfx_quality(quality);
        // The mesh of quality 2 is still there when quality 1 is set and would end the wait below
        // at once, so two frames let the change take hold first.
        client.frame();
        client.frame();
        wait_until([&] {
            client.frame();
            return grass.child<MeshNode>() != nullptr;
        });
        const auto& material = *grass.child<MeshNode>()->material(0);
        // The range must stay the last value of the material and a float, or this reads something
        // else or throws.
        EXPECT_EQ(std::get<float>(material.values().back()), gfx.quality.grass_range);
    }
}

}  // namespace
}  // namespace kv
