#pragma once

#include <span>
#include <vector>

#include "engine/render/mesh.h"
#include "engine/render/texture.h"
#include "engine/scene/node3d.h"

namespace kv {

class Sprite3D;
struct VisualState;

// What shows that something has hold of a character: a few pictures on their way around the head or
// through the air, or a ring on the ground.
struct SignKind {
    const char* key;
    enum Way : std::uint8_t { circles, rises, falls, hovers, lies } way;
    const char* picture;  // the contents of an SVG, 32 by 32; nothing for what lies
    int count = 1;
    float size = 0.05f;  // scene units
    double seconds = 2;  // that each takes for its way
    Colour colour;

    bool (*applies)(const VisualState& state);
};
std::span<const SignKind> all_signs();

// What all signs of a kind share.
struct SignLook {
    TexturePtr picture;
    MaterialPtr ring;

    explicit SignLook(const SignKind& kind);
};

class StateSign : public Node3D {
public:
    // Heights are those of the character, in its space.
    StateSign(const SignKind& kind, const SignLook& look, float feet, float height);

    void ready() override;
    void update(double dt) override;

private:
    void place(Sprite3D& sprite, float share, float number) const;

    const SignKind& kind_;
    const float feet_, height_;
    std::vector<Sprite3D*> sprites_;
    double age_ = 0;
};

}  // namespace kv
