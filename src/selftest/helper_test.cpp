#include "activities/pet_messages.h"
#include "core/config.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "kit/items.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/actor_info.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "selftest/buttons.h"
#include "selftest/self_test.h"
#include "skills/shortcut_bar.h"

namespace kv {
namespace {

// --- what the program does by itself ---

// With the player's own things: he needs potions and shots.
Flow test_auto_use(Node& root, std::string folder) {
    const auto shoot = [&root, &folder](const char* step) {
        log::print("AU_TEST снимок: {}", step);
        return shot(root, folder + "/43_autouse_" + step + ".png");
    };
    const auto tell = [&root](const char* when, const AutoUse& use) {
        for (const Supply& supply : SUPPLIES)
            log::print("AU_TEST {}: {} {} x{} {}", when, supply.id, use.item(supply),
                       count_owned(inventory(root), use.item(supply)), use.is_on(supply));
    };
    co_await seconds(6);
    auto& use = module<ShortcutBar>(root, "30_shortcuts")->model().auto_use;
    const bool shoots = folder != "1";
    if (shoots) co_await finished(shoot("button"));
    root.service<UiRoot>().open_window("autouse");
    tell("до", use);
    if (shoots) co_await finished(shoot("window_off"));
    std::vector<const Supply*> owned;
    for (const Supply& supply : SUPPLIES)
        if (count_owned(inventory(root), use.item(supply)) > 0) owned.push_back(&supply);
    for (const Supply* supply : owned) use.toggle(*supply);
    co_await seconds(1.5);
    tell("по ответу сервера", use);
    if (shoots) co_await finished(shoot("window_on"));
    co_await seconds(4);
    for (const Supply* supply : owned)
        if (use.is_on(*supply)) use.toggle(*supply);
    co_await seconds(1.5);
    tell("после выкл", use);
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
