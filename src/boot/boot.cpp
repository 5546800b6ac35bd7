/*
 * Brings the program from its start to the login scene. `ready` builds the screen and `install`
 * has `mount_packs` run on a worker while the flow looks in once a frame; then it either changes
 * the scene or shows the trouble beside a button that runs `install` again. The label and the
 * button must exist before the first `install`, which writes to both.
 */
#include "boot/boot.h"

#include "core/config.h"
#include "engine/base/errand.h"
#include "engine/base/scenes.h"
#include "engine/files/files.h"
#include "faces/scene_names.h"
#include "kit/lobby_ui.h"

namespace kv {

Phrase mount_packs(Files& files, const std::string& folder, std::set<std::string>& mounted) {
    for (const auto& [name, is_folder] : files.list(folder)) {
        if (mounted.contains(name) || !(is_folder || name.ends_with(".pack"))) continue;
        // A failure ends the round at once, but the names mounted so far stay in the set, so the
        // next try begins with the pack that failed.
        if (!files.mount(folder + name, Files::Mounting::replace))
            return {"Пакет «%s» не читается.\nСкопируйте его заново и попробуйте снова.", name};
        mounted.insert(name);
    }
    // A pack that was unpacked one folder too deep has neither.
    for (const char* part : {"world:/data", "world:/maps"})
        if (!files.list(part).empty()) return {};
    mounted.clear();  // the right one may come under the same name
    files.make_folders(folder);
    return {"Нет файлов игры.\nСкопируйте её пакеты в %s", files.system_path(folder).string()};
}

void Boot::ready() {
    auto& lobby = service<LobbyUi>();
    fill_parent();
    set_theme(lobby.theme());
    lobby.add_background(*this, 0.15f);

    auto& column = make<Column>(28, Align::centre);
    column.fill_parent(40);
    lobby.logo(column, 96);
    status_ = &column.make<Paragraph>("", 22, LobbyUi::TEXT);
    status_->set_align(Align::centre);
    retry_ = &column.make<Button>("Попробовать снова", [this] { install(); });
    retry_->set_min_size({240, 56});
    retry_->set_sizing({.x = Fill::centre});
    install();
}

Flow Boot::install() {
    // Hidden while the worker runs: a second press would start another mount on the same
    // `mounted_`.
    retry_->set_visible(false);
    status_->set_text("Загрузка...");
    Errand<Phrase> mounting(service<Workers>());
    mounting.start(
        "packs", [&, &files = service<Files>(), folder = service<Config>().packs_dir()](StopFlag) {
            auto missing = mount_packs(files, folder, mounted_);
            // Only after a successful mount, since it reads from the content.
            if (missing.empty()) read_ahead_();
            return missing;
        });
    // No value means the worker is still busy; an empty phrase means that all went well.
    std::optional<Phrase> trouble;
    while (!(trouble = mounting.take())) co_await frames(1);
    if (trouble->empty()) {
        service<Scenes>().change(scene::LOGIN);
    } else {
        status_->set_text(*trouble);
        retry_->set_visible(true);
    }
}

}  // namespace kv
