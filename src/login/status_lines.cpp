/*
 * Shows the login's status text and, while the road reports trouble, a button that hands the log
 * to support. Both follow the road's signals after being set once by hand.
 */
#include "login/status_lines.h"

#include "core/i18n.h"
#include "core/support.h"
#include "engine/base/tree.h"
#include "kit/lobby_ui.h"
#include "login/login_look.h"
#include "login/login_road.h"

namespace kv {

StatusLines::StatusLines(LoginRoad& road) : road_(road) {
    auto& status = make<Paragraph>("", 18, LoginLook::TEXT_MUTED);
    status.set_align(Align::centre);
    const auto show = [&status](const std::string& text) {
        status.set_text(text);
        status.set_visible(!text.empty());
    };
    // The signal tells only of later changes, so the present status has to be shown first.
    show(road.status());
    road.status_changed.connect(status, show);

    auto& copy = make<Button>("Скопировать лог и написать в поддержку", [this] { copy_log(); });
    copy.set_style(Measure::font_size, 18);
    copy.set_style(Tone::text, LobbyUi::GOLD);
    copy.set_min_size({0, 46});
    const auto offer = [&copy, &road] { copy.set_visible(!road.trouble().empty()); };
    offer();
    road.changed.connect(copy, offer);
}

void StatusLines::copy_log() {
    service<Support>().copy_report_and_open(road_.trouble());
    // Repeats the trouble above the instruction, so that the player still sees what failed.
    road_.set_status(road_.trouble() + "\n" +
                     service<I18n>().t("Лог ошибки скопирован. Вставьте его в чат поддержки и "
                                       "отправьте."));
}

}  // namespace kv
