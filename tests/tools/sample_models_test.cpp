#include <gtest/gtest.h>

#include "engine/scene/animation_player.h"
#include "engine/scene/gltf.h"
#include "engine/scene/mesh_node.h"
#include "sampleworld/clips.h"

namespace kv::sample {
namespace {

TEST(SampleModels, a_written_figure_reads_back_with_its_bones_colours_and_clips) {
    const Cloth cloth{Colour::hex(0x3366CC), Colour::hex(0x3366CC), 0.2f};
    Model model{.bones = bones(HUMAN), .parts = {{"hands", Body{}.hands(cloth)}}};
    model.clips = villager_clips();
    const auto read = import_gltf(write_glb(model));
    ASSERT_TRUE(read) << read.error();

    const auto* skeleton = (*read)->find_below<Skeleton>();
    ASSERT_TRUE(skeleton);
    EXPECT_EQ(skeleton->bones().size(), HUMAN.size());
    EXPECT_GE(skeleton->find("Bip01_R_Hand"), 0);
    const auto* hands = skeleton->find_below<MeshNode>();
    ASSERT_TRUE(hands && hands->mesh()->data());
    EXPECT_EQ(hands->name(), "hands");
    EXPECT_EQ(hands->mesh()->data()->positions, model.parts[0].mesh.positions);
    EXPECT_EQ(hands->mesh()->data()->colours, model.parts[0].mesh.colours);

    const Clip* walk = (*read)->find_below<AnimationPlayer>()->clips()->find("Walk");
    ASSERT_TRUE(walk);
    EXPECT_FLOAT_EQ(walk->length, 0.7f);
}

TEST(SampleModels, feet_stay_on_the_ground_in_every_clip) {
    auto figure =
        std::make_unique<Skeleton>(std::make_shared<const std::vector<Bone>>(bones(HUMAN)));
    for (const Clip& clip : villager_clips()) {
        for (const Track& track : clip.tracks) {
            JointPlace place = figure->pose(track.target);
            track.apply(clip.length / 2, place);
            figure->set_pose(track.target, place);
        }
        for (const int foot : {L_FOOT, R_FOOT})
            EXPECT_GT(figure->bone_place(foot).origin.y, FLOOR) << clip.name;
    }
}

}  // namespace
}  // namespace kv::sample
