/*
 * Plays the clips of an imported sample model and judges them mostly by where its hat ends up. At
 * rest the hat is at a height of 2 m; at the end of "Nod" the upper bone has turned by 90 degrees
 * and the hat is at (-1, 1). Most tests move the player by hand with seek and advance, in seconds.
 * The later ones put the model into a TestEngine, whose advance counts milliseconds, and check the
 * order of players, modifiers and drawing.
 */
#include "engine/scene/animation_player.h"

#include <gtest/gtest.h>

#include "engine/base/tree.h"
#include "engine/scene/bake.h"
#include "engine/scene/gltf.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"
#include "support/sample_model.h"
#include "support/test_engine.h"

namespace kv {
namespace {

// The sample model, whose upper half "Nod" bends to the left within 1 s.
struct Actor {
    explicit Actor(std::unique_ptr<Node> copy) : model(std::move(copy)) {}
    // Where the hat is; it stands 1 m above the upper bone.
    Vec3 hat() const { return hat_node.world_position(); }

    // Must be declared before the two references, which are found in it. They point at the nodes
    // themselves, so they stay good when a test moves this pointer into a tree.
    std::unique_ptr<Node> model;
    Node3D& hat_node = static_cast<Node3D&>(*model->find_below("Hat"));
    AnimationPlayer& player = *model->find_below<AnimationPlayer>();
};

struct Animation : testing::Test {
    std::unique_ptr<Node3D> prototype = std::move(*import_gltf(sample_model()));
    Actor actor{copy_of(*prototype)};
    AnimationPlayer& player = actor.player;
};

constexpr float EDGE = 1e-3f;

TEST_F(Animation, advancing_by_nothing_poses_the_model) {
    EXPECT_NEAR(actor.hat().y, 2, EDGE);
    EXPECT_TRUE(player.play("Nod", {.from_start = true}));
    player.seek(1);
    EXPECT_NEAR(actor.hat().x, -1, EDGE);
    EXPECT_NEAR(actor.hat().y, 1, EDGE);
    EXPECT_TRUE(player.play("Nod", {.from_start = true}));
    // No time passes, yet the pose of the clip's start is applied and the hat is up again.
    player.advance(0);
    EXPECT_NEAR(actor.hat().y, 2, EDGE);
    // An unknown name is refused, and the clip that was there stays.
    EXPECT_FALSE(player.play("Jump"));
    EXPECT_EQ(player.clip()->name, "Nod");
}

TEST(Clips, move_their_own_bone_whatever_it_is_called) {
    // Names for the lower and the upper bone: none at all, twice the same, and two that become
    // equal once a blank is turned into an underscore. A clip that looked up its bone by name
    // could move the wrong one.
    const std::pair<const char*, const char*> NAMES[]{{"", ""}, {"Bone", "Bone"}, {"A b", "A_b"}};
    for (const auto& [lower, upper] : NAMES) {
        // The closing quote belongs to the text that is replaced, so that the first exchange does
        // not hit the beginning of "Bip01 Head".
        const auto file = import_gltf(
            sample_model({{"Bip01\"", lower + std::string("\"")}, {"Bip01 Head", upper}}));
        Actor actor(copy_of(**file));
        actor.player.play("Nod");
        actor.player.seek(1);
        EXPECT_NEAR(actor.hat().y, 1, EDGE) << lower;
    }
}

TEST_F(Animation, whether_it_loops_belongs_to_the_player) {
    Actor other(copy_of(*prototype));
    player.play("Nod", {.loop = true});
    other.player.play("Nod");
    // Both copies share one set of clips, so looping cannot be stored there without changing the
    // other actor.
    EXPECT_EQ(player.clips(), other.player.clips());
    player.advance(4.25);
    other.player.advance(4.25);
    // 4.25 s in a clip of 1 s are four rounds and 0.25 s.
    EXPECT_NEAR(player.position(), 0.25f, EDGE);
    EXPECT_TRUE(player.playing());
    EXPECT_FALSE(other.player.playing());
    EXPECT_NEAR(other.hat().x, -1, EDGE);  // holds its last pose
    EXPECT_GT(actor.hat().x, -0.9f);
}

TEST_F(Animation, a_running_clip_goes_on_unless_it_shall_start_again) {
    player.play("Nod");
    player.advance(0.5);
    // Without from_start the clip keeps its position and takes the new speed, here a standstill at
    // 0.5 s.
    player.play("Nod", {.speed = 0});
    player.advance(3);
    EXPECT_NEAR(player.position(), 0.5f, EDGE);
    player.speed = 0.5f;
    player.advance(0.5);
    // Half a second at half speed adds 0.25 s.
    EXPECT_NEAR(player.position(), 0.75f, EDGE);
    player.play("Nod", {.from_start = true});
    EXPECT_EQ(player.position(), 0);
}

TEST_F(Animation, the_next_clip_gets_the_time_that_is_left) {
    player.play("Bow");  // 0.5 s
    player.queue("Nod", {.loop = true});
    player.advance(0.75);
    EXPECT_EQ(player.clip()->name, "Nod");
    EXPECT_NEAR(player.position(), 0.25f, EDGE);
}

TEST_F(Animation, blends_from_the_pose_as_it_is) {
    player.play("Nod");
    player.advance(1);
    // The new clip stands still at its start, so what moves the hat from here on is the blend,
    // which runs in its own time whatever the speed.
    player.play("Bow", {.blend = 0.2f, .speed = 0});
    player.advance(0);
    EXPECT_NEAR(actor.hat().x, -1, EDGE);
    player.advance(0.1);
    // Half of the blend is half of the angle: at 45 degrees the hat is at -sin(45) = -0.71. Mixing
    // the two places in a straight line would give -0.5.
    EXPECT_NEAR(actor.hat().x, -std::sqrt(0.5f), EDGE);
    player.advance(0.1);
    EXPECT_NEAR(actor.hat().x, 0, EDGE);
}

TEST_F(Animation, bakes_the_model_as_it_stands) {
    static_cast<Node3D&>(*actor.model).set_position({5, 0, 0});
    player.play("Nod");
    player.seek(1);
    const auto mesh = bake_posed(static_cast<Node3D&>(*actor.model));
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->surfaces().size(), 2u);  // the body and the hat, which has no bones
    for (const auto& surface : mesh->surfaces()) EXPECT_TRUE(surface.material);
    // Measured from the model's own origin: with the 5 m of its position, the left end would be
    // near 4.
    EXPECT_LT(mesh->bounds().least.x, -1);

    actor.hat_node.set_visible(false);
    const auto body = bake_posed(static_cast<Node3D&>(*actor.model));
    EXPECT_EQ(body->surfaces().size(), 1u);
    EXPECT_NEAR(body->bounds().least.x, -1, 0.01f);
    EXPECT_NEAR(body->bounds().most.y, 1.3f, 0.01f);
}

// --- in the frame ---

// Lifts the upper bone by 3 m.
struct Lift : SkeletonModifier {
    void modify(Skeleton& skeleton, double) override {
        // Adds to the pose it finds, so the lift would pile up if the bones were not posed afresh
        // for each frame.
        JointPlace place = skeleton.pose(1);
        place.move.y += 3;
        skeleton.set_pose(1, place);
    }
};

TEST_F(Animation, players_and_modifiers_have_run_before_anything_is_drawn) {
    TestEngine engine;
    auto& model = engine.tree.root().add(std::move(actor.model));
    auto& skeleton = *model.find_below<Skeleton>();
    skeleton.make<Lift>();
    player.play("Nod", {.loop = true});
    Vec3 seen{0};
    engine.tree.before_draw.connect(model, [&] { seen = actor.hat(); });
    engine.advance(496);
    EXPECT_NEAR(player.position(), 0.496f, EDGE);
    // Bent by 0.496 of a right angle, the hat is at 1 + 0.71 m, and the lift makes it 4.71 m.
    EXPECT_NEAR(seen.y, 1 + std::cos(0.496f * 1.5708f) + 3, EDGE);  // lifted once, not every frame

    player.manual = true;
    engine.advance(160);
    EXPECT_NEAR(player.position(), 0.496f, EDGE);

    // Out of the tree for a frame and then back in it: the player has to be taken up again, and a
    // single frame carries it from 0.496 s past 0.5 s.
    auto parked = model.take();
    engine.frame();
    engine.tree.root().add(std::move(parked));
    player.manual = false;
    engine.frame();
    EXPECT_GT(player.position(), 0.5f);
}

TEST_F(Animation, rests_while_nobody_sees_its_picture) {
    TestEngine engine;
    View view;
    auto& world = engine.tree.root().make<World3D>(view);
    world.add(std::move(actor.model));
    player.play("Nod", {.loop = true});
    view.shown = false;
    engine.advance(160);
    EXPECT_EQ(player.position(), 0);
    view.shown = true;
    engine.advance(160);
    EXPECT_NEAR(player.position(), 0.16f, EDGE);
    // The world refers to the view, which is a local and goes before the engine does, so the world
    // must be freed first.
    world.free_now();
}

}  // namespace
}  // namespace kv
