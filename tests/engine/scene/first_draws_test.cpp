/*
 * Checks that FirstDraws, which draws things ahead so that their programs get built, comes to an
 * end even when the settings change while it waits. The card is first kept from finishing programs
 * and later allowed to.
 */
#include "engine/scene/first_draws.h"

#include <gtest/gtest.h>

#include "engine/render/counting_gpu.h"
#include "engine/render/shapes.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"
#include "support/test_engine.h"

namespace kv {
namespace {

TEST(FirstDraws, end_although_the_player_turns_shadows_off_meanwhile) {
    TestEngine engine;
    auto& card = static_cast<CountingGpu&>(*engine.gpu);
    auto& world = engine.tree.root().make<World3D>();
    world.make<Camera>().make_current();
    world.surroundings().lights = {{}};
    world.surroundings().shadows.on = true;
    auto& draws = world.make<FirstDraws>();
    card.builds = false;
    draws.draw(MeshNode(shapes::box()), std::make_shared<Material>(StandardLook{}));
    // With building held back, frames alone must not count the material as done.
    for (int i = 0; i < 3; ++i) engine.frame();
    EXPECT_EQ(draws.waiting(), 1);
    const int programs = engine.graphics.statistics().programs;

    // Shadows go off before the build is finished, so a wait for a shadow pass would not end.
    world.surroundings().shadows.on = false;
    card.builds = true;
    engine.frame();
    EXPECT_EQ(draws.waiting(), 1) << "built, but not drawn so far";
    for (int i = 0; i < 3; ++i) engine.frame();
    EXPECT_EQ(draws.waiting(), 0);
    // The change must not call for further programs either.
    EXPECT_EQ(engine.graphics.statistics().programs, programs);
}

}  // namespace
}  // namespace kv
