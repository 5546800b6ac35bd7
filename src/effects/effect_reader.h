#pragma once

#include <array>
#include <map>
#include <tuple>

#include "effects/effect_data.h"
#include "engine/render/shader.h"
#include "figures/model_reader.h"

namespace kv {

// Reads effects with everything that they are drawn with, on one thread at a time. What several
// effects use is there once, for as long as one of them lives.
class EffectReader {
public:
    explicit EffectReader(const ModelReader& files);

    // Null when there is nothing to be seen.
    std::shared_ptr<const EffectData> read(const std::string& name);

    struct Model {
        MeshPtr mesh;
        TexturePtr texture;  // null without one
    };
    std::shared_ptr<const Model> model(const std::string& path);  // null without a mesh

    // A material of each kind that particles can have: their programs are all there will be.
    const std::vector<MaterialPtr>& samples() const { return samples_; }

private:
    bool dress(EmitterData& emitter);  // false: a file is missing
    bool dress_vmesh(EmitterData& emitter);
    TexturePtr texture(const std::string& path);
    MaterialPtr sprite_material(FxBlend blend, const TexturePtr& texture, Vec2 grid,
                                bool two_sided = true);
    MaterialPtr mesh_material(const EmitterData& emitter, const TexturePtr& texture);

    // By blend; the second ones are two-sided.
    using Shaders = std::array<std::array<ShaderPtr, 2>, 6>;
    static Shaders all_sprite_shaders();

    const ModelReader files_;
    const Shaders shaders_ = all_sprite_shaders();
    const std::shared_ptr<const Value> lights_;  // path of a mesh -> graph of its material
    std::vector<MaterialPtr> samples_;

    std::map<std::string, std::weak_ptr<const Texture>> textures_;
    std::map<std::string, std::weak_ptr<const Model>> models_;
    std::map<std::tuple<const Shader*, const Texture*, float, float>, std::weak_ptr<Material>>
        materials_;
};

}  // namespace kv
