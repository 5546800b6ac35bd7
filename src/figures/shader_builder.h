#pragma once

#include <string>
#include <vector>

#include "engine/render/shader.h"

namespace kv {

class Value;

// Turns the graph of a material, see model_format.md, into a shader. Its parameters are the
// colour "tone", its roughness and metal "gloss", a texture for each of `images`, "t0" and so on,
// and "base_tex" with a base texture.
class ShaderBuilder {
public:
    // For particles and the like: their colour and alpha tell how strong an "add" graph shines, and
    // neither light nor fog changes it.
    bool vertex_color_mode = false;

    std::vector<std::string> images;  // "path|r" repeats, "path|s" stands once

    ShaderPtr build(const Value& graph, bool with_base_texture, bool scissor);

private:
    std::string layer(const Value& layer);
};

}  // namespace kv
