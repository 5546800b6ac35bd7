/*
 * Starts the self-tests whose hooks are set and holds the helpers they share. One endless flow
 * waits for a world with a complete interface, goes through the tables of tests, and waits for
 * that world to go before it looks for the next. A list of live steps runs beside it and is not
 * bound to one world. The helpers wait for the loading screen, feed packets as if received, count
 * requests for silence, and hide the character and interface while pictures are taken.
 */
#include "selftest/self_test.h"

#include "core/config.h"
#include "core/power.h"
#include "engine/base/log.h"
#include "engine/base/ordered_map.h"
#include "engine/engine.h"
#include "figures/visual_state.h"
#include "kit/module.h"
#include "kit/settings_ui.h"
#include "kit/ui_root.h"
#include "net/net.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

void start_tests(World& world) {
    for (const SelfTests& tests :
         {ACTIVITY_TESTS, BAG_TESTS,    BAR_LAYOUT_TESTS, BAR_TESTS,    CAST_TESTS, CLAN_TESTS,
          CLOTH_TESTS,    COMBAT_TESTS, FX_TESTS,         HELPER_TESTS, HUD_TESTS,  LOOK_TESTS,
          MACRO_TESTS,    MOTION_TESTS, PAGES_TESTS,      PEOPLE_TESTS, PLAY_TESTS, SOUND_TESTS,
          STATE_TESTS,    STORE_TESTS,  TRADE_TESTS,      UI_TESTS})
        for (const SelfTest& test : tests)
            if (auto value = world.service<Config>().hook(test.hook); !value.empty()) {
                // Comes before the test is run, so that nothing the test changes from its first
                // step on is kept.
                world.service<SettingsUi>().stop_keeping();  // they are the player's own
                test.run(world, std::move(value));
            }
}

Flow test_each_world(Node& root) {
    for (;;) {
        co_await finished(world_complete(root));
        // The reference turns null when the world is freed, so the wait below ends whether the
        // world leaves the tree or is destroyed. Without that wait the same world would be found
        // again and its tests started twice.
        const Ref<World> world(root.service<World>());
        start_tests(*world);
        while (world && world->in_tree()) co_await frames(1);
    }
}

}  // namespace

void run_self_tests(Node& root) {
    test_each_world(root);
    if (auto steps = root.service<Config>().hook("TYV_LIVE"); !steps.empty())
        play_steps(root, std::move(steps));
}

Flow world_complete(Node& root) {
    const World* world = nullptr;
    while (!(world = root.tree().find_service<World>()) || !world->ui.complete())
        co_await frames(1);
}

Flow world_shown(World& world) {
    constexpr std::int64_t LONGEST_MS = 90'000;
    const Power& power = world.service<Power>();
    // Gives up after 90 seconds: the test then goes on under the loading screen with a warning in
    // the log.
    co_await until([&power] { return !power.world.covered; }, LONGEST_MS);
    if (power.world.covered) log::warn("The loading screen still covers the world");
    co_await seconds(2);
}

// False means that the program has been told to quit, so the caller should return at once.
bool has_character(const World& world, const char* otherwise) {
    if (world.avatar()) return true;
    log::print("{}", otherwise);
    world.service<Engine>().quit();
    return false;
}

// A counter and not a flag, so silences may overlap and the last one to end lifts it.
Silence::Silence(const Node& node) : net_(node.service<Net>()) { ++net_.silences; }
Silence::~Silence() { --net_.silences; }

// The reference lets the caller both ask and mark. The map hangs on the root of the tree, which
// outlasts the worlds, and its keys are views, so a hook's name must live as long as the map.
bool& done(const World& world, Hook deed) {
    using Deeds = OrderedMap<std::string_view, bool>;
    Node& program = world.tree().root();
    auto* deeds = program.extra<Deeds>();
    return (deeds ? *deeds : program.set_extra(Deeds()))[deed.name];
}

void feed(const Node& node, const Packet& packet) { node.service<Net>().packet.emit(packet.data); }

void look_at(const World& world, Vec3 place, float pitch, float distance, float aside) {
    PlayCamera& view = world.view;
    view.yaw = PlayCamera::yaw_along(place - world.entities.own.at()) + aside;
    view.pitch = pitch;
    view.distance = distance;
}

std::string clip_of(const Actor& actor) {
    const Clip* clip = actor.player ? actor.player->clip() : nullptr;
    return clip ? clip->name : "-";
}

std::string text_of(const VisualState& state) {
    return fmt::format(
        "npc {} abnormal {} enchant {} aug {} team {} hero {} noble {} karma {} pvp {}", state.npc,
        state.abnormal, state.enchant, state.aug, state.team, state.hero, state.noble, state.karma,
        state.pvp_flag);
}

std::string text_of(Vec3 vector) {
    return fmt::format("({:.2f}, {:.2f}, {:.2f})", vector.x, vector.y, vector.z);
}

Studio::Studio(World& world) : world_(world) {
    close_npc_page(world);
    world.walker.set_updating(false);
    world.ui.set_visible(false);
    if (Node3D* avatar = world.avatar()) avatar->set_visible(false);
}
Studio::~Studio() {
    // The world may be freed before the studio ends, and then there is nothing to show again.
    if (!world_) return;
    world_->walker.set_updating(true);
    world_->ui.set_visible(true);
    if (Node3D* avatar = world_->avatar()) avatar->set_visible(true);
}

}  // namespace kv
