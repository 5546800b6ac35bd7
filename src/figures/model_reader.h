#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "engine/base/bytes.h"
#include "engine/files/block_image.h"
#include "engine/render/texture.h"

namespace kv {

class Assets;
class Node3D;
class Textures;
class Value;

// Reads the files of figures. Any thread; a worker may have to wait until the graphics card has
// taken what others have read.
class ModelReader {
public:
    ModelReader(const Assets& assets, Textures& textures) : assets_(assets), textures_(textures) {}

    // Null when a file is missing or damaged.
    std::shared_ptr<const Node3D> model(const std::string& path) const;
    TexturePtr texture(const std::string& path) const;
    std::shared_ptr<const Value> table(const std::string& path) const;  // holds null then

    // Grey when the file is missing or damaged.
    void fill(std::shared_ptr<Texture> awaited, const std::string& path) const;

private:
    TexturePtr embedded(ByteView file, const std::string& model) const;
    TexturePtr delivered(TextureImage image) const;

    const Assets& assets_;
    Textures& textures_;

    // Clothes of one cut all bring the same picture: by its size and hash.
    struct Embedded {
        std::mutex mutex;
        std::map<std::pair<std::size_t, std::size_t>, std::weak_ptr<const Texture>> pictures;
    };
    std::shared_ptr<Embedded> embedded_ = std::make_shared<Embedded>();
};

}  // namespace kv
