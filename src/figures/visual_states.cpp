/*
 * Keeps a visual state by object id and brings the figures in line with it. Messages change a
 * state through set_state(), which applies it at once if the actor is there; a timer goes through
 * them again, to catch figures that were rebuilt, settings that changed and actors that left. What
 * was added to a figure is remembered beside the state it was made for, so an unchanged one costs
 * a comparison and a changed one is undone before it is built anew.
 */
#include "figures/visual_states.h"

#include <algorithm>

#include "core/hang_watch.h"
#include "core/tables.h"
#include "engine/base/tree.h"
#include "faces/actor.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "figures/cloths.h"
#include "figures/figure_spells.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

void VisualStates::ready() {
    auto& net = service<Net>();
    net.on(*this, &VisualStates::take_own);
    net.on(*this, &VisualStates::take_relation);
    net.on(*this, &VisualStates::take_status);
    constexpr double EVERY_SECONDS = 0.2;
    every(EVERY_SECONDS, [this] { refresh(); });
}

// --- what the server tells ---

void VisualStates::set_state(std::int32_t obj, VisualState state) {
    if (!state.matters()) {
        // Its lights and signs are taken off by the next refresh(), which finds no state for them.
        states.erase(obj);
        return;
    }
    states.set(obj, std::move(state));
    if (ActorRecord* actor = actors_.actor(obj)) apply(obj, *actor);
}

void VisualStates::take_own(const UserInfo& info) { set_state(info.obj_id, VisualState(info)); }

void VisualStates::take_relation(const RelationChanged& r) {
    if (ActorRecord* actor = actors_.actor(r.obj_id)) {
        actor->auto_atk = r.auto_attack != 0;
        // exchange() stores the new relation and gives the old, so the plate is touched only on a
        // change.
        const bool changes = std::exchange(actor->relation, r.relation) != r.relation;
        if (changes && actor->plate && r.obj_id != actors_.my_obj_id())
            actor->plate->set_relation(r.relation);
    }
    judge(r.obj_id, r.karma, r.pvp_flag);
}

void VisualStates::take_status(const StatusUpdate& status) {
    const VisualState* state = states.find(status.obj_id);
    if (!state) return;
    // What the message doesn't name keeps its value.
    std::int32_t karma = state->karma, pvp_flag = state->pvp_flag;
    for (const auto& [attribute, value] : status.values) {
        if (attribute == StatusUpdate::KARMA) karma = value;
        if (attribute == StatusUpdate::PVP_FLAG) pvp_flag = value;
    }
    if (karma != state->karma || pvp_flag != state->pvp_flag) judge(status.obj_id, karma, pvp_flag);
}

void VisualStates::judge(std::int32_t obj, std::int32_t karma, std::int32_t pvp_flag) {
    // The own repute is passed on even if no state is known.
    if (obj == actors_.my_obj_id()) actors_.set_own_repute(karma, pvp_flag);
    const VisualState* known = states.find(obj);
    if (!known) return;
    // A copy, as set_state() may erase or replace the entry that the pointer leads to.
    VisualState state = *known;
    state.karma = karma;
    state.pvp_flag = pvp_flag;
    set_state(obj, std::move(state));
}

// --- team events ---

int VisualStates::event_team() const {
    const VisualState* own = states.find(actors_.my_obj_id());
    if (!own || own->team == 0) return 0;
    // With own team 1 and a player of team 2 known the answer is 1; with none but team 1 it is 0,
    // and event_side_of() then gives nobody a side.
    const bool opposed = std::ranges::any_of(states, [&](const auto& entry) {
        return !entry.value.npc && entry.value.team != 0 && entry.value.team != own->team;
    });
    return opposed ? own->team : 0;
}

VisualStates::Side VisualStates::event_side_of(std::int32_t obj) const {
    const int team = event_team();
    const VisualState* state = states.find(obj);
    if (team == 0 || !state || state->npc || state->team == 0 || obj == actors_.my_obj_id())
        return Side::none;
    return state->team == team ? Side::friendly : Side::enemy;
}

// --- cloaks ---

const Value& VisualStates::cloak_table() const {
    return *service<Tables>().whole(std::string(Appearance::ROOT) + "cloaks.json");
}

const Value& VisualStates::cloak_visual(const EnchantedCloak& cloak) const {
    // Without kv:: the name would find this method, which hides the function.
    return kv::cloak_visual(cloak_table(), cloak);
}

std::vector<Node3D*> VisualStates::apply_cloak(std::int32_t obj, Node3D& figure) const {
    const auto cloak = cloak_by_obj.find(obj);
    if (cloak == cloak_by_obj.end()) return {};
    return put_on_cloak(service<Appearance>(), cloak_table(), cloak_visual(cloak->second), figure);
}

// --- what is seen ---

const std::vector<VisualStates::Shown>* VisualStates::shown(std::int32_t obj) const {
    const auto found = applied_.find(obj);
    return found == applied_.end() || found->second.things.empty() ? nullptr
                                                                   : &found->second.things;
}

void VisualStates::refresh() {
    service<HangWatch>().at(HangWatch::PHASE_VISUAL_STATES);
    for (auto entry = applied_.begin(); entry != applied_.end();) {
        // Steps on first, because erase() spoils the iterator of the entry it removes.
        const auto here = entry++;
        if (states.contains(here->first) && actors_.actor(here->first)) continue;
        undo(here->first, here->second);
        applied_.erase(here);
    }
    // Collected first, as erasing would change the map under the loop.
    std::vector<std::int32_t> gone;
    for (const auto& [obj, state] : states)
        if (ActorRecord* actor = actors_.actor(obj))
            apply(obj, *actor);
        else
            gone.push_back(obj);
    for (const std::int32_t obj : gone) states.erase(obj);
}

void VisualStates::undo(std::int32_t obj, Applied& applied) {
    // A thing may have gone with its figure, which leaves its reference empty.
    for (const Shown& thing : std::exchange(applied.things, {}))
        if (thing.node) thing.node->free_now();
    if (auto* figure = applied.figure.get()) lift_spells(*figure);
    ActorRecord* actor = actors_.actor(obj);
    if (!actor) return;
    actor->vis_frozen = false;
    if (actor->plate) actor->plate->rise(0);
}

void VisualStates::apply(std::int32_t obj, ActorRecord& actor) {
    // The entry has to exist, which both callers see to.
    const VisualState& state = states[obj];
    // Before the returns below, so that a plate made later gets its colour at the next refresh.
    if (!state.npc && actor.plate)
        actor.plate->set_colour(
            name_colour({state.karma, state.pvp_flag, state.name_color, state.recommendations}));
    if (obj == actors_.my_obj_id()) service<Cloths>().own_figure = actor.node;

    Applied& applied = applied_[obj];
    const auto* who = actor.node ? actor.node->extra<Figure>() : nullptr;
    const bool signs = service<SettingsUi>().value("fx_states").as_bool();
    // The figure is not built yet; a later refresh() tries again.
    if (!who || who->model.empty()) return;
    if (applied.figure == actor.node && applied.state == state && applied.signs == signs) {
        actor.vis_frozen = applied.frozen;  // he may have been away for a moment
        return;
    }
    // Has to come before the new figure is stored, as it lifts the spells from the one noted in
    // applied.
    undo(obj, applied);
    applied.figure = actor.node;
    applied.state = state;
    applied.signs = signs;
    Node3D& figure = *actor.node;

    actor.vis_frozen = applied.frozen = cast_spells(figure, state);
    if (actor.plate) actor.plate->rise(grown_by(state, actor.height));
    const auto add = [&](const char* key, Node3D& node) { applied.things.push_back({key, node}); };
    for (const SignKind& kind : all_signs())
        if (signs && kind.applies(state)) {
            // The look is made once for a kind and shared by its signs; a map doesn't move its
            // entries, so the reference holds.
            const SignLook& look = looks_.try_emplace(&kind, kind).first->second;
            add(kind.key, figure.make<StateSign>(kind, look, actor.feet, actor.height));
        }
    for (Node3D* cloak : apply_cloak(obj, figure)) add("cloak", *cloak);
    if (const auto glow = WeaponGlow::of(state); glow.strength > 0)
        for (const auto& shell : add_shells(figure, light_of(glow))) add("enchant", *shell);
}

const MaterialPtr& VisualStates::light_of(const WeaponGlow& glow) {
    // Equal glows share one material. The answer refers into the vector, so it holds until another
    // glow is added.
    auto known = std::ranges::find(glows_, glow, &std::pair<WeaponGlow, MaterialPtr>::first);
    if (known == glows_.end()) known = glows_.insert(known, {glow, glow.material()});
    return known->second;
}

}  // namespace kv
