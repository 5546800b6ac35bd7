#pragma once

#include <memory>
#include <string>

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
    TexturePtr delivered(TextureImage image) const;

    const Assets& assets_;
    Textures& textures_;
};

}  // namespace kv
