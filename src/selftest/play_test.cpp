/*
 * Plays the HUD as a player would and photographs or logs the outcome: a simulated finger pushes
 * the stick, drags in the editor and taps effects, while made-up packets stand in for the server.
 * The table at the end pairs hooks with flows, and start_tests hands a flow the value of its hook.
 * Steps inside a flow are awaited in order, because a picture shows whatever the step before it
 * left on the screen. The flows for the door, the controls and the character's window end the
 * program after their last picture; the other three leave it running.
 */
#include "faces/item.h"
#include "selftest/self_test.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/config.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/ui/scroll_area.h"
#include "hud/character_window.h"
#include "hud/controls.h"
#include "hud/hud_editor.h"
#include "hud/joystick.h"
#include "hud/stick.h"
#include "kit/effect_row.h"
#include "kit/hud_layout.h"
#include "kit/settings_ui.h"
#include "kit/settings_window.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/mover_node.h"
#include "selftest/buttons.h"
#include "selftest/finger.h"
#include "world/doors.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/target_search.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

// Directions in degrees, clockwise from the right, and seconds: "0,2;90,1.5".
Flow push_stick(World& world, std::string pushes) {
    co_await seconds(3);
    const Stick& stick = module<Joystick>(world)->stick();
    Finger finger(world);
    for (const std::string& push : text::split(pushes, ";")) {
        const auto parts = leading_reals(push);
        // A piece that yields fewer than two numbers is passed over, and the finger stays where
        // the previous push left it.
        if (parts.size() < 2) continue;
        const float angle = parts[0], time = parts[1];
        log::print("stick test: угол {} на {} с", angle, time);
        const Vec2 centre = stick.area().centre();
        // Screen y grows downwards, so a positive sine points down and the angles run clockwise:
        // 90 gives (0, 1), straight down.
        const Vec2 way{std::cos(glm::radians(angle)), std::sin(glm::radians(angle))};
        // The press is skipped while the stick is still held under this finger's id, so in
        // "0,2;90,1.5" the second push slides on from the first without a release between them.
        if (!stick.is_held_by(Finger::UNUSED)) co_await finger.down(stick.to_screen() * centre);
        // The offset is worked out in the stick's own coordinates and then mapped to the screen,
        // which keeps a full push at RADIUS however the stick is scaled or placed.
        finger.move(stick.to_screen() * (centre + way * Stick::RADIUS));
        co_await seconds(time);
    }
    log::print("stick test: отпущен");
    finger.up();
}

// --- a target ---

Flow choose_self(World& world, std::string after) {
    // Half a second is the least: "0.2" still waits 0.5 s, while "3" waits 3 s.
    co_await seconds(std::max(leading_real(after), 0.5));
    world.entities.targeting.action(world.service<Net>().player_obj_id(), false, true);
}

// --- a door ---

Flow visit_door(World& world, std::string prefix) {
    // This pause comes on top of the two seconds in world_shown, so the doors are listed after 17
    // seconds at the earliest.
    co_await seconds(15);
    co_await finished(world_shown(world));
    const Entities& entities = world.entities;
    const Door* nearest = nullptr;
    const auto distance = [&entities](const Door& door) {
        return glm::distance(door.at(), entities.own.at());
    };
    for (const auto& [obj, door] : entities.doors.all()) {
        log::print("[door] obj {} id {} {} меш {} открыта {} атакуемая {}, {:.1f} м", obj,
                   door->info.npc_id, door->info.name, door->mover ? door->mover->name() : "НЕТ",
                   door->open, door->info.attackable, distance(*door));
        // The first door is taken as it is, and a later one replaces it when strictly nearer, so
        // of two at the same distance the earlier in the map stays.
        if (!nearest || distance(*door) < distance(*nearest)) nearest = door.get();
    }
    if (nearest) {
        // The id is copied because the door may be gone after the waits below; the pointer is not
        // used again once the first of them has begun.
        const std::int32_t obj = nearest->obj;
        look_at(world, nearest->at(), 0.25f, 4);
        co_await seconds(1.5);
        co_await finished(shot(world, prefix + "_before.png"));
        entities.targeting.action(obj);
        co_await seconds(2);
        // Read after the pause, so that the log sets the target the game ended up with beside the
        // door that was asked for.
        const TargetInfo target = entities.targeting.target_info();
        log::print("[door] цель после Action: {} (дверь {}), info {}", target.obj_id, obj,
                   target.name);
        co_await finished(shot(world, prefix + "_target.png"));
    } else {
        log::print("[door] дверей нет");
    }
    world.service<Engine>().quit();
}

// As if the server had told of them.
Flow show_effects(World& world, std::string) {
    co_await seconds(1);
    constexpr int GOOD_ONES = 16, BAD_ONES = 3;
    AbnormalStatusUpdate news;
    const Value::List& bad = world.service<GameData>().table("debuffs")["ids"].list();
    // Counts up through the skill ids and leaves out those listed as debuffs until 16 are found,
    // so the last id is above 16 if one of the first 16 is a debuff.
    for (int skill = 1; news.effects.size() < GOOD_ONES; ++skill) {
        // The times grow with the square of the id to show short and long ones together: 40 for
        // skill 1, 160 for 2, 360 for 3. Skill 4 gets -1 in place of a time.
        const int seconds = skill == 4 ? -1 : 40 * skill * skill;
        if (std::ranges::find(bad, Value(skill)) == bad.end())
            news.effects.push_back({skill, 1, seconds});
    }
    // The debuffs follow the good ones, three at most, or fewer when the table is shorter.
    for (std::size_t i = 0; i < bad.size() && i < BAD_ONES; ++i)
        news.effects.push_back({static_cast<std::int32_t>(bad[i].as_int()), 1, 30});
    feed(world, write(news));
    feed(world, write(ShortBuffStatusUpdate{GOOD_ONES * 2, 1, 15}));
    co_await seconds(0.5);
    for (int tap = 0; tap < 2; ++tap) {
        // The row is looked up again for the second tap and the place of its cell is read afresh,
        // since the first tap may have changed the row.
        const auto* row = world.service<UiRoot>().find_below<EffectRow>();
        Finger finger(world);
        co_await finger.tap(row->cell(1).screen_rect().centre());
        co_await seconds(0.5);
    }
}

// --- the editor of the HUD ---

Flow shoot_settings(World& world, std::string prefix) {
    auto* window = world.service<UiRoot>().find_below<SettingsWindow>();
    constexpr std::pair<SettingsWindow::Tab, const char*> TABS[]{
        {SettingsWindow::CONTROLS, "_settings_control"}, {SettingsWindow::HUD, "_settings_hud"}};
    // A tab gives two pictures, one as it opens and one scrolled to its end: with the prefix "a"
    // the first tab makes a_settings_control.png and a_settings_control_2.png.
    for (const auto& [tab, name] : TABS) {
        window->open(tab);
        co_await seconds(0.6);
        co_await finished(shot(world, prefix + name + ".png"));
        window->find_below<ScrollArea>()->to_end();
        co_await seconds(0.4);
        co_await finished(shot(world, prefix + name + "_2.png"));
    }
    window->close();
}

// Goes in ten steps, one a frame, so that the interface sees a movement and not a jump. With a way
// of (160, -60) a step adds (16, -6), and the tenth lands on the goal before the finger lifts.
Flow drag(World& world, Vec2 from, Vec2 way) {
    constexpr int STEPS = 10;
    Finger finger(world);
    co_await finger.down(from);
    for (int i = 1; i <= STEPS; ++i) {
        co_await frames(1);
        finger.move(from + way * (static_cast<float>(i) / STEPS));
    }
    finger.up();
}

std::string place_of(const HudLayout& hud, std::string_view element) {
    const HudPlace place = hud.element_values(element);
    return fmt::format("{} {:+} {:+} x{} {}", element, place.shift.x, place.shift.y, place.scale,
                       place.alpha);
}

Flow shoot_editor(World& world, std::string prefix) {
    const auto& hud = world.service<HudLayout>();
    auto& controls = *module<Controls>(world);
    // The caption is translated before the search, so the same key finds the button in whichever
    // language the interface is shown.
    const auto press = [&controls](const char* text) {
        find_button(controls, "=" + controls.service<I18n>().t(text))->press();
    };
    controls.enter_edit();
    co_await seconds(0.4);
    co_await finished(shot(world, prefix + "_edit.png"));
    if (const HudPlaced* stick = hud.placed.find("joystick"))
        co_await finished(drag(world, stick->rect.centre(), {160, -60}));
    // Unlike the stick, which is dragged by its middle, this element is selected first and then
    // pulled by the handle that the editor reports for it.
    controls.edit_element("combat");
    if (const HudPlaced* combat = hud.placed.find("combat")) {
        const Rect handle = controls.find_below<HudEditor>()->handle_of(*combat);
        co_await finished(drag(world, handle.centre(), {-60, -30}));
    }
    co_await seconds(0.4);
    co_await finished(shot(world, prefix + "_edit_moved.png"));
    press("Профили");
    co_await seconds(0.3);
    co_await finished(shot(world, prefix + "_edit_profiles.png"));
    press("Назад");
    log::print("controls test: {} {}", place_of(hud, "joystick"), place_of(hud, "combat"));
    for (int i = 0; i < 2; ++i) controls.close();  // something would be lost
}

Flow shoot_controls(World& world, std::string prefix) {
    const std::string wait = world.service<Config>().hook("TYV_CONTROLS_WAIT");
    // A value that is not a number falls back to 9 seconds.
    co_await seconds(strict_real(wait).value_or(9));
    co_await finished(shoot_settings(world, prefix));

    co_await finished(shoot_editor(world, prefix));

    auto& hud = world.service<HudLayout>();
    auto& settings = world.service<SettingsUi>();
    settings.set_value("lefty", true);
    co_await seconds(0.6);
    co_await finished(shot(world, prefix + "_lefty.png"));
    settings.set_value("lefty", false);
    co_await frames(2);  // the other hand has its own places
    hud.set_scale_alpha("combat", 1.2f, 0.8f);
    co_await seconds(0.4);
    co_await finished(shot(world, prefix + "_saved.png"));
    settings.reset_layout();
    co_await seconds(0.2);
    log::print("controls test: после сброса {} ближайшая цель {}", hud.data.size(),
               nearest_target(world));
    co_await finished(shot(world, prefix + "_righty.png"));
    world.service<Engine>().quit();
}

// --- the character's window ---

Flow shoot_character(World& world, std::string prefix) {
    co_await seconds(5);
    co_await finished(world_shown(world));
    close_npc_page(world);
    auto& window = *module<CharacterWindow>(world);
    window.open();
    co_await seconds(1.5);
    co_await finished(shot(world, prefix + "after.png"));

    auto& own = world.service<OwnCharacter>();
    // These are copies, since the fields themselves are overwritten for the second picture and
    // must get their true values back.
    const UserInfo info = own.info;
    const HennaInfo henna = own.henna;
    own.info.hero = own.info.noble = 1;
    own.info.karma = 120;
    own.henna = {.str = 2, .con = -1, .slots = 3, .symbols = {{}, {}}};
    // Emitted once the made-up values are in place, so listeners do not read a half-changed state.
    own.henna_changed.emit();
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "fake.png"));
    own.info = info;
    own.henna = henna;
    window.close();

    // Without a bag module this picture is left out, and the program still ends below.
    if (auto* bag = module<Module>(world, InventoryFace::MODULE)) {
        bag->toggle();
        co_await seconds(0.5);
        window.open();
        co_await seconds(1);
        co_await finished(shot(world, prefix + "with_inv.png"));
    }
    world.service<Engine>().quit();
}

// Several hooks may be set at once: their flows then run side by side, and the first to quit ends
// the program for the others too.
constexpr SelfTest TESTS[]{{"TYV_STICK", push_stick},
                           {"TYV_SELF_TARGET", choose_self},
                           {"TYV_DOOR_TEST", visit_door},
                           {"TYV_BUFFS_TEST", show_effects},
                           {"TYV_CONTROLS_SHOTS", shoot_controls},
                           {"TYV_CHAR_TEST", shoot_character}};

}  // namespace

const SelfTests PLAY_TESTS = TESTS;

}  // namespace kv
