/*
 * Keeps grass around the camera, tile by tile. Each update frees the tiles that are too far, turns
 * a finished mesh into a node and, if nothing is growing, sends a worker to grow the nearest
 * missing tile. The worker has its own copies of what it needs and hands back a mesh, so the map
 * of tiles is touched in update alone. Between the two stands next_, which names the tile of the
 * running errand until its mesh is taken.
 */
#include "scenery/grass.h"

#include <array>
#include <glm/geometric.hpp>
#include <random>

#include "core/config.h"
#include "core/hang_watch.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"
#include "faces/coordinates.h"

namespace kv {
namespace {

constexpr float TILE = SQUARE_EDGE / 40;  // its edge: none lies in two squares
constexpr int BLADES = 10;                // of a tuft

// The same place always has the same grass.
class Dice {
public:
    // Negative numbers wrap into large unsigned ones, which serve as seeds just as well. In so
    // simple a generator the first draws of neighbouring seeds resemble each other, hence the
    // three that are skipped.
    Dice(std::uint32_t x, std::uint32_t z) : source_(x * 73'856'093 ^ z * 19'349'663) {
        source_.discard(3);
    }
    float operator()(float from, float to) {
        return from + (to - from) * static_cast<float>(source_() % 65'536) / 65'536;
    }

private:
    std::minstd_rand source_;
};

// Where nobody mows, it stands higher, and ends softly in what is low.
class Meadow {
public:
    explicit Meadow(Dice& dice) {
        for (Patch& patch : patches_) {
            // The reach comes first because the middle depends on it: a patch ends inside its
            // tile, so both sides of a tile's edge have the height 1 and no step shows. That needs
            // a TILE of at least 4.4, twice the longest reach.
            const float reach = dice(0.8f, 2.2f);
            patch = {
                {dice(reach, TILE - reach), dice(reach, TILE - reach)}, reach, dice(0.3f, 1.2f)};
        }
    }

    // Beside the lowest; `in` the tile.
    float tall(Vec2 in) const {
        // The strongest patch counts, not the sum, so the result stays between 1 and 2.2. With
        // more = 1 and reach = 2, a point one unit from the middle gets 1 - 0.25 = 0.75, hence
        // 1.75. Outside its reach a patch gives less than 0, and the 0 here wins.
        float most = 0;
        for (const auto& [at, reach, more] : patches_) {
            const float away = glm::distance(in, at) / reach;
            most = std::max(most, more * (1 - away * away));
        }
        return 1 + most;
    }

private:
    struct Patch {
        Vec2 at;
        float reach, more;
    };
    std::array<Patch, 7> patches_;
};

void add_tuft(MeshData& mesh, Vec3 root, Vec3 normal, float tall, Dice& dice) {
    const float own = dice(0, 1), shade = dice(0.85f, 1.1f), thick = std::sqrt(tall);
    for (int i = 0; i < BLADES; ++i) {
        const float turn = dice(0, 6.283f), high = dice(0.05f, 0.12f) * tall,
                    wide = dice(0.003f, 0.007f) * thick;
        const Vec3 across = Vec3(std::cos(turn), 0, std::sin(turn));
        const Vec3 from = root + Vec3(dice(-0.07f, 0.07f), -0.01f, dice(-0.07f, 0.07f));
        const Vec3 lean = Vec3(-across.z, 0, across.x) * dice(0, 0.06f) * tall;
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const auto& [at, up] : {std::pair{from - across * wide, 0.0f},
                                     {from + across * wide, 0.0f},
                                     {from + lean + Vec3(0, high, 0), high}}) {
            mesh.positions.push_back(at);
            mesh.normals.push_back(normal);
            mesh.coordinates.emplace_back(up, own);
            mesh.colours.push_back(Colour{shade, shade, shade * 0.92f, 1}.pixel());
        }
        for (const std::uint32_t corner : {0, 1, 2})
            mesh.surfaces[0].indices.push_back(first + corner);
    }
}

// It is as light as the ground there.
Vec3 normal_at(const Ground& ground, float x, float z) {
    const float step = ground.cell();
    const auto fall = [&](float i, float j) {
        return ground.height_at(x - i, z - j) - ground.height_at(x + i, z + j);
    };
    return glm::normalize(Vec3(fall(step, 0), 2 * step, fall(0, step)));
}

// Null where nothing grows.
MeshPtr grown_tile(Vec2 start, const MapBase& base, int tufts, Dice dice) {
    // One Dice serves the meadow, the places and the blades, so a draw added or left out changes
    // all the grass that comes after it in the tile.
    MeshData mesh{.surfaces = {{.material = base.grass}}};
    const Meadow meadow(dice);
    for (int i = 0; i < tufts; ++i) {
        const float x = start.x + dice(0, TILE), z = start.y + dice(0, TILE);
        const Vec3 root{x, base.ground->height_at(x, z), z};
        const bool under_water = std::ranges::any_of(base.waters, [&](const Box3& box) {
            return glm::clamp(root, box.least, box.most) == root;
        });
        // Each round is only a try: where this is 0.25, about one in four takes root. It also sets
        // the height: at 0.5 in a meadow of 1.5 the tuft gets 0.7 + 0.5 * 0.8 = 1.1.
        const float thickly = base.cover->grass_at(x, z);
        // Lower where it ends: people walk there.
        if (!under_water && dice(0, 1) < thickly)
            add_tuft(mesh, root, normal_at(*base.ground, x, z),
                     std::lerp(0.7f, meadow.tall(Vec2(x, z) - start), thickly), dice);
    }
    return mesh.positions.empty() ? nullptr : Mesh::make(std::move(mesh));
}

// Seen from above, to a circle about as wide as the tile's diagonal, whose half is 0.707 of the
// edge. Below zero when the camera is over the tile.
float distance(std::pair<int, int> tile, Vec3 from) {
    const Vec2 middle = (Vec2(tile.first, tile.second) + 0.5f) * TILE;
    return glm::distance(middle, Vec2(from.x, from.z)) - TILE * 0.7f;
}

}  // namespace

Grass::Grass(World3D& world, const Gfx& gfx)
    : world_(world), gfx_(gfx), growing_(world.service<Workers>()) {
    set_name("Grass");
    set_updating(true);
}

void Grass::update(double) {
    service<HangWatch>().at(HangWatch::PHASE_GRASS);
    const Camera* camera = world_.camera();
    if (!camera) return;
    forget_far(camera->world_position());
    if (auto mesh = growing_.take()) {
        // The entry is made even for a null mesh. Without it grow_next would find a bare tile
        // missing and grow it again and again.
        Ref<MeshNode>& grown = tiles_[next_];
        if (*mesh) {
            auto& node = make<MeshNode>(std::move(*mesh));
            node.set_sight({.shadow = ShadowMode::off});
            grown = node;
        }
    }
    if (!growing_.running()) grow_next(camera->world_position());
}

void Grass::forget_far(Vec3 eye) {
    const QualityPreset& quality = gfx_.quality;
    // Tiles grown with another density are all dropped at once; grow_next then fills the range
    // anew.
    const bool all = std::exchange(grown_for_, quality.grass) != quality.grass;
    std::erase_if(tiles_, [&](const auto& entry) {
        const bool gone = all || distance(entry.first, eye) > quality.grass_range;
        if (gone && entry.second) entry.second->free();
        return gone;
    });
}

// The nearest that is missing.
void Grass::grow_next(Vec3 eye) {
    float nearest = gfx_.quality.grass_range;
    const MapBase* base = nullptr;
    const int reach = static_cast<int>(nearest / TILE) + 1;
    // Floor, not a plain cast: at -0.5 tiles the camera is over tile -1, and a cast would say 0.
    const int x = static_cast<int>(std::floor(eye.x / TILE));
    const int z = static_cast<int>(std::floor(eye.z / TILE));
    for (int j = z - reach; j <= z + reach; ++j)
        for (int i = x - reach; i <= x + reach; ++i) {
            const Tile tile{i, j};
            if (distance(tile, eye) >= nearest || tiles_.contains(tile)) continue;
            const auto* below = gfx_.base_at((static_cast<float>(i) + 0.5f) * TILE,
                                             (static_cast<float>(j) + 0.5f) * TILE);
            // The cover needs no test here: MapReader::surface sets it before it sets the grass,
            // and grown_tile relies on that.
            if (!below || !below->grass || !below->ground) continue;
            nearest = distance(tile, eye);
            next_ = tile;
            base = below;
        }
    if (!base) return;
    base->grass->set("range", gfx_.quality.grass_range);
    const Vec2 start = Vec2(next_.first, next_.second) * TILE;
    const int tufts = static_cast<int>(TILE * TILE) * gfx_.quality.grass;
    // The base is copied, so its shared pointers keep the ground and the cover alive for the
    // worker, even if the square goes away meanwhile.
    growing_.start("grass", [start, base = *base, tufts, dice = Dice(next_.first, next_.second)](
                                const StopFlag&) { return grown_tile(start, base, tufts, dice); });
}

}  // namespace kv
