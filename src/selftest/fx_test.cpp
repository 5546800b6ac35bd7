/*
 * Plays effects one after another, photographs them and logs how many are alive. One flow casts
 * skills at a neighbour and takes two pictures of each; the other walks a table of steps, most of
 * which feed a made-up server message or call the effects module. Steps share one world and follow
 * each other in time, so leftovers of one may show in the next. Both flows quit the program once
 * their list is through.
 */
#include "selftest/self_test.h"

#include <algorithm>
#include <numbers>

#include "core/config.h"
#include "core/tables.h"
#include "effects/effects_module.h"
#include "effects/quest_arrow.h"
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "faces/coordinates.h"
#include "faces/item.h"
#include "figures/visual_states.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr std::int32_t LEVEL_UP = 15, HERO = 16;

// The module is taken for granted: without it this dereferences null.
EffectsModule& module_of_effects(const World& world) { return *module<EffectsModule>(world.ui); }
// Logged after each picture and at the end, so effects that never die show up as a growing number.
std::string tally(const World& world) {
    const auto& effects = *world.find_below<Effects>();
    return fmt::format("live {} particles {}", effects.children().size(), effects.particle_count());
}

// --- skills ---

Actor& nearest_target(Entities& entities) {
    // Whoever stands within 1.5 is passed over, as are those 8 or more away. Of neighbours at 1.2,
    // 3, 5 and 9 the one at 3 is chosen; with nobody suitable it is the player's own character.
    constexpr float NEAR = 1.5f, FAR = 8;
    Actor* nearest = &entities.own;
    float least = FAR;
    for (const auto& [obj, actor] : entities.objects()) {
        const float distance = glm::distance(actor->at(), entities.own.at());
        if (distance <= NEAR || distance >= least) continue;
        least = distance;
        nearest = actor.get();
    }
    return *nearest;
}

// An NPC page would cover the picture, so it is closed, and two frames pass before the shot. The
// path is taken by value because the flow outlives the caller's expression.
Flow shoot(World& world, std::string path) {
    close_npc_page(world);
    co_await frames(2);
    co_await finished(shot(world, path, "screenshot saved: "));
    log::print("fx test: {}", tally(world));
}

Flow show_skills(World& world, std::string prefix) {
    auto& entities = world.entities;
    // A comma-separated list from the hook replaces the usual one; it may mix skill ids with the
    // words levelup and hit.
    const std::string chosen = world.service<Config>().hook("TYV_FX_IDS");
    const std::string usual = "1177,1184,1011,1068,1040,2039,2047,levelup,hit,1087,1204";
    // Held by Ref because the target may vanish during the waits below; it is tested again before
    // use.
    const Ref<Actor> target = nearest_target(entities);
    if (world.avatar())
        log::print("fx test: цель {} dist {:.2f}", target->info.name,
                   glm::distance(target->at(), entities.own.at()));
    else
        log::print("fx test: нет своего персонажа");
    for (const std::string& item : text::split(chosen.empty() ? usual : chosen, ",")) {
        // Leaves the loop, not the flow, so the closing line is still logged and the program still
        // ends.
        if (!world.avatar() || !target) break;
        const Vec3 at = target->at();
        const float distance = glm::distance(at, entities.own.at());
        // The camera backs off as the two stand further apart: 3.5 for a distance of 5.
        look_at(world, at, 0.25f, 1.5f + 0.4f * distance, 1.2f);  // both are seen from the side
        auto& effects = module_of_effects(world);
        // Only the level-up takes the way of a server message; hits and casts go straight to the
        // effects module.
        if (item == "levelup")
            feed(world, write(SocialAction{entities.own.obj, LEVEL_UP}));
        else if (item == "hit")
            effects.hit(*target, 1);
        else
            effects.cast(entities.own, target.get(), static_cast<int>(leading_int(item)), 1200);
        // A hit is over quickly, so its pictures come after 0.08 and 0.15 seconds instead of 0.5
        // and 0.95.
        const bool quick = item == "hit";
        co_await seconds(quick ? 0.08 : 0.5);
        co_await finished(shoot(world, prefix + item + "_a.png"));
        // The second picture of a hit gets a fresh one, with 1.5 in place of 1. The target may
        // have gone while the first was being taken.
        if (quick && target) effects.hit(*target, 1.5f);
        co_await seconds(quick ? 0.15 : 0.95);
        co_await finished(shoot(world, prefix + item + "_b.png"));
        co_await seconds(quick ? 0 : 1.5);
    }
    log::print("fx test: done, {}", tally(world));
    world.service<Engine>().quit();
}

// --- the world ---

struct Step {
    // Also the end of the picture's file name and the word that TYV_ENGFX_ONLY is compared with.
    const char* name;
    double seconds;  // until the photograph
    // A plain function pointer, so the steps' lambdas can capture nothing; what they need comes as
    // arguments, with the place in server coordinates.
    void (*act)(World&, Actor& me, Vec3i at);
};
// The character is both caster and target.
void cast(World& world, Actor& me, std::int32_t skill, int hit_ms) {
    module_of_effects(world).cast(me, &me, skill, hit_ms);
}
// Order matters for the fireworks: the second and third steps do nothing themselves and only catch
// later moments of the one cast by the first. Picked alone by the hook, they would show no
// firework.
constexpr Step STEPS[]{
    {"cubics", 1.5,
     [](World& world, Actor& me, Vec3i) {
         // Written straight into the visual state, with no message in between.
         VisualState& state = world.entities.vis.states[me.obj];
         state.npc = false;
         state.cubics = {1, 3, 9};
     }},
    {"drop", 0.35,
     [](World& world, Actor&, Vec3i at) {
         // Two things on opposite sides of the character, under different object ids, so that both
         // can be seen at once.
         feed(world, write(DropItem{0, 1, MONEY, at + Vec3i(60, 0, Z_OFFSET)}));
         feed(world, write(DropItem{0, 2, 1864, at + Vec3i(-60, 40, Z_OFFSET)}));
     }},
    {"spoil", 0.5,
     [](World& world, Actor& me, Vec3i) {
         world.find_below<Effects>()->play_act(
             {.act = {.fx = "s_u008_spoil", .attach = FxAction::body, .off = Vec3(0, 1.6f, 0)},
              .owner = me});
     }},
    {"levelup", 0.6,
     [](World& world, Actor& me, Vec3i) {
         feed(world, write(SocialAction{me.obj, LEVEL_UP}));
     }},
    {"quest", 0.8,
     [](World& world, Actor&, Vec3i at) {
         feed(world, write(RadarControl{0, 1, at + Vec3i(900, 500, 0)}));
     }},
    {"firework", 0.5, [](World& world, Actor& me, Vec3i) { cast(world, me, 2023, 0); }},
    {"firework2", 0.1, [](World&, Actor&, Vec3i) {}},
    {"firework3", 0.1, [](World&, Actor&, Vec3i) {}},
    {"skill1", 0.3, [](World& world, Actor& me, Vec3i) { cast(world, me, 1, 600); }},
    {"skill19", 0.3, [](World& world, Actor& me, Vec3i) { cast(world, me, 19, 600); }},
    {"skill266", 0.9, [](World& world, Actor& me, Vec3i) { cast(world, me, 266, 600); }},
    {"cubic_skill", 0.5, [](World& world, Actor& me, Vec3i) { cast(world, me, 4051, 300); }},
    {"hero", 0.6,
     [](World& world, Actor& me, Vec3i) {
         feed(world, write(SocialAction{me.obj, HERO}));
     }},
    {"redsky", 1.2, [](World& world, Actor&, Vec3i) { feed(world, write(RedSky{4})); }},
    {"fish", 0.5,
     [](World& world, Actor& me, Vec3i at) {
         feed(world, write(FishingStart{me.obj, 0, at + Vec3i(120, 0, 0), true}));
     }},
};

constexpr auto LEAD = "engfx test: снимок ";

// A missing box counts as not visible. with_target adds whether the module still has an arrow,
// which may differ from its being seen.
void tell_quest_arrow(World& world, std::string what, bool with_target = false) {
    if (with_target) what += fmt::format(" цель: {},", module_of_effects(world).has_quest_arrow());
    const auto* box = world.find_below<QuestArrow>()->child<Control>();
    log::print("engfx test: {} видна: {}", what, box && box->visible());
}

// Runs right after the quest step, whose radar point it needs. It looks at the arrow from other
// sides, behind a window, with the setting off and on, and then after further radar messages.
Flow test_quest_arrow(World& world, std::string prefix, Vec3i at) {
    auto& settings = world.service<SettingsUi>();
    for (int turn = 1; turn <= 3; ++turn) {
        // Three quarter turns, together with the step's own picture, cover all four sides.
        world.view.yaw += std::numbers::pi_v<float> / 2;
        co_await seconds(0.6);
        co_await finished(shot(world, fmt::format("{}_quest_rot{}.png", prefix, turn), LEAD));
    }
    world.ui.open_window("quests");
    co_await seconds(0.8);
    co_await finished(shot(world, prefix + "_quest_window.png", LEAD));
    module<Module>(world, "72_quests")->close();
    // The player's choice is remembered here and put back at the end, as the test switches the
    // setting both ways.
    const Value before = settings.value("quest_arrow");
    settings.set_value("quest_arrow", false);
    co_await seconds(0.4);
    tell_quest_arrow(world, "стрелка при выкл. настройке");
    co_await finished(shot(world, prefix + "_quest_off.png", LEAD));
    settings.set_value("quest_arrow", true);
    co_await seconds(0.4);
    tell_quest_arrow(world, "стрелка после вкл.");
    feed(world, write(RadarControl{1, 1, Vec3i(0)}));
    co_await seconds(0.4);
    tell_quest_arrow(world, "после RadarControl show=1", true);
    feed(world, write(RadarControl{0, 1, at + Vec3i(60, 0, 0)}));
    co_await seconds(0.6);
    tell_quest_arrow(world, "точка в 60 рядом -", true);
    settings.set_value("quest_arrow", before);
}

// Without a character it returns at once and leaves the program running.
Flow show_world(World& world, std::string prefix) {
    if (!world.avatar()) {
        log::print("engfx test: нет своего персонажа");
        co_return;
    }
    const auto data = world.service<Tables>().whole("world:/effects/engine_fx.json");
    log::print("engfx test: старт, данные: умений {}, transient {}", (*data)["skills"].map().size(),
               (*data)["trans"].map().size());
    // An unset hook is recognised by its first piece being empty, in which case every step runs.
    const auto only = text::split(world.service<Config>().hook("TYV_ENGFX_ONLY"), ",");
    for (const Step& step : STEPS) {
        const std::string name = step.name;
        // The cubics step runs whatever the hook picks.
        if (name != "cubics" && !only.front().empty() && std::ranges::count(only, name) == 0)
            continue;
        // Position is read anew for each step, so things appear around the character even if he
        // has moved.
        Actor& me = world.entities.own;
        const Vec3i at = scene_to_server(me.at());
        step.act(world, me, at);
        co_await seconds(step.seconds);
        co_await finished(shot(world, fmt::format("{}_{}.png", prefix, name), LEAD));
        if (name == "quest") co_await finished(test_quest_arrow(world, prefix, at));
        // The short pause keeps the three firework pictures close together; other effects get time
        // to fade.
        co_await seconds(name.starts_with("firework") ? 0.4 : 2.5);
    }
    log::print("engfx test: конец, живых эффектов {}",
               world.find_below<Effects>()->children().size());
    world.service<Engine>().quit();
}

// The hook's value reaches the flow as the prefix of its picture files.
constexpr SelfTest TESTS[]{{"TYV_FX_TEST", once_shown<show_skills>},
                           {"TYV_ENGFX_TEST", once_shown<show_world>}};

}  // namespace

const SelfTests FX_TESTS = TESTS;

}  // namespace kv
