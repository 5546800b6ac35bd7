#pragma once

#include <array>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/render/texture.h"

namespace kv {

// How a surface stands to light, depth and what lies behind it.
struct SurfaceRules {
    Blend blend = Blend::off;  // off: solid
    bool cut_out = false;      // solid where alpha is at least a half, else nothing
    bool lit = true;
    bool fog = true;
    bool depth_test = true;
    bool depth_write = true;
    bool two_sided = false;
    bool casts_shadow = true;

    friend auto operator<=>(const SurfaceRules&, const SurfaceRules&) = default;
};

// A program on its way to the graphics card.
struct SurfaceProgram {
    enum class State : std::uint8_t { building, ready, broken } state = State::building;
    GpuProgram program;
};

// The part of a program that a kind of material brings along: text made at run time, shared by its
// materials, built when it is first drawn. Two functions in GLSL ES 3.00, either of which may be
// missing, with whatever they need before them:
//
//     void vertex(inout Vertex v)
//     void fragment(Frag f, inout Surface s)
//
// A vertex has position, normal, uv, colour, custom and extra; a surface has colour, alpha,
// emission, normal, roughness and metallic.
//
// They read the parameters by name, `seconds` (game time, starts again at 3600) and `eye`, the
// place of the camera. `colour` is the corner's times the instance's; `custom` are four numbers of
// the instance; what `vertex` puts into `extra` reaches `fragment`. A texture "tex" may share a
// page with others unless its sampling is `mipmaps`: `tex_part` is its start and size there.
class Shader {
public:
    using Value = std::variant<float, Vec2, Vec3, Vec4, TexturePtr>;
    struct Parameter {
        std::string name;
        Value initial;
    };

    Shader(std::string vertex, std::string fragment, std::vector<Parameter> parameters,
           const SurfaceRules& rules)
        : vertex(std::move(vertex)),
          fragment(std::move(fragment)),
          parameters(std::move(parameters)),
          rules(rules) {}

    const std::string vertex, fragment;
    const std::vector<Parameter> parameters;
    const SurfaceRules rules;

private:
    friend class Programs;
    // By variant; shared by shaders with the same text. Main thread.
    mutable std::array<std::shared_ptr<SurfaceProgram>, 5> programs_;
};
using ShaderPtr = std::shared_ptr<const Shader>;

}  // namespace kv
