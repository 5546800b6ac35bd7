#include "scenery/grass.h"

#include <random>

#include "core/config.h"
#include "core/hang_watch.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"

namespace kv {
namespace {

constexpr float TILE = 4;  // its edge, in scene units
constexpr int BLADES = 5;  // of a tuft

// The same place always has the same grass.
class Dice {
public:
    Dice(int x, int z) : source_(static_cast<std::uint32_t>(x * 73'856'093 ^ z * 19'349'663)) {
        source_.discard(3);
    }
    float operator()(float from, float to) {
        return from + (to - from) * static_cast<float>(source_() % 65'536) / 65'536;
    }

private:
    std::minstd_rand source_;
};

void add_tuft(MeshData& mesh, Vec3 root, Dice& dice) {
    const float own = dice(0, 1), shade = dice(0.85f, 1.1f);
    for (int i = 0; i < BLADES; ++i) {
        const float turn = dice(0, 6.283f), high = dice(0.07f, 0.17f), wide = dice(0.010f, 0.018f);
        const Vec3 across = Vec3(std::cos(turn), 0, std::sin(turn));
        const Vec3 from = root + Vec3(dice(-0.07f, 0.07f), -0.01f, dice(-0.07f, 0.07f));
        const Vec3 lean = Vec3(-across.z, 0, across.x) * dice(0, 0.06f);
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const auto& [at, up] : {std::pair{from - across * wide, 0.0f},
                                     {from + across * wide, 0.0f},
                                     {from + lean + Vec3(0, high, 0), high}}) {
            mesh.positions.push_back(at);
            mesh.coordinates.emplace_back(up, own);
            mesh.colours.push_back(Colour{shade, shade, shade * 0.92f, 1}.pixel());
        }
        for (const std::uint32_t corner : {0, 1, 2})
            mesh.surfaces[0].indices.push_back(first + corner);
    }
}

}  // namespace

Grass::Grass(World3D& world, const Gfx& gfx) : world_(world), gfx_(gfx) {
    set_name("Grass");
    set_updating(true);
}

float Grass::distance(Tile tile, Vec3 from) {
    const Vec2 middle = (Vec2(tile.first, tile.second) + 0.5f) * TILE;
    return glm::distance(middle, Vec2(from.x, from.z)) - TILE * 0.7f;
}

void Grass::update(double) {
    constexpr int GROWING = 2;  // tiles in a frame
    service<HangWatch>().at(HangWatch::PHASE_GRASS);
    const Camera* camera = world_.camera();
    if (!camera) return;
    const Vec3 eye = camera->world_position();
    const QualityPreset& quality = gfx_.quality;
    const bool all_old = std::exchange(grown_for_, quality.grass) != quality.grass;
    std::erase_if(tiles_, [&](const auto& entry) {
        const bool gone = all_old || distance(entry.first, eye) > quality.grass_range;
        if (gone && entry.second) entry.second->free();
        return gone;
    });

    std::vector<Tile> missing;
    const int reach = static_cast<int>(quality.grass_range / TILE) + 1;
    const int x = static_cast<int>(std::floor(eye.x / TILE)),
              z = static_cast<int>(std::floor(eye.z / TILE));
    for (int j = z - reach; j <= z + reach; ++j)
        for (int i = x - reach; i <= x + reach; ++i)
            if (distance({i, j}, eye) <= quality.grass_range && !tiles_.contains({i, j}) &&
                gfx_.base_at((i + 0.5f) * TILE, (j + 0.5f) * TILE))
                missing.emplace_back(i, j);
    const auto count = std::min<std::ptrdiff_t>(GROWING, std::ssize(missing));
    std::ranges::partial_sort(missing, missing.begin() + count, {},
                              [&](Tile tile) { return distance(tile, eye); });
    for (const Tile& tile : std::span(missing).first(count)) grow(tile, quality);
}

void Grass::grow(Tile tile, const QualityPreset& quality) {
    const Vec2 start = Vec2(tile.first, tile.second) * TILE;
    const MapBase& base = *gfx_.base_at(start.x + TILE / 2, start.y + TILE / 2);
    auto& grown = tiles_[tile];
    if (!base.grass || !base.ground) return;
    Dice dice(tile.first, tile.second);
    MeshData mesh{.surfaces = {{.material = base.grass}}};
    const int tufts = static_cast<int>(TILE * TILE) * quality.grass;
    for (int i = 0; i < tufts; ++i) {
        const float x = start.x + dice(0, TILE), z = start.y + dice(0, TILE);
        if (dice(0, 1) < base.ground->grass_at(x, z))
            add_tuft(mesh, {x, base.ground->height_at(x, z), z}, dice);
    }
    if (mesh.positions.empty()) return;
    auto& node = make<MeshNode>(Mesh::make(std::move(mesh)));
    node.set_sight({.shadow = ShadowMode::off});
    grown = node;
}

}  // namespace kv
