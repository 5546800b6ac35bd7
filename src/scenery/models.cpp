/*
 * Turns a glTF file into a model and shelves it under its path. During the import a callback makes
 * a texture for each picture and notes the black ones that were meant to shine; then the pictures
 * still waiting are read. A Collector walks the scene once, keeps every mesh with its coarser
 * forms, and gathers corners in the space of the model, from which finish() takes the size, the
 * flame and the triangles for rays. The black pictures must be known before that walk, since it
 * decides what shines.
 */
#include "scenery/models.h"

#include <algorithm>
#include <set>

#include "core/assets.h"
#include "engine/base/log.h"
#include "engine/files/image_codec.h"
#include "engine/render/textures.h"
#include "engine/scene/gltf.h"
#include "engine/scene/mesh_node.h"
#include "scenery/coarse_mesh.h"

namespace kv {
namespace {

std::size_t triangles(const MeshData& mesh) {
    std::size_t indices = 0;
    for (const auto& surface : mesh.surfaces) indices += surface.indices.size();
    return indices / 3;
}

// Each coarser form is made from the full mesh, not from the form before it. Cells are a tenth and
// then a fifth of the diagonal: a mesh 20 from corner to corner gets cells of 2, then of 4.
std::vector<MeshPtr> forms_of(const MeshPtr& mesh) {
    constexpr std::size_t FEW = 80;  // are not worth it
    const MeshData& data = *mesh->data();
    std::vector<MeshPtr> forms{mesh};
    std::size_t last = triangles(data);
    for (const float cells : {10.0f, 5.0f}) {  // along the mesh
        // Counts the form made last: 200 triangles that shrink to 60 get no third form.
        if (last < FEW) break;
        MeshData coarse = coarse_mesh(data, glm::length(mesh->bounds().half()) * 2 / cells);
        last = triangles(coarse);
        if (last == 0) break;
        forms.push_back(Mesh::make(std::move(coarse)));
    }
    return forms;
}

// Alpha has no say. An image without pixels counts as black.
bool is_black(const Image& image) {
    return std::ranges::all_of(image.pixels(), [](Pixel p) { return p.r + p.g + p.b == 0; });
}

// Gathers the meshes of a scene, and all their triangles.
struct Collector {
    Model& model;
    std::set<TexturePtr> dark{};  // pictures: what they light up gives no light
    std::vector<Vec3> corners{};
    std::vector<std::uint32_t> indices{};
    Box3 flame{};

    void add(const Node3D& node) {
        const auto* shown = dynamic_cast<const MeshNode*>(&node);
        if (shown && shown->mesh()) add(shown->mesh(), node.world_place());
        for (const auto& child : node.children())
            if (const auto* below = dynamic_cast<const Node3D*>(child.get())) add(*below);
    }

    void add(const MeshPtr& mesh, const Transform3& place) {
        model.parts.push_back({forms_of(mesh), place});
        // Indices of a mesh count from its own first corner, so they are moved on by the corners
        // already here: after 100 corners, index 5 becomes 105.
        const auto first = static_cast<std::uint32_t>(corners.size());
        for (const Vec3 corner : mesh->data()->positions) corners.push_back(place * corner);
        for (const auto& surface : mesh->data()->surfaces)
            if (shines(*surface.material->look()))
                for (const auto index : surface.indices) flame.add(corners[first + index]);
        // Rays take the indices in threes, so other primitives must stay out. Their corners, and
        // those of soft surfaces, still count for the size.
        for (const auto& surface : mesh->data()->surfaces)
            if (surface.primitive == Primitive::triangles && surface.name != "soft")
                for (const auto index : surface.indices) indices.push_back(first + index);
    }

    bool shines(const StandardLook& look) const {
        return look.emission != BLACK && !dark.contains(look.textures[StandardLook::EMISSION]);
    }

    // The boxes come first, because the corners are moved away at the end. Without corners the
    // size stays 0, and without shining surfaces there is no flame.
    void finish() {
        Box3 box;
        for (const Vec3 corner : corners) box.add(corner);
        if (!box.empty()) model.size = glm::length(box.half()) * 2;
        if (!flame.empty()) model.flame = flame.centre();
        model.triangles = Triangles::make(std::move(corners), std::move(indices));
    }
};

}  // namespace

ModelPtr Models::find(const std::string& path, int tex_max) {
    // No lock is held from here to put(), so two threads may both make a model; both then get the
    // one shelved first.
    if (auto known = shelf_.find(path)) return known;
    const auto model = std::make_shared<Model>();
    // "a/b/tree.gltf" gives "a/b/"; a path without a slash gives an empty folder, since npos + 1
    // is 0.
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    Collector collector{*model};
    const auto bring = [&](const GltfPicture& picture) {
        const TexturePtr& made = model->pictures.emplace_back(texture(folder, picture, tex_max));
        // The texture may still be waiting for its image, so the pixels are read here on their
        // own.
        if (picture.shines && is_black(image(folder, picture, tex_max)))
            collector.dark.insert(made);
        return made;
    };
    const auto scene =
        import_gltf(assets_.bytes(path), {.texture = bring, .copy = Mesh::Copy::always});
    // Runs even after a failed import, which may have queued pictures already.
    pictures_.read_awaited();
    if (scene) {
        collector.add(**scene);
        collector.finish();
    } else {
        log::warn("glTF не загружен: {}: {}", path, scene.error());
    }
    // A failed import is shelved too, as an empty model, so the file is not read again while that
    // entry stays.
    return shelf_.put(path, model);
}

Image Models::image(const std::string& folder, const GltfPicture& picture, int tex_max) const {
    const std::string path = folder + picture.name;
    return picture.file.empty() ? assets_.image(path, tex_max)
                                : read_image(picture.file, path).limited(tex_max);
}

TexturePtr Models::texture(const std::string& folder, const GltfPicture& picture, int tex_max) {
    if (picture.file.empty()) {
        const std::string path = folder + picture.name;
        // The reader may run later and on another thread, so it holds copies of path and tex_max;
        // this must still exist then.
        return pictures_.find(
            path, [this, path, tex_max] { return assets_.texture_image(path, tex_max); });
    }
    // A picture that came as bytes is not shelved by name; it belongs to this model and gets its
    // image at once.
    auto texture = Texture::awaited(Sampling::mipmaps);
    textures_.deliver(texture, image(folder, picture, tex_max));
    return texture;
}

}  // namespace kv
