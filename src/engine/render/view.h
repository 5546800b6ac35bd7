#pragma once

#include "engine/render/drawn_world.h"

namespace kv {

// One look into a world, drawn into a picture of its own in every frame while it is shown. Main
// thread.
class View {
public:
    const DrawnWorld* world = nullptr;
    Eye eye;
    std::uint32_t layers = ~0u;  // which of them it sees
    bool shown = true;

    // What a change of makes a new picture.
    struct Form {
        glm::ivec2 size{0, 0};     // pixels
        int samples = 1;           // 4: smooth edges, but no far blur
        bool transparent = false;  // where nothing stands; the picture is premultiplied
        bool on_screen = false;    // no picture at all: `ViewRenderer::show` puts it on the screen
        friend bool operator==(const Form&, const Form&) = default;
    } form;

    // As it was drawn last; null before the first time.
    const TexturePtr& picture() const { return picture_; }

    float aspect() const {
        return static_cast<float>(form.size.x) / static_cast<float>(form.size.y);
    }

private:
    friend class PictureEffects;
    friend class ViewRenderer;

    struct Soft {  // a quarter of the size
        GpuTexture picture;
        GpuTarget target;
    };

    Form drawn_form_;
    GpuTexture colour_, depth_;  // as the world is drawn
    GpuTexture scene_;           // with one sample to a pixel
    GpuTexture sun_map_;
    std::array<Soft, 2> glow_;  // softened along one axis, then along both
    GpuTarget drawing_, resolved_, finished_, shadows_;
    TexturePtr picture_;
    Drawable sky_;
    std::size_t effects_at_ = 0;  // block of this frame, in the stream
};

}  // namespace kv
