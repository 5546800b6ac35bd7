/*
 * Shows the player's character in a small 3D picture with a camera, lights and floor of its own.
 * try_on() turns the offered items into a look and passes it to the figure, with a label standing
 * in while the figure waits. When the figure reports that it is built, the label goes and the
 * camera is framed to the body. The framing runs again on each resize, since it depends on the
 * shape of the picture.
 */
#include "world/wear_stage.h"

#include <algorithm>
#include <glm/trigonometric.hpp>

#include "core/device.h"
#include "engine/base/tree.h"
#include "engine/render/shapes.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/ui/label.h"
#include "kit/palette.h"
#include "world/stage_figure.h"

namespace kv {
namespace {

// The base class needs these settings in its constructor, before this stage is in the tree, so the
// device is asked for through the node passed in.
WorldPicture::Kind picture_for(const Device& device) {
    const bool weak = device.lean() || device.tier() == Tier::WEAK;
    return {.transparent = true, .samples = weak ? 1 : 4, .density = weak ? 1.0f : 2.0f};
}

}  // namespace

WearStage::WearStage(const Node& from)
    : WorldPicture(picture_for(from.service<Device>())),
      figure_(world.make<StageFigure>(from)),
      camera_(world.make<Camera>()),
      loading_(make<Label>("Загрузка...", 16, DIM)) {
    constexpr double PATIENCE = 6;  // seconds
    catches = Catch::stop;
    clips = true;
    figure_.patience = PATIENCE;
    figure_.gestures = false;
    figure_.base_yaw = -std::numbers::pi_v<float> / 2;
    figure_.built.connect(*this, [this] {
        loading_.set_visible(false);
        frame_figure();
    });
    loading_.dock({0.5f, 1}, {0, 8});
    loading_.set_visible(false);
    visibility_changed.connect(*this, [this] { figure_.set_updating(shown()); });
    resized.connect(*this, &WearStage::frame_figure);
    camera_.lens.field = glm::radians(24.0f);
    camera_.lens.near = 0.02f;
    camera_.lens.far = 20;
    camera_.make_current();
    make_light();
    make_floor();
}

void WearStage::make_light() {
    constexpr Colour AMBIENT{0.56f, 0.58f, 0.68f}, WARM{1, 0.9f, 0.76f}, COOL{0.55f, 0.65f, 1};
    const auto with_energy = [](Colour colour, float energy) {
        return Colour{colour.r * energy, colour.g * energy, colour.b * energy};
    };
    auto& around = world.surroundings();
    around.background = CLEAR;
    around.ambient = with_energy(AMBIENT, 0.8f);
    around.contrast = 1.06f;
    around.saturation = 1.1f;
    around.lights = {{{0.43f, 0.5f, 0.75f}, with_energy(WARM, 1.1f)},  // from ahead and above
                     {{-0.62f, 0.26f, -0.74f}, with_energy(COOL, 0.45f)}};
}

void WearStage::make_floor() {
    constexpr float RADIUS = 0.2f;
    auto& floor = world.make<MeshNode>(shapes::disc());
    // Lies just under height 0, so that it does not coincide with the soles, and writes no depth,
    // so that the translucent disc hides nothing drawn after it.
    floor.set_place({Mat3(RADIUS), {0, -0.002f, 0}});
    floor.set_material(std::make_shared<Material>(
        StandardLook{.albedo = {0.85f, 0.68f, 0.32f, 0.16f},
                     .rules = {.blend = Blend::mix, .lit = false, .depth_write = false}}));
}

// --- what he wears ---

void WearStage::try_on(Offer items) {
    const PlayerLook look = player_dressed_in(*this, items);
    figure_.show(look, look.key());
    // Asked only after show(), so a look that needs no waiting does not bring up the label.
    loading_.set_visible(figure_.waits());
}

void WearStage::clear() {
    figure_.clear();
    loading_.set_visible(false);
}

// --- how he is seen ---

// The whole of him, also in a narrow picture.
void WearStage::frame_figure() {
    constexpr float USUAL = 0.62f, LEAST = 0.35f, MOST = 1.2f;  // heights
    constexpr float NARROW = 0.42f;
    const Box3 bounds = figure_.body() ? figure_.body()->family_box() : Box3{};
    const float height = bounds.empty() ? USUAL : std::clamp(bounds.most.y, LEAST, MOST);
    const float shape = size().x / std::max(size().y, 1.0f);
    // At the usual height of 0.62 this is 0.3472 / tan 12°, about 1.63. A picture of 100 by 400
    // has the shape 0.25 and moves the camera back 0.42 / 0.25 = 1.68 times, to about 2.74. A
    // width of 0 skips that step, which would divide by it.
    float away = 0.56f * height / std::tan(camera_.lens.field / 2);
    if (shape > 0 && shape < NARROW) away *= NARROW / shape;
    camera_.set_position({0, 0.52f * height, away});
    camera_.look_at({0, 0.48f * height, 0});
}

void WearStage::draw(Canvas& canvas) {
    constexpr Colour GLOW{0.42f, 0.33f, 0.18f, 0.55f};
    const Vec2 middle = size() * Vec2(0.5f, 0.55f);
    // The glow is the wide shadow of a tiny box. It must be drawn before the picture, whose
    // transparent background lets it through.
    canvas.box({middle, {1, 1}}, {.shadow = GLOW, .shadow_size = 0.8f * middle.y});
    WorldPicture::draw(canvas);
}

void WearStage::on_pointer(PointerEvent& event) {
    constexpr float TURN = 0.012f;  // radians for a unit
    // Everything but a pressed move stays untaken for others. A drag of 100 units across turns him
    // by 1.2 radians, about 69 degrees.
    if (event.kind != PointerEvent::Kind::move || !event.presses()) return;
    figure_.turn += event.relative.x * TURN;
    event.taken = true;
}

}  // namespace kv
