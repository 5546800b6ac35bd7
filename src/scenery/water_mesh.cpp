/*
 * Builds the flat top of a box of water as a mesh of square cells. The area is cut into blocks of
 * eight cells, and each block goes to cover, which samples the depth, drops what is dry, and
 * either adds one quad or splits the block in four and starts over. The quads gather in one mesh,
 * which is handed out once the last block is done.
 */
#include "scenery/water_mesh.h"

#include <algorithm>

#include "scenery/ground.h"

namespace kv {
namespace {

// Lays cells on the surface, as fine as the ground at the shore and coarser over the deep.
class Surface {
public:
    Surface(const Box3& box, const Ground* ground) : box_(box), ground_(ground) {}

    MeshData mesh{.surfaces = {{}}};

    // A block of 8 cells is looked at in 9 by 9 points, then halved to 4, 2 and 1 cells for as
    // long as some point is shallow.
    void cover(Vec2 from, Vec2 to, float finest) {
        float least = depth(from), most = least;
        const int looks = ground_ ? static_cast<int>(std::ceil((to.x - from.x) / finest)) : 1;
        for (int j = 0; j <= looks; ++j)
            for (int i = 0; i <= looks; ++i) {
                const float here =
                    depth(glm::mix(from, to, Vec2(i, j) / static_cast<float>(looks)));
                least = std::min(least, here);
                most = std::max(most, here);
            }
        constexpr float DEEP = 4;  // from there on it looks the same
        if (most <= 0) return;
        // The slack of 1.01 keeps a rounding error in the halved width from causing one more
        // split.
        if (least > DEEP || to.x - from.x <= finest * 1.01f) return add(from, to);
        const Vec2 middle = (from + to) * 0.5f;
        cover(from, middle, finest);
        cover({middle.x, from.y}, {to.x, middle.y}, finest);
        cover({from.x, middle.y}, {middle.x, to.y}, finest);
        cover(middle, to, finest);
    }

private:
    float depth(Vec2 at) const {
        return box_.most.y - (ground_ ? ground_->height_at(at.x, at.y) : box_.least.y);
    }

    void add(Vec2 from, Vec2 to) {
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        // This order of corners makes both triangles face upwards.
        for (const Vec2 at : {from, Vec2(from.x, to.y), to, Vec2(to.x, from.y)}) {
            mesh.positions.emplace_back(at.x, box_.most.y, at.y);
            mesh.coordinates.emplace_back(depth(at), 0);
        }
        auto& indices = mesh.surfaces[0].indices;
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
    }

    const Box3& box_;
    const Ground* ground_;
};

}  // namespace

MeshData water_mesh(const Box3& box, const Ground* ground) {
    constexpr float BLOCK = 8;  // cells of the ground
    const Vec2 start{box.least.x, box.least.z}, end{box.most.x, box.most.z}, size = end - start;
    const float cell = ground ? ground->cell() : std::max(size.x, size.y) / BLOCK;
    Surface surface(box, ground);
    // The slack of 0.01 keeps rounding from adding a sliver past the far edge.
    for (float z = start.y; z < end.y - 0.01f; z += cell * BLOCK)
        for (float x = start.x; x < end.x - 0.01f; x += cell * BLOCK)
            surface.cover({x, z}, glm::min(Vec2(x, z) + cell * BLOCK, end), cell);
    return std::move(surface.mesh);
}

}  // namespace kv
