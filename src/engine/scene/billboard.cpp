#include "engine/scene/billboard.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/base/tree.h"
#include "engine/render/shapes.h"

namespace kv {
namespace {

// The place on the page comes with each instance, so that many pictures share a material.
ShaderPtr make_shader(bool depth_test) {
    return std::make_shared<Shader>(
        R"(void vertex(inout Vertex v) {
            vec2 end = v.custom.xy + v.custom.zw;
            v.extra = vec4(min(v.custom.xy, end), max(v.custom.xy, end));
            v.uv = v.custom.xy + v.uv * v.custom.zw;
        })",
        // From afar a pixel shows the mean of all that lies below it, or letters turn into noise.
        R"(void fragment(Frag f, inout Surface s) {
            vec2 across = dFdx(f.uv) * 0.25, down = dFdy(f.uv) * 0.25;
            vec4 sum = vec4(0);
            for (int i = 0; i < 16; ++i) {
                vec2 at = f.uv + across * (float(i & 3) - 1.5) + down * (float(i >> 2) - 1.5);
                vec4 c = texture(page, clamp(at, f.extra.xy, f.extra.zw));
                sum += vec4(c.rgb * c.a, c.a);
            }
            s.colour = sum.rgb / max(sum.a, 0.001) * f.colour.rgb;
            s.alpha = sum.a / 16.0 * f.colour.a;
        })",
        std::vector<Shader::Parameter>{{"page", TexturePtr{}}},
        SurfaceRules{.blend = Blend::mix,
                     .lit = false,
                     .fog = false,
                     .depth_test = depth_test,
                     .depth_write = false,
                     .two_sided = true,
                     .casts_shadow = false});
}

// One for each page, priority and rule, as long as somebody holds it. Any texture of the page
// stands for it.
MaterialPtr material_for(const TexturePtr& texture, const GpuTexture* page, int priority,
                         bool depth_test) {
    static std::map<std::tuple<const GpuTexture*, int, bool>, std::weak_ptr<Material>> materials;
    static std::weak_ptr<const Shader> shaders[2];
    if (const auto found = materials.find({page, priority, depth_test}); found != materials.end())
        if (auto material = found->second.lock()) return material;
    std::erase_if(materials, [](const auto& entry) { return entry.second.expired(); });
    ShaderPtr shader = shaders[depth_test].lock();
    if (!shader) shaders[depth_test] = shader = make_shader(depth_test);
    auto material = std::make_shared<Material>(shader);
    material->set("page", texture);
    material->priority = priority;
    materials[{page, priority, depth_test}] = material;
    return material;
}

}  // namespace

void Billboard::set_offset(Vec2 offset) {
    if (offset == offset_) return;
    offset_ = offset;
    looks_changed();  // what stands below moves along
}

Box3 Billboard::box() const { return {Vec3(-reach_), Vec3(reach_)}; }

void Billboard::content_changed() {
    recorded_ = false;
    on_changed();
}

// Answers false while one of the pictures is awaited.
bool Billboard::record() {
    std::vector<Part> parts;
    const bool depth_test = draw(parts);
    sheets_.clear();
    pictures_.clear();
    reach_ = 0;
    bool complete = true;
    for (const Part& part : parts) {
        const auto place = service<Textures>().find(*part.texture);
        complete &= place.has_value();
        if (!place) continue;
        pictures_.push_back(part.texture);
        const auto material = material_for(part.texture, place->page, part.priority, depth_test);
        auto sheet = std::ranges::find(sheets_, material, &Sheet::material);
        if (sheet == sheets_.end()) sheet = sheets_.insert(sheet, {material, {}});
        const Vec2 centre = part.area.centre(), half = part.area.size * 0.5f;
        sheet->instances.push_back(
            {{half.x, 0, 0, centre.x},
             {0, half.y, 0, -centre.y},
             {0, 0, 1, 0},
             part.colour,
             {place->part.at.x, place->part.at.y, place->part.size.x, place->part.size.y}});
        reach_ = std::max(reach_, glm::length(glm::abs(centre) + half));
    }
    return complete;
}

// New letters take their time: when a crowd appears at once, some get their names a little later.
void Billboard::record_in_turn() {
    constexpr int MOST_US = 4000;  // a frame, for all of them
    static std::int64_t frame = 0, spent_us = 0;
    const Clock& clock = service<Clock>();
    const std::int64_t start_us = clock.us();
    if (std::exchange(frame, clock.frame()) != clock.frame()) spent_us = 0;
    if (spent_us >= MOST_US) return;
    recorded_ = record();
    spent_us += clock.us() - start_us;
}

Vec3 Billboard::anchor(const Eye& eye) const {
    const Mat3& plane = eye.place.basis;
    if (const auto* below = dynamic_cast<const Billboard*>(parent()))
        return below->anchor(eye) + plane * (position() + Vec3(offset_, 0));
    return world_position() + plane * Vec3(offset_, 0);
}

void Billboard::show(std::vector<Drawable>& out, const Eye& eye) {
    if (!recorded_) record_in_turn();
    if (!recorded_) on_changed();  // in the next frame again
    if (!quad_) quad_ = shapes::quad();
    const float scale = glm::length(world_place().basis[1]);
    const Transform3 place{eye.place.basis * scale, anchor(eye)};
    const Vec3 reach(reach_ * scale);
    for (const Sheet& sheet : sheets_)
        out.push_back({.bounds = {place.origin - reach, place.origin + reach},
                       .mesh = quad_.get(),
                       .material = sheet.material.get(),
                       .place = place,
                       .instances = &sheet.instances});
}

}  // namespace kv
