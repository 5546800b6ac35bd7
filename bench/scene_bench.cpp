/*
 * Times the work of a scene: blending skeletons, baking, copying, still frames, freeing, ray casts
 * and attaching shapes. Shared models are built before the timed loop, and what must be made or
 * undone between rounds stands between PauseTiming and ResumeTiming. Stage supplies an engine, a
 * world and a current camera; make_body and make_hill supply the animated model and the ground.
 * Limits appear in the printed names, next to the counters they concern.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/render/shapes.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/bake.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/rays.h"
#include "support/allocations.h"
#include "support/test_engine.h"

namespace kv {
namespace {

// 60 bones, 6 parts of 834 corners, two clips that turn every bone.
std::unique_ptr<Node> make_body() {
    constexpr int BONES = 60, CORNERS = 834;
    std::vector<Bone> bones;
    std::vector<std::string> names;
    std::vector<Clip> clips{{"Run", 1, {}}, {"Walk", 1, {}}};
    auto skin = std::make_shared<Skin>();
    for (int i = 0; i < BONES; ++i) {
        names.push_back("bone " + std::to_string(i));
        // The second value is -1 for bone 0 and (i - 1) / 2 for the others: bones 1 and 2 give 0,
        // bones 3 and 4 give 1. This is a binary tree with parents before children. Bone 0 needs
        // the extra subtraction because -1 / 2 is 0 in C++.
        bones.push_back({names.back(), (i - 1) / 2 - (i == 0), {.move = {0.1f, 0.1f, 0}}});
        skin->bones.push_back(i);
        skin->to_bone.emplace_back();
        for (Clip& clip : clips) {
            Track track{.target = i, .part = Track::Part::turn};
            for (int key = 0; key <= 30; ++key) {
                const float half = std::sin(static_cast<float>(key + i)) * 0.2f;
                track.times.push_back(static_cast<float>(key) / 30);
                // A unit quaternion that turns about x by twice half. The sine keeps half within
                // 0.2 radians, so a bone turns by at most 0.4 either way.
                track.values.emplace_back(std::sin(half), 0, 0, std::cos(half));
            }
            clip.tracks.push_back(track);
        }
    }
    auto body = std::make_unique<Node3D>();
    auto& skeleton =
        body->make<Skeleton>(std::make_shared<const std::vector<Bone>>(std::move(bones)));
    const auto material = std::make_shared<Material>(StandardLook{});
    for (int part = 0; part < 6; ++part) {
        MeshData data;
        data.surfaces.push_back({.material = material});
        for (int i = 0; i < CORNERS; ++i) {
            const auto bone = static_cast<std::uint8_t>(i % BONES);
            data.positions.emplace_back(i % 7, i % 11, i % 13);
            data.normals.emplace_back(0, 1, 0);
            data.joints.push_back({bone, static_cast<std::uint8_t>((i + 1) % BONES), 0, 0});
            data.weights.emplace_back(0.5f, 0.5f, 0, 0);
            data.surfaces[0].indices.push_back(static_cast<std::uint32_t>(i));
        }
        const auto mesh = Mesh::make(std::move(data));
        skin->cover(*mesh->data());
        skeleton.make<MeshNode>(mesh, skin);
    }
    body->make<AnimationPlayer>(
        std::make_shared<const ClipSet>(std::move(names), std::move(clips)));
    return body;
}

// Members are built in the order written: the world needs the engine's root, and the camera needs
// the world. The constructor body runs last, when the camera exists.
struct Stage {
    Stage() { camera.make_current(); }

    TestEngine engine;
    World3D& world = engine.tree.root().make<World3D>();
    Camera& camera = world.make<Camera>();
};

void animate(benchmark::State& state) {
    Stage stage;
    const auto body = make_body();
    std::vector<AnimationPlayer*> players;
    for (int i = 0; i < 100; ++i) {
        auto& copy = static_cast<Node3D&>(stage.world.add(copy_of(*body)));
        copy.set_position({i % 10 - 5, -10, -30 - i / 10});
        players.push_back(copy.find_below<AnimationPlayer>());
        players.back()->play("Run", {.loop = true});
    }
    stage.engine.frame();
    // The frame above played Run alone, so Walk has something to blend from. A blend of 1,000,000
    // at steps of 0.016 would take 62.5 million steps, so the timed ones still mix both clips.
    for (auto* player : players) player->play("Walk", {.blend = 1e6f, .loop = true});
    for (auto _ : state) {
        stage.engine.worlds.animate(0.016);
        stage.engine.worlds.prepare();
    }
    // The loop animates and prepares without drawing, so one whole frame is run before the uploads
    // are read.
    stage.engine.frame();
    state.counters["uploads"] = stage.engine.gpu->counts().uploads;
}
BENCHMARK(animate)->Name(
    "scene/100 skeletons of 60 bones, blending (limits 2 ms; 2 uploads: bones, instances)");

void bake(benchmark::State& state) {
    const auto body = make_body();
    for (auto _ : state) benchmark::DoNotOptimize(bake_posed(static_cast<Node3D&>(*body)));
}
BENCHMARK(bake)->Name("scene/bake 5000 corners (limit 2 ms)");

// Times the copy together with its entry into the world. The copy is freed while the clock stands,
// so the world does not grow from round to round.
void copy(benchmark::State& state) {
    Stage stage;
    const auto body = make_body();
    for (auto _ : state) {
        Node& added = stage.world.add(copy_of(*body));
        state.PauseTiming();
        added.free_now();
        state.ResumeTiming();
    }
}
BENCHMARK(copy)->Name("scene/copy a model of 60 bones and 6 parts (limit 0.3 ms)");

void still(benchmark::State& state) {
    Stage stage;
    const auto material = std::make_shared<Material>(StandardLook{});
    for (int i = 0; i < 5000; ++i) {
        auto& box = stage.world.make<MeshNode>(shapes::box());
        box.set_material(material);
        box.set_position({i % 50 - 25, 0, -i / 50});
    }
    for (int i = 0; i < 3; ++i) stage.engine.frame();
    std::int64_t allocated = 0;
    for (auto _ : state) {
        // The counter covers the whole program, so only the difference around the frame is added.
        // The sum is not divided by the rounds: a single allocation in one frame is enough to
        // show.
        const auto before = allocations();
        stage.engine.frame();
        allocated += allocations() - before;
    }
    state.counters["allocations"] = static_cast<double>(allocated);
    state.counters["uploads"] = stage.engine.gpu->counts().uploads;
}
BENCHMARK(still)->Name("scene/still frame of 5000 boxes (limits 0 allocations, 1 upload)");

void free_square(benchmark::State& state) {
    Stage stage;
    const auto box = shapes::box();
    const auto material = std::make_shared<Material>(StandardLook{});
    for (auto _ : state) {
        state.PauseTiming();
        auto& square = stage.world.make<Node3D>();
        for (int i = 0; i < 5000; ++i) square.make<MeshNode>(box).set_material(material);
        // Takes the new nodes through a frame first, so that what is timed is the freeing of a
        // square in use.
        stage.engine.frame();
        state.ResumeTiming();
        square.free_now();
    }
}
BENCHMARK(free_square)->Name("scene/free a map square of 5000 nodes (limit 5 ms)");

// --- rays ---

// Hilly ground, 10 m wide, of 300 triangles.
TrianglesPtr make_hill() {
    constexpr int COLUMNS = 15, ROWS = 10;
    std::vector<Vec3> corners;
    std::vector<std::uint32_t> indices;
    for (std::uint32_t y = 0; y <= ROWS; ++y)
        for (std::uint32_t x = 0; x <= COLUMNS; ++x) {
            // a is this corner and c the one at the same x in the next row. For x = 2, y = 1 they
            // are 18 and 34, and the cell gets the triangles 18, 34, 19 and 19, 34, 35. The last
            // row and column start no cell, since they have no further neighbour.
            const std::uint32_t a = y * (COLUMNS + 1) + x, c = a + COLUMNS + 1;
            corners.emplace_back(x * 10.0f / COLUMNS, std::sin(x + y), y * 10.0f / ROWS);
            if (x < COLUMNS && y < ROWS)
                indices.insert(indices.end(), {a, c, a + 1, a + 1, c, c + 1});
        }
    return Triangles::make(std::move(corners), std::move(indices));
}

// MOST is the room for hits of one ray. The 3,000 hills stand 50 to a row in 60 rows, which makes
// a ground of 500 by 600.
template <int MOST>
void cast(benchmark::State& state) {
    Stage stage;
    std::vector<TrianglesPtr> hills;
    for (int i = 0; i < 3000; ++i) {
        hills.push_back(make_hill());
        auto& solid = stage.world.make<Solid>();
        solid.add(hills.back(), "terrain");
        solid.set_position({i % 50 * 10, 0, i / 50 * 10});
    }
    std::array<RayHit, MOST> hits;
    int found = 0, asked = 0;
    for (auto _ : state) {
        // Spreads the rays the same way in every run: ray 1 falls at 3.7, 6.1 and ray 200 at
        // 240.1, 20.2. The remainders keep x below 500 and z below 600, over the hills.
        const float x = static_cast<float>(asked * 37 % 4999) / 10;
        const float z = static_cast<float>(asked * 61 % 5999) / 10;
        found += stage.world.rays().all({x, 50, z}, {x, -50, z}, hits);
        ++asked;
    }
    state.counters["hit"] = static_cast<double>(found) / asked;
}
BENCHMARK(cast<1>)->Name("scene/nearest hit among 900,000 triangles (limit 4 us)");
BENCHMARK(cast<8>)->Name("scene/all hits among 900,000 triangles (limit 5 us)");

void attach(benchmark::State& state) {
    Stage stage;
    const auto hill = make_hill();
    for (auto _ : state) {
        state.PauseTiming();
        auto& square = stage.world.make<Node3D>();
        state.ResumeTiming();
        for (int i = 0; i < 100; ++i) square.make<Solid>().add(hill, "terrain");
        // Asked inside the timed part, so that any work put off until the first ray counts as part
        // of attaching.
        benchmark::DoNotOptimize(stage.world.rays().nearest({0, 9, 0}, {0, -9, 0}));
        state.PauseTiming();
        square.free_now();
        state.ResumeTiming();
    }
}
BENCHMARK(attach)->Name("scene/attach 100 shapes (limit 0.5 ms)");

}  // namespace
}  // namespace kv
