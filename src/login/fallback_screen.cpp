/*
 * Shows a plain notice with the reason and the collected errors when the login screen could not be
 * built, and offers ways out of it. The constructor only keeps the reason and covers the parent;
 * ready() writes the note, then lays out the text and the buttons. The same reason and errors go
 * to the device's note and onto the screen, so a screenshot tells as much as the note.
 */
#include "login/fallback_screen.h"

#include <fmt/format.h>

#include "core/device.h"
#include "core/error_log.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "core/support.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "kit/lobby_ui.h"

namespace kv {

FallbackScreen::FallbackScreen(std::string why)
    : ColourRect({0.04f, 0.045f, 0.07f, 0.97f}), why_(std::move(why)) {
    fill_parent();
    catches = Catch::stop;
}

void FallbackScreen::ready() {
    const auto& i18n = service<I18n>();
    const std::string errors = service<ErrorLog>().text();
    // Line breaks become " | " to keep the note on one line: two errors "a" and "b" read "a | b".
    service<Device>().note(fmt::format("экран входа не построился: {}; ошибки: {}", why_,
                                       text::replace(errors, "\n", " | ")));
    set_theme(service<LobbyUi>().theme());
    auto& column = make<Column>(20);
    column.fill_parent(40);
    column.make<Label>("Экран входа не загрузился", 30, LobbyUi::GOLD).set_align(Align::centre);
    // The pieces are translated one by one here, so the whole is passed on with as_is().
    const std::string said = fill(
        "%s\n%s · %s\n\n%s", i18n.t("Пришлите снимок этого экрана в поддержку."),
        service<Process>().machine().model, why_, errors.empty() ? i18n.t("ошибок нет") : errors);
    // Takes the height that the title and the buttons leave. A long list of errors is clipped
    // there instead of pushing the buttons off the screen.
    auto& text = expand(column.make<Paragraph>(as_is(said), 18, LobbyUi::TEXT), 0, 1);
    text.set_align(Align::start, Align::start);
    text.set_fits_content(false);
    text.clips = true;

    auto& buttons = column.make<Row>(16, Align::centre);
    const auto add = [&](const char* name, std::function<void()> action) {
        buttons.make<Button>(name, std::move(action)).set_min_size({240, 56});
    };
    add("Попробовать снова", [this] { service<Scenes>().reload(); });
    add("Тех. поддержка", [this] {
        service<Support>().copy_report_and_open({}, "экран входа не загрузился");  // untranslated
    });
    if (service<Platform>().can_quit()) add("Закрыть игру", [this] { service<Engine>().quit(); });
}

}  // namespace kv
