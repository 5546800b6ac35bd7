/*
 * Turns a look, or a shader's initial values, into the uniform block and texture pages that a draw
 * reads. `set_look` picks a shader by the look's rules and filled texture slots and lists the
 * values in that shader's parameter order; `set` exchanges one of them. Both only raise
 * `changed_`, and `upload` does the work for the card later, so it has to run before `block` and
 * `pages` are read.
 */
#include "engine/render/material.h"

#include <fmt/format.h>

#include <algorithm>
#include <cassert>
#include <cstring>
#include <map>
#include <mutex>

#include "engine/render/surface_shader.h"

namespace kv {
namespace {

// A texture is part of a page: `_part` holds its corner in xy and its size in zw, so (0.5, 0,
// 0.25, 0.25) puts uv (1, 1) at (0.75, 0.25). In `bent` both axes share the scale of the longer
// one, which keeps their proportion, and 1e-20 keeps the root finite where uv does not change.
constexpr const char* STANDARD = R"(
vec4 look(sampler2D map, vec4 part, vec2 uv) { return texture(map, part.xy + uv * part.zw); }

#ifdef HAS_normal_map
// The map's axes follow from how the coordinates change across the screen.
vec3 bent(vec3 normal, vec3 place, vec2 uv, vec3 by) {
    vec3 px = dFdx(place), py = dFdy(place);
    vec2 ux = dFdx(uv), uy = dFdy(uv);
    vec3 across = cross(py, normal), along = cross(normal, px);
    vec3 t = across * ux.x + along * uy.x;
    vec3 b = across * ux.y + along * uy.y;
    float scale = inversesqrt(max(max(dot(t, t), dot(b, b)), 1e-20));
    return normalize(mat3(t * scale, b * scale, normal) * (by * 2.0 - 1.0));
}
#endif

void fragment(Frag f, inout Surface s) {
    vec4 c = albedo * f.colour;
#ifdef HAS_albedo_map
    c *= look(albedo_map, albedo_map_part, f.uv);
#endif
    s.colour = c.rgb;
    s.alpha = c.a;
    s.emission = emission;
#ifdef HAS_emission_map
    s.emission *= look(emission_map, emission_map_part, f.uv).rgb;
#endif
#ifdef HAS_normal_map
    s.normal = bent(f.normal, f.position, f.uv, look(normal_map, normal_map_part, f.uv).xyz);
#endif
#ifdef GLOSS
    s.roughness = roughness;
    s.metallic = metallic;
#ifdef HAS_orm_map
    vec3 orm = look(orm_map, orm_map_part, f.uv).rgb;
    s.colour *= orm.r;
    s.roughness *= orm.g;
    s.metallic *= orm.b;
#endif
#ifdef HAS_roughness_map
    s.roughness *= look(roughness_map, roughness_map_part, f.uv).g;
#endif
#ifdef HAS_metallic_map
    s.metallic *= look(metallic_map, metallic_map_part, f.uv).b;
#endif
#endif
}
)";

// In the order of `StandardLook::Slot`, which indexes it. The same name makes the HAS_ define and
// the texture parameter.
constexpr const char* MAPS[StandardLook::SLOTS]{"albedo_map", "emission_map",  "normal_map",
                                                "orm_map",    "roughness_map", "metallic_map"};

// Maps multiply the plain values, so a roughness map counts even when the roughness itself is 1.
bool has_gloss(const StandardLook& look) {
    return look.roughness < 1 || look.metallic > 0 || look.textures[StandardLook::ORM] ||
           look.textures[StandardLook::ROUGHNESS] || look.textures[StandardLook::METALLIC];
}

// One for all looks with the same rules and kinds of textures.
ShaderPtr shader_for(const StandardLook& look) {
    static std::mutex mutex;
    // Weak, so a shader goes with its last user and is made again when next asked for.
    static std::map<std::pair<std::string, SurfaceRules>, std::weak_ptr<const Shader>> shaders;

    std::string defines = has_gloss(look) ? "#define GLOSS\n" : "";
    std::vector<Shader::Parameter> parameters{
        {"albedo", Vec4(1)}, {"emission", Vec3(0)}, {"roughness", 1.0f}, {"metallic", 0.0f}};
    for (int slot = 0; slot < StandardLook::SLOTS; ++slot)
        if (look.textures[slot]) {
            defines += fmt::format("#define HAS_{}\n", MAPS[slot]);
            parameters.push_back({MAPS[slot], TexturePtr{}});
        }
    // Held while the shader is made too, so that two threads with the same look get one shader.
    std::lock_guard lock(mutex);
    auto& known = shaders[{defines, look.rules}];
    ShaderPtr shader = known.lock();
    if (!shader)
        known = shader =
            std::make_shared<Shader>("", defines + STANDARD, std::move(parameters), look.rules);
    return shader;
}

}  // namespace

Material::Material(ShaderPtr shader) : shader_(std::move(shader)) {
    for (const auto& parameter : shader_->parameters) values_.push_back(parameter.initial);
}

void Material::set_look(const StandardLook& look) {
    look_ = look;
    shader_ = shader_for(look);
    const Colour glow = look.emission;
    // Must follow the parameter order of `shader_for`: four plain values, then one texture for
    // each filled slot. With only NORMAL and ORM filled, these land at places 4 and 5.
    values_ = {Vec4(look.albedo.r, look.albedo.g, look.albedo.b, look.albedo.a),
               Vec3(glow.r, glow.g, glow.b) * look.emission_energy, look.roughness, look.metallic};
    for (const TexturePtr& texture : look.textures)
        if (texture) values_.emplace_back(texture);
    changed_ = true;
}

// `look_` does not follow: `look` still answers what `set_look` was given.
void Material::set(std::string_view parameter, Shader::Value value) {
    const auto found = std::ranges::find(shader_->parameters, parameter, &Shader::Parameter::name);
    assert(found != shader_->parameters.end() && found->initial.index() == value.index());
    values_[found - shader_->parameters.begin()] = std::move(value);
    changed_ = true;
}

void Material::upload(Gpu& gpu, Textures& textures) const {
    if (!changed_) return;
    // Lowered before the loop, which may raise it again.
    changed_ = false;
    pages_.clear();
    const auto layout = surface_shader::block_of(*shader_);
    Bytes bytes(layout.size);
    for (std::size_t i = 0; i < values_.size(); ++i) {
        const auto store = [&](const auto& value) {
            std::memcpy(&bytes[layout.offsets[i]], &value, sizeof value);
        };
        const auto* texture = std::get_if<TexturePtr>(&values_[i]);
        if (!texture) {
            std::visit(store, values_[i]);
            continue;
        }
        const auto place = *texture ? textures.find(**texture) : std::nullopt;
        // A missing texture gets an entry too, so the pages stay in step with the texture
        // parameters.
        pages_.push_back(place ? place->page : nullptr);
        store(place ? place->part : Rect{{0, 0}, {1, 1}});
        // A texture without a place yet makes the next `upload` try again; an empty parameter is
        // not waited for.
        changed_ |= *texture && !place;
    }
    assert(pages_.size() <= surface_shader::MOST_TEXTURES);
    if (bytes.empty()) return;
    if (block_.size != bytes.size()) block_ = gpu.make_buffer(bytes.size());
    gpu.write(block_, 0, bytes);
}

}  // namespace kv
