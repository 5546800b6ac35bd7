/*
 * Tries what acts on the player's behalf, automatic supplies and skills, and then the pet's
 * window. The first test switches supplies on, pretends that health and mana are low, logs what is
 * used, puts shortcuts on the bar and finally undoes its changes before quitting. The second uses
 * the pet that is there or feeds a made-up one, photographs each tab and may hand over a real
 * item. Pictures and log lines are the result; nothing here judges them.
 */
#include <fmt/ranges.h>

#include "activities/pet_window.h"
#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "engine/ui/slider.h"
#include "faces/coordinates.h"
#include "kit/items.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "net/actor_info.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/bar_driver.h"
#include "selftest/buttons.h"
#include "selftest/self_test.h"
#include "skills/auto_window.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// --- what the program does by itself ---

constexpr int FIRST_CELL = 6;

// Takes the owned items chosen for supplies 3 and 1, in that order, and then one skill. A supply
// split over several inventory entries gives one shortcut for each, so the length varies; callers
// go by size().
std::vector<Shortcut> automatic_ones(const World& world) {
    const AutoUse& use = bar_of(world).auto_use;
    std::vector<Shortcut> found;
    for (const Supply* supply : {&SUPPLIES[3], &SUPPLIES[1]})
        for (const auto& [obj, item] : inventory(world))
            if (item.id == use.item(*supply)) found.push_back({Shortcut::ITEM, obj});
    // Only the first skill that may be used automatically is taken.
    for (const SkillEntry& skill : active_skills(world)) {
        const Shortcut shortcut{Shortcut::SKILL, skill.id, skill.level};
        if (!use.can_use(shortcut)) continue;
        found.push_back(shortcut);
        break;
    }
    return found;
}

// Shots, a potion and a buff, as far as the player has them.
Flow use_shortcuts(World& world, std::vector<Shortcut> shortcuts) {
    // Each shortcut is picked up by assign and laid down by pressing a cell, from FIRST_CELL on.
    // Cells are filled in the order of the list, and the clean-up in test_auto_use counts through
    // them in the same way.
    BarModel& bar = bar_of(world);
    bar.show_page(0, 0);
    for (int cell = FIRST_CELL; const Shortcut& shortcut : shortcuts) {
        bar.assign(shortcut, "тест");
        bar.press(cell);
        co_await seconds(0.6);
        log::print("AU_TEST ярлык {}: {} авто можно: {}", cell + 1, describe(bar.shortcut_of(cell)),
                   bar.auto_use.can_use(shortcut));
        // toggle flips, so what is already on must be skipped or it would be switched off.
        if (!bar.auto_use.is_on(shortcut)) bar.auto_use.toggle(shortcut);
        ++cell;
    }
}

// As if he needed potions.
void weaken(const World& world) {
    // Only this program is told; the server still knows the true values.
    feed(world, write(StatusUpdate{world.service<Net>().player_obj_id(),
                                   {{StatusUpdate::HP, 1}, {StatusUpdate::MP, 1}}}));
}

// The hook's value is the folder for pictures; "1" runs the test without any.
Flow shoot(World& world, std::string step) {
    const std::string folder = world.service<Config>().hook("TYV_AU_TEST");
    if (folder == "1") co_return;
    co_await finished(shot(world, folder + "/43_autouse_" + step + ".png", "AU_TEST снимок: "));
}

// With the player's own things: he needs potions and shots.
Flow test_auto_use(World& world, std::string) {
    AutoUse& use = bar_of(world).auto_use;
    const auto left = [&world, &use](const Supply& supply) {
        return count_owned(inventory(world), use.item(supply));
    };
    const auto tell_shots = [&use](const char* when) {
        std::vector<std::int32_t> on;
        for (const Supply& supply : SUPPLIES)
            if (!supply.is_potion() && use.is_on(supply)) on.push_back(use.item(supply));
        log::print("AU_TEST автошоты {}: {}", when, on);
    };
    // Switches only supplies that are owned and not yet as wanted, so calling it twice does no
    // harm.
    const auto switch_all = [&use, left](bool on) {
        for (const Supply& supply : SUPPLIES)
            if (left(supply) > 0 && use.is_on(supply) != on) use.toggle(supply);
    };
    const Clock& clock = world.tree().clock();
    auto& potions = *world.find_below<AutoPotions>();
    // Drinks and casts are logged with the clock's milliseconds, which lets the pauses between
    // them be read from the log.
    potions.drunk.connect(world, [&clock](const Supply& supply, const ItemRecord& item) {
        log::print("AU_TEST UseItem {} {} {} {}", supply.id, item.id, item.obj, clock.ms());
    });
    world.find_below<AutoBuffs>()->cast.connect(world, [&clock](std::int32_t skill) {
        log::print("AU_TEST каст {} {}", skill, clock.ms());
    });
    auto& ui = world.service<UiRoot>();
    co_await finished(world_shown(world));
    co_await finished(shoot(world, "button"));
    log::print("AU_TEST персонаж {} {} {}", world.service<Net>().me.name, inventory(world).size(),
               world.find_below<SupplyChoice>()->weapon_grade());
    for (const Supply& supply : SUPPLIES)
        log::print("AU_TEST слот {}: {} x{} {}", supply.id, use.item(supply), left(supply),
                   use.is_on(supply));
    // Photographed before anything is switched, for comparison with window_on.
    ui.open_window("autouse");
    co_await finished(shoot(world, "window_off"));
    switch_all(true);
    // Shots are reported only after a pause, because their state follows the server's answer.
    co_await seconds(1.5);
    tell_shots("по ответу сервера");
    co_await finished(shoot(world, "window_on"));
    // Counted after switching on but before the weakening, and in the order of SUPPLIES, so the
    // index below fits both.
    std::vector<std::int64_t> before;
    for (const Supply& supply : SUPPLIES) before.push_back(left(supply));
    weaken(world);
    // Time for the potions to be drunk; the log then shows the count before and after, with the
    // failed tries.
    co_await seconds(4);
    for (std::size_t i = 0; i < SUPPLIES.size(); ++i)
        if (SUPPLIES[i].is_potion())
            log::print("AU_TEST банки {}: x{} -> x{}, неудач {}", SUPPLIES[i].id, before[i],
                       left(SUPPLIES[i]), potions.failures(SUPPLIES[i]));

    // The slider leads to its row, and the row to the item cell whose press opens the choice of
    // potion.
    const auto& row = *world.find_below<AutoWindow>()->find_below<Slider>()->parent();
    row.child<ItemCell>()->press();
    co_await seconds(0.5);
    co_await finished(shoot(world, "pick"));
    for (int i = 0; i < 2; ++i) ui.on_go_back();  // the choice, then the window
    co_await finished(shoot(world, "button_on"));
    // The menu comes after both closings, so neither the choice nor the window covers it.
    auto& menu = *module<Module>(world, "90_menu");
    menu.toggle();
    co_await seconds(0.5);
    co_await finished(shoot(world, "menu"));
    menu.close();

    const std::vector<Shortcut> shortcuts = automatic_ones(world);
    // Must be read before use_shortcuts overwrites these cells. The number is that of the new
    // shortcuts, so precisely the cells that will be used are kept.
    const auto held = held_shortcuts(world, FIRST_CELL, static_cast<int>(shortcuts.size()));
    co_await finished(use_shortcuts(world, shortcuts));
    // Leaves the automatic skill time to be cast, which the handler connected above then logs.
    co_await seconds(5);
    std::vector<std::int32_t> skills;
    for (const Shortcut& shortcut : shortcuts)
        if (shortcut.type == Shortcut::SKILL && use.is_on(shortcut)) skills.push_back(shortcut.id);
    log::print("AU_TEST авто-умения {}", skills);
    co_await finished(shoot(world, "shortcuts"));
    switch_all(false);
    // Undoes use_shortcuts cell by cell. The shortcuts that were there before come back only after
    // the test's own have been removed.
    for (int cell = FIRST_CELL; const Shortcut& shortcut : shortcuts) {
        if (use.is_on(shortcut)) use.toggle(shortcut);
        bar_of(world).remove_shortcut(cell++);
    }
    put_back(world, FIRST_CELL, held);
    // The bar's changes have to reach the server before the program quits, or the test's shortcuts
    // could remain there.
    co_await finished(told_to_server(world));
    co_await seconds(1.5);
    tell_shots("после выкл");
    log::print("AU_TEST готово");
    world.service<Engine>().quit();
}

// --- the pet ---

// One that the server knows nothing of, beside the player.
void make_up_pet(const World& world, std::int32_t kind) {
    // Ids near the top of the 32-bit range; the things count on from THING, so each has its own.
    constexpr std::int32_t PET = 0x7FFF0001, THING = 0x7FFF0101;
    const Vec3 at = world.entities.own.at() + Vec3(0.6f, 0, 0.3f);
    // Placed by the character in scene coordinates, then converted; the kind is given without
    // NPC_ID_BASE. The numbers are unlike each other, which makes a mixed-up field easy to spot in
    // the picture.
    feed(world, write(PetInfo{.type = PetInfo::PET,
                              .obj_id = PET,
                              .npc_id = NPC_ID_BASE + kind,
                              .pos = scene_to_server(at),
                              .run_speed = 140,
                              .walk_speed = 70,
                              .height = 14,
                              .gauges = {820, 1000, 1530, 2410, 612, 780},
                              .skill_points = 15'200,
                              .level = {42, 9'500'000, 8'900'000, 10'200'000},
                              .load = 1240,
                              .max_load = 54'000,
                              .patk = 612,
                              .pdef = 498,
                              .matk = 301,
                              .mdef = 377,
                              .accuracy = 79,
                              .evasion = 54,
                              .critical = 44,
                              .speed = 140,
                              .attack_speed = 278,
                              .cast_speed = 333}));
    // One thing that is worn and two stacks, so the bag shows both sorts.
    feed(world, write(PetItems{{{{.obj = THING, .id = 2375, .equipped = true}},
                                {{.obj = THING + 1, .id = 1864, .count = 20}},
                                {{.obj = THING + 2, .id = 4038, .count = 120}}}}));
    log::print("[pet] тест: синтетический питомец npcId {}", kind);
}

// Opens the window itself, so it also works after the window has been closed.
Flow shoot_tab(PetWindow& window, int tab, std::string path) {
    window.open();
    window.find_below<Tabs>()->show(tab);
    co_await seconds(1);
    co_await finished(shot(window, path));
}

// Really asks the server to move one piece of the first item not worn; if everything is worn,
// nothing is sent.
void give_something(const World& world) {
    for (const auto& [obj, item] : inventory(world)) {
        if (item.equipped) continue;
        world.service<Net>().send(PetGive{obj, 1});
        return log::print("[pet] тест: отдал питомцу {}", item.id);
    }
}

Flow test_pet(World& world, std::string prefix) {
    // BAG has to match the place of "inventory" among the tabs below.
    constexpr int USUAL_S = 35, USUAL_KIND = 12'311, BAG = 2;
    const auto& config = world.service<Config>();
    const std::string at = config.hook("TYV_TEST_AT"), kind = config.hook("TYV_PET_TEST_NPC");
    co_await seconds(at.empty() ? USUAL_S : leading_real(at));
    co_await finished(world_shown(world));
    close_npc_page(world);
    auto& window = *module<PetWindow>(world);
    // A window with actions means there is a real pet, and that one is kept; otherwise one is made
    // up, of the kind in the hook or the usual one.
    if (window.pet_actions().empty())
        make_up_pet(world, kind.empty() ? USUAL_KIND : saturated<std::int32_t>(leading_int(kind)));
    co_await seconds(2);
    co_await finished(shot(world, prefix + "panel.png"));
    // Names are matched to tabs by position, so their order must follow that of the window.
    for (int tab = 0; const char* name : {"status", "skills", "inventory"})
        co_await finished(shoot_tab(window, tab++, prefix + name + ".png"));

    window.close();
    auto& menu = *module<Module>(world, "90_menu");
    menu.toggle();
    co_await seconds(1);
    co_await finished(shot(world, prefix + "menu.png"));
    menu.close();
    // Giving needs its own hook because it changes what the player owns. Either way this test
    // leaves the program running.
    if (config.hook("TYV_PET_TEST_GIVE").empty()) co_return;
    give_something(world);
    co_await seconds(2);
    co_await finished(shoot_tab(window, BAG, prefix + "inventory_give.png"));
}

constexpr SelfTest TESTS[]{{"TYV_AU_TEST", test_auto_use}, {"TYV_PET_TEST", test_pet}};

}  // namespace

const SelfTests HELPER_TESTS = TESTS;

}  // namespace kv
