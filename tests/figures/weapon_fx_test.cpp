/*
 * Checks that the glow of a sword joins the figure only after its pictures have loaded. A surface
 * whose material has no look is counted as glow: none right after the build, then frames are run
 * until there is exactly one.
 */
#include "figures/weapon_fx.h"

#include <gtest/gtest.h>

#include "figures/meshes.h"
#include "support/figure_client.h"
#include "support/wait_until.h"

namespace kv {
namespace {

TEST(WeaponFx, lights_appear_once_their_pictures_are_there) {
    constexpr std::int32_t SHINING_SWORD = 120;
    FigureClient client;
    PlayerLook look{.model = "human_male_fighter"};
    look.items[SLOT_RHAND] = SHINING_SWORD;
    const auto figure = client.look.build_player_model(look);
    const auto shining = [&] {
        int surfaces = 0;
        each_mesh(*figure, [&](const MeshNode& mesh) {
            for (int i = 0; i < std::ssize(mesh.mesh()->surfaces()); ++i)
                surfaces += mesh.material(i)->look() == nullptr;
        });
        return surfaces;
    };
    EXPECT_EQ(shining(), 0);
    wait_until([&] {
        client.frame();
        return shining() == 1;
    });
}

}  // namespace
}  // namespace kv
