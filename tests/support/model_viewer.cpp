/*
 * Renders a model off screen for tests and tools. show() replaces the model and aims the camera at
 * it, picture() draws one frame, and sheet() puts several such frames side by side; both work on
 * what show() set up last.
 */
#include "support/model_viewer.h"

#include <cmath>
#include <numbers>

#include "engine/render/font_set.h"
#include "engine/render/gles_gpu.h"
#include "engine/scene/animation_player.h"
#include "support/software_screen.h"
#include "support/test_platform.h"

namespace kv {

ModelViewer::ModelViewer(Vec2 pixels)
    : Engine({.environment = {},
              .process = std::make_unique<TestProcess>(),
              .window = open_off_screen(pixels),
              .gpu = std::make_unique<GlesGpu>(),
              .fonts = std::make_unique<FontSet>(source_folder() / "content/fonts"),
              .folders = {.user = path, .app = source_folder() / "content"}}) {
    // Time stands still except for the 16 ms that picture() adds, so pictures don't depend on the
    // machine's speed.
    clock.hold();
    world.surroundings().background = {0.55f, 0.65f, 0.75f, 1};
    world.surroundings().ambient = {0.45f, 0.45f, 0.5f, 1};
    world.surroundings().lights = {{{-1, 2, 2}, {0.7f, 0.7f, 0.6f, 1}}};
    camera.make_current();
}

Node3D& ModelViewer::show(std::unique_ptr<Node> model) {
    if (model_) model_->free_now();
    // The cast is unchecked: the model's root must be a Node3D.
    auto& shown = static_cast<Node3D&>(world.add(std::move(model)));
    model_ = shown;
    const Box3 box = shown.family_box();
    // Fits a sphere around the box into the view: with a radius of 1 and a field of 60 degrees, 1
    // / sin(30) gives a distance of 2.
    const float distance = glm::length(box.half()) / std::sin(camera.lens.field / 2);
    camera.set_position(box.centre() + Vec3(0, distance * 0.2f, distance));
    camera.look_at(box.centre());
    return shown;
}

Image ModelViewer::picture() {
    clock.advance(16);
    frame();
    return graphics.shot();
}

Image ModelViewer::sheet(std::string_view clip) {
    constexpr int MOMENTS = 5;
    auto* player = model_->find_below<AnimationPlayer>();
    Image sheet;
    for (int i = 0; i < MOMENTS; ++i) {
        // The moments lie at 0, 0.25, 0.5, 0.75 and 1 of the clip, while the model turns by 72
        // degrees each time.
        const float share = static_cast<float>(i) / (MOMENTS - 1);
        // Speed 0 keeps the pose where seek() puts it while the frame is drawn. Without a player
        // or the clip the model just turns.
        if (player && player->play(clip, {.speed = 0, .from_start = true}))
            player->seek(player->clip()->length * share);
        model_->set_yaw(static_cast<float>(i) * 2 * std::numbers::pi_v<float> / MOMENTS);
        const Image now = picture();
        if (sheet.empty()) sheet = Image(now.width() * MOMENTS, now.height());
        sheet.copy(now, now.area(), now.width() * i, 0);
    }
    model_->set_yaw(0);
    return sheet;
}

}  // namespace kv
