/*
 * Poses dressed, enchanted and mounted figures in front of a camera and takes pictures of them.
 * FigureViewer joins a viewer to a figure stage: wait runs frames, shoot adds a picture to a
 * strip, and keep joins the strip into one PNG if PICTURES names a folder. Without that folder the
 * tests still run each step and draw the same frames, so they check that building and drawing
 * work, but they write nothing.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "engine/files/image_codec.h"
#include "engine/scene/animation_player.h"
#include "faces/figure.h"
#include "figure_stage.h"
#include "figures/visual_states.h"
#include "net/net.h"
#include "support/model_viewer.h"

// With PICTURES=/tmp in the environment these tests keep what they see.
namespace kv {
namespace {

// ModelViewer has to come first among the bases, because FigureStage is handed this object as its
// Engine while it is being built. The destructor calls leave in its body, when both bases are
// still whole.
struct FigureViewer : ModelViewer, FigureStage {
    FigureViewer() : ModelViewer({400, 560}), FigureStage(static_cast<Engine&>(*this)) {}
    ~FigureViewer() { leave(); }

    void shoot() { strip_.push_back(picture()); }
    // All that were shot since the last time, side by side.
    void keep(const std::string& name) {
        // The strip is emptied before the folder is looked at, so pictures never run over into the
        // next keep, whether or not they are written.
        const auto shots = std::exchange(strip_, {});
        const char* folder = std::getenv("PICTURES");
        if (!folder || shots.empty()) return;
        // The first picture sets width and height for the whole strip, so all shots are expected
        // to have one size.
        const int width = shots[0].width();
        Image strip(width * static_cast<int>(shots.size()), shots[0].height());
        for (std::size_t i = 0; i < shots.size(); ++i)
            strip.copy(shots[i], shots[i].area(), width * static_cast<int>(i), 0);
        const Bytes png = encode_png(strip, 1);
        std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()),
                   static_cast<std::streamsize>(png.size()));
    }
    // Time passes in frames of 16 ms and is rounded up: wait(700) runs 44 frames, or 704 ms.
    void wait(int ms) {
        for (; ms > 0; ms -= 16) {
            clock.advance(16);
            frame();
        }
    }
    void look_from(Vec3 at, Vec3 point) {
        camera.set_position(at);
        camera.look_at(point);
    }

private:
    std::vector<Image> strip_;
};

TEST(FigurePictures, shows_a_dressed_player) {
    FigureViewer viewer;
    PlayerLook look{.model = "human_male_fighter", .hair_style = 3, .hair_color = 3, .face = 1};
    look.items[SLOT_CHEST] = MAIL;
    look.items[SLOT_RHAND] = SABRE;
    look.items[SLOT_LHAND] = BUCKLER;
    look.items[SLOT_BACK] = CLOAK;
    Node3D& figure = viewer.show(viewer.figures.look.build_player_model(look));
    auto* player = figure.find_below<AnimationPlayer>();
    ASSERT_TRUE(player->play("Wait_1HS_MFighter", {.loop = true}));
    viewer.camera.lens.field = 0.6f;
    viewer.look_from({1.1f, 0.3f, 0.5f}, {0, 0.02f, 0});
    viewer.wait(1000);
    viewer.shoot();
    viewer.look_from({-1.1f, 0.3f, 0.6f}, {0, 0.02f, 0});
    viewer.wait(16);
    viewer.shoot();

    player->play("Run_1HS_MFighter", {.loop = true});
    for (int i = 0; i < 90; ++i) {
        // A speed of 1.25 units a second over 16 ms gives 0.02 a frame. The position moves along
        // with the clip so that the cloak has something to stream from, and the camera keeps pace.
        figure.set_position(figure.position() + Vec3(1.25f * 0.016f, 0, 0));
        viewer.look_from(figure.position() + Vec3(-0.5f, 0.3f, 1.1f), figure.position());
        viewer.wait(16);
        // Takes pictures at frames 29, 59 and 89, which makes five in the strip with the two
        // standing ones.
        if (i % 30 == 29) viewer.shoot();
    }
    viewer.keep("dressed");
}

PlayerLook armed(std::int32_t weapon) {
    PlayerLook look{.model = "human_male_fighter"};
    look.items[SLOT_CHEST] = MAIL;
    look.items[SLOT_RHAND] = weapon;
    return look;
}

TEST(FigurePictures, shows_what_has_hold_of_players) {
    FigureViewer viewer;
    viewer.tree.root().make<Net>(viewer.tree);
    Crowd crowd;
    auto& vis = viewer.world.make<VisualStates>(crowd);
    // One state per figure: 0 to 3 are weapon enchants, 4 is aug, 5 hero, 6 noble, and 7 to 14
    // each have one abnormal bit. The last also gets a team, so it shows two things at once.
    std::vector<VisualState> states(15);
    for (VisualState& state : states) state.npc = false;
    const std::array enchants{4, 7, 10, 16};
    for (std::size_t i = 0; i < enchants.size(); ++i) states[i].enchant = enchants[i];
    states[4].aug = 3000;
    states[5].hero = true;
    states[6].noble = true;
    const std::array abnormal{64, 128, 2, 1, 512, 256, 2048, 8192};
    for (std::size_t i = 0; i < abnormal.size(); ++i) states[i + 7].abnormal = abnormal[i];
    states[14].team = 1;
    viewer.camera.lens.field = 0.5f;
    for (std::size_t i = 0; i < states.size(); ++i) {
        auto& figure = static_cast<Node3D&>(
            viewer.world.add(viewer.figures.look.build_player_model(armed(i == 3 ? DUAL : SABRE))));
        const auto& who = *figure.extra<Figure>();
        // The clip's name follows from the stance of the weapon, so figure 3 with its DUAL plays
        // "Wait_Dual_MFighter" and the others "Wait_1HS_MFighter".
        figure.find_below<AnimationPlayer>()->play("Wait_" + who.anim_suffix + "_MFighter",
                                                   {.loop = true});
        figure.set_position({0, 0, 0.5f * static_cast<float>(i)});
        // Ids start at 1. The crowd entry and the state must use the same id, as that is what ties
        // a state to its node.
        const auto obj = static_cast<std::int32_t>(i) + 1;
        crowd.all[obj] = {.node = figure, .height = 0.46f};
        vis.set_state(obj, states[i]);
        viewer.look_from(figure.position() + Vec3(1.4f, 0.4f, 0.35f),
                         figure.position() + Vec3(0, 0.1f, 0));
        viewer.wait(700);
        viewer.shoot();
        // Splits the row into two strips, the first seven figures and the remaining eight.
        if (i == 6 || i + 1 == states.size()) viewer.keep("states_" + std::to_string(i));
    }
}

TEST(FigurePictures, shows_enchanted_cloaks) {
    FigureViewer viewer;
    viewer.tree.root().make<Net>(viewer.tree);
    Crowd crowd;
    auto& vis = viewer.world.make<VisualStates>(crowd);
    for (const int enchant : {0, 3}) {
        Node3D& figure = viewer.show(viewer.figures.look.build_player_model(armed(SABRE)));
        // The entry is filed under -1 before apply_cloak is called with that id; exactly one thing
        // must come back for it.
        vis.cloak_by_obj[-1] = {1, enchant};
        ASSERT_EQ(vis.apply_cloak(-1, figure).size(), 1);
        figure.set_yaw(2.4f);
        viewer.wait(500);
        viewer.shoot();
    }
    viewer.keep("cloaks");
}

TEST(FigurePictures, shows_a_rider) {
    FigureViewer viewer;
    auto& look = viewer.figures.look;
    Node3D& figure = viewer.show(look.mount_rider(look.build_player_model(armed(SABRE)), BEAST));
    const auto& who = *figure.extra<Figure>();
    // Mount and rider each need an animation player of their own, as they play different clips.
    ASSERT_TRUE(who.player && who.rider);
    viewer.wait(300);
    viewer.shoot();
    viewer.look_from({1.2f, 0.4f, 0.9f}, {0, 0.1f, 0});
    viewer.wait(300);
    viewer.shoot();
    viewer.keep("rider");
}

}  // namespace
}  // namespace kv
