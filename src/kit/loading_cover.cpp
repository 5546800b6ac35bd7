/*
 * Covers the screen with a themed page whose headline and bar are kept moving by update.
 * set_progress raises a target share; update draws the bar towards it and rewrites the headline,
 * with the per cent when work is named and with counting dots otherwise. change_scene_covered puts
 * up such a cover, waits for the reading and then asks for the scene.
 */
#include "kit/loading_cover.h"

#include "core/i18n.h"
#include "engine/base/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/progress_bar.h"
#include "kit/lobby_ui.h"

namespace kv {
namespace {

constexpr int LAYER = 120;  // above the interface
constexpr float MARGIN = 24, WIDTH = 900;

}  // namespace

// The initialisers rely on the order of declaration: lay_out fills screen and returns the column
// in which the headline and the bar are then made.
LoadingCover::LoadingCover(const Node& from)
    : CanvasLayer(LAYER),
      screen(make<Control>()),
      column(lay_out(from)),
      headline_(column.make<Label>("", 32, LobbyUi::GOLD)),
      bar_(column.make<ProgressBar>()) {
    set_name("loading_cover");
    headline_.set_align(Align::centre);
    headline_.set_style(Tone::shadow, BLACK.with_alpha(0.8f));
    bar_.set_min_size({620, 22});
    bar_.set_sizing({.x = Fill::centre});
    set_updating(true);
}

Column& LoadingCover::lay_out(const Node& from) {
    auto& lobby = from.service<LobbyUi>();
    screen.fill_parent();
    screen.catches = Catch::stop;
    screen.set_theme(lobby.theme());
    lobby.add_background(screen, 0.25f);
    auto& rows = screen.make<Column>();
    rows.fill_parent(MARGIN);
    lobby.logo(rows, 96);
    expand(rows.make<Control>(), 0, 1);
    auto& lower = rows.make<Column>(12);
    lower.set_min_size({WIDTH, 0});
    lower.set_sizing({.x = Fill::centre});
    return lower;
}

void LoadingCover::restart() {
    work.clear();
    share_ = 0;
    bar_.set_share(0);
}

void LoadingCover::set_progress(float share) { share_ = std::max(share_, share); }

void LoadingCover::update(double dt) {
    constexpr double DOTS_EVERY = 0.4;
    constexpr int MOST_DOTS = 3;
    // Closes part of the gap each time, 0.6 of it at a dt of 0.1. The limit of 1 keeps a long
    // frame from overshooting.
    bar_.set_share(bar_.share() + (share_ - bar_.share()) * std::min(1.0f, 6 * float(dt)));
    const auto& i18n = service<I18n>();
    if (!work.empty()) headline_.set_text(i18n.t(work, static_cast<int>(share_ * 100)));
    if ((dots_in_ -= dt) > 0) return;
    dots_in_ = DOTS_EVERY;
    // Runs 1, 2, 3 and then 1 again.
    dots_ = dots_ % MOST_DOTS + 1;
    if (work.empty()) headline_.set_text(i18n.t("Идёт загрузка") + std::string(dots_, '.'));
}

Flow change_scene_covered(Node& from, std::string scene, Job reading) {
    from.make<LoadingCover>(from);
    // Lets the cover reach the screen before the change can hold up the frames.
    co_await frames_drawn(2);
    while (!reading.done()) co_await frames(1);
    from.service<Scenes>().change(scene);
}

}  // namespace kv
