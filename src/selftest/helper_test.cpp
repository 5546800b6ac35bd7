#include "activities/pet_messages.h"
#include "core/config.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/ui/slider.h"
#include "kit/items.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/actor_info.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/bar_driver.h"
#include "selftest/buttons.h"
#include "selftest/self_test.h"
#include "skills/auto_window.h"

namespace kv {
namespace {

// --- what the program does by itself ---

constexpr int FIRST_CELL = 6;

std::vector<Shortcut> automatic_ones(const Node& root) {
    const AutoUse& use = bar_of(root).auto_use;
    std::vector<Shortcut> found;
    for (const Supply* supply : {&SUPPLIES[3], &SUPPLIES[1]})
        for (const auto& [obj, item] : inventory(root))
            if (item.id == use.item(*supply)) found.push_back({Shortcut::ITEM, obj});
    for (const SkillEntry& skill : active_skills(root)) {
        const Shortcut shortcut{Shortcut::SKILL, skill.id, skill.level};
        if (!use.can_use(shortcut)) continue;
        found.push_back(shortcut);
        break;
    }
    return found;
}

// Shots, a potion and a buff, as far as the player has them.
Flow use_shortcuts(Node& root, std::vector<Shortcut> shortcuts) {
    BarModel& bar = bar_of(root);
    bar.show_page(0, 0);
    for (int cell = FIRST_CELL; const Shortcut& shortcut : shortcuts) {
        bar.assign(shortcut, "тест");
        bar.press(cell);
        co_await seconds(0.6);
        log::print("AU_TEST ярлык {}: {} авто можно: {}", cell + 1, describe(bar.shortcut_of(cell)),
                   bar.auto_use.can_use(shortcut));
        if (!bar.auto_use.is_on(shortcut)) bar.auto_use.toggle(shortcut);
        ++cell;
    }
}

// As if he needed potions.
void weaken(const Node& root) {
    feed(root, write(StatusUpdate{root.service<Net>().player_obj_id(),
                                  {{StatusUpdate::HP, 1}, {StatusUpdate::MP, 1}}}));
}

Flow shoot(Node& root, std::string step) {
    const std::string folder = root.service<Config>().hook("TYV_AU_TEST");
    if (folder == "1") co_return;
    log::print("AU_TEST снимок: {}", step);
    co_await finished(shot(root, folder + "/43_autouse_" + step + ".png"));
}

// With the player's own things: he needs potions and shots.
Flow test_auto_use(Node& root, std::string) {
    AutoUse& use = bar_of(root).auto_use;
    const auto tell = [&root, &use](const char* when) {
        for (const Supply& supply : SUPPLIES)
            log::print("AU_TEST {}: {} {} x{} {}", when, supply.id, use.item(supply),
                       count_owned(inventory(root), use.item(supply)), use.is_on(supply));
    };
    const auto switch_all = [&root, &use](bool on) {
        for (const Supply& supply : SUPPLIES)
            if (count_owned(inventory(root), use.item(supply)) > 0 && use.is_on(supply) != on)
                use.toggle(supply);
    };
    auto& ui = root.service<UiRoot>();
    co_await seconds(6);
    co_await finished(shoot(root, "button"));
    ui.open_window("autouse");
    tell("слот");
    co_await finished(shoot(root, "window_off"));
    switch_all(true);
    co_await seconds(1.5);
    tell("по ответу сервера");
    co_await finished(shoot(root, "window_on"));
    weaken(root);
    co_await seconds(4);
    tell("банки");

    const auto& potions = *root.find_below<AutoWindow>()->find_below<Slider>()->parent();
    potions.child<ItemCell>()->press();
    co_await seconds(0.5);
    co_await finished(shoot(root, "pick"));
    for (int i = 0; i < 2; ++i) ui.on_go_back();  // the choice, then the window
    co_await finished(shoot(root, "button_on"));
    auto& menu = *module<Module>(root, "90_menu");
    menu.toggle();
    co_await seconds(0.5);
    co_await finished(shoot(root, "menu"));
    menu.close();

    const std::vector<Shortcut> shortcuts = automatic_ones(root);
    co_await finished(use_shortcuts(root, shortcuts));
    co_await seconds(5);
    for (const Shortcut& shortcut : shortcuts)
        log::print("AU_TEST {} авто: {}", describe(&shortcut), use.is_on(shortcut));
    co_await finished(shoot(root, "shortcuts"));
    switch_all(false);
    for (int cell = FIRST_CELL; const Shortcut& shortcut : shortcuts) {
        if (use.is_on(shortcut)) use.toggle(shortcut);
        bar_of(root).remove_shortcut(cell++);
    }
    co_await seconds(1.5);
    tell("после выкл");
    log::print("AU_TEST готово");
    root.service<Engine>().quit();
}

// --- a pet that the server knows nothing of ---

Flow test_pet(Node& root, std::string prefix) {
    constexpr std::int32_t WOLF = -777'002, FISH = 2515;
    const auto press = [&root](const char* text) {
        if (Button* button = find_button(root, text)) button->press();
    };
    co_await seconds(6);
    const Silence silence(root);
    close_dialog(root);
    PetInfo wolf{.type = PetInfo::PET, .obj_id = WOLF, .npc_id = NPC_ID_BASE + 20001};
    wolf.pos = root.service<Net>().me.pos;
    wolf.gauges = {180, 300, 640, 700, 80, 120};
    wolf.level = {24, 4200, 0, 10'000};
    wolf.load = 1200, wolf.max_load = 20'000;
    feed(root, write(wolf));
    feed(root, write(PetItems{{{{.obj = 1, .id = FISH, .count = 4}}}}));
    feed(root, write(PartySpelled{1, WOLF, {{9, 1, 300}, {10, 1, 40}, {11, 1, 90}}}));
    co_await seconds(1);
    co_await finished(shot(root, prefix + "_panel.png"));
    root.service<UiRoot>().open_window("pet");
    for (const auto& [tab, name] :
         {std::pair("=Состояние", "status"), {"=Умения", "skills"}, {"=Инвентарь", "bag"}}) {
        press(tab);
        co_await seconds(0.5);
        co_await finished(shot(root, prefix + "_" + name + ".png"));
    }
    root.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_AU_TEST", test_auto_use}, {"TYV_PET_TEST", test_pet}};

}  // namespace

const SelfTests HELPER_TESTS = TESTS;

}  // namespace kv
