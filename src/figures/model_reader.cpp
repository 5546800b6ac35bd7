/*
 * Turns asset paths into models, textures and tables; pictures inside models are shared between
 * models by size and hash. The map of these holds weak pointers, so a texture lives only as long
 * as somebody else holds it.
 */
#include "figures/model_reader.h"

#include "core/assets.h"
#include "engine/base/log.h"
#include "engine/files/image_codec.h"
#include "engine/render/textures.h"
#include "engine/scene/gltf.h"
#include "figures/cloth.h"

namespace kv {
namespace {

constexpr int LONGEST_EDGE = 512;  // of a picture, in pixels

}  // namespace

std::shared_ptr<const Node3D> ModelReader::model(const std::string& path) const {
    const Bytes file = assets_.bytes(path);
    if (file.empty()) return nullptr;
    auto model = import_gltf(file, {.texture = [&](const GltfPicture& picture) {
                                 return embedded(picture.file, path);
                             }});
    if (!model) {
        log::warn("glTF не загружен: {}: {}", path, model.error());
        return nullptr;
    }
    const std::string cloth = path.substr(0, path.rfind('.')) + ".cloth.json";
    const auto* skeleton = (*model)->find_below<Skeleton>();
    if (const auto plan = table(cloth); !plan->is_null() && skeleton) {
        if (auto shape = ClothShape::from(*plan, *skeleton))
            (*model)->set_extra(std::move(*shape));
        else
            log::warn("ткань не подходит к модели: {}", cloth);
    }
    return std::move(*model);
}

TexturePtr ModelReader::texture(const std::string& path) const {
    return delivered(assets_.texture_image(path, LONGEST_EDGE));
}

std::shared_ptr<const Value> ModelReader::table(const std::string& path) const {
    return std::make_shared<const Value>(assets_.json(path));
}

TexturePtr ModelReader::embedded(ByteView file, const std::string& model) const {
    auto& [mutex, pictures] = *embedded_;
    const std::pair key(file.size(), std::hash<std::string_view>()(text_of(file)));
    {
        // The lock is let go before decoding, so that one slow picture doesn't stop other threads.
        // Two of them may then decode the same picture; each gets a texture of its own, and the
        // map keeps the later one.
        std::lock_guard lock(mutex);
        const auto known = pictures.find(key);
        // An entry whose texture has died counts as unknown, and the picture is read again.
        if (known != pictures.end())
            if (auto texture = known->second.lock()) return texture;
    }
    const Image image = read_image(file, model);
    if (image.empty()) return nullptr;
    TexturePtr texture = delivered({image.limited(LONGEST_EDGE)});
    std::lock_guard lock(mutex);
    // Dead entries are cleared at each insertion, else the map would grow with the pictures of
    // models long gone.
    std::erase_if(pictures, [](const auto& entry) { return entry.second.expired(); });
    pictures[key] = texture;
    return texture;
}

TexturePtr ModelReader::delivered(TextureImage image) const {
    // An empty image gives null here, while fill passes it on, since its texture is already
    // awaited.
    if (image.empty()) return nullptr;
    auto texture = Texture::awaited(Sampling::mipmaps);
    textures_.deliver(texture, std::move(image));
    return texture;
}

void ModelReader::fill(std::shared_ptr<Texture> awaited, const std::string& path) const {
    textures_.deliver(std::move(awaited), assets_.texture_image(path, LONGEST_EDGE));
}

}  // namespace kv
