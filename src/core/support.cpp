/*
 * Opens the support page in the browser and, if asked, first puts the device report on the
 * clipboard. open() shows a message box when open_page() returns false.
 */
#include "core/support.h"

#include "core/config.h"
#include "core/device_report.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/ui/message_box.h"

namespace kv {

void Support::open(Node& from) const {
    if (!open_page())
        from.make<MessageBox>(
            "Тех. поддержка",
            "Страница поддержки не открывается. Обратитесь к администратору Korvane.");
}

bool Support::open_page() const {
    const std::string& link = config_.build.support_url;
    if (link.empty()) {
        log::print("[KV] Diagnóstico copiado. Compartilo con el administrador de Korvane.");
        return false;
    }
    log::print("[support] {}", link);
    const bool may = engine_.window->has_display() && config_.hook("TYV_NO_BROWSER").empty();
    // True also where no browser may be started, so a run without a display gets no message box.
    return !may || engine_.process->open_link(link);
}

void Support::copy_report_and_open(const std::string& reason, const std::string& title) const {
    const std::string text = report_.support_text(reason, title);
    if (engine_.window->has_display()) engine_.process->set_clipboard(text);
    open_page();
}

}  // namespace kv
