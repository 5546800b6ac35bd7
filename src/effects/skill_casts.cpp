/*
 * Turns a skill number into effects by way of an index read from the content. play_cast() shows
 * the cast at once and lets the shots wait until the cast's targets are known; fire_shots() then
 * releases them, and explode() follows either when a flying shot arrives or by the skill's own
 * timing. A Shots value is copied into each delayed step, so actors are looked up again there, as
 * they may have gone in the meantime. The index is loaded in ready(), which has to run before any
 * skill is looked up.
 */
#include "effects/skill_casts.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "kit/settings_ui.h"

namespace kv {
namespace {

constexpr float MOST_SECONDS = 6;

// Nothing when it names no effect.
std::optional<FxAction> parse_action(const Value& entry) {
    FxAction act{.fx = entry["fx"].as_text()};
    if (act.fx.empty()) return std::nullopt;
    // Clamped before the cast to the enum, so a number out of range in the content still gives a
    // valid place.
    const auto attach = std::clamp<std::int64_t>(entry["attach"].as_int(), 0, FxAction::body);
    act.attach = static_cast<FxAction::Attach>(attach);
    act.bone_name = entry["bone"].as_text();
    if (const Value& off = entry["off"]; off.list().size() >= 3) {
        const auto part = [&](std::size_t i) {
            return static_cast<float>(std::clamp(off[i].as_real(), -1e4, 1e4));
        };
        act.off = Vec3(part(0), part(1), part(2));
    }
    act.abs = entry["abs"].as_bool();
    act.x_up = entry["x_up"].as_bool();
    act.char_rot = entry["char_rot"].as_bool();
    act.size_scale = entry["size_scale"].as_bool();
    // Left unset when the entry is silent, because the default depends on the stage: casts and
    // shots then belong to the caster, explosions to the target.
    if (!entry["target"].is_null()) act.target = entry["target"].as_bool();
    act.multi = entry["multi"].as_bool();
    act.delay = static_cast<float>(std::max(0.0, entry["delay"].as_real()));
    return act;
}

}  // namespace

// Cast and channel effects share one list and are played together. Actions without an effect name
// are dropped, so an entry that names none counts as empty().
SkillFx SkillFx::parse(const Value& entry) {
    const auto add = [&](std::vector<FxAction>& actions, const char* key) {
        for (const Value& action : entry[key].list())
            if (auto act = parse_action(action)) actions.push_back(std::move(*act));
    };
    SkillFx skill;
    add(skill.cast, "cast");
    add(skill.cast, "chan");
    add(skill.shot, "shot");
    add(skill.exp, "exp");
    skill.fly = static_cast<float>(std::clamp(entry["fly"].as_real(), 0.0, 60.0));
    return skill;
}

SkillCasts::SkillCasts(Effects& effects) : effects_(effects), store_(effects.store) {}

void SkillCasts::ready() {
    // Kept for the life of the node, since later lookups read from it.
    index_ = service<Tables>().whole("world:/effects/index.json");
    std::vector<std::string> names;
    for (const auto& [key, name] : (*index_)["special"].map()) names.push_back(name.as_text());
    store_.prefetch_fx(names, FxStore::Keep::always);
}

// --- which effects ---

std::string SkillCasts::special(std::string_view key) const {
    return (*index_)["special"][key].as_text();
}

// Parses each skill once and remembers the result, even an empty one. The reference stays good
// while other skills are added, because a std::map does not move its entries; Shots relies on this
// by holding a pointer to it.
const SkillFx& SkillCasts::skill_entry(std::int32_t skill) {
    const auto [known, is_new] = known_.try_emplace(skill);
    if (!is_new) return known->second;
    const Value& skills = (*index_)["skills"];
    const Value* entry = &skills[std::to_string(skill)];
    // A skill that the index lacks may borrow the entry of another key through the game's own
    // table.
    if (entry->is_null())
        entry = &skills[service<GameData>().entry("npc_skill_fx", skill).as_text()];
    // One step only: an "as" in the entry that this leads to is not followed.
    if (const Value& other = (*entry)["as"]; !other.is_null()) entry = &skills[other.as_text()];
    return known->second = SkillFx::parse(*entry);
}

void SkillCasts::prefetch(std::span<const std::int32_t> skills, FxStore::Keep keep) {
    std::vector<std::string> names;
    for (const std::int32_t id : skills) {
        const SkillFx& skill = skill_entry(id);
        for (const auto* actions : {&skill.cast, &skill.shot, &skill.exp})
            for (const FxAction& act : *actions) names.push_back(act.fx);
    }
    store_.prefetch_fx(names, keep);
}

// --- casts ---

void SkillCasts::play_cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms) {
    if (effects_.skill_fx_blocked(&caster, target)) return;
    // Skills listed here show one special effect and nothing else: no cast, shot or explosion.
    if (const Value& key = (*index_)["shots"][std::to_string(skill)]; !key.is_null()) {
        const auto hand = effects_.legacy_placement ? FxAction::body : FxAction::right_hand;
        effects_.play_act({.act = {.fx = special(key.as_text()), .attach = hand}, .owner = caster});
        return;
    }
    const SkillFx& shown = skill_entry(skill);
    if (shown.empty()) return;
    // A cast this short gets no key and is not put among the pending ones; its shots leave within
    // this call.
    const bool at_once = hit_ms <= PendingCasts::AT_ONCE_MS;
    const CastKey cast = at_once ? CastKey{} : effects_.casts.begin(caster, hit_ms);
    // Ends what the caster still shows of an earlier cast, so it has to come before the new
    // effects are played.
    if (!at_once) effects_.end_cast_fx(caster.id());
    // A hit after 2500 ms gives 2.5 seconds, one after 8000 ms is held to 6.
    const float duration = std::clamp(static_cast<float>(hit_ms) / 1000, 0.0f, MOST_SECONDS);
    for (const FxAction& act : shown.cast) {
        const bool on_target = act.target.value_or(false) && present(target);
        effects_.play_act({.act = act,
                           .owner = on_target ? target : &caster,
                           .other = on_target ? &caster : target,
                           .kind = FxBudget::Newcomer::cast,
                           .cast = cast,
                           .duration = duration});
    }
    if (shown.shot.empty() && shown.exp.empty()) return;
    Shots shots{caster, target, &shown, {}};
    if (at_once) return fire_shots(shots);
    // Asked for now, so that loading can go on during the cast.
    prefetch({&skill, 1}, FxStore::Keep::while_used);
    effects_.casts.wait(cast, skill, [this, cast, shots](const PendingCasts::Targets& targets) {
        constexpr double LAUNCH_DELAY = 0.2;
        after(LAUNCH_DELAY, [this, cast, shots, targets]() mutable {
            // The cast's effects last until the shots leave, not until the targets become known.
            if (!cast.is_void()) effects_.end_cast_fx(cast.caster);
            shots.others = targets;
            fire_shots(shots);
        });
    });
}

// --- shots ---

Fx* SkillCasts::play_on(const Ref<Actor>& owner, const Ref<Actor>& other, const FxAction& act) {
    return effects_.play_act({.act = act, .owner = owner, .other = other});
}

void SkillCasts::fire_shots(Shots shots) {
    Actor* caster = present(shots.caster);
    if (!caster) return;
    // Without a target the caster stands in for it. fire() then lets nothing fly, as both ends are
    // the same.
    if (!present(shots.target)) shots.target = caster;
    shots.others = effects_.extra_targets(*shots.target, shots.others);
    bool flies = false;
    for (const FxAction& shot : shots.skill->shot) flies |= fire(shots, shot);
    // A flying shot brings its own explosion on arrival, so exploding here as well would show it
    // twice.
    if (flies || shots.skill->exp.empty()) return;
    if (shots.skill->fly <= 0) return explode(shots, true);
    after(shots.skill->fly, [this, shots] { explode(shots, true); });
}

// True means that the explosion will come from this shot, now or after its delay; false leaves it
// to the caller.
bool SkillCasts::fire(const Shots& shots, const FxAction& shot) {
    const auto data = store_.fx_data(shot.fx);
    if (!data) return false;
    if (shot.target.value_or(false)) {
        play_on(shots.target, shots.caster, shot);
        if (shot.multi)
            for (const Ref<Actor>& other : shots.others) play_on(other, shots.caster, shot);
        return false;
    }
    const bool flies = shots.target != shots.caster && (data->speed > 0 || shots.skill->fly > 0);
    // The delay is waited out here, with a copy whose delay is zero so that the second call does
    // not wait again. Should that call let nothing fly, the explosion is made there, since
    // fire_shots() has already been told that one would come.
    if (flies && shot.delay > 0 && shot.delay <= MOST_SECONDS) {
        FxAction due = shot;
        due.delay = 0;
        after(shot.delay, [this, shots, due] {
            if (!present(shots.caster) || !present(shots.target)) return;
            if (!fire(shots, due)) explode(shots, true);
        });
        return true;
    }
    Fx* fx = play_on(shots.caster, shots.target, shot);
    if (fx && flies) make_projectile(*fx, shots);
    return fx && flies;
}

// Cuts the effect loose from its caster and sends it to the target. The target must be present, as
// its centre is read at once.
void SkillCasts::make_projectile(Fx& fx, const Shots& shots) {
    constexpr float USUAL_SPEED = 10, LONGEST = 4;
    fx.flying = true;
    fx.owner = nullptr;
    fx.target = shots.target;
    fx.speed = fx.data->speed;
    fx.accel = fx.data->acc;
    if (const float seconds = shots.skill->fly; seconds > 0) {
        // With 0.5 seconds for a distance of 10 the speed is at least 20, so data that says 12 is
        // overruled and data that says 30 stands. Acceleration is dropped because the time was
        // reckoned for an even speed.
        fx.speed =
            std::max(fx.speed, glm::distance(fx.position(), shots.target->centre()) / seconds);
        fx.accel = 0;
    }
    if (fx.speed <= 0) fx.speed = USUAL_SPEED;
    fx.stop_at = LONGEST;
    fx.on_arrive = [this, shots] { explode(shots, false); };
}

// Where a shot has arrived, or as the caster makes it happen.
void SkillCasts::explode(const Shots& shots, bool from_caster) {
    const Ref<Actor> other = from_caster ? shots.caster : nullptr;
    for (const FxAction& act : shots.skill->exp) {
        const bool on_target = act.target.value_or(true);
        // Only an explosion made from the caster can be shown on the caster. After a flight it
        // appears on the target, whatever the action says.
        play_on(from_caster && !on_target ? shots.caster : shots.target, other, act);
        if (on_target && act.multi)
            for (const Ref<Actor>& hit : shots.others) play_on(hit, other, act);
    }
}

// --- blows ---

void SkillCasts::play_hit(Actor& target, float scale) {
    constexpr float SPRITES = 2.5f, MESHES = 0.25f;
    if (service<SettingsUi>().value("fx_skills").as_text() == "off") return;
    effects_.play_act(
        {.act = {.fx = special("hit"), .attach = FxAction::body, .off = Vec3(0.35f, 0.1f, 0)},
         .owner = target,
         .scale = scale,
         .sprite_scale = SPRITES,
         .msh = MESHES});
}

}  // namespace kv
