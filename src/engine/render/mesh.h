#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/colour.h"
#include "engine/base/space.h"
#include "engine/render/gpu.h"

namespace kv {

class Material;
using MaterialPtr = std::shared_ptr<Material>;

// The corners of a mesh and the surfaces between them. Every array but the positions may be empty;
// the others are as long as the positions.
struct MeshData {
    struct Surface {
        std::vector<std::uint32_t> indices;
        Primitive primitive = Primitive::triangles;
        std::string name;
        MaterialPtr material;
    };

    std::vector<Vec3> positions, normals;
    std::vector<Vec2> coordinates;
    std::vector<Pixel> colours;
    std::vector<std::array<std::uint8_t, 4>> joints;
    std::vector<Vec4> weights;
    std::vector<Surface> surfaces;
};

// Made from arrays on any thread; they go to the graphics card when it is first drawn.
class Mesh {
public:
    struct Surface {
        std::string name;
        MaterialPtr material;
        Primitive primitive;
        int first, count;  // indices
    };
    enum class Copy { skinned, always };  // which meshes keep their arrays to be read later

    // Null when an array has another length or an index names no corner.
    static std::shared_ptr<Mesh> make(MeshData data, Copy copy = Copy::skinned);
    // A mesh for each set of positions; all else is shared. None when the data is bad.
    static std::vector<std::shared_ptr<Mesh>> frames(const MeshData& data,
                                                     std::span<const std::vector<Vec3>> positions);

    // Replaces everything, in every frame if need be; answers false and stays when the data is bad.
    // Main thread.
    bool rewrite(const MeshData& data);

    const std::vector<Surface>& surfaces() const { return surfaces_; }
    const Box3& bounds() const { return bounds_; }
    const MeshData* data() const { return copy_.get(); }  // null unless it was kept

    // A program is built for each vertex format and primitive type.
    int format_key(const Surface& surface) const {
        return arrays_->locations << 2 | static_cast<int>(surface.primitive);
    }
    bool has(int location) const { return (arrays_->locations >> location & 1) != 0; }

    // --- for the renderer; main thread ---

    void upload(Gpu& gpu) const;  // unless it is there already
    // The streams stay good as long as the mesh is not rewritten.
    std::array<VertexStream, 2> streams() const;
    const GpuBuffer& indices() const { return arrays_->buffer; }
    int first_index(const Surface& surface) const { return arrays_->first_index + surface.first; }

private:
    // One buffer holds them all, one array after the other: positions, the rest, indices.
    struct Arrays {
        std::vector<VertexAttribute> attributes;  // the first is the position
        unsigned locations = 0;                   // a bit for each
        int first_index = 0;
        Bytes waiting;  // until they are on the card
        GpuBuffer buffer;
    };
    static std::shared_ptr<Arrays> pack(const MeshData& data,
                                        std::span<const std::vector<Vec3>> frames);
    void describe(const MeshData& data, std::span<const Vec3> positions);

    std::vector<Surface> surfaces_;
    Box3 bounds_;
    std::shared_ptr<Arrays> arrays_;
    std::size_t positions_at_ = 0;
    std::shared_ptr<const MeshData> copy_;
};
using MeshPtr = std::shared_ptr<const Mesh>;

}  // namespace kv
