/*
 * Reads the JSON of an effect and gives back EffectData whose emitters already hold their meshes
 * and materials. read() parses each emitter and hands it to dress(), which goes one of three ways:
 * a mesh with frames, a mesh out of a model, or a quad with a picture. Textures, models and sprite
 * materials pass through weak caches, so they last only while something outside holds them. Sprite
 * shaders are made once, with the reader, and are picked by blend and by sides.
 */
#include "effects/effect_reader.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/render/material.h"
#include "engine/render/shapes.h"
#include "engine/scene/mesh_node.h"
#include "figures/model_reader.h"
#include "figures/shader_builder.h"

namespace kv {
namespace {

const std::string FOLDER = "world:/effects/";

// The numbers of an instance: picture, count of pictures in a circle or 0, whether pictures melt
// into each other, and 0; or for a piece of a beam 0, where its picture starts and ends, and 1.
// Pictures are counted down each column.
constexpr const char* VERTEX = R"(
vec2 part(vec2 uv, float picture) {
    float column = floor((picture + 0.5) / sub.y);
    return (uv + vec2(column, picture - column * sub.y)) / sub;
}
void vertex(inout Vertex v) {
    vec4 n = v.custom;
    if (n.w > 0.5) v.uv.x = mix(n.y, n.z, v.uv.x);
    float picture = floor(n.x), next = picture + 1.0;
    if (n.w < 0.5 && n.y > 0.5) next = mod(next, n.y);
    v.extra = vec4(part(v.uv, next), n.w < 0.5 && n.z > 0.5 ? n.x - picture : 0.0, 0.0);
    v.uv = part(v.uv, picture);
}
)";

// Left open on purpose: all_sprite_shaders() adds the text of a kind and the closing brace.
// extra.z is how far the next picture has melted in, so at 0 the second texture read is skipped.
constexpr const char* FRAGMENT = R"(
void fragment(Frag f, inout Surface s) {
    vec4 t = texture(tex, f.uv), p = f.colour;
    if (f.extra.z > 0.001) t = mix(t, texture(tex, f.extra.xy), f.extra.z);
    vec3 c = t.rgb * p.rgb;
    float a = t.a * p.a;
)";

// What remains of the colour c and the alpha a of a particle p.
struct Kind {
    Blend blend;
    // The last statement of FRAGMENT; it can use c, a, p and s.
    const char* text;
};
constexpr std::array<Kind, 6> KINDS{{
    {Blend::add, "s.colour = c * p.a;"},
    {Blend::mix, "s.colour = c; s.alpha = a;"},
    {Blend::multiply, "s.colour = mix(vec3(0.5), c, a);"},
    {Blend::multiply, "s.colour = 0.5 - 0.5 * clamp(c * p.a, 0.0, 1.0);"},
    {Blend::premul, "s.colour = c * p.a; s.alpha = a;"},
    {Blend::premul,
     "s.colour = clamp(c * p.a, 0.0, 1.0); s.alpha = max(s.colour.r, max(s.colour.g, "
     "s.colour.b));"},
}};

// The node itself is tried before those below it. Null when neither it nor the first MeshNode
// found below has a mesh.
MeshPtr first_mesh(const Node3D& model) {
    if (const auto* node = dynamic_cast<const MeshNode*>(&model); node && node->mesh())
        return node->mesh();
    const auto* below = model.find_below<MeshNode>();
    return below ? below->mesh() : nullptr;
}

// A cache forgets what nobody uses any more when it is asked for something new.
template <class K, class V, class Make>
std::shared_ptr<V> shared(std::map<K, std::weak_ptr<V>>& cache, const K& key, Make make) {
    // An entry can outlive what it points to; then lock() gives null and the value is made anew.
    if (const auto found = cache.find(key); found != cache.end())
        if (auto known = found->second.lock()) return known;
    std::erase_if(cache, [](const auto& entry) { return entry.second.expired(); });
    std::shared_ptr<V> made = make();
    // A failure is not kept, so a missing file is looked for again at the next request.
    if (made) cache[key] = made;
    return made;
}

}  // namespace

EffectReader::Shaders EffectReader::all_sprite_shaders() {
    Shaders shaders;
    for (std::size_t kind = 0; kind < KINDS.size(); ++kind)
        for (const bool two_sided : {false, true})
            shaders[kind][two_sided] = std::make_shared<const Shader>(
                VERTEX, std::string(FRAGMENT) + KINDS[kind].text + "\n}\n",
                std::vector<Shader::Parameter>{{"tex", TexturePtr()}, {"sub", Vec2(1)}},
                SurfaceRules{.blend = KINDS[kind].blend,
                             .lit = false,
                             .fog = false,
                             .depth_write = false,
                             .two_sided = two_sided,
                             .casts_shadow = false});
    return shaders;
}

EffectReader::EffectReader(const ModelReader& files)
    : files_(files), lights_(files.table(FOLDER + "mesh_fx.json")) {
    // These keep the default parameters of their shaders: no texture, and a grid of 1 by 1.
    for (const auto& sides : shaders_)
        for (const ShaderPtr& shader : sides)
            samples_.push_back(std::make_shared<Material>(shader));
}

std::shared_ptr<const EffectData> EffectReader::read(const std::string& name) {
    const auto file = files_.table(fmt::format("{}fx/{}.json", FOLDER, name));
    EffectData effect;
    // An emitter that cannot be parsed or dressed is left out and the others still play.
    for (const Value& entry : (*file)["emitters"].list())
        if (auto emitter = EmitterData::parse(entry); emitter && dress(*emitter))
            effect.emitters.push_back(std::move(*emitter));
    if (effect.emitters.empty()) return nullptr;
    effect.prepivot = (*file)["prepivot"].as_bool();
    const auto number = [&](const char* key) {
        // Clamped before it is narrowed to float: 5000 in the file becomes 1000.
        return static_cast<float>(std::clamp((*file)[key].as_real(), -1000.0, 1000.0));
    };
    effect.speed = number("speed");
    effect.acc = number("acc");
    return std::make_shared<const EffectData>(std::move(effect));
}

// --- what they are drawn with ---

bool EffectReader::dress(EmitterData& emitter) {
    if (emitter.type == EmitterData::vmesh) return dress_vmesh(emitter);
    if (emitter.type == EmitterData::mesh) {
        const auto found = model(emitter.mesh_path);
        if (!found || !found->texture) return false;
        // Since the pointer shares ownership of the Model, the weak entry in models_ stays alive
        // with the emitter, and later effects find it there.
        emitter.meshes = {MeshPtr(found, found->mesh.get())};  // keeps the whole model
        emitter.material = mesh_material(emitter, found->texture);
    } else {
        const TexturePtr picture = texture(emitter.tex);
        if (!picture) return false;
        emitter.meshes = {shapes::quad()};
        emitter.material = sprite_material(*emitter.blend, picture, emitter.tex_grid);
    }
    return true;
}

bool EffectReader::dress_vmesh(EmitterData& emitter) {
    auto mesh = VmeshData::parse(*files_.table(FOLDER + emitter.vmesh_path));
    if (!mesh) return false;
    // The first frame is copied, not moved, because Mesh::frames() below still needs the whole
    // list.
    MeshData data{.positions = mesh->frames.front(), .coordinates = std::move(mesh->coordinates)};
    for (auto& surface : mesh->surfaces) {
        const TexturePtr picture = texture(surface.tex);
        // With mesh_blend each surface keeps its own blend; otherwise the emitter's blend holds
        // for all of them, or mix if it has none.
        const FxBlend blend =
            emitter.mesh_blend ? surface.blend : emitter.blend.value_or(FxBlend::mix);
        // A surface without its picture is dropped; the emitter fails only when no surface is
        // left.
        if (picture)
            data.surfaces.push_back({.indices = std::move(surface.indices),
                                     .material = sprite_material(blend, picture, Vec2(1))});
    }
    if (data.surfaces.empty()) return false;
    const auto frames = Mesh::frames(data, mesh->frames);
    // One mesh for each frame, in the order of the file.
    emitter.meshes.assign(frames.begin(), frames.end());
    return !frames.empty();
}

std::shared_ptr<const EffectReader::Model> EffectReader::model(const std::string& path) {
    return shared(models_, path, [&]() -> std::shared_ptr<const Model> {
        const auto read = files_.model(FOLDER + path);
        const MeshPtr mesh = read ? first_mesh(*read) : nullptr;
        if (!mesh || mesh->surfaces().empty()) return nullptr;
        // Only the first surface is asked for a texture. A model without one is still returned and
        // cached; it is dress() that turns it down.
        const auto& material = mesh->surfaces().front().material;
        const StandardLook* look = material ? material->look() : nullptr;
        return std::make_shared<const Model>(
            Model{mesh, look ? look->textures[StandardLook::ALBEDO] : nullptr});
    });
}

TexturePtr EffectReader::texture(const std::string& path) {
    return shared(textures_, path, [&] { return files_.texture(FOLDER + path); });
}

MaterialPtr EffectReader::sprite_material(FxBlend blend, const TexturePtr& texture, Vec2 grid,
                                          bool two_sided) {
    const ShaderPtr& shader = shaders_[static_cast<std::size_t>(blend)][two_sided];
    // Shader and texture are compared by address, so emitters share a material only if textures_
    // gave them the same object. Whatever is set on it later shows in all of them.
    return shared(materials_, {shader.get(), texture.get(), grid.x, grid.y}, [&] {
        auto material = std::make_shared<Material>(shader);
        material->set("tex", texture);
        // Columns and rows. With a grid of 4 by 2, picture 5 lies in column floor(5.5 / 2) = 2 and
        // row 5 - 2 * 2 = 1.
        material->set("sub", grid);
        return material;
    });
}

// A mesh that shines may have a material of its own.
MaterialPtr EffectReader::mesh_material(const EmitterData& emitter, const TexturePtr& texture) {
    const FxBlend blend = emitter.blend.value_or(FxBlend::mix);
    const Value& graph = (*lights_)[emitter.mesh_path];
    // The graph counts only when the emitter and the graph both say add. Anything else is drawn
    // like a sprite whose texture is a single picture.
    if (blend != FxBlend::add || graph["blend"].text() != "add")
        return sprite_material(blend, texture, Vec2(1), emitter.two_sided);
    // A copy, as lights_ is shared by all emitters and must not take on the sides of this one.
    Value::Map own = graph.map();
    own.set("two", emitter.two_sided || graph["two"].as_bool());
    ShaderBuilder builder;
    builder.vertex_color_mode = true;
    // Not cached: each such emitter gets a material of its own. build() also fills builder.images,
    // so the loop below has to come after it.
    auto material = std::make_shared<Material>(builder.build(own, true, false));
    material->set("base_tex", texture);
    // Image 0 goes to t0, image 1 to t1. What follows the last '|' is cut off: "a/b|c" is read as
    // "a/b". Without a '|', rfind() gives npos and the whole name stays.
    for (std::size_t i = 0; i < builder.images.size(); ++i)
        material->set("t" + std::to_string(i),
                      this->texture(builder.images[i].substr(0, builder.images[i].rfind('|'))));
    return material;
}

}  // namespace kv
