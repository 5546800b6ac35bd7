#pragma once

#include <memory>
#include <string>

#include "engine/render/texture.h"

namespace kv {

class Engine;
class Node3D;

// Readers of the files of figures. Any thread; a worker may have to wait until the graphics card
// has taken what others have read. Null when a file is missing or damaged.
std::shared_ptr<const Node3D> read_model(Engine& engine, const std::string& path);
TexturePtr read_texture(Engine& engine, const std::string& path);
// Into a texture that is awaited: a grey one when the file is missing or damaged.
void deliver_picture(Engine& engine, const std::string& path, std::shared_ptr<Texture> texture);

}  // namespace kv
