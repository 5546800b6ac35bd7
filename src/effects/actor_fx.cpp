/*
 * Keeps cubic orbs and weapon lights on players in line with the visual states of the world. A
 * timer ranks the bearers by distance from the camera, drops the effects of those who are gone and
 * shares out a budget of orbs from the nearest outwards; the frame update then just moves the
 * orbs. Orbits and glows are kept by object id and hold their effects. Skills, social actions and
 * attacks play short effects beside this, and a skill looks into the orbits to start its flash at
 * the right orb.
 */
#include "effects/actor_fx.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "effects/fx_store.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/turns.h"
#include "faces/figure.h"
#include "figures/visual_states.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr int MAX_CUBIC_ORBS = 12, ORBS_OF_ONE = 4;
constexpr float TURN = 2 * std::numbers::pi_v<float>;

// By the number of a cubic, from 1.
struct Cubic {
    const char *orb, *on_target, *on_owner;
};
// A cubic's number less one is its place here, so the order must stay as it is.
constexpr std::array<Cubic, 9> CUBICS{{
    {"s_u013_a", "m_u000_c", ""},
    {"s_u013_d", "m_u003_c", "m_u003_b"},
    {"s_u013_c", "m_u001_b", ""},
    {"s_u013_e", "m_u007_b", ""},
    {"s_u013_b", "m_u018_b", ""},
    {"s_u013_e", "m_u007_b", ""},
    {"s_u013_b", "m_u037_d", ""},
    {"s_u013_d", "s_u011_a", ""},
    {"e_u096_cubic", "m_u013_c", ""},
}};
constexpr const char* CUBIC_SHOT_FX = "s_u013_x";
constexpr std::int32_t HATE_SKILL = 5115;
constexpr const char* HATE_FX = "ph_hate_ta";

// Several skills may share a cubic, as 4053 to 4055 do. The numbers must stay within 1 to 9, since
// `play_cubic_skill` looks them up in `CUBICS` directly.
const std::map<std::int32_t, int> CUBIC_SKILLS{{4049, 1}, {4050, 2}, {4051, 3}, {4052, 4},
                                               {4053, 5}, {4054, 5}, {4055, 5}, {4164, 6},
                                               {4165, 7}, {4166, 8}, {5115, 9}, {5116, 9}};

// The lights of a cursed weapon as its level rises.
constexpr std::int32_t CURSED_WEAPON_A = 8190, CURSED_WEAPON_B = 8689;
const std::map<std::int32_t, std::array<std::vector<std::string>, 3>> CURSED_WEAPON_FX{
    {CURSED_WEAPON_A, {{{"s_dusk_1"}, {"s_dusk_2"}, {"s_dusk_3"}}}},
    {CURSED_WEAPON_B,
     {{{"s_ember_1a", "s_ember_1b"}, {"s_ember_2a", "s_ember_2b"}, {"s_ember_3a", "s_ember_3b"}}}}};
constexpr const char *CURSED_LEVELUP_FX = "s_dusk_levelup", *CURSED_HIT_FX = "s_dusk_hit";
constexpr const char* LEVELUP_FX = "e_u540_levelup";

// Levels 1 to 4 give stage 1, 5 to 8 give 2, and from 9 on it is 3; 0 means no light.
int stage_of(int level) { return level <= 0 ? 0 : level < 5 ? 1 : level < 9 ? 2 : 3; }

std::int32_t item_of(const Node& node) {
    const auto* mark = node.extra<WeaponMark>();
    return mark ? mark->item : 0;
}

Node3D* find_cursed_weapon(const Node& below) {
    for (const auto& child : below.children()) {
        if (CURSED_WEAPON_FX.contains(item_of(*child))) return dynamic_cast<Node3D*>(child.get());
        if (Node3D* found = find_cursed_weapon(*child)) return found;
    }
    return nullptr;
}
Node3D* cursed_weapon_of(const Actor& actor) {
    return actor.node ? find_cursed_weapon(*actor.node) : nullptr;
}

}  // namespace

ActorFx::ActorFx(Effects& effects) : effects_(effects) { set_updating(true); }

void ActorFx::ready() {
    constexpr double EVERY = 0.2;
    effects_.store.prefetch_fx(prefetch_names(), FxStore::Keep::always);
    every(EVERY, [this] { pass(); });
    auto& net = service<Net>();
    net.on(*this, &ActorFx::take_social);
    net.on(*this, &ActorFx::take_attack);
}

std::vector<std::string> ActorFx::prefetch_names() const {
    std::vector<std::string> names{CUBIC_SHOT_FX, HATE_FX, LEVELUP_FX, CURSED_LEVELUP_FX,
                                   CURSED_HIT_FX};
    for (const Cubic& cubic : CUBICS)
        names.insert(names.end(), {cubic.orb, cubic.on_target, cubic.on_owner});
    return names;
}

// --- who has some ---

std::vector<ActorFx::Bearer> ActorFx::bearers() const {
    constexpr float NEAR_DIST = 22;
    std::vector<Bearer> found;
    auto& entities = effects_.world.entities;
    const Vec3 eye = effects_.world.camera().world_position();
    for (const auto& [obj, state] : entities.vis.states) {
        if (state.npc || (state.cubics.empty() && state.cw <= 0)) continue;
        Actor* actor = present(entities.actor(obj));
        if (!actor) continue;
        const float distance = actor->self ? 0 : glm::distance(eye, actor->at());
        // Those who are far, dead or hidden stay in the list with `near` false, so the sync
        // methods take their effects away. The own player counts as 0 away and so sorts to the
        // front.
        found.push_back({distance, actor, &state,
                         distance < NEAR_DIST && !actor->dead && !actor->crowd_hidden});
    }
    std::ranges::stable_sort(found, {}, &Bearer::distance);
    return found;
}

void ActorFx::pass() {
    const auto found = bearers();
    const auto is_gone = [&](const auto& entry) {
        return std::ranges::none_of(
            found, [&](const Bearer& bearer) { return bearer.actor->obj == entry.first; });
    };
    std::erase_if(orbits_, is_gone);
    std::erase_if(glows_, is_gone);
    // Nearest first. With 4, 3, 4 and 2 cubics, 12 falls to 8, 5 and 1; the fourth player gets
    // none, though a farther one with a single cubic still would.
    int budget = MAX_CUBIC_ORBS;
    for (const Bearer& bearer : found) {
        budget = sync_cubics(bearer, budget);
        sync_cursed_weapon(bearer);
    }
}

// --- cubics ---

int ActorFx::sync_cubics(const Bearer& bearer, int budget) {
    constexpr float CUBIC_SCALE = 2;
    std::vector<int> wanted;
    // Numbers outside the table are skipped and not counted: 0, 3, 12, 5 leaves 3 and 5.
    for (const int id : bearer.state->cubics)
        if (id >= 1 && id <= std::ssize(CUBICS) && wanted.size() < ORBS_OF_ONE)
            wanted.push_back(id);
    const int count = static_cast<int>(wanted.size());
    // All of them, or none.
    if (!bearer.near || count == 0 || budget < count) {
        orbits_.erase(bearer.actor->obj);
        return budget;
    }
    Orbit& orbit = orbits_[bearer.actor->obj];
    // A new actor under the same id or another list of cubics starts the orbit afresh, with empty
    // handles and a random angle to begin from. The order counts: 1, 2 is not 2, 1.
    if (orbit.actor != bearer.actor || orbit.ids != wanted)
        orbit = {bearer.actor, wanted, std::vector<HeldFx>(wanted.size()),
                 static_cast<float>(service<Chance>().real(0, TURN))};
    // Fills what is empty, so an orb that could not start is tried again on the next pass.
    for (std::size_t i = 0; i < wanted.size(); ++i)
        if (!orbit.orbs[i])
            orbit.orbs[i] = effects_.play_state_fx({.act = {.fx = CUBICS[wanted[i] - 1].orb},
                                                    .owner = bearer.actor,
                                                    .scale = CUBIC_SCALE});
    return budget - count;
}

void ActorFx::update(double) { orbit_cubics(); }

void ActorFx::orbit_cubics() {
    constexpr float RADIUS = 0.3f, LIFT = 0.12f, PERIOD = 4, BOB = 0.06f, BOB_SPEED = 2.3f;
    const auto seconds = static_cast<float>(static_cast<double>(tree().clock().uptime_ms()) / 1000);
    for (const auto& [obj, orbit] : orbits_) {
        const Actor* actor = present(orbit.actor);
        if (!actor) continue;
        const Vec3 middle = actor->at() + Vec3(0, actor->height + LIFT, 0);
        const auto count = static_cast<float>(orbit.orbs.size());
        float number = 0;
        for (const HeldFx& orb : orbit.orbs) {
            // A circle takes four seconds and the orbs share it evenly: two of them with a phase
            // of 0 stand at a quarter and three quarters of a turn after one second.
            const float angle = orbit.phase + seconds * TURN / PERIOD + TURN * number / count;
            const float bob = BOB * std::sin(BOB_SPEED * seconds + number);
            if (orb)
                orb->set_position(middle +
                                  Vec3(std::cos(angle) * RADIUS, bob, std::sin(angle) * RADIUS));
            // Counts empty handles, too, so the others keep their places.
            ++number;
        }
    }
}

bool ActorFx::is_cubic_skill(std::int32_t skill) { return CUBIC_SKILLS.contains(skill); }

// The skill must be one that `is_cubic_skill` accepts, or `at` throws.
void ActorFx::play_cubic_skill(Actor& caster, Actor* target, std::int32_t skill, int hit_ms) {
    const int id = CUBIC_SKILLS.at(skill);
    FxPlay flash{.act = {.fx = CUBIC_SHOT_FX}, .owner = caster};
    if (const auto known = orbits_.find(caster.obj); known != orbits_.end()) {
        const Orbit& orbit = known->second;
        // A cubic that is not in the orbit gives the length of `ids`, which fails the bounds check
        // below and leaves the flash with its caster.
        const auto place =
            static_cast<std::size_t>(std::ranges::find(orbit.ids, id) - orbit.ids.begin());
        if (place < orbit.orbs.size() && orbit.orbs[place])
            flash.owner = nullptr, flash.at = orbit.orbs[place]->position();
    }
    if (!caster.crowd_hidden) effects_.play_act(flash);
    // 100 ms becomes 0.2 s, 900 ms stays 0.9 s, and 4000 ms becomes 1.5 s.
    const double seconds = std::clamp(hit_ms / 1000.0, 0.2, 1.5);
    // Either actor may vanish during the wait, so both are held as references and looked up again
    // when it ends. Without a target the caster takes the hit.
    after(seconds, [this, id, skill, owner = Ref(caster), hit = Ref(target ? target : &caster)] {
        const Cubic& cubic = CUBICS[id - 1];
        if (Actor* struck = present(hit))
            effects_.play_named(*struck, skill == HATE_SKILL ? HATE_FX : cubic.on_target);
        if (Actor* helped = present(owner)) effects_.play_named(*helped, cubic.on_owner);
    });
}

// --- cursed weapons ---

void ActorFx::sync_cursed_weapon(const Bearer& bearer) {
    const int stage = bearer.near ? stage_of(bearer.state->cw) : 0;
    Node3D* weapon = stage > 0 ? cursed_weapon_of(*bearer.actor) : nullptr;
    if (!weapon) {
        glows_.erase(bearer.actor->obj);
        return;
    }
    const Transform3 along_blade{turned(std::numbers::pi_v<float> / 2), Vec3(0)};
    // Neither lookup can miss: a weapon is found only at stage 1 or above, and only for an item of
    // this table.
    const auto& names = CURSED_WEAPON_FX.at(item_of(*weapon))[stage - 1];
    Glow& glow = glows_[bearer.actor->obj];
    // Growing from level 4 to 5 moves the stage from 1 to 2 and so replaces the lights; another
    // weapon node does the same.
    if (glow.weapon != weapon || glow.stage != stage)
        glow = {stage, weapon, std::vector<HeldFx>(names.size())};
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (glow.lights[i]) continue;
        Fx* fx = effects_.play_state_fx({.act = {.fx = names[i]}, .owner = bearer.actor});
        if (fx) effects_.attach_fx_to_node(*fx, *weapon, along_blade);
        glow.lights[i] = fx;
    }
}

void ActorFx::take_social(const SocialAction& social) {
    constexpr int CURSED_LEVEL_UP = 17;
    constexpr float SCALE = 1.6f;
    Actor* actor = present(effects_.world.entities.actor(social.obj_id));
    if (!actor || social.action != CURSED_LEVEL_UP) return;
    const Node3D* weapon = cursed_weapon_of(*actor);
    // The other weapon, or none found on the actor, falls through to the plain effect on both
    // hands.
    if (weapon && item_of(*weapon) == CURSED_WEAPON_A) {
        effects_.play_named(*actor, CURSED_LEVELUP_FX);
        return;
    }
    for (const auto hand : {FxAction::right_hand, FxAction::left_hand})
        effects_.play_act({.act = {.fx = LEVELUP_FX, .attach = hand, .x_up = true},
                           .owner = actor,
                           .scale = SCALE});
}

void ActorFx::take_attack(const AttackHits& attack) {
    constexpr std::size_t MOST = 16;
    auto& entities = effects_.world.entities;
    const VisualState* state = entities.vis.states.find(attack.attacker);
    if (!state || state->cw <= 0) return;
    const Actor* attacker = present(entities.actor(attack.attacker));
    if (!attacker || attacker->npc || !cursed_weapon_of(*attacker)) return;
    const auto strike = [&](const AttackHits::Hit& hit) {
        Actor* target = entities.actor(hit.target);
        if (target && !(hit.flags & AttackHits::MISS)) effects_.play_named(*target, CURSED_HIT_FX);
    };
    strike(attack.first);
    // With the first one, at most 17 targets are struck.
    for (std::size_t i = 0; i < std::min(attack.others.size(), MOST); ++i) strike(attack.others[i]);
}

}  // namespace kv
