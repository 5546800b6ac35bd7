/*
 * Builds the screen of characters: a button for each entry of the net's list, then one that closes
 * the connection and goes back to the login. Pressing a character sends just its slot; the world
 * scene opens later, when net.entered fires.
 */
#include "app/character_list.h"

#include "engine/base/fill.h"
#include "engine/base/scenes.h"
#include "engine/ui/button.h"
#include "faces/scene_names.h"
#include "kit/lobby_ui.h"
#include "net/game_client.h"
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
    auto& net = service<Net>();
    net.entered.connect(*this, [this](const Me&) { service<Scenes>().change(scene::WORLD); });
    for (int slot = 0; const CharacterSummary& character : net.char_list) {
        // slot is captured by value, so each button keeps its own place in char_list.
        auto& button = column.make<Button>(fill("%s · %d", character.name, character.level),
                                           [&net, slot] { net.game()->select_character(slot); });
        button.set_min_size({0, 56});
        button.set_translates(false);
        // A character with a running delete timer is shown but can't be pressed. It still counts
        // as a slot, so those after it keep their numbers.
        button.set_disabled(character.delete_timer > 0);
        ++slot;
    }
    const auto leave = [this] {
        service<Net>().close();
        service<Scenes>().change(scene::LOGIN);
    };
    column.make<Button>("Сменить сервер", leave).set_min_size({0, 56});
}

}  // namespace kv
