/*
 * Reads models and pictures straight from the engine's files and hands the pictures on to the
 * graphics side. A texture is created as awaited and its image delivered in the next step, also
 * for pictures inside a model. A model gets a cloth shape as extra data when a fitting table lies
 * beside it.
 */
#include "figures/model_files.h"

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"
#include "engine/scene/gltf.h"
#include "figures/cloth.h"

namespace kv {
namespace {

constexpr std::size_t LARGEST = 64 << 20;  // bytes
constexpr int LONGEST_EDGE = 512;          // pixels

Image picture_of(ByteView file) {
    const auto image = decode_image(file);
    return image ? image->limited(LONGEST_EDGE) : Image();
}

TexturePtr texture_of(Engine& engine, ByteView file) {
    Image image = picture_of(file);
    // A damaged picture ends here, before a texture is made that nothing would fill.
    if (image.empty()) return nullptr;
    auto texture = Texture::awaited(Sampling::mipmaps);
    engine.graphics.textures.deliver(texture, std::move(image));
    return texture;
}

}  // namespace

TexturePtr read_texture(Engine& engine, const std::string& path) {
    const auto file = engine.files.read(path, LARGEST);
    return file ? texture_of(engine, *file) : nullptr;
}

void deliver_picture(Engine& engine, const std::string& path, std::shared_ptr<Texture> texture) {
    const auto file = engine.files.read(path, LARGEST);
    // Delivers even an empty image, as somebody already holds this texture and awaits it.
    engine.graphics.textures.deliver(std::move(texture), file ? picture_of(*file) : Image());
}

std::shared_ptr<const Node3D> read_model(Engine& engine, const std::string& path) {
    const auto file = engine.files.read(path, LARGEST);
    if (!file) return nullptr;
    auto model = import_gltf(*file, {.texture = [&](const GltfPicture& picture) {
        return texture_of(engine, picture.file);
    }});
    if (!model) {
        log::warn("glTF не загружен: {}: {}", path, model.error());
        return nullptr;
    }
    // The table's name follows the model's: cape.glb leads to cape.cloth.json.
    const std::string cloth = path.substr(0, path.rfind('.')) + ".cloth.json";
    const auto* skeleton = (*model)->find_below<Skeleton>();
    // The table is optional: a model without one, or without a skeleton, comes back as it is.
    if (const std::string text = engine.files.read_text(cloth, LARGEST);
        !text.empty() && skeleton) {
        if (auto shape = ClothShape::from(parse_json(text, cloth), *skeleton))
            (*model)->set_extra(std::move(*shape));
        else
            log::warn("ткань не подходит к модели: {}", cloth);
    }
    return std::move(*model);
}

}  // namespace kv
