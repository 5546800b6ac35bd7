/*
 * Times the renderer of 3D views on its own, without a scene tree. Theatre holds what a
 * ViewRenderer needs, with one world and one view of 1280 by 720. Benchmarks of culling, batches
 * and instances use a GPU that counts, so they measure the renderer's own work; the last two draw
 * or upload through a software screen.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <ctime>
#include <filesystem>

#include "engine/render/counting_gpu.h"
#include "engine/render/shapes.h"
#include "engine/render/view_renderer.h"
#include "support/software_screen.h"

namespace kv {
namespace {

// The order of the members matters: textures, programs and renderer are given the ones above them,
// and are destroyed before them. The view gets its world in the constructor body, when both exist.
struct Theatre {
    explicit Theatre(Gpu& card) : gpu(card) {
        view.world = &world;
        view.form.size = {1280, 720};
        view.eye = Eye::looking({0, 2, 10}, {0, 0, 0});
    }
    Drawable& add(const MeshPtr& mesh, const MaterialPtr& material, const Transform3& place) {
        // Only plain pointers to the mesh and material are stored, so the caller has to keep both
        // alive for as long as frames are drawn.
        Drawable drawable{.mesh = mesh.get(), .material = material.get()};
        drawable.move(place);
        return world[world.add(drawable)];
    }
    void frame() {
        gpu.begin_frame();
        View* views[]{&view};
        renderer.draw(views, 0);
    }

    Gpu& gpu;
    Clock clock;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "korvane-bench";
    Files files{{folder, folder}};
    Workers workers;
    Textures textures{gpu, clock};
    Programs programs{gpu, files, workers};
    ViewRenderer renderer{gpu, textures, programs};
    DrawnWorld world;
    View view;
};

MaterialPtr particles(Blend blend) {
    // Each call makes a shader and a material of its own, so batches with different blends share
    // neither.
    return std::make_shared<Material>(std::make_shared<Shader>(
        "", "", std::vector<Shader::Parameter>{},
        SurfaceRules{.blend = blend, .lit = false, .fog = false, .depth_write = false}));
}

// One in ten stands in the picture.
void cull(benchmark::State& state) {
    CountingGpu gpu;
    Theatre theatre(gpu);
    const auto box = shapes::box();
    const auto material = std::make_shared<Material>(StandardLook{});
    // A grid of 100 by 100, 5 apart, from -250 to 245 both ways, seen from near its middle. Most
    // of it falls outside the picture.
    for (int i = 0; i < 10000; ++i)
        theatre.add(box, material, Transform3::moved({i % 100 * 5 - 250, 0, i / 100 * 5 - 250}));
    for (auto _ : state) theatre.frame();
    state.counters["seen"] = theatre.renderer.objects();
}
BENCHMARK(cull)->Name("view/cull 10,000 things (limit 0.5 ms)");

void effects(benchmark::State& state) {
    CountingGpu gpu;
    Theatre theatre(gpu);
    const auto quad = shapes::quad();
    const std::array materials{particles(Blend::add), particles(Blend::mix),
                               particles(Blend::premul)};
    const std::vector<Instance> sparks(4);
    std::vector<Vec3> centres(176);
    for (int i = 0; i < 400; ++i) {
        // Batches 176 apart share a centre, and the last write holds: batches 0, 176 and 352 all
        // end with that of 352, which is -3, 0, -35. The vector has its full size from the start,
        // so the pointers to its elements stay good.
        centres[i % 176] = {i % 10 - 5, 0, -i / 10};
        // The material changes with every batch and order fixes the sequence, so neighbours cannot
        // be joined into one draw.
        auto& batch = theatre.add(quad, materials[i % 3], {});
        batch.bounds = {{-1, -1, -1}, {1, 1, 1}};
        batch.instances = &sparks;
        batch.group_centre = &centres[i % 176];
        batch.order = i;
    }
    for (auto _ : state) theatre.frame();
    state.counters["draws"] = gpu.counts().draws;
    state.counters["uploads"] = gpu.counts().uploads;
    state.counters["bytes"] = static_cast<double>(gpu.counts().uploaded_bytes);
}
BENCHMARK(effects)->Name("view/176 effects of 400 batches (limits 1 ms, 400 draws, 1 upload)");

void write_instances(benchmark::State& state) {
    CountingGpu gpu;
    Theatre theatre(gpu);
    const auto quad = shapes::quad();
    const auto material = particles(Blend::add);
    std::vector<Instance> many(10000);
    auto& batch = theatre.add(quad, material, Transform3::moved({0, 1, 0}));
    // The batch points at the list and does not own it. The list lives until the loop is over.
    batch.instances = &many;
    for (auto _ : state) theatre.frame();
}
BENCHMARK(write_instances)->Name("view/write 10,000 instances (limit 1 ms)");

// 200 meshes of 500 triangles with the shadows of the sun.
void software(benchmark::State& state) {
    SoftwareScreen screen;
    Theatre theatre(screen.gpu);
    auto& surroundings = theatre.world.surroundings;
    surroundings.ambient = {0.4f, 0.4f, 0.4f, 1};
    surroundings.lights = {{{1, 2, 1}, {0.7f, 0.7f, 0.6f, 1}}};
    surroundings.shadows = {true, 20, 2048};
    std::vector<MeshPtr> meshes;
    const auto texture = Texture::make(Image(256, 256, WHITE), Sampling::mipmaps);
    const auto material = std::make_shared<Material>(StandardLook{.textures = {texture}});
    for (int i = 0; i < 200; ++i) {
        MeshData data;
        data.surfaces.resize(1);
        for (int k = 0; k < 500; ++k) {
            // The triangles wind round a cylinder of radius 1 and rise by 0.004 each. Triangle 10
            // has its corners at angles 6, 6.3 and 6.6 and heights 0.04, 0.34 and 0.64.
            const float turn = static_cast<float>(k) * 0.6f, up = static_cast<float>(k) * 0.004f;
            for (const float wide : {0.0f, 0.3f, 0.6f}) {
                // Has to come before the position is added: the size at this moment is the index
                // of the corner about to be stored.
                data.surfaces[0].indices.push_back(
                    static_cast<std::uint32_t>(data.positions.size()));
                data.positions.push_back({std::cos(turn + wide), up + wide, std::sin(turn + wide)});
                data.normals.push_back({std::cos(turn), 0, std::sin(turn)});
                data.coordinates.push_back({turn, wide});
            }
        }
        // This list keeps the meshes alive, since the drawables hold plain pointers to them.
        meshes.push_back(Mesh::make(data));
        theatre.add(meshes.back(), material, Transform3::moved({i % 20 - 10, 0, -i / 20}));
    }
    theatre.frame();  // builds the programs
    for (auto _ : state) {
        theatre.frame();
        // A driver may put drawing off. Reading the picture back forces it to finish, so each
        // round pays for its own frame.
        screen.gpu.read(
            screen.gpu.make_target(theatre.textures.find(*theatre.view.picture())->page, nullptr));
    }
    state.counters["triangles"] = static_cast<double>(screen.gpu.counts().triangles);
}
BENCHMARK(software)
    ->Name("view/software GL, 100,000 triangles, 200 draws, shadows (limit 125 ms)")
    ->MeasureProcessCPUTime()  // of all its threads
    ->UseRealTime();

void upload_textures(benchmark::State& state) {
    SoftwareScreen screen;
    Theatre theatre(screen.gpu);
    double worst = INFINITY;  // frame of the best round: a stall of ours is in each of them
    for (auto _ : state) {
        double worst_of_round = 0;
        std::vector<std::shared_ptr<Texture>> made;
        std::vector<Job> jobs;
        for (int i = 0; i < 8; ++i) {
            made.push_back(Texture::awaited(Sampling::mipmaps));
            jobs.push_back(theatre.workers.run(
                "deliver", Priority::normal, [&, texture = made.back()](StopFlag) {
                    theatre.textures.deliver(texture, Image(1024, 1024, WHITE));
                }));
        }
        // With every image delivered before the first serving, the queue is full and the workers
        // have no delivery left to add to the clock.
        for (Job& job : jobs) job.join();
        while (theatre.textures.queued() > 0) {
            const std::clock_t start = std::clock();  // a busy machine does not count
            theatre.textures.serve_queue();
            // Ticks become milliseconds: 4,000 ticks at 1,000,000 a second are 4 ms. The 1000.0
            // comes first so that the division is not done in whole numbers.
            worst_of_round =
                std::max(worst_of_round, 1000.0 * (std::clock() - start) / CLOCKS_PER_SEC);
            screen.gpu.begin_frame();
        }
        // The smallest of the rounds' worst frames: with 4, 9 and 5 ms the result is 4, so a
        // chance disturbance in one round is left out.
        worst = std::min(worst, worst_of_round);
    }
    state.counters["worst frame, ms"] = worst;
}
BENCHMARK(upload_textures)->Name("view/texture uploads at a budget of 3 ms (limit 5 ms a frame)");

}  // namespace
}  // namespace kv
