/*
 * Holds the fixed tables of what the main menu offers and turns an icon's description into a
 * texture. menu_groups() gives the tables to whoever lays out the menu, find_menu_tile() looks up
 * a single tile by its id, and menu_icon() reads the prefix of an icon string to decide which
 * service supplies the picture. The tables are constants that last as long as the program, so
 * spans and pointers into them stay valid.
 */
#include "hud/menu_tiles.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/menu_icons.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr MenuTile CHARACTER[]{
    {"character", "Персонаж", "menu:character", "item:1146"},
    {"inventory", "Инвентарь", "menu:inventory", "ZrUI.maininventory_large"},
    {"skills", "Умения", "menu:skills", "ZrUI.mainskill_large"},
    {"actions", "Действия", "menu:actions", "ZrUI.mainaction_large"},
    {"macros", "Макросы", "menu:macros", "ZrUI_CH3.MacroWnd.MacroListIcon"},
    {"autouse", "Авто", "menu:autouse", "item:1835"},
    {"enchant", "Заточка", "menu:enchant", "item:955"},
    {"recipes", "Рецепты", "menu:recipes", "item:1666"},
    {"talents", "Таланты", "menu:talents", "Zidu.talant.talent9110"},
    {"prof", "Профессия", "menu:prof", "ZrUI.mainskill_large"},
};
// The auction's tile gives no classic icon, so the default in MenuTile repeats its usual one and
// both styles look the same.
constexpr MenuTile WORLD[]{
    {"quests", "Квесты", "menu:quests", "ZrUI.mainquest_large"},
    {"map", "Карта", "menu:map", "ZrUI.minimap_icon"},
    {"olympiad", "Олимпиада", "menu:olympiad", "item:20074"},
    {"siege", "Осады", "menu:siege", "item:6841"},
    {"pet", "Питомец", "menu:pet", "item:2375"},
    {"store", "Лавка", "menu:store", "icon/action010.png"},
    {"auction", "Аукцион", "item:3470"},
    {"fishing", "Рыбалка", "menu:fishing", "item:6529"},
    {"records", "Сведения", "menu:records", "item:5707"},
};
constexpr MenuTile SOCIAL[]{
    {"party", "Группа", "menu:party", "ZrUI.mainpartymatching_large"},
    {"partymatch", "Поиск группы", "menu:partymatch", "icon/action019.png"},
    {"clan", "Клан", "menu:clan", "ZrMeta_Ostrel.icons.clan"},
    {"channel", "Канал", "menu:channel", "icon/action045.png"},
    {"friends", "Друзья", "menu:friends", "icon/action015.png"},
    {"mail", "Почта", "menu:mail", "ZrUI_CH3.consolebtn.mailbtn"},
    {"board", "Сервис", "menu:board", "ZrUI.maincommunity_large"},
};
constexpr MenuTile SYSTEM[]{
    {"settings", "Настройки", "menu:settings", "ZrUI.mainsystem_large"},
    {"petition", "Петиция", "menu:petition", "ZrUI_CH3.PetitionWnd.icn_petition_mn"},
    {"support", "Тех. поддержка", "menu:support", "ZrUI.EtcWnd.TutorialHelp"},
    {"telegram", "Telegram", "menu:telegram", "ZrMeta_Ostrel.flags.telegram"},
    {"restart", "Персонажи", "menu:restart", "item:736"},
    {"exit", "Выход", "menu:exit", "ZrUI_CH3.frameclosebtn"},
};
constexpr MenuTile SIT{"sit", "Сесть", "icon/action001.png"};  // a quick button only
// Groups that share a column are stacked in the order of this table, and the tiles keep the order
// of theirs. SIT is left out on purpose of the table, so code that walks the groups does not meet
// it.
constexpr MenuGroup GROUPS[]{
    {"Персонаж", 0, CHARACTER}, {"Мир", 1, WORLD}, {"Общение", 2, SOCIAL}, {"Система", 2, SYSTEM}};

constexpr std::string_view DRAWING = "menu:", ITEM = "item:", FILE = "icon/";

}  // namespace

std::span<const MenuGroup> menu_groups() { return GROUPS; }

// The tile outside the groups is checked first, as the loop would not find it. An unknown id gives
// null, which callers have to expect.
const MenuTile* find_menu_tile(std::string_view id) {
    if (id == SIT.id) return &SIT;
    for (const MenuGroup& group : GROUPS) {
        const auto found = std::ranges::find(group.tiles, id, &MenuTile::id);
        if (found != group.tiles.end()) return &*found;
    }
    return nullptr;
}

TexturePtr menu_icon(const Node& from, std::string_view icon) {
    if (icon.empty()) return nullptr;
    // The prefix is cut off before the lookup: "menu:map" asks for the drawing "map".
    if (icon.starts_with(DRAWING))
        return from.service<MenuIcons>().tex(icon.substr(DRAWING.size()));
    auto& data = from.service<GameData>();
    // "item:1146" leaves "1146" after the prefix, which becomes the item number 1146.
    if (icon.starts_with(ITEM))
        return data.item_icon(static_cast<int>(leading_int(icon.substr(ITEM.size()))));
    // Unlike the other two prefixes this one is part of the name, so "icon/action010.png" is
    // passed on whole. Strings with none of the prefixes fall through to the interface's pictures.
    if (icon.starts_with(FILE)) return data.icon_texture(std::string(icon));
    return from.service<UiStyle>().tex(icon);
}

}  // namespace kv
