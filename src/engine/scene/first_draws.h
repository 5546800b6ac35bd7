#pragma once

#include <deque>
#include <set>
#include <string>

#include "engine/render/mesh.h"
#include "engine/render/shader.h"
#include "engine/scene/node3d.h"

namespace kv {

class MeshNode;

// Draws surfaces before they are needed, too small to be seen, since the graphics card builds their
// programs only then: each kind only once. Stands below a world with a camera.
class FirstDraws : public Node3D {
public:
    FirstDraws() { set_updating(true); }

    // What the node shows, or would show with this material.
    void draw(const MeshNode& like, const MaterialPtr& material = {});

    static constexpr int MANY = 4;
    int at_once = 1;  // in a frame; `MANY` while nobody sees the game falter

    int count() const { return static_cast<int>(kinds_.size()); }  // so far
    int waiting() const { return static_cast<int>(queue_.size() + children().size()); }

    void update(double dt) override;

private:
    struct Kind {
        std::string text;  // of the shader, which may be made again
        SurfaceRules rules;
        int format;  // of the corners
        bool skinned;
        friend auto operator<=>(const Kind&, const Kind&) = default;
    };
    std::set<Kind> kinds_;
    std::deque<std::unique_ptr<Node3D>> queue_;  // each holds a mesh node
};

}  // namespace kv
