#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/render/shader.h"
#include "engine/render/textures.h"

namespace kv {

// What most surfaces look like. Any texture may be missing.
struct StandardLook {
    // `ORM` has occlusion, roughness and metal in red, green and blue.
    enum Slot : std::uint8_t { ALBEDO, EMISSION, NORMAL, ORM, ROUGHNESS, METALLIC, SLOTS };

    std::array<TexturePtr, SLOTS> textures;
    Colour albedo;
    Colour emission = BLACK;
    float emission_energy = 1;
    float roughness = 1, metallic = 0;
    SurfaceRules rules;
};

// The look of a surface: a shader and values for its parameters. Made on any thread, changed on the
// main thread.
class Material {
public:
    explicit Material(const StandardLook& look) { set_look(look); }
    explicit Material(ShaderPtr shader);

    const StandardLook* look() const { return look_ ? &*look_ : nullptr; }
    void set_look(const StandardLook& look);

    // The value must be of the same kind as the parameter's initial one.
    void set(std::string_view parameter, Shader::Value value);
    const std::vector<Shader::Value>& values() const { return values_; }
    const ShaderPtr& shader() const { return shader_; }

    int priority = 0;  // among blended surfaces: low ones are drawn first

    // --- for the renderer; main thread ---

    // Brings what has changed to the card.
    void upload(Gpu& gpu, Textures& textures) const;
    const GpuBuffer& block() const { return block_; }
    const std::vector<const GpuTexture*>& pages() const { return pages_; }  // null while awaited

private:
    ShaderPtr shader_;
    std::vector<Shader::Value> values_;
    std::optional<StandardLook> look_;

    mutable bool changed_ = true;  // or one of its textures is awaited
    mutable GpuBuffer block_;
    mutable std::vector<const GpuTexture*> pages_;
};

}  // namespace kv
