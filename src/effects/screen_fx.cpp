/*
 * Shakes the camera during an earthquake and lays a red sheet over the picture while the sky is
 * red. Messages from the net set the timers, and update() counts them down each frame and turns
 * what is left into a lens offset and a tint. The two effects run side by side, and a new message
 * of either kind restarts its own timer.
 */
#include "effects/screen_fx.h"

#include <algorithm>

#include "engine/base/chance.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas_layer.h"
#include "engine/ui/control.h"
#include "faces/coordinates.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr int LAYER = 5;  // above the world and what is written on it

struct RedSheet : Control {
    RedSheet() {
        fill_parent();
        set_visible(false);
    }
    void draw(Canvas& canvas) override { canvas.rect(area(), {0.75f, 0.05f, 0.02f}); }
};

}  // namespace

ScreenFx::ScreenFx(World& world) : world_(world), red_(make<CanvasLayer>(LAYER).make<RedSheet>()) {
    set_updating(true);
}

void ScreenFx::ready() {
    service<Net>().on(*this, &ScreenFx::take_quake);
    service<Net>().on(*this, &ScreenFx::take_red_sky);
}

void ScreenFx::take_quake(const Earthquake& quake) {
    constexpr float FARTHEST = 40, WEAKER = 0.6f;  // there by so much
    const float distance =
        glm::distance(world_.camera().world_position(), server_to_scene(quake.pos));
    // A quake out of reach leaves one that is already running as it is.
    if (distance > FARTHEST) return;
    quake_left_ = std::clamp(static_cast<float>(quake.seconds), 0.3f, 10.0f);
    // Intensity 10 gives 0.04; at distance 20 the factor is 0.7, so 0.028 remains.
    quake_amp_ = std::clamp(static_cast<float>(quake.intensity) * 0.004f, 0.02f, 0.25f) *
                 (1 - WEAKER * distance / FARTHEST);
}

void ScreenFx::take_red_sky(const RedSky& sky) {
    red_total_ = red_left_ = std::clamp(static_cast<float>(sky.seconds), 1.0f, 60.0f);
}

void ScreenFx::update(double dt) {
    const auto seconds = static_cast<float>(dt);
    if (quake_left_ > 0) {
        quake_left_ -= seconds;
        // The frame in which time runs out picks from an empty range, which puts the lens back to
        // the middle.
        const double reach = quake_left_ > 0 ? quake_amp_ : 0;
        auto& chance = service<Chance>();
        const auto pick = [&] { return static_cast<float>(chance.real(-reach, reach)); };
        const float across = pick();
        world_.camera().lens.offset = {across, pick()};
    }
    if (red_left_ > 0) {
        constexpr float STRENGTH = 0.28f, FADE = 1;
        red_left_ -= seconds;
        // Rises over the first second and falls over the last: half a second in, alpha is 0.14. A
        // sky of one second gets no further than that.
        const float share = std::min(red_total_ - red_left_, red_left_) / FADE;
        red_.tint.a = STRENGTH * std::clamp(share, 0.0f, 1.0f);
        red_.set_visible(red_left_ > 0);
    }
}

}  // namespace kv
