#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/space.h"
#include "engine/files/image.h"
#include "engine/render/mesh.h"

namespace kv {

class Assets;
class Value;

// The shape of the ground of one map square. Read so quickly that nobody has to wait for a floor.
// Made once; any thread.
class Ground {
public:
    // Null, with a warning, when the square's files are damaged or it has none.
    static std::shared_ptr<const Ground> read(const Assets& assets, const std::string& folder,
                                              const Value& square, Vec3 start);

    static constexpr int PATCHES = 8;  // along the edge: the pieces of its surface

    int cells() const { return cells_; }  // along the edge of the square
    float cell() const;                   // its edge
    Vec3 start() const { return start_; }

    const std::vector<float>& heights() const { return heights_; }  // of all corners, row by row
    float height(int i, int j) const { return heights_[j * (cells_ + 1) + i]; }
    float height_at(float x, float z) const;  // as the triangles lie; beyond the edge, as there
    Vec3 normal(int i, int j) const;

    // One piece of the surface, in the scene. With a larger step it has fewer corners. Its rim
    // hangs down, which hides the gaps to neighbours with another step.
    MeshData patch(int column, int line, int step) const;

private:
    float slope(int at, int last, auto&& height) const;

    int cells_ = 0;
    Vec3 start_{0};
    std::vector<float> heights_;
};
using GroundPtr = std::shared_ptr<const Ground>;

// What covers it: up to four layers. Made once; any thread.
class GroundCover {
public:
    GroundCover(const Assets& assets, const std::string& folder, const Value& square, Vec3 start,
                int splat_max);

    const Image& splat() const { return splat_; }
    float grass_at(float x, float z) const;  // how thickly it stands, from 0 to 1
    std::array<bool, 4> layers_on(int column, int line) const;  // which of them that piece shows

private:
    const Vec3 start_;
    Image splat_;
    std::array<float, 4> grass_{};  // on each layer
};

}  // namespace kv
