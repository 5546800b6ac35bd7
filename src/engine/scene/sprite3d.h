#pragma once

#include "engine/scene/billboard.h"

namespace kv {

// A picture in the world, in its own colours whatever the light. Its middle lies at its place.
class Sprite3D : public Billboard {
public:
    struct Look {
        float pixel = 0.01f;  // scene units to each of the picture's
        float width = 0;      // of the whole in scene units, whatever its picture has; 0: see above
        bool depth_test = true;
        int priority = 0;

        friend bool operator==(const Look&, const Look&) = default;
    };

    Sprite3D() = default;
    Sprite3D(TexturePtr texture, const Look& look) : texture_(std::move(texture)), look_(look) {}

    const TexturePtr& texture() const { return texture_; }
    void set_texture(TexturePtr texture);
    const Look& look() const { return look_; }
    void set_look(const Look& look);

    std::unique_ptr<Node> twin() const override;

private:
    bool draw(std::vector<Part>& parts) override;

    TexturePtr texture_;
    Look look_;
};

}  // namespace kv
