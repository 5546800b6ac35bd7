/*
 * Walks through the menu, settings, loading screens, maps, quests and screen messages and
 * photographs them. Each flow is started by a hook, whose value it gets as a path, a text or a
 * list of buttons; some read further hooks for waits and extras. They share the one interface, so
 * a flow that opens something either closes it before the next picture or ends there. Some quit
 * the program when done, while others leave it running, as travel does, whose teleports bring up
 * the screens that shoot_loading waits for.
 */
#include "selftest/self_test.h"

#include <fmt/ranges.h>

#include <cmath>
#include <ranges>

#include "core/config.h"
#include "core/i18n.h"
#include "core/power.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/ui/scroll_area.h"
#include "faces/screen_messages.h"
#include "hud/loading.h"
#include "hud/main_menu.h"
#include "hud/map_view.h"
#include "hud/map_window.h"
#include "hud/menu_tiles.h"
#include "hud/quests_window.h"
#include "kit/modal.h"
#include "kit/settings_ui.h"
#include "kit/settings_window.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "selftest/buttons.h"
#include "world/world.h"

namespace kv {
namespace {

// Dereferenced unchecked, so the menu module must exist.
MainMenu& menu_of(const World& world) { return *module<MainMenu>(world); }

// Goes through the whole tree, the last child first, and counts the modals it closes. It does not
// look inside a modal, so one nested in another is not counted.
int close_modals(const Node& below) {
    int closed = 0;
    for (const auto& child : below.children() | std::views::reverse)
        if (auto* modal = dynamic_cast<ModalFrame*>(child.get())) {
            modal->close();
            ++closed;
        } else {
            closed += close_modals(*child);
        }
    return closed;
}

// --- the menu ---

Flow shoot_other_layout(World& world, std::string prefix) {
    // Gives several settings values unlike the usual, takes one picture, then empties these keys
    // again before the party window is shown.
    auto& settings = world.service<SettingsUi>();
    const Value::Map other{
        {"sc_rows", 1}, {"joystick", false}, {"quick2", "map"}, {"ui_scale", 1.1}};
    for (const auto& [key, value] : other) settings.set_value(key, value);
    co_await seconds(0.8);
    co_await finished(shot(world, prefix + "_screen_custom.png"));
    for (const auto& [key, value] : other) settings.set_value(key, {});
    menu_of(world).open_window("party");
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_party.png"));
}

Flow shoot_menu(World& world, std::string prefix) {
    const auto& config = world.service<Config>();
    // Without a readable number in the hook it waits 6 seconds.
    co_await seconds(strict_real(config.hook("TYV_MENU_SHOTS_WAIT")).value_or(6));
    co_await finished(shot(world, prefix + "_screen.png"));
    MainMenu& menu = menu_of(world);
    menu.toggle();
    co_await seconds(0.6);
    co_await finished(shot(world, prefix + "_menu.png"));
    menu.close();
    auto& window = *menu.child<SettingsWindow>();
    // Indexed by the tab's own value, so the order must be that of the enum in SettingsWindow.
    constexpr std::array NAMES{"graphics", "sound", "interface", "control", "hud", "game"};
    for (const auto tab : SettingsWindow::ALL) {
        window.open(tab);
        co_await seconds(0.6);
        co_await finished(shot(world, prefix + "_settings_" + NAMES[tab] + ".png"));
        // Only the graphics tab gets a second picture, scrolled to its end; the others go straight
        // on.
        if (tab != SettingsWindow::GRAPHICS) continue;
        window.find_below<ScrollArea>()->to_end();
        co_await seconds(0.4);
        co_await finished(shot(world, prefix + "_settings_graphics_2.png"));
    }
    window.close();
    if (!config.hook("TYV_MENU_SHOTS_EXTRA").empty())
        co_await finished(shoot_other_layout(world, prefix));
    world.service<Engine>().quit();
}

// Opens every tile as a tap would and clears the screen after each, so that no picture shows the
// window of the tile before.
Flow shoot_tiles(World& world, std::string prefix) {
    co_await seconds(7);
    MainMenu& menu = menu_of(world);
    menu.toggle();
    co_await seconds(0.6);
    co_await finished(shot(world, prefix + "_menu.png"));
    for (const MenuGroup& group : menu_groups())
        for (const MenuTile& tile : group.tiles) {
            const std::string id(tile.id);
            // Restart would take the character out of the world in the middle of the round.
            if (id == "restart" || id == "support") continue;
            menu.open_window(id);
            co_await seconds(0.8);
            co_await finished(shot(world, prefix + "_tile_" + id + ".png"));
            // The closing happens inside the log call, so it must stay even if the line is not
            // wanted.
            log::print("menu tile {}: модальных окон {}", id,
                       close_modals(world.service<UiRoot>()));
            // What tiles open may be a module of the root or a window within the menu; the
            // settings are of the second sort, hence the separate close below.
            for (const auto& module : world.service<UiRoot>().children())
                if (auto* open = dynamic_cast<Module*>(module.get()); open && open->is_open())
                    open->close();
            menu.child<SettingsWindow>()->close();
            co_await seconds(0.3);
        }
    world.service<Engine>().quit();
}

Flow open_menu(World& world, std::string) {
    co_await seconds(5);
    menu_of(world).toggle();
}
Flow sit_down(World& world, std::string) {
    co_await seconds(3);
    menu_of(world).open_window("sit");
}

// Who comes back to the world stays there.
Flow restart(World& world, std::string) {
    // The mark is set before the wait, and the flow starts again on the next entry. The first run
    // finds false and restarts; the second finds true and stops.
    if (std::exchange(done(world, "TYV_RESTART"), true)) co_return;
    co_await seconds(4);
    menu_of(world).open_window("restart");
}

// --- the loading screen ---

constexpr std::int64_t EVER = 1'000'000;  // ms

Flow shoot_loading(World& world, std::string prefix) {
    // Without a number this is empty and never equals show, so the pictures go on until the
    // program is ended otherwise.
    const auto last = strict_int(world.service<Config>().hook("TYV_LOAD_QUIT"));
    const Power& power = world.service<Power>();
    const Clock& clock = world.tree().clock();
    const std::string lead = "[loading] снимок ";
    std::vector<std::pair<std::string, double>> shows;  // why, and how many seconds long
    for (int show = 1;; ++show) {
        // Each round waits for a screen to come and then to go, so one number belongs to one
        // loading.
        co_await until([&power] { return power.world.covered; }, EVER);
        const std::string name = fmt::format("{}_{}", prefix, show);
        const std::int64_t since = clock.ms();
        co_await seconds(1);
        // A loading shorter than a second has no picture of its screen, only of the world after
        // it.
        if (power.world.covered) co_await finished(shot(world, name + "_screen.png", lead));
        co_await until([&power] { return !power.world.covered; }, EVER);
        // Rounded to tenths: 3462 ms gives 34.62, then 35, then 3.5 seconds. The second waited
        // above is part of it, so no length is below 1.
        const double length = std::round(static_cast<double>(clock.ms() - since) / 100) / 10;
        shows.emplace_back(module<Loading>(world)->reason(), length);
        // Two frames let the world be drawn without the cover before it is photographed.
        co_await frames(2);
        co_await finished(shot(world, name + "_world.png", lead));
        if (show != last) continue;
        log::print("[loading] итог: {}", shows);
        world.service<Engine>().quit();
    }
}

// Words stand between ">": each is a button of the page that the last one has opened.
Flow press_all(World& world, std::string words) {
    // The limit for each button, not for the whole chain. If one does not turn up it is logged,
    // and the rest are left out.
    constexpr std::int64_t LONGEST = 10'000;  // ms
    for (const std::string& word : text::split(words, ">")) {
        const bool found = co_await until(
            [&world, &word] { return find_button(world, word) != nullptr; }, LONGEST);
        log::print("[loading] тест: {} {}", found ? "нажать" : "нет кнопки", word);
        if (!found) co_return;
        co_await seconds(0.5);
        // Looked up again because the page may have been rebuilt during the half second.
        if (Button* button = find_button(world, word)) button->press();
    }
}

// Seconds until towns are offered, and perhaps the one to choose, as in "3;Amber Harbour".
Flow choose_town(World& world, std::string value) {
    // Only the second part is used here; a value with seconds alone does nothing. The town may
    // itself be a chain with ">", as press_all takes it apart.
    const auto parts = text::split(value, ";");
    if (parts.size() < 2) co_return;
    co_await until([&world, &parts] { return find_button(world, parts[1]) != nullptr; }, EVER);
    co_await finished(press_all(world, parts[1]));
}

// One way after each loading screen, through the pages of the board.
Flow travel(World& world, std::string ways) {
    // For "A>B;C" the first loading screen is followed by A and B, and the next one by C.
    const Power& power = world.service<Power>();
    for (const std::string& way : text::split(ways, ";")) {
        // Both waits are needed: without the first, the next way would begin while the last
        // teleport has yet to start.
        co_await until([&power] { return power.world.covered; }, EVER);
        co_await until([&power] { return !power.world.covered; }, EVER);
        co_await seconds(3);
        log::print("[loading] тест: телепорт {}", way);
        world.service<UiRoot>().open_window("board");
        co_await finished(press_all(world, way));
    }
}

// --- maps, quests and messages ---

Button* find_named(const Node& below, const char* name) {
    // The name is translated first, so buttons are found in whatever language is set.
    return find_button(below, "=" + below.service<I18n>().t(name));
}

// A missing button or one already on is left alone, so asking twice does not switch a layer off
// again.
void switch_on(const Node& below, const char* name) {
    Button* button = find_named(below, name);
    if (!button || button->is_on()) return;
    button->set_on(true);
    button->press();
}

// The zone and the world; where there is no zone, the world from near and far.
Flow shoot_map(World& world, std::string path) {
    // The left word is what the hook lists, the right one the button's name before translation.
    constexpr std::pair<std::string_view, const char*> LAYERS[]{
        {"npc", "NPC"}, {"quest", "Квесты"}, {"raid", "Рейды"}, {"mob", "Монстры"}};
    const auto& config = world.service<Config>();
    co_await seconds(strict_real(config.hook("TYV_TEST_MAP_DELAY")).value_or(5));
    auto& window = *module<MapWindow>(world);
    window.open();
    const auto wanted = text::split(config.hook("TYV_TEST_MAP_LAYERS"), ",");
    for (const auto& [layer, name] : LAYERS)
        if (std::ranges::find(wanted, layer) != wanted.end()) switch_on(window, name);
    if (!config.hook("TYV_TEST_MAP_LIST").empty()) switch_on(window, "Список");
    co_await seconds(1);

    // "maps/a.png" gives "maps/a"; a path without a dot is taken whole.
    const std::string stem = path.substr(0, path.rfind('.'));
    // The button to the world exists only where there is a zone, which decides between the two
    // pairs of pictures.
    if (Button* whole = find_named(window, "Мир")) {
        co_await finished(shot(world, path));
        whole->press();
        co_await seconds(0.5);
        co_await finished(shot(world, stem + "_world.png"));
        co_return;
    }
    auto& map = *window.find_below<MapView>();
    for (const auto& [zoom, file] : {std::pair{1.6f, path}, {0.3f, stem + "_far.png"}}) {
        // zoom takes a factor, not a target: to reach 1.6 from 0.8 it is given 2. Centring
        // follows, so the player is in the middle at the new scale.
        map.zoom(zoom / map.place().zoom);
        map.centre_on_player();
        co_await seconds(0.5);
        co_await finished(shot(world, file));
    }
}

Flow shoot_minimap(World& world, std::string path) {
    co_await seconds(25);
    shot(world, path, "[minimap] снимок ");
}

// With made-up quests, as in "1:2,3:1", for a character who has none.
Flow shoot_quests(World& world, std::string path) {
    co_await seconds(5);
    auto& window = *module<QuestsWindow>(world);
    window.open();
    co_await seconds(1.5);
    const std::string made_up = world.service<Config>().hook("TYV_TEST_QUESTS_FAKE");
    // The window has been open for 1.5 seconds by now; a row in it means the character has quests
    // of his own, and those are not replaced.
    if (!made_up.empty() && !window.find_below<ListRow>()) {
        QuestList list;
        // "1:2,3:1" gives two entries, {1, 2} and {3, 1}. A piece without exactly one colon is
        // skipped, and numbers too large are held at the limit of 32 bits.
        for (const std::string& quest : text::split(made_up, ","))
            if (const auto parts = text::split(quest, ":"); parts.size() == 2)
                list.quests.push_back({saturated<std::int32_t>(leading_int(parts[0])),
                                       saturated<std::int32_t>(leading_int(parts[1]))});
        // Fed like the server's own list, so the window fills in the usual way.
        feed(world, write(list));
    }
    co_await seconds(0.8);
    shot(world, path);
}

// The hook's value is itself the text shown.
Flow show_message(World& world, std::string text) {
    co_await seconds(5);
    auto* messages = module<ScreenMessagesFace>(world);
    messages->show_message(text, ScreenMessagesFace::MIDDLE, 6000, false);
}

// A new test needs only its flow and a line here; the flow must take the world and the hook's
// value.
constexpr SelfTest TESTS[]{{"TYV_MENU_OPEN", open_menu},      {"TYV_MENU_SHOTS", shoot_menu},
                           {"TYV_TEST_MAP", shoot_map},       {"TYV_MINIMAP_SHOT", shoot_minimap},
                           {"TYV_TEST_QUESTS", shoot_quests}, {"TYV_SCREEN_MSG", show_message},
                           {"TYV_MENU_TILES", shoot_tiles},   {"TYV_SIT", sit_down},
                           {"TYV_RESTART", restart},          {"TYV_LOAD_SHOTS", shoot_loading},
                           {"TYV_LOAD_RESCUE", choose_town},  {"TYV_LOAD_TELE", travel}};

}  // namespace

const SelfTests HUD_TESTS = TESTS;

}  // namespace kv
