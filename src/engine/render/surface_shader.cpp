/*
 * Puts together the GLSL text of a surface's program from fixed parts of the engine and the two
 * functions that a shader brings along. The rules and the variant become #defines at the head,
 * which switch pieces of the fixed parts on and off. The shader's parameters become a uniform
 * block and samplers; `block_of` works out where each lies in that block, so it and
 * `parameters_text` must go through them in the same order and with the same types.
 */
#include "engine/render/surface_shader.h"

#include <fmt/format.h>

namespace kv::surface_shader {
namespace {

// What belongs to the engine starts with kv_, so that any other name is free.
constexpr const char* VIEW = R"(
layout(std140) uniform kv_View {
    mat4 kv_projection;
    mat4 kv_sun;
    vec4 kv_eye;
    vec4 kv_ahead;
    vec4 kv_ambient;
    vec4 kv_fog;
    vec4 kv_to_light[2];
    vec4 kv_light[2];
    vec4 kv_lamp_at[4];
    vec4 kv_lamp[4];
};
#define eye kv_eye.xyz
#define seconds kv_eye.w
)";

// `kv_row_x` to `kv_row_z` are the upper three rows of a matrix; the last, 0 0 0 1, is implied. A
// dot product with each row gives one coordinate in the world.
constexpr const char* VERTEX_START = R"(
layout(location = 0) in vec3 kv_position;
layout(location = 1) in vec4 kv_normal;
layout(location = 2) in vec2 kv_coordinates;
layout(location = 3) in vec4 kv_corner_colour;
layout(location = 4) in vec4 kv_joints;
layout(location = 5) in vec4 kv_weights;
layout(location = 6) in vec4 kv_row_x;
layout(location = 7) in vec4 kv_row_y;
layout(location = 8) in vec4 kv_row_z;
layout(location = 9) in vec4 kv_tint;
layout(location = 10) in vec4 kv_numbers;
layout(location = 11) in float kv_first_bone;

struct Vertex {
    vec3 position;
    vec3 normal;
    vec2 uv;
    vec4 colour;
    vec4 custom;
    vec4 extra;
};
)";

// Goes into both stages, with `kv_between` defined as `out` in the first and `in` in the second,
// so the two sides can't drift apart. The `flat` ones are not blended between corners.
constexpr const char* BETWEEN = R"(
kv_between vec3 kv_place;
kv_between vec3 kv_way_out;
kv_between vec2 kv_uv;
kv_between vec4 kv_colour;
kv_between vec4 kv_extra;
flat kv_between vec4 kv_custom;
flat kv_between float kv_fade;
)";

// `vertex` runs before the bones, so it sees the unbent mesh. A bone is three texels, the rows of
// its matrix, in a texture 256 wide: bone 100 starts at cell 300, column 44 of row 1. The rows are
// blended by weight before they are applied. `kv_projection` takes places relative to the eye,
// which keeps the numbers small. For the sky, z = w gives the farthest depth after the division.
constexpr const char* VERTEX_END = R"(
#ifdef SKINNED
uniform usampler2D kv_bones;

vec4 kv_bone_row(int cell) {
    return uintBitsToFloat(texelFetch(kv_bones, ivec2(cell & 255, cell >> 8), 0));
}
#endif

void main() {
#ifdef SOLID  // its alpha says how far it has faded away
    vec4 tint = vec4(kv_tint.rgb, 1);
#else
    vec4 tint = kv_tint;
#endif
    Vertex v = Vertex(kv_position, kv_normal.xyz, kv_coordinates, kv_corner_colour * tint,
                      kv_numbers, vec4(0));
    vertex(v);
    vec4 at = vec4(v.position, 1);
#ifdef SKINNED
    vec4 x = vec4(0), y = vec4(0), z = vec4(0);
    for (int i = 0; i < 4; ++i) {
        int cell = int(kv_first_bone + kv_joints[i]) * 3;
        x += kv_bone_row(cell) * kv_weights[i];
        y += kv_bone_row(cell + 1) * kv_weights[i];
        z += kv_bone_row(cell + 2) * kv_weights[i];
    }
    at.xyz = vec3(dot(x, at), dot(y, at), dot(z, at));
    v.normal = vec3(dot(x.xyz, v.normal), dot(y.xyz, v.normal), dot(z.xyz, v.normal));
#endif
    kv_place = vec3(dot(kv_row_x, at), dot(kv_row_y, at), dot(kv_row_z, at));
    kv_way_out = vec3(dot(kv_row_x.xyz, v.normal), dot(kv_row_y.xyz, v.normal),
                      dot(kv_row_z.xyz, v.normal));
    kv_uv = v.uv;
    kv_colour = v.colour;
    kv_extra = v.extra;
    kv_custom = v.custom;
    kv_fade = kv_tint.a;
    gl_Position = kv_projection * vec4(kv_place - eye, 1);  // exact far from the origin, too
#ifdef SKY  // behind everything, however near its box is
    gl_Position.z = gl_Position.w;
#endif
}
)";

constexpr const char* FRAGMENT_START = R"(
out vec4 kv_result;

struct Frag {
    vec3 position;
    vec3 normal;
    vec2 uv;
    vec4 colour;
    vec4 custom;
    vec4 extra;
};
struct Surface {
    vec3 colour;
    float alpha;
    vec3 emission;
    vec3 normal;
    float roughness;
    float metallic;
};
)";

constexpr const char* LIGHT = R"(
uniform sampler2DShadow kv_sun_map;

// How much of the sun reaches a place: a soft edge from four smooth looks into the map.
float kv_sunlight(vec3 place, vec3 normal) {
    if (kv_ahead.w == 0.0) return 1.0;
#ifdef CASTS_SHADOW  // but not on itself, however coarse the map is
    float slope = 1.0 - max(dot(normal, kv_to_light[0].xyz), 0.0);
    place += kv_light[0].w * (normal * 2.0 * slope + kv_to_light[0].xyz * (1.0 + 3.0 * slope));
#endif
    vec3 p = (kv_sun * vec4(place, 1)).xyz;
    vec3 off = abs(p - 0.5);
    if (max(off.x, max(off.y, off.z)) > 0.5) return 1.0;
    vec2 texel = 0.75 / vec2(textureSize(kv_sun_map, 0));
    float sum = 0.0;
    for (int i = 0; i < 4; ++i)
        sum += texture(kv_sun_map, vec3(p.xy + texel * vec2((i & 1) * 2 - 1, (i & 2) - 1), p.z));
    return mix(sum * 0.25, 1.0, smoothstep(0.4, 0.5, max(off.x, off.y)));
}

vec3 kv_shine(Surface s, vec3 to_eye, vec3 to_source, vec3 strength) {
    float facing = max(dot(s.normal, to_source), 0.0);
    float sharpness = exp2(10.0 * (1.0 - s.roughness) + 1.0);
    float gloss = pow(max(dot(s.normal, normalize(to_eye + to_source)), 0.0), sharpness);
    float dull = 1.0 - s.metallic * (1.0 - s.roughness);
    vec3 mirror = mix(vec3(0.04), s.colour, s.metallic) * (sharpness + 8.0) / 25.0;
    return strength * facing * (s.colour * dull + mirror * gloss * (1.0 - s.roughness));
}

vec3 kv_light_up(Surface s, vec3 place, vec3 normal) {
    vec3 to_eye = normalize(eye - place);
    vec3 sum = s.colour * kv_ambient.rgb;
#ifdef SKINNED  // people and beasts stand out from the ground, also at night
    sum += s.colour * 0.12;
#endif
    sum += kv_shine(s, to_eye, kv_to_light[0].xyz, kv_light[0].rgb * kv_sunlight(place, normal));
    sum += kv_shine(s, to_eye, kv_to_light[1].xyz, kv_light[1].rgb);
    for (int i = 0; i < int(kv_to_light[1].w); ++i) {
        vec3 way = kv_lamp_at[i].xyz - place;
        float near = max(1.0 - length(way) / kv_lamp_at[i].w, 0.0);
        sum += kv_shine(s, to_eye, normalize(way), kv_lamp[i].rgb * near * near);
    }
    return sum;
}
)";

// The surface is filled with the plain colour first, so a `fragment` that does nothing still gives
// a result. Emission is added after the light and isn't dimmed by shade, but fog covers both. Fog
// grows along the view direction, not with the true distance: beginning at 20 and full at 120, it
// hides half at 70. A solid surface puts out its fade as alpha in place of `s.alpha`.
constexpr const char* FRAGMENT_END = R"(
void main() {
    vec3 normal = normalize(kv_way_out);
    if (!gl_FrontFacing) normal = -normal;
    Frag f = Frag(kv_place, normal, kv_uv, kv_colour, kv_custom, kv_extra);
    Surface s = Surface(kv_colour.rgb, kv_colour.a, vec3(0), normal, 1.0, 0.0);
    fragment(f, s);
#ifdef CUT_OUT
    if (s.alpha < 0.5) discard;
#endif
#ifdef LIT
    s.colour = kv_light_up(s, kv_place, normal);
#endif
    s.colour += s.emission;
#ifdef FOG
    float ahead = dot(kv_place - eye, kv_ahead.xyz);
    float hidden = (ahead - kv_ambient.w) / (kv_fog.w - kv_ambient.w);
    s.colour = mix(s.colour, FOG, clamp(hidden, 0.0, 1.0));
#endif
#ifdef SOLID
    s.alpha = kv_fade;
#endif
    kv_result = vec4(s.colour, s.alpha);
}
)";

// Colour doesn't matter here, so `fragment` is called for cut-out surfaces alone, to find their
// holes.
constexpr const char* SHADOW_END = R"(
void main() {
#ifdef CUT_OUT
    Surface s = Surface(vec3(1), kv_colour.a, vec3(0), vec3(0), 1.0, 0.0);
    fragment(Frag(kv_place, kv_way_out, kv_uv, kv_colour, kv_custom, kv_extra), s);
    if (s.alpha < 0.5) discard;
#endif
    kv_result = vec4(0);
}
)";

// The colour that a surface takes on deep in the fog: it must leave the fog behind it as it is.
const char* fog_colour(Blend blend) {
    switch (blend) {
        // Adding black changes nothing.
        case Blend::add:
            return "vec3(0)";
        // Colours are already multiplied by alpha here, so the fog's must be too: its share and
        // the fog showing through add up to the plain fog colour.
        case Blend::premul:
            return "kv_fog.rgb * s.alpha";
        // The value at which this blend leaves what is behind unchanged.
        case Blend::multiply:
            return "vec3(0.5)";
        default:
            return "kv_fog.rgb";
    }
}

// A type as the std140 layout places it. A vec3 starts at a multiple of 16 but fills 12 bytes, so
// a float can follow in the remaining 4.
struct Kind {
    const char* name;
    int align, size;  // bytes
};
// In the order of the alternatives of `Shader::Value`, whose index picks the entry. The last is
// for textures: what the block holds for them is the vec4 with their part of the page.
constexpr Kind KINDS[]{
    {"float", 4, 4}, {"vec2", 8, 8}, {"vec3", 16, 12}, {"vec4", 16, 16}, {"vec4", 16, 16}};

std::string parameters_text(const Shader& shader) {
    std::string block, textures;
    for (const auto& [name, initial] : shader.parameters) {
        const bool is_texture = std::holds_alternative<TexturePtr>(initial);
        // Samplers can't stand in a uniform block. A texture "tex" becomes a sampler `tex` outside
        // and a `vec4 tex_part` inside.
        if (is_texture) textures += fmt::format("uniform sampler2D {};\n", name);
        block +=
            fmt::format("{} {}{};\n", KINDS[initial.index()].name, name, is_texture ? "_part" : "");
    }
    // GLSL doesn't allow a block without members.
    if (block.empty()) return {};
    return fmt::format("layout(std140) uniform kv_Material {{\n{}}};\n{}", block, textures);
}

}  // namespace

// For float, vec3, float and vec2 the offsets are 0, 16, 28 and 32. The end, 40, is rounded up to
// 48, as the whole block is a multiple of 16. Without parameters the size is 0.
Block block_of(const Shader& shader) {
    Block block;
    for (const auto& parameter : shader.parameters) {
        const Kind& kind = KINDS[parameter.initial.index()];
        // Rounds up to the next multiple of the alignment: 4 becomes 16 for a vec3.
        block.size = (block.size + kind.align - 1) / kind.align * kind.align;
        block.offsets.push_back(block.size);
        block.size += kind.size;
    }
    block.size = (block.size + 15) / 16 * 16;
    return block;
}

ProgramText program(const Shader& shader, int variant) {
    const SurfaceRules& rules = shader.rules;
    // A shadow has no use for light, so its text leaves out LIGHT and the map of the sun.
    const bool lit = rules.lit && !(variant & SHADOW);
    std::string start;
    const auto define = [&](bool on, const char* name) {
        if (on) start += fmt::format("#define {}\n", name);
    };
    define((variant & SKINNED) != 0, "SKINNED");
    // Compared as a whole, whereas SKINNED and SHADOW are tested as bits.
    define(variant == SKY, "SKY");
    define(rules.blend == Blend::off, "SOLID");
    define(rules.cut_out, "CUT_OUT");
    define(lit, "LIT");
    define(rules.casts_shadow, "CASTS_SHADOW");
    // FOG is both a switch and the expression put in its place. That may name `s`, so it can be
    // used only where the surface is at hand.
    if (rules.fog) start += fmt::format("#define FOG {}\n", fog_colour(rules.blend));
    start += VIEW + parameters_text(shader);

    // The fixed `main` calls both functions, so a missing one is replaced by one that does
    // nothing.
    const std::string vertex =
        shader.vertex.empty() ? "void vertex(inout Vertex v) {}" : shader.vertex;
    const std::string fragment =
        shader.fragment.empty() ? "void fragment(Frag f, inout Surface s) {}" : shader.fragment;
    ProgramText text;
    text.vertex = "#define kv_between out\n" + start + VERTEX_START + BETWEEN + "#line 1\n" +
                  vertex + VERTEX_END;
    text.fragment = "#define kv_between in\n" + start + FRAGMENT_START + BETWEEN + "#line 1\n" +
                    fragment + (lit ? LIGHT : "") + (variant & SHADOW ? SHADOW_END : FRAGMENT_END);
    for (const auto& [name, initial] : shader.parameters)
        if (std::holds_alternative<TexturePtr>(initial)) text.textures.push_back(name);
    // The engine's two follow the shader's own and are listed for every variant, also where the
    // text doesn't declare them. So is `kv_Material` below, even without parameters.
    text.textures.insert(text.textures.end(), {"kv_sun_map", "kv_bones"});
    text.blocks = {"kv_View", "kv_Material"};
    return text;
}

}  // namespace kv::surface_shader
