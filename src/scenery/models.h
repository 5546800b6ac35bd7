#pragma once

#include <optional>

#include "engine/render/mesh.h"
#include "engine/scene/rays.h"
#include "scenery/pictures.h"
#include "scenery/shelf.h"

namespace kv {

class Assets;
struct GltfPicture;

// A mesh that stands on the map, perhaps in many places.
struct Model {
    struct Part {
        std::vector<MeshPtr> forms;  // the finest first, coarser ones for the distance
        Transform3 place;
    };
    std::vector<Part> parts;
    TrianglesPtr triangles;            // for rays; null when there are none
    std::vector<TexturePtr> pictures;  // their images may come later
    float size = 0;                    // from corner to corner
    std::optional<Vec3> flame;         // the middle of what shines by itself
};
using ModelPtr = std::shared_ptr<const Model>;

// Reads models from glTF files. Any thread.
class Models {
public:
    Models(const Assets& assets, Textures& textures, Pictures& pictures, const Clock& clock)
        : assets_(assets), textures_(textures), pictures_(pictures), shelf_(clock) {}

    // Empty, with a warning, when the file is missing or damaged.
    ModelPtr find(const std::string& path, int tex_max);
    int sweep(std::int64_t idle_ms) { return shelf_.sweep(idle_ms); }

private:
    Image image(const std::string& folder, const GltfPicture& picture, int tex_max) const;
    TexturePtr texture(const std::string& folder, const GltfPicture& picture, int tex_max);

    const Assets& assets_;
    Textures& textures_;
    Pictures& pictures_;
    Shelf<const Model> shelf_;
};

}  // namespace kv
