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
    auto& column = make<Column>(16, Align::centre);
    column.fill_parent(40);
    lobby.logo(column, 96);
    for (const CharacterSummary& character : service<Net>().char_list) {
        auto& label =
            column.make<Label>(fill("%s · %d", character.name, character.level), 24, LobbyUi::TEXT);
        label.set_align(Align::centre);
        label.set_translates(false);
    }
    auto& back = column.make<Button>("Сменить сервер", [this] {
        service<Net>().close();
        service<Scenes>().change(scene::LOGIN);
    });
    back.set_min_size({280, 56});
    back.set_sizing({.x = Fill::centre});
}

}  // namespace kv
