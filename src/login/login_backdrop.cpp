/*
 * Draws the moving background of the login screen: a dark gradient, rising sparks and a logo that
 * sways. ready() creates the layers from back to front, and add_sparks() replaces the middle one
 * whenever the interface changes size. update() then moves only the logo, combining the pointer's
 * pull, a slow wander and content_shift, which is set from outside.
 */
#include "login/login_backdrop.h"

#include <algorithm>
#include <cmath>

#include "engine/base/tree.h"
#include "engine/render/gradients.h"
#include "engine/ui/containers.h"
#include "engine/ui/particles.h"
#include "engine/ui/picture.h"
#include "engine/ui/ui.h"
#include "kit/lobby_ui.h"

namespace kv {
namespace {

// Faintly lit where the logo is.
TexturePtr night() {
    constexpr ColourStop STOPS[]{{0, Colour::hex(0x4a4347)},
                                 {0.12f, Colour::hex(0x38353f)},
                                 {0.3f, Colour::hex(0x222535)},
                                 {0.7f, LobbyUi::BG_COLOR},
                                 {1, Colour::hex(0x07080d)}};
    return radial_gradient({0.5f, 0.19f}, 0.95f, STOPS);
}

TexturePtr soft_light() {
    constexpr ColourStop STOPS[]{{0, WHITE}, {0.25f, WHITE.with_alpha(0.45f)}, {1, CLEAR}};
    return radial_gradient({0.5f, 0.5f}, 0.5f, STOPS);
}

}  // namespace

void LoginBackdrop::ready() {
    fill_parent();
    make<Picture>(night(), Vec2(0), Picture::Fit::stretch).fill_parent();
    add_sparks();
    ui().size_changed.connect(*this, &LoginBackdrop::add_sparks);

    auto& lobby = service<LobbyUi>();
    // Without the picture file the lobby's own logo is used; both go through the same placing
    // below.
    if (const TexturePtr logo = lobby.texture("logo.png"))
        logo_ = &make<Picture>(logo);
    else
        logo_ = &lobby.logo(*this, 150, 56);
    logo_->set_anchors({0.5f, 0, 0.5f, 0});
    logo_->set_offsets(LOGO);
    set_updating(true);
}

// From below the bottom edge, wherever that is.
void LoginBackdrop::add_sparks() {
    // The source depends on the screen's size, so the old particles are dropped and made anew. On
    // the first call there are none.
    if (sparks_) sparks_->free_now();
    const Vec2 screen = ui().size();
    sparks_ = make<Particles>(Particles::Form{
        .texture = soft_light(),
        .source = {{0, screen.y + 10}, {screen.x, 20}},
        .rate = 10,
        .life = {7, 13},
        .size = {6, 20},
        .velocity = {{-10, -75}, {10, -35}},
        .ramp = {CLEAR, LobbyUi::GOLD.with_alpha(0.9f), LobbyUi::GOLD.with_alpha(0.5f), CLEAR},
        .adds = true});
    sparks_->fill_parent();
    // A new child would lie over the logo. Index 1 puts the sparks right after the night picture,
    // which was made first.
    sparks_->move_to(1);
    // As long as the longest life, so the sparks are already spread out when they first show.
    sparks_->prerun(13);
}

void LoginBackdrop::update(double dt) {
    constexpr float REACH = 22;
    time_ += dt;
    const auto wave = [this](double speed) { return static_cast<float>(std::sin(time_ * speed)); };
    const Vec2 pointer = ui().input.pointer_position();
    // Runs from -0.5 to 0.5 across the screen, with 0 in the middle.
    const Vec2 aside = pointer == Vec2(0) ? Vec2(0) : pointer / ui().size() - 0.5f;  // 0: no mouse
    // The logo leans away from the pointer: at the right edge the goal is -22 * 0.5 = -11. It
    // closes in by a share of the distance per frame, capped at 1 so that a long frame cannot
    // overshoot.
    drift_ += (-REACH * aside - drift_) * std::min(1.0f, 3 * static_cast<float>(dt));
    const Vec2 wander{5 * wave(0.31), 3 * wave(0.47)};
    // Set again each frame so that the pulse stays centred even if the logo's size changes.
    logo_->pivot = logo_->size() / 2.0f;
    logo_->scale = Vec2(1 + 0.01f * wave(0.9));
    logo_->shift = drift_ + wander + Vec2(0, content_shift);
}

}  // namespace kv
