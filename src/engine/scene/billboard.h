#pragma once

#include "engine/render/material.h"
#include "engine/scene/visual.h"

namespace kv {

// Pictures on a plane that always faces the camera. What stands below another billboard lies in its
// plane, x to the right and y upwards.
class Billboard : public Visual {
public:
    // In the plane, in scene units.
    Vec2 offset() const { return offset_; }
    void set_offset(Vec2 offset);

    Box3 box() const override;

protected:
    struct Part {
        TexturePtr texture;
        Rect area;  // in the plane, in scene units; y downwards
        Colour colour;
        int priority;
    };

    explicit Billboard(std::uint32_t kinds = 0) : Visual(kinds, Facing::camera) {}

    // Answers whether it goes through depth. Asked again after `content_changed`.
    virtual bool draw(std::vector<Part>& parts) = 0;
    void content_changed();

private:
    // Pictures on one page of the graphics card. All sheets with the same material are one draw.
    struct Sheet {
        MaterialPtr material;
        std::vector<Instance> instances;
    };

    void show(std::vector<Drawable>& out, const Eye& eye) override;
    void record_in_turn();
    bool record();
    Vec3 anchor(const Eye& eye) const;

    Vec2 offset_{0, 0};
    bool recorded_ = false;
    std::vector<Sheet> sheets_;
    std::vector<TexturePtr> pictures_;  // keep their places on the pages
    float reach_ = 0;                   // from the anchor to the farthest corner
    std::shared_ptr<const Mesh> quad_;
};

}  // namespace kv
