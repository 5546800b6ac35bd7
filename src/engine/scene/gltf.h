#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/bytes.h"
#include "engine/base/result.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"

namespace kv {

class Node3D;

struct GltfPicture {
    ByteView file;        // encoded; empty when it lies outside
    std::string name;     // or its address
    bool shines = false;  // it tells how much light a surface gives
};

struct GltfHooks {
    // Gives the texture for a picture; null: none. Left out: pictures inside are decoded at once.
    std::function<TexturePtr(const GltfPicture&)> texture;
    Mesh::Copy copy = Mesh::Copy::always;  // `bake_posed` needs the arrays, the ground does not
};

// Reads a model from a glTF file with everything inside, binary or text, on any thread. Its nodes
// stand below the result under their names and in their order, except that joints become bones of
// one skeleton and skinned meshes its children; its clips belong to an AnimationPlayer below the
// result. `copy_of` gives instances.
Result<std::unique_ptr<Node3D>> import_gltf(ByteView file, const GltfHooks& hooks = {});

}  // namespace kv
