#include "figures/cloth.h"

#include <gtest/gtest.h>

#include "support/figure_client.h"

namespace kv {
namespace {

struct Stage : FigureClient {
    World3D& world = tree.root().make<World3D>();
    Camera& camera = world.make<Camera>();

    Stage() {
        camera.set_position({3, 0.3f, 0});
        camera.look_at({0, 0, 0});
        camera.make_current();
    }
    Node3D& cloaked(Vec3 at) {
        PlayerLook look{.model = "human_male_fighter"};
        look.items[SLOT_BACK] = CLOAK;
        auto& figure = static_cast<Node3D&>(world.add(this->look.build_player_model(look)));
        figure.set_position(at);
        return figure;
    }
    // Of its hem, from where it hangs at rest.
    static float swung(const Node3D& figure) {
        const auto* cloak = figure.find_below("CloakCloth")->ancestor<Skeleton>();
        const int hem = cloak->find("Cloak_2_4");
        Transform3 rest;
        for (int bone = hem; bone >= 0; bone = cloak->bones()[bone].parent)
            rest = cloak->bones()[bone].rest.whole() * rest;
        return glm::distance(cloak->bone_place(hem).origin, rest.origin);
    }
};

TEST(Cloth, streams_behind_a_runner_and_hangs_again) {
    Stage stage;
    Node3D& runner = stage.cloaked({0, 0, 0});
    stage.advance(500);
    EXPECT_LT(Stage::swung(runner), 0.05f);
    for (int i = 0; i < 60; ++i) {
        runner.set_position(runner.position() + Vec3(0.02f, 0, 0));
        stage.frame();
    }
    const auto* cloak = runner.find_below("CloakCloth")->ancestor<Skeleton>();
    const Vec3 hem = cloak->bone_place(cloak->find("Cloak_2_4")).origin;
    EXPECT_LT(hem.x, -0.12f);
    EXPECT_GT(hem.y, -0.25f) << "above the ground";
    stage.advance(3000);
    EXPECT_LT(Stage::swung(runner), 0.05f);

    runner.set_position({50, 0, 0});
    stage.frame();
    EXPECT_LT(Stage::swung(runner), 0.05f) << "a new place is no wind";
}

TEST(Cloth, only_the_nearest_swing) {
    Stage stage;
    Node3D& near = stage.cloaked({0, 0, 0});
    Node3D& far = stage.cloaked({-2, 0, 0});
    const auto run = [&] {
        for (int i = 0; i < 60; ++i) {
            for (Node3D* figure : {&near, &far})
                figure->set_position(figure->position() + Vec3(0, 0, i < 30 ? 0.02f : -0.02f));
            stage.frame();
        }
        return std::pair(Stage::swung(near) > 0.03f, Stage::swung(far) > 0.03f);
    };
    Cloths& cloths = stage.figures.cloths;
    cloths.force_count = 1;
    EXPECT_EQ(run(), std::pair(true, false));
    EXPECT_EQ(cloths.frame_n, 1);
    cloths.own_figure = far;
    EXPECT_EQ(run(), std::pair(false, true));
    cloths.force_count = 0;
    EXPECT_EQ(run(), std::pair(false, false));
    EXPECT_EQ(cloths.frame_n, 0);
}

}  // namespace
}  // namespace kv
