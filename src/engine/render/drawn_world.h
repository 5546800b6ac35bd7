#pragma once

#include <limits>
#include <vector>

#include "engine/render/eye.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

namespace kv {

// One of many places of a mesh, as the graphics card reads it.
struct Instance {
    Vec4 x{1, 0, 0, 0}, y{0, 1, 0, 0}, z{0, 0, 1, 0};  // rows: the three axes' part, the origin's
    Colour tint;
    Vec4 custom{0};

    static Instance at(const Transform3& place, Colour tint = WHITE, Vec4 custom = Vec4(0));
    Transform3 place() const;
};
static_assert(sizeof(Instance) == 80);

// What the bones of a skeleton do to a skinned mesh.
struct Pose {
    struct Bone {
        Vec4 x{1, 0, 0, 0}, y{0, 1, 0, 0}, z{0, 0, 1, 0};  // rows, as above
    };
    std::vector<Bone> bones;

private:
    friend class ViewRenderer;
    mutable std::int64_t drawing_ = 0;  // the last one that has it, and where
    mutable int first_ = 0;
};

enum class ShadowMode : std::uint8_t { off, on, only };

// One surface in the world. Whoever adds it keeps what it points to.
struct Drawable {
    bool shown = true;
    ShadowMode shadow = ShadowMode::on;
    std::uint32_t layers = 1;
    Box3 bounds;  // in the world; if empty, every instance is culled by itself
    // Metres from the eye: not shown nearer than `begin`; fades out from `end` on.
    float begin = 0, end = std::numeric_limits<float>::infinity(), margin = 0;

    const Mesh* mesh = nullptr;
    int surface = 0;
    const Material* material = nullptr;
    Transform3 place;
    Colour tint;
    Vec4 custom{0};
    const Pose* pose = nullptr;
    const std::vector<Instance>* instances = nullptr;  // relative to `place`; may be empty

    // Blended things with the same centre are drawn together, in this order.
    const Vec3* group_centre = nullptr;
    int order = 0;

    void move(const Transform3& to) {
        place = to;
        bounds = mesh->bounds().transformed(to);
    }
};

struct Surroundings {
    Colour background = BLACK;
    MaterialPtr sky;  // in place of the background; its fragments lie in the direction from the eye
    Colour ambient;
    Colour fog;
    float fog_begin = 1e9f, fog_end = 2e9f;  // metres ahead
    float brightness = 1, contrast = 1, saturation = 1, gamma = 1;
    bool glow = false;

    struct Light {
        Vec3 to_light{0, 1, 0};
        Colour colour;  // with its energy
    };
    struct Lamp {
        Vec3 at{0};
        Colour colour;
        float range = 5;
    };
    std::vector<Light> lights;  // the first two count; the first one casts shadows
    std::vector<Lamp> lamps;    // the four nearest to the eye count
    struct {
        bool on = false;
        float radius = 40;  // metres around a place half as far ahead of the eye
        int map_size = 2048;
    } shadows;
};

// Everything that can be seen in one 3D world. Main thread.
class DrawnWorld {
public:
    Surroundings surroundings;

    int add(const Drawable& drawable);
    void remove(int place);
    Drawable& operator[](int place) { return all_[place]; }
    const std::vector<Drawable>& all() const { return all_; }

private:
    std::vector<Drawable> all_;
    std::vector<int> free_;
};

}  // namespace kv
