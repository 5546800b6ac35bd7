/*
 * Plays the effects that a data table assigns to skills, and those for deaths, drops, dice and
 * social actions. A staged skill shows its cast effects at once and leaves a callback in the
 * pending casts; the callback leads to strike(), which plays the opening, the shot and the blow,
 * then the effects for several targets. Shots travel as flights, which move only while update()
 * runs, and their blow is played on arrival. The table is loaded in ready() and kept, as waiting
 * skills hold pointers into it.
 */
#include "effects/engine_fx.h"

#include <algorithm>

#include "core/config.h"
#include "core/hang_watch.h"
#include "core/tables.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// Those of the second line are what common skills of the table show.
constexpr std::array PREFETCH_FX{"e_u004_a", "e_u091_a", "e_u056_a", "e_u056_b", "s_u008_spoil",
                                 "e_u088_a", "e_u088_b", "e_u001_a", "e_u002_a", "e_u003_a",
                                 "e_u032_a", "e_u059_a", "m_u015_b"};

constexpr int FIRE_FLOWERS = 4;
constexpr const char *SEED = "e_u519_fireseed_{}", *FLOWER = "e_u519_firecracker_{}";
// Zero means that the skill is no firework.
int firework_size(std::int32_t skill) {
    return skill == 2023 ? 1 : skill == 2024 || skill == 3156 ? 2 : 0;
}

std::vector<std::string> names_in(const Value& list) {
    std::vector<std::string> names;
    for (const Value& name : list.list())
        if (name.is_text()) names.push_back(name.text());
    return names;
}

}  // namespace

EngineFx::EngineFx(Effects& effects) : effects_(effects) { set_updating(true); }

void EngineFx::ready() {
    data_ = service<Tables>().whole("world:/effects/engine_fx.json");
    Names names(PREFETCH_FX.begin(), PREFETCH_FX.end());
    // Fills the index into both patterns, so the seeds and flowers 0 to 3 are loaded before the
    // first firework.
    for (int i = 0; i < FIRE_FLOWERS; ++i)
        for (const char* name : {SEED, FLOWER}) names.push_back(fmt::format(fmt::runtime(name), i));
    effects_.store.prefetch_fx(names, FxStore::Keep::always);

    auto& net = service<Net>();
    net.on(*this, &EngineFx::take_death);
    net.on(*this, &EngineFx::take_drop);
    net.on(*this, &EngineFx::take_social);
    net.packet.connect(*this, [this](ByteView body) {
        // The exact size is checked as well as the kind, so that read() gets a whole message.
        if (is<Dice>(body) && body.size() == Dice::SIZE) take_dice(read<Dice>(body));
    });
}

void EngineFx::update(double dt) {
    service<HangWatch>().at(HangWatch::PHASE_ENGINE_FX);
    flights_.step(static_cast<float>(dt));
}

void EngineFx::note(const std::string& text) const {
    if (!service<Config>().hook("TYV_ENGFX_LOG").empty()) log::print("engfx: {}", text);
}

Vec3 EngineFx::ground(Vec3i server_pos) const {
    constexpr float MOST = 3, ABOVE = 0.02f;
    Vec3 place = server_to_scene(server_pos);
    const float floor = effects_.world.terrain.floor_at(place, Terrain::By::server);
    // Snaps to the floor only when it is near: at height 10, a floor at 12 gives 12.02, but one at
    // 20 belongs to another level and the result is 10.02.
    if (std::abs(floor - place.y) <= MOST) place.y = floor;
    return place + Vec3(0, ABOVE, 0);
}

// --- skills ---

bool EngineFx::play_cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms) {
    // False hands the skill back to the caller, which may try another player. A firework of a
    // crowd-hidden caster answers true instead, so nothing is shown for it.
    if (effects_.skill_fx_blocked(&caster, target)) return false;
    if (const int size = firework_size(skill)) {
        if (!caster.crowd_hidden) play_firework(caster, size);
        return true;
    }
    const std::string id = std::to_string(skill);
    const Value &at_once = (*data_)["trans"][id], &stages = (*data_)["skills"][id];
    if (at_once.is_list() || stages.is_map())
        note(fmt::format("MagicSkillUse {} -> {}", skill,
                         to_text(at_once.is_list() ? at_once : stages)));
    // A skill with a list in "trans" plays it whole on the caster; its stages are then ignored.
    if (at_once.is_list()) {
        for (const std::string& name : names_in(at_once)) effects_.play_named(caster, name);
        return true;
    }
    if (stages.is_map()) play_stages(caster, target, skill, hit_ms);
    return stages.is_map();
}

void EngineFx::play_stages(Actor& caster, Actor* target, std::int32_t id, int hit_ms) {
    const Value& stages = (*data_)["skills"][std::to_string(id)];
    const Skill skill{caster, target, &stages};
    // A hit that is due at once while another cast is running plays everything now and leaves that
    // cast's pending entry and effects alone.
    if (hit_ms <= PendingCasts::AT_ONCE_MS && effects_.casts.is_casting(caster)) {
        for (const char* stage : {"cast", "chan"})
            play(caster, Role::cast, names_in(stages[stage]));
        return strike(skill, caster, {});
    }
    const CastKey cast = effects_.casts.begin(caster, hit_ms);
    // Clears what an earlier cast still shows. It must come before the new effects are started, or
    // it would end those too.
    effects_.end_cast_fx(caster.id());
    // These last as long as the cast, within limits: 1500 ms gives 1.5 seconds, 100 ms gives 0.3
    // and 10000 ms gives 6.
    for (const char* stage : {"cast", "chan"})
        for (const std::string& name : names_in(stages[stage]))
            effects_.play_act(
                {.act = placement_for(Role::cast, name),
                 .owner = caster,
                 .cast = cast,
                 .duration = std::clamp(static_cast<float>(hit_ms) / 1000, 0.3f, 6.0f)});
    // The time of the cast is used to load what release() will show.
    for (const char* stage : {"pre", "shot", "exp", "multi"})
        effects_.store.prefetch_fx(names_in(stages[stage]), FxStore::Keep::always);
    // The skill is copied into the callback with references to its actors, not bare pointers,
    // since either may leave the world before the release.
    effects_.casts.wait(cast, id, [this, skill](const auto& targets) { release(skill, targets); });
}

void EngineFx::release(const Skill& skill, const PendingCasts::Targets& targets) {
    // Without its caster the skill shows nothing more. Otherwise the cast effects end before the
    // strike begins.
    Actor* caster = present(skill.caster);
    if (!caster) return;
    effects_.end_cast_fx(caster->id());
    strike(skill, *caster, targets);
}

void EngineFx::strike(const Skill& skill, Actor& caster, const PendingCasts::Targets& targets) {
    Actor* target = present(skill.target);
    // If the target is gone or there was none, the caster takes the blow's effects, and shoot()
    // then sends no flight.
    Actor& hit = target ? *target : caster;
    play(caster, Role::pre, names_in((*skill.stages)["pre"]));
    shoot(skill, caster, hit);
    const Names multi = names_in((*skill.stages)["multi"]);
    if (multi.empty()) return;
    std::vector<Ref<Actor>> all = effects_.extra_targets(hit, targets);
    // The main target goes first, ahead of those that extra_targets() answers.
    all.insert(all.begin(), hit);
    for (const Ref<Actor>& one : all)
        for (const std::string& name : multi) effects_.play_named(*one, name);
}

void EngineFx::shoot(const Skill& skill, Actor& caster, Actor& hit) {
    constexpr float SPEED = 12, SHORTEST = 0.15f;
    Names shots = names_in((*skill.stages)["shot"]);
    const Names blows = names_in((*skill.stages)["exp"]);
    // With no blow to deliver, or no distance to cross, the shots play in place: those set to the
    // hand at the caster, the others at the one hit.
    if (blows.empty() || &hit == &caster) {
        for (const std::string& name : shots) {
            const bool from_hand = placement_for(Role::shot, name).attach == FxAction::right_hand;
            play(from_hand ? caster : hit, Role::shot, {name});
        }
        return play(hit, Role::exp, blows);
    }
    // Runs when the flight lands, possibly after the actor has gone, so it holds a reference and
    // its own copy of the names.
    const Task strike = [this, hit = Ref(hit), blows] { play(hit, Role::exp, blows); };
    if (shots.empty()) return strike();
    const Vec3 from = caster.centre(), to = hit.centre();
    // Flight time follows distance: 24 units at speed 12 take 2 seconds, while 0.6 units would
    // take 0.05 and are raised to 0.15.
    flights_.start({.act = {.fx = shots.front()}, .owner = caster, .other = hit},
                   {from, to, hit, std::max(glm::distance(from, to) / SPEED, SHORTEST), strike});
    // Only the first shot flies and carries the blow; the rest play on the target straight away.
    shots.erase(shots.begin());
    play(hit, Role::shot, shots);
}

FxAction EngineFx::placement_for(Role role, const std::string& name) const {
    // Must keep the order of Role, whose value is the index. The key joins both parts, as in
    // "shot:" followed by the effect's name.
    constexpr std::array ROLES{"cast", "pre", "shot", "exp"};
    FxAction act{.fx = name, .attach = FxAction::body};
    // Legacy placement skips the table and puts everything on the body.
    if (effects_.legacy_placement) return act;
    const std::string& place =
        (*data_)["place"][fmt::format("{}:{}", ROLES[static_cast<std::size_t>(role)], name)].text();
    if (place == "hand") act.attach = FxAction::right_hand;
    if (place == "feet") act.off = Vec3(0, -1, 0);
    if (place == "head") act.off = Vec3(0, 1, 0);
    return act;
}

void EngineFx::play(const Ref<Actor>& actor, Role role, const Names& names) {
    for (const std::string& name : names)
        effects_.play_act({.act = placement_for(role, name), .owner = actor});
}

// Four seeds rise one after the other, and each opens high above.
void EngineFx::play_firework(const Actor& actor, int size) {
    constexpr double APART = 0.25;
    auto& chance = service<Chance>();
    const auto pick = [&](double from, double to) {
        return static_cast<float>(chance.real(from, to));
    };
    const float scale = size > 1 ? 1.5f : 1;
    const Vec3 base = actor.origin(), from = base + Vec3(0, 0.3f, 0);
    for (int i = 0; i < FIRE_FLOWERS; ++i) {
        // A size above 1 widens the spread and the rise by half: the flowers then open 1.35 to 2.1
        // above the base instead of 0.9 to 1.4.
        const Vec3 to = base + Vec3(pick(-0.8, 0.8), pick(0.9, 1.4), pick(-0.8, 0.8)) * scale;
        // The seeds start at 0, 0.25, 0.5 and 0.75 seconds. Everything is captured by value, as
        // this function and perhaps the actor are gone by then; the paths do not follow an actor
        // who walks on.
        after(i * APART, [this, i, from, to, scale, seconds = pick(0.9, 1.3)] {
            flights_.start({.act = {.fx = fmt::format(fmt::runtime(SEED), i)}, .at = from},
                           {from, to, nullptr, seconds, [this, i, to, scale] {
                                effects_.play_at(to, fmt::format(fmt::runtime(FLOWER), i), scale);
                            }});
        });
    }
}

// --- what happens in the world ---

void EngineFx::take_death(const Die& death) {
    Actor* actor = effects_.world.entities.actor(death.obj_id);
    // Only a body that can be swept gets the mark; a death without the optional rest is passed
    // over.
    if (!actor || !death.rest || !death.rest->sweepable) return;
    note(fmt::format("Die {} sweepable -> s_u008_spoil", death.obj_id));
    effects_.play_act(
        {.act = {.fx = "s_u008_spoil", .attach = FxAction::body, .off = Vec3(0, 1.6f, 0)},
         .owner = actor});
}

// The tables of items are ranges in order: [[first, last], ...].
std::string EngineFx::drop_fx(std::int32_t item) const {
    for (const auto& [ranges, name] : {std::pair("a", "e_u056_a"), std::pair("b", "e_u056_b")}) {
        const auto& all = (*data_)["drop"][ranges].list();
        // Finds the first range that ends at or after the item, then checks that it has begun.
        // With [[10, 20], [30, 40]], item 25 finds the second range, but 30 is greater, so it does
        // not match. An item in both tables gets the effect of "a".
        const auto range = std::ranges::lower_bound(
            all, item, {}, [](const Value& pair) { return pair[1].as_int(); });
        if (range != all.end() && (*range)[0].as_int() <= item) return name;
    }
    return "";
}

void EngineFx::take_drop(const DropItem& drop) {
    const std::string name = drop_fx(drop.item_id);
    note(fmt::format("DropItem {} -> {}", drop.item_id, name));
    effects_.play_at(ground(lowered(drop.pos)), name);
}

void EngineFx::take_dice(const Dice& dice) { effects_.play_at(ground(dice.pos), "e_u056_b"); }

void EngineFx::take_social(const SocialAction& social) {
    constexpr int LEVEL_UP = 15, CURSED_LEVEL_UP = 17;  // which `ActorFx` shows; 16: a hero
    Actor* actor = effects_.world.entities.actor(social.obj_id);
    if (!actor || social.action < LEVEL_UP || social.action > CURSED_LEVEL_UP) return;
    note(fmt::format("SocialAction {} {}", social.obj_id, social.action));
    // The cursed level up is logged but not played here, or it would show twice.
    if (social.action != CURSED_LEVEL_UP)
        effects_.play_named(*actor, social.action == LEVEL_UP ? "e_u004_a" : "e_u091_a");
}

// --- reading ahead ---

void EngineFx::prefetch(std::span<const std::int32_t> skills, FxStore::Keep keep) {
    Names names;
    const auto add = [&](const Value& list) {
        const Names more = names_in(list);
        names.insert(names.end(), more.begin(), more.end());
    };
    for (const std::int32_t skill : skills) {
        const std::string id = std::to_string(skill);
        // Takes every stage of the skill and its "trans" list, since play_cast() may use either.
        for (const auto& [stage, list] : (*data_)["skills"][id].map()) add(list);
        add((*data_)["trans"][id]);
    }
    effects_.store.prefetch_fx(names, keep);
}

}  // namespace kv
