#include "app/character_list.h"

#include "engine/base/fill.h"
#include "engine/base/scenes.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "faces/scene_names.h"
#include "kit/lobby_ui.h"
#include "net/net.h"

namespace kv {

void CharacterList::ready() {
    fill_parent();
    auto& lobby = service<LobbyUi>();
    set_theme(lobby.theme());
    lobby.add_background(*this);
    auto& screen = make<Column>(24, Align::centre);
    screen.fill_parent(40);
    lobby.logo(screen, 150);
    auto& panel = screen.make<Panel>();
    panel.set_sizing({.x = Fill::centre});
    auto& column = panel.make<Column>(16);
    column.set_min_size({360, 0});
    for (const CharacterSummary& character : service<Net>().char_list) {
        auto& label =
            column.make<Label>(fill("%s · %d", character.name, character.level), 24, LobbyUi::TEXT);
        label.set_align(Align::centre);
        label.set_translates(false);
    }
    const auto leave = [this] {
        service<Net>().close();
        service<Scenes>().change(scene::LOGIN);
    };
    column.make<Button>("Сменить сервер", leave).set_min_size({0, 56});
}

}  // namespace kv
