/*
 * Ties a rendered view to a control: the view is registered with Graphics while the control is in
 * the tree, follows its size and visibility, and is drawn as a texture.
 */
#include "engine/ui/world_picture.h"

#include "engine/base/tree.h"
#include "engine/render/graphics.h"
#include "engine/ui/ui.h"

namespace kv {

WorldPicture::WorldPicture(const Kind& kind) : world(make<World3D>(view_)), density_(kind.density) {
    view_.form.transparent = kind.transparent;
    view_.form.samples = kind.samples;
    resized.connect(*this, &WorldPicture::fit);
    visibility_changed.connect(*this, [this] { view_.shown = shown(); });
}

void WorldPicture::enter() {
    service<Graphics>().add(view_);
    view_.shown = shown();
    fit();
}

void WorldPicture::ready() { ui().size_changed.connect(*this, &WorldPicture::fit); }
void WorldPicture::exit() { service<Graphics>().remove(view_); }

void WorldPicture::fit() {
    // A resize can arrive outside the tree; enter() calls this again.
    if (!in_tree()) return;
    constexpr float LEAST = 8;  // pixels
    // At 1.5 pixels a unit and a limit of 2, a control of 200 x 100 gets a picture of 300 x 150.
    const float density = std::clamp(ui().pixels_per_unit(), 1.0f, density_);
    view_.form.size = glm::round(glm::max(size() * density, Vec2(LEAST)));
    world.set_size(glm::max(size(), Vec2(1)));
    redraw();
}

void WorldPicture::draw(Canvas& canvas) {
    if (view_.picture()) canvas.texture(view_.picture(), area());
}

}  // namespace kv
