/*
 * Checks how nodes in a 3D tree place, turn, bound, hide and draw themselves. The first tests
 * build small families by hand and read places back at once, with no engine and no frame. The
 * later ones share a fixture with an engine, a world, a current camera and one material: they
 * change nodes, run a frame, then ask the graphics, the audio or the camera. Statistics tell of
 * frames already drawn, so a frame has to come before they are read.
 */
#include "engine/scene/node3d.h"

#include <gtest/gtest.h>

#include <numbers>

#include "engine/render/counting_gpu.h"
#include "engine/render/shapes.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/mesh_parts.h"
#include "engine/scene/world3d.h"
#include "support/test_engine.h"

namespace kv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2;

void expect_near(Vec3 a, Vec3 b, float reach = 1e-4f) {
    EXPECT_LT(glm::distance(a, b), reach) << a.x << " " << a.y << " " << a.z;
}

// World places must follow a change of any ancestor at the very next question. By hand, 1 + 1
// along x and 2 along y give the first {2, 2, 0}.
TEST(Node3D, tells_its_place_right_after_any_change) {
    Node3D root(Transform3::moved({1, 0, 0}));
    auto& arm = root.make<Node3D>(Transform3::moved({0, 2, 0}));
    auto& hand = arm.make<Node3D>(Transform3::moved({1, 0, 0}));
    expect_near(hand.world_position(), {2, 2, 0});
    root.set_position({5, 0, 0});
    expect_near(hand.world_position(), {6, 2, 0});
    arm.set_yaw(QUARTER);
    expect_near(hand.world_position(), {5, 2, -1});

    Node3D other(Transform3::moved({0, 0, 9}));
    auto& moved = static_cast<Node3D&>(other.add(hand.take()));
    expect_near(moved.world_position(), {1, 0, 9});  // keeps its place in the parent

    // In its own space the node's local place {1, 0, 0} counts as its world place, so the parent's
    // move to z = 1 shows only once the flag is off again.
    moved.set_own_space(true);
    other.set_position({0, 0, 1});
    expect_near(moved.world_position(), {1, 0, 0});
    moved.set_own_space(false);
    expect_near(moved.world_position(), {1, 0, 1});
}

TEST(Node3D, turns_by_yaw_then_pitch_then_roll) {
    // A point on the right comes forward, whatever the pitch.
    expect_near(turned(QUARTER, 0.55f) * Vec3(1, 0, 0), {0, 0, -1});
    // Pitch acts first and lifts forward to {0, sin, -cos}; yaw then swings -z round to -x.
    expect_near(turned(QUARTER, 0.55f) * Vec3(0, 0, -1), {-std::cos(0.55f), std::sin(0.55f), 0});
    EXPECT_EQ(unscaled(Mat3(0)), Mat3(1));  // of what has shrunk to nothing
    // The short way from 3 to -3 leads over pi: 2 pi - 6, about 0.28, not -6.
    EXPECT_NEAR(turn_between(3, -3), 4 * QUARTER - 6, 1e-4f);

    // The child stands at {1, 2, 3}, so the target is {3, 0, 4} away, 5 long, which gives the
    // direction {0.6, 0, 0.8}. The parent's turn must be undone for that, while its scale of 2
    // stays in the child's basis.
    Node3D parent({turned(0.7f) * 2.0f, {1, 2, 3}});
    auto& child = parent.make<Node3D>();
    child.look_at({4, 2, 7});
    expect_near(child.world_turn() * Vec3(0, 0, -1), {0.6f, 0, 0.8f});
    expect_near(child.world_turn() * Vec3(0, 1, 0), {0, 1, 0});
    EXPECT_NEAR(glm::length(child.world_place().basis[0]), 2, 1e-4f);
}

TEST(Node3D, unites_the_bounds_of_a_family) {
    Node3D root;
    EXPECT_TRUE(root.family_box().empty());
    root.make<MeshNode>(shapes::box()).set_position({3, 0, 0});
    root.make<Node3D>(Transform3::moved({0, 5, 0})).make<MeshNode>(shapes::box());
    EXPECT_EQ(root.family_box(), (Box3{{-0.5f, -0.5f, -0.5f}, {3.5f, 5.5f, 0.5f}}));
}

// --- in a drawn world ---

struct Stage : testing::Test {
    // Members are set up in the order of their declaration before this body runs: the engine
    // first, as the world is made in its tree, then the camera in that world.
    Stage() { camera.make_current(); }

    TestEngine engine;
    World3D& world = engine.tree.root().make<World3D>();
    Camera& camera = world.make<Camera>();
    MaterialPtr material = std::make_shared<Material>(StandardLook{});
};

TEST_F(Stage, a_hidden_or_parked_family_is_not_drawn) {
    auto& house = world.make<Node3D>(Transform3::moved({0, 0, -5}));
    auto& box = house.make<Node3D>().make<MeshNode>(shapes::box());
    const auto objects = [&] {
        engine.frame();
        return engine.graphics.statistics().objects;
    };
    EXPECT_EQ(objects(), 0);  // it has no material
    box.set_material(material);
    EXPECT_EQ(objects(), 1);
    house.set_visible(false);
    EXPECT_FALSE(box.shown());
    EXPECT_EQ(objects(), 0);
    house.set_visible(true);
    EXPECT_EQ(objects(), 1);
    house.set_position({0, 0, 5});  // behind the camera
    EXPECT_EQ(objects(), 0);

    house.set_position({0, 0, -5});
    // The family lives on outside the tree, owned by this variable, until the world takes it back.
    auto parked = house.take();
    EXPECT_EQ(objects(), 0);
    world.add(std::move(parked));
    EXPECT_EQ(objects(), 1);
    camera.free();
    EXPECT_EQ(objects(), 0);
}

TEST_F(Stage, one_material_covers_all_surfaces_of_a_batch) {
    MeshData sails{.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}}};
    sails.surfaces = {{.indices = {0, 1, 2}}, {.indices = {0, 2, 3}}};
    auto& batch = world.make<BatchNode>(Mesh::make(std::move(sails)), material);
    batch.instances.push_back(Instance::at(Transform3::moved({0, 0, -5})));
    engine.frame();
    EXPECT_EQ(engine.graphics.statistics().objects, 2);
}

TEST_F(Stage, what_moves_before_drawing_is_drawn_there) {
    auto& box = world.make<MeshNode>(shapes::box());
    box.set_material(material);
    engine.tree.before_draw.connect(box, [&] { box.set_position({0, 0, -5}); });
    engine.frame();
    EXPECT_EQ(engine.graphics.statistics().objects, 1);
}

TEST_F(Stage, far_away_a_mesh_is_drawn_with_few_triangles) {
    constexpr std::uint32_t SIDES = 32;
    MeshData pipe;
    pipe.surfaces.resize(1);
    // 32 rings of 32 points. From the second ring on, each point adds two triangles towards the
    // ring before: 31 * 32 * 2 = 1984.
    for (std::uint32_t i = 0; i < SIDES * SIDES; ++i) {
        const float turn = static_cast<float>(i % SIDES) * 4 * QUARTER / SIDES;
        pipe.positions.push_back(
            {std::cos(turn), 0.1f * static_cast<float>(i / SIDES), std::sin(turn)});
        if (i < SIDES) continue;
        // The last point of a ring joins its first: for i = 63 the next is 32.
        const std::uint32_t next = i % SIDES + 1 == SIDES ? i + 1 - SIDES : i + 1;
        for (const std::uint32_t corner : {i, next, i - SIDES, i - SIDES, next, next - SIDES})
            pipe.surfaces[0].indices.push_back(corner);
    }
    auto& node = world.make<MeshNode>(Mesh::make(pipe));
    node.set_material(material);
    node.set_coarse(coarse_form(pipe));
    const auto triangles = [&](float away) {
        node.set_position({0, 0, -away});
        engine.frame();
        return engine.graphics.statistics().triangles;
    };
    const auto near = triangles(10), far = triangles(200);
    EXPECT_GT(near, 1900);
    EXPECT_LT(far, 400);
    EXPECT_GT(far, 10);
}

TEST_F(Stage, pictures_of_other_worlds_are_ready_before_the_main_one) {
    View view;
    view.form.size = {8, 8};
    engine.graphics.add(view);
    auto& other = engine.tree.root().make<World3D>(view);
    other.make<Camera>().make_current();
    const MeshPtr meshes[]{shapes::quad(), shapes::box()};
    for (World3D* place : {&other, &world}) {
        // The comparison picks the mesh, quad for the other world and box for the main one, so the
        // index counts of the calls tell which world was drawn.
        auto& node = place->make<MeshNode>(meshes[place == &world]);
        node.set_material(material);
        node.set_position({0, 0, -5});
    }
    engine.frame();
    const auto& calls = static_cast<CountingGpu&>(*engine.gpu).calls;
    ASSERT_GE(calls.size(), 3u);
    EXPECT_EQ(calls[0].count, meshes[0]->surfaces()[0].count);
    EXPECT_EQ(calls[2].count, meshes[1]->surfaces()[0].count);  // after the effects on the first
    // The view is a local of this test while the engine belongs to the fixture, so the world that
    // draws into it and its entry in the graphics must both go before it does.
    other.free_now();
    engine.graphics.remove(view);
}

TEST_F(Stage, the_player_hears_where_the_camera_is) {
    camera.set_place({turned(QUARTER), {1, 2, 3}});
    engine.frame();
    ASSERT_TRUE(engine.audio.listener);
    expect_near(engine.audio.listener->at, {1, 2, 3});
    expect_near(engine.audio.listener->right, {0, 0, -1});
    engine.graphics.main_view.shown = false;  // as behind a loading cover
    camera.set_position({4, 5, 6});
    engine.frame();
    expect_near(engine.audio.listener->at, {4, 5, 6});
    world.free();
    engine.frame();
    EXPECT_FALSE(engine.audio.listener);
}

TEST_F(Stage, points_go_to_the_screen_and_back) {
    camera.set_place({turned(0.4f, -0.2f), {3, 2, 1}});
    const Vec3 point(1, 1, -8);
    const auto seen = camera.to_screen(point);
    ASSERT_TRUE(seen);
    const Ray ray = camera.ray_through(*seen);
    // The point's distance from the start leads back to the point only if the ray's direction has
    // length 1.
    expect_near(ray.at(glm::distance(ray.from, point)), point, 1e-2f);
    EXPECT_FALSE(camera.to_screen({3, 2, 9}));
    for (const Plane& plane : camera.planes()) EXPECT_LT(plane.distance(point), 0);
}

TEST_F(Stage, an_offset_acts_as_if_the_camera_stood_aside) {
    camera.lens.offset = {0.25f, 0};
    const auto shaken = camera.to_screen({0, 0, -10});
    // Put back before the camera moves, or the offset and the move would add up.
    camera.lens.offset = {0, 0};
    camera.set_position({0.25f, 0, 0});
    const auto aside = camera.to_screen({0, 0, -10});
    ASSERT_TRUE(shaken && aside);
    EXPECT_NEAR(shaken->x, aside->x, 0.01f);
    EXPECT_LT(640 - shaken->x, 20);
}

}  // namespace
}  // namespace kv
