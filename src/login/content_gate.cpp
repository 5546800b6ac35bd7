/*
 * Holds a login back while the game's files are being checked or while the player decides about
 * missing ones. When `admits` returns true, the caller goes on itself. When it returns false, the
 * gate keeps the task in `go_on_` and runs it after the check, or once the player chooses to enter
 * without the files.
 */
#include "login/content_gate.h"

#include <fmt/format.h>

#include <utility>

#include "boot/updates.h"
#include "core/device.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/files/files.h"
#include "kit/forms.h"
#include "login/login_road.h"

namespace kv {

void ContentGate::ready() {
    check_ = &make<PackCheck>();
    check_->done.connect(*this, &ContentGate::take_result);
}

bool ContentGate::admits(Task go_on) {
    if (check_->accepted_missing || road_.busy()) return true;
    go_on_ = std::move(go_on);
    if (check_->pending) {
        login_waits_ = true;
        road_.set_status("Проверка файлов игры...");
        return false;
    }
    if (check_->missing <= 0) return true;
    ask();
    return false;
}

void ContentGate::take_result() {
    if (check_->missing > 0 && !check_->accepted_missing && !road_.busy())
        road_.set_status(service<I18n>().t("Скачаны не все файлы игры (%d) - нажмите «Обновления»",
                                           check_->missing));
    // The task is taken out before it runs, so it may call `admits` again and leave a new one
    // there.
    if (std::exchange(login_waits_, false)) std::exchange(go_on_, {})();
}

void ContentGate::ask() {
    constexpr std::int64_t MB = 1 << 20, RESERVE_MB = 200;
    const auto& i18n = service<I18n>();
    // Rounded up, so that a single byte counts as 1 MB, while the free space is rounded down. With
    // 300 MB missing the warning comes below 500 MB free; if the free space is unknown, the Wi-Fi
    // advice is shown.
    const std::int64_t missing_mb = (check_->missing_bytes + MB - 1) / MB;
    std::string text = i18n.t(
        "Скачаны не все файлы игры: не хватает %d (%d МБ).\nБез них в мире не будет земли, "
        "моделей и значков.",
        check_->missing, missing_mb);
    const auto free = service<Files>().free_space();
    const auto free_mb = static_cast<std::int64_t>(free.value_or(0) / MB);
    text +=
        "\n" + (free && free_mb < missing_mb + RESERVE_MB
                    ? i18n.t("Мало места: свободно %d МБ. Освободите место на устройстве.", free_mb)
                    : i18n.t("Лучше по Wi-Fi."));
    const auto answered = [this](bool download) {
        if (download) return start_update();
        // Set before the task runs, so that `admits` lets it through without asking again.
        check_->accepted_missing = true;
        service<Device>().note(fmt::format("пакеты: вход без недостающих ({})", check_->missing));
        std::exchange(go_on_, {})();
    };
    ask_yes_no(screen_, {.text = text, .yes = "Докачать", .no = "Войти без них"}, answered);
}

// Only tells the player which script installs the files. The waiting task is not run.
void ContentGate::start_update() {
    road_.set_status("Файлы этой версии ставит INSTALAR_EMULADOR.cmd из вашей папки assets.");
}

}  // namespace kv
