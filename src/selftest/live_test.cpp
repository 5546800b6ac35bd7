#include "selftest/self_test.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "activities/fishing.h"
#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/ui/button.h"
#include "faces/coordinates.h"
#include "items/bag_messages.h"
#include "kit/items.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/buttons.h"
#include "selftest/fake_players.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

using Words = std::vector<std::string>;

float number(const Words& words, std::size_t at) {
    return at < words.size() ? static_cast<float>(leading_real(words[at])) : 0;
}

// --- anywhere ---

void click(Node& root, const std::string& word) {
    Button* button = find_button(root, word);
    if (!button) return log::print("[live] нет кнопки '{}'", word);
    log::print("[live] click '{}'", word);
    button->press();
}

void press_escape(Node& root, const std::string&) {
    root.service<Engine>().ui.input.push(KeyEvent{.key = Key::escape, .physical = Key::escape});
}

Flow leave(Node& root, double after) {
    root.service<Net>().close();
    co_await seconds(after);
    root.service<Engine>().quit();
}

struct Command {
    std::string_view name;
    void (*run)(Node& root, const std::string& argument);
};
constexpr Command COMMANDS[]{
    {"click", click},
    {"esc", press_escape},
    {"lang", [](Node& root, const auto& code) { root.service<I18n>().set_language(code); }},
    // What only the product's own servers offer, and the realm: "extensions|bp interface?features"
    {"extensions",
     [](Node& root, const auto&) { root.service<Config>().build.meta_extensions = true; }},
    {"shot",
     [](Node& root, const auto& name) { shot(root, "../screens/64_live_" + name + ".png"); }},
    {"softquit",
     [](Node& root, const auto& after) { leave(root, strict_real(after).value_or(0.5)); }},
    {"quit", [](Node& root, const auto&) { root.service<Engine>().quit(); }},
};

// --- in the world ---

std::int32_t object_named(const World& world, const std::string& name) {
    for (const auto& [obj, actor] : world.entities.objects())
        if (text::lower(actor->info.name) == text::lower(name)) return obj;
    log::print("[live] не найден '{}'", name);
    return 0;
}

std::int32_t nearest_npc(const World& world, std::int64_t npc_id) {
    std::int32_t nearest = 0;
    float least = INFINITY;
    for (const auto& [obj, actor] : world.entities.objects()) {
        const float distance = glm::distance(actor->at(), world.entities.own.at());
        if (actor->info.npc_id != npc_id || distance >= least) continue;
        nearest = obj;
        least = distance;
    }
    log::print("[live] npc {} -> obj {} ({:.1f})", npc_id, nearest, least);
    return nearest;
}

// Once chooses somebody, twice acts.
void choose(World& world, std::int32_t obj) {
    if (obj) world.entities.targeting.action(obj);
}

void visit(World& world, const std::string& npc_id) {
    const std::int32_t obj = nearest_npc(world, leading_int(npc_id));
    choose(world, obj);
    world.after(0.6, [&world, obj] { choose(world, obj); });
}

void use(World& world, const std::string& kind) {
    for (const auto& [obj, item] : inventory(world))
        if (item.id == leading_int(kind)) return world.service<Net>().send(UseItem{obj});
}

void go(World& world, const std::string& place) {
    const Words xyz = text::split(place, " ");
    world.walker.move_to(server_to_scene({number(xyz, 0), number(xyz, 1), number(xyz, 2)}));
}

// Distance, then perhaps pitch, and degrees from the character's back.
void place_camera(World& world, const std::string& where) {
    const Words words = text::split(where, " ");
    PlayCamera& view = world.view;
    view.distance = number(words, 0);
    if (words.size() > 1) view.pitch = number(words, 1);
    if (words.size() > 2 && world.avatar())
        view.yaw =
            world.avatar()->yaw() - std::numbers::pi_v<float> / 2 + glm::radians(number(words, 2));
}

// Casts, or does what suits the fish on the hook.
void fish(World& world, const std::string&) {
    auto& fishing = *world.find_below<Fishing>();
    fishing.use_skill(fishing.state().fight ? fishing.recommended() : CAST_LINE);
}

struct WorldCommand {
    std::string_view name;
    void (*run)(World& world, const std::string& argument);
};
constexpr WorldCommand WORLD_COMMANDS[]{
    {"bp", [](World& world, const auto& text) { world.service<Net>().send(BypassRequest{text}); }},
    {"act",
     [](World& world, const auto& id) {
         world.service<Net>().send(ActionUse{saturated<std::int32_t>(leading_int(id))});
     }},
    {"use", use},
    {"move", go},
    {"target", [](World& world, const auto& name) { choose(world, object_named(world, name)); }},
    {"npc", visit},
    {"cam", place_camera},
    {"fish", fish},
    {"win",
     [](World& world, const auto& id) {
         log::print("[live] win {} -> {}", id, world.ui.open_window(id));
     }},
    {"crowd", [](World& world,
                 const auto& count) { demo_crowd(world, saturated<int>(leading_int(count))); }},
    {"crowdclear", [](World& world, const auto&) { demo_crowd_clear(world); }},
};

void run(Node& root, std::string_view name, const std::string& argument) {
    const auto* command = std::ranges::find(COMMANDS, name, &Command::name);
    if (command != std::end(COMMANDS)) return command->run(root, argument);
    const auto* in_world = std::ranges::find(WORLD_COMMANDS, name, &WorldCommand::name);
    if (in_world == std::end(WORLD_COMMANDS)) return log::print("[live] неизвестный шаг: {}", name);
    if (auto* world = root.tree().find_service<World>()) in_world->run(*world, argument);
}

// For example "target Bogling|w 5|shot fight|esc"; w waits for so many seconds.
Flow play(Node& root, std::string steps) {
    constexpr double PAUSE = 0.3;  // seconds
    co_await seconds(1);
    for (const std::string& part : text::split(steps, "|")) {
        const std::string step = text::trim(part);
        const std::size_t end = std::min(step.find(' '), step.size());
        const std::string name = step.substr(0, end), argument = text::trim(step.substr(end));
        log::print("[live] {}", step);
        if (name == "w") {
            co_await seconds(leading_real(argument));
            continue;
        }
        run(root, name, argument);
        co_await seconds(PAUSE);
    }
}

constexpr SelfTest TESTS[]{{"TYV_LIVE", play}};

}  // namespace

const SelfTests LIVE_TESTS = TESTS;

}  // namespace kv
