/*
 * Counts down three seconds and then tells its listener to log in, unless it is hidden before
 * that. Visibility decides whether it runs: `start` shows it and turns updates on, `cancel` only
 * hides it, and the next `update` turns them off.
 */
#include "login/autologin.h"

#include <cmath>

#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/progress_bar.h"
#include "kit/lobby_ui.h"

namespace kv {

Autologin::Autologin() : Row(12) {
    auto& column = expand(make<Column>(6, Align::centre));
    text_ = &column.make<Label>("Автовход...", 18, LobbyUi::GOLD);
    text_->set_wrap(true);  // after a long login the seconds still count
    bar_ = &column.make<ProgressBar>();
    bar_->set_min_size({0, 8});
    auto& button = make<Button>("Отмена", [this] {
        cancel();
        called_off.emit();
    });
    button.set_style(Measure::font_size, 18);
    button.set_min_size({110, 40});
    set_visible(false);
}

void Autologin::start(const std::string& login) {
    login_ = login;
    left_ = DELAY;
    set_visible(true);
    set_updating(true);
}

void Autologin::update(double dt) {
    if (!visible()) return set_updating(false);
    left_ -= dt;
    if (left_ <= 0) {
        // Hidden before the signal, so that a listener that calls `start` again leaves the new
        // countdown visible.
        cancel();
        return ended.emit();
    }
    // Rounded up: with 2.1 seconds left it says 3, and 0 is not shown.
    text_->set_text(
        service<I18n>().t("Автовход: %s через %d с", login_, rounded(std::ceil(left_))));
    bar_->set_share(static_cast<float>(1 - left_ / DELAY));
}

}  // namespace kv
