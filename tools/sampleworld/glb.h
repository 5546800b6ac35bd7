#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/render/mesh.h"
#include "engine/scene/clip.h"

namespace kv::sample {

// How a surface looks beside the colours of its corners.
struct Paint {
    Colour colour = WHITE, light = BLACK;  // `light` shines by itself
    Bytes picture = {};                    // PNG
    std::string picture_file = {};         // or one beside the model
    bool two_sided = false, glass = false, cut_out = false;
    float roughness = 1, metal = 0;
};

// What a glTF file holds. Meshes with joints hang on the bones.
struct Model {
    struct Part {
        std::string name;
        MeshData mesh;
    };
    std::vector<Bone> bones;
    std::vector<Transform3> to_bones = {};  // from the meshes; empty: as the bones rest
    std::vector<Part> parts;
    std::vector<Clip> clips;             // their targets are numbers of bones
    std::map<std::string, Paint> looks;  // by the names of surfaces
};

Bytes write_glb(const Model& model);

}  // namespace kv::sample
