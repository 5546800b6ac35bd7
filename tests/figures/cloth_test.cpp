/*
 * Moves cloaked figures about frame by frame and measures where the cloak's hem ends up. Stage
 * puts the figures into a world with a current camera, and swung gives the distance of one hem
 * bone from its rest place, so small values mean a hanging cloak. The tests cover running,
 * standing, jumping to a new place, poses near the ground and the limit on how many cloaks swing
 * at once.
 */
#include "figures/cloth.h"

#include <gtest/gtest.h>

#include "engine/scene/animation_player.h"
#include "support/figure_client.h"

namespace kv {
namespace {

struct Stage : FigureClient {
    // World and camera are made by the member initialisers, after the FigureClient base has its
    // tree and before the constructor body places the camera.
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
        // The local look hides the client's member of the same name, hence this->. The world owns
        // the figure, and callers get a reference only.
        auto& figure = static_cast<Node3D&>(world.add(this->look.build_player_model(look)));
        figure.set_position(at);
        return figure;
    }
    // Of its hem, from where it hangs at rest.
    static float swung(const Node3D& figure) {
        const auto* cloak = figure.find_below("CloakCloth")->ancestor<Skeleton>();
        const int hem = cloak->find("Cloak_2_4");
        Transform3 rest;
        // Goes from the hem up to the root, putting each parent's rest transform in front, so that
        // the result is in the skeleton's space like bone_place.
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
    auto& clips = *runner.find_below<AnimationPlayer>();
    clips.play("Run_1HS_MFighter", {.loop = true});
    // The runner covers 60 times 0.02, or 1.2 units, along x. The hem is measured relative to the
    // skeleton, so streaming behind shows as a negative x.
    for (int i = 0; i < 60; ++i) {
        runner.set_position(runner.position() + Vec3(0.02f, 0, 0));
        stage.frame();
    }
    const auto* cloak = runner.find_below("CloakCloth")->ancestor<Skeleton>();
    const Vec3 hem = cloak->bone_place(cloak->find("Cloak_2_4")).origin;
    EXPECT_LT(hem.x, -0.12f);
    EXPECT_GT(hem.y, -0.25f) << "above the ground";
    clips.play("Wait_1HS_MFighter", {.loop = true});
    stage.advance(3000);
    EXPECT_LT(Stage::swung(runner), 0.05f);

    // A jump of almost 49 units within one frame must not be taken for speed.
    runner.set_position({50, 0, 0});
    stage.frame();
    EXPECT_LT(Stage::swung(runner), 0.05f) << "a new place is no wind";
}

TEST(Cloth, hangs_down_and_lies_on_the_ground_whatever_its_wearer_does) {
    constexpr float FLOOR = -0.25f;
    // The same limits hold for a cloak that isn't simulated (0) and for one that is (1).
    for (const int swinging : {0, 1}) {
        Stage stage;
        stage.figures.cloths.force_count = swinging;
        Node3D& figure = stage.cloaked({0, 0, 0});
        const auto* cloak = figure.find_below("CloakCloth")->ancestor<Skeleton>();
        const auto low_and_high = [&](const char* clip) {
            figure.find_below<AnimationPlayer>()->play(clip, {});
            stage.advance(1900);
            // Starts with low above high, so the first hem bone sets both ends of the range.
            std::pair found(1.0f, -1.0f);
            for (int i = 0; i < std::ssize(cloak->bones()); ++i)
                if (cloak->bones()[i].name.ends_with("_4")) {  // of the hem
                    const float height = cloak->bone_place(i).origin.y - FLOOR;
                    found = {std::min(found.first, height), std::max(found.second, height)};
                }
            return found;
        };
        const auto bowing = low_and_high("Social_bow");
        EXPECT_GT(bowing.first, 0.03f) << swinging;
        EXPECT_LT(bowing.second, 0.2f) << "nor does it stand out behind him, " << swinging;
        for (const char* clip : {"Sit", "Death"}) {
            const auto [low, high] = low_and_high(clip);
            EXPECT_GT(low, 0) << clip << swinging;
            EXPECT_LT(high, 0.05f) << clip << swinging;
        }
    }
}

TEST(Cloth, only_the_nearest_swing) {
    Stage stage;
    Node3D& near = stage.cloaked({0, 0, 0});
    Node3D& far = stage.cloaked({-2, 0, 0});
    const auto run = [&] {
        // Thirty steps forward and thirty back leave both figures where they began, so each run
        // starts from the same distances to the camera.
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
    // The own figure gets the single swinging place even though the other is nearer, but a count
    // of 0 stops it as well.
    cloths.own_figure = far;
    EXPECT_EQ(run(), std::pair(false, true));
    cloths.force_count = 0;
    EXPECT_EQ(run(), std::pair(false, false));
    EXPECT_EQ(cloths.frame_n, 0);
}

}  // namespace
}  // namespace kv
