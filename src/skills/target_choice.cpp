/*
 * Picks a new target for the player: the next one nearby, the target of his target or of the party
 * leader, or somebody by name. Messages from the server keep a map of whom others have targeted,
 * which the assists read, and confirm the last pick of a walk through those nearby. Picks end in
 * the world's targeting; failures are told through a signal.
 */
#include "skills/target_choice.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/party.h"
#include "figures/visual_states.h"
#include "kit/module.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/target_search.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

void TargetChoice::ready() {
    auto& net = service<Net>();
    net.on(*this, &TargetChoice::take_target);
    net.on(*this, &TargetChoice::take_selected);
    net.on(*this, &TargetChoice::take_cleared);
    net.on(*this, &TargetChoice::take_deleted);
    net.on(*this, &TargetChoice::take_teleport);
}

// --- the next one ---

void TargetChoice::next(std::int32_t target) {
    constexpr int UNCONFIRMED_MS = 2500, ROUND_MS = 4000;
    constexpr float SAME_PLACE = 1;
    World& world = service<World>();
    const std::vector<std::int32_t> near = targets_nearby(world);
    if (near.empty())
        return told.emit(world.entities.vis.event_team() ? "Нет врагов рядом" : "Нет целей рядом");

    const std::int64_t now = tree().clock().ms(), ms = now - round_.last_ms;
    const Vec3 here = world.entities.own.at();
    const std::int32_t present = target;
    // Until the server confirms the last pick, the caller may still pass the older target. With 5
    // as target and 7 picked 300 ms ago, this call counts 7 as the present one; otherwise the walk
    // would start anew and could pick 7 again.
    if (round_.last && !round_.answered && now - round_.chosen_ms < UNCONFIRMED_MS)
        target = round_.last;
    // The walk goes on only while its last pick is still the target and nearby. The time limit
    // runs from the previous call, not from the start, but the distance is measured from where the
    // walk began, so small steps add up.
    const bool goes_on = target && target == round_.last && std::ranges::count(near, target) &&
                         ms <= ROUND_MS && glm::distance(here, round_.from) <= SAME_PLACE;
    if (!goes_on) round_ = {.from = here};
    round_.last_ms = now;
    round_.met.insert({target, present});  // a second action would attack him

    const auto unmet = [&](std::int32_t obj) { return !round_.met.contains(obj); };
    auto found = std::ranges::find_if(near, unmet);
    // All have been met, so another lap begins without the present target. With 5, 7 and 9 nearby
    // and 9 as target, 5 comes next. If nobody else is there, the second search fails too and the
    // target stays.
    if (found == near.end()) {
        round_.met = {target, present};
        found = std::ranges::find_if(near, unmet);
    }
    if (found == near.end()) return;
    round_.last = *found;
    round_.answered = false;
    round_.chosen_ms = now;
    round_.met.insert(*found);
    world.entities.targeting.choose(*found);
}

// --- those of others ---

void TargetChoice::take_target(const TargetSelected& target) {
    // Once confirmed, the pick stays so until the next one, even if other targets are selected
    // meanwhile.
    round_.answered |= target.obj_id == round_.last;
}
void TargetChoice::take_selected(const ActorTargetSelected& selected) {
    targets_[selected.obj_id] = selected.target;
}
void TargetChoice::take_cleared(const TargetCleared& cleared) { targets_.erase(cleared.obj_id); }
void TargetChoice::take_deleted(const DeleteObject& gone) { targets_.erase(gone.obj_id); }
// The server says nothing more of those whom the player leaves behind.
void TargetChoice::take_teleport(const TeleportNotice& notice) {
    if (notice.obj_id == service<Net>().player_obj_id()) targets_.clear();
}

// A target that is the player himself counts as none, so an assist never turns him on himself.
std::int32_t TargetChoice::target_of(std::int32_t obj) const {
    const auto found = targets_.find(obj);
    const bool none = found == targets_.end() || found->second == service<Net>().player_obj_id();
    return none ? 0 : found->second;
}

void TargetChoice::assist(std::int32_t target) {
    if (target == 0) return told.emit("Нет цели");
    const std::int32_t other = target_of(target);
    if (other == 0) return told.emit("У цели нет цели");
    select(other);
}

// Without a party or a known leader, or when the player leads it himself, this is a plain assist
// of his own target.
void TargetChoice::assist_party(std::int32_t target) {
    const auto* party = module<PartyFace>(*this);
    const std::int32_t leader = party && party->in_party() ? party->leader() : 0;
    if (leader == 0 || leader == service<Net>().player_obj_id()) return assist(target);
    const std::int32_t other = target_of(leader);
    if (other != 0) select(other);
    told.emit(other == 0 ? "У лидера нет цели" : "Ассист: цель лидера");
}

// --- by his name ---

void TargetChoice::choose(const std::string& name) {
    constexpr float EXACT = 1e6f;  // nearer than anybody
    const std::string wanted = text::lower(text::trim(name));
    if (wanted.empty()) return told.emit("Укажите имя: /target имя");
    const auto& net = service<Net>();
    if (text::lower(net.me.name) == wanted) return select(net.player_obj_id());

    const Entities& entities = service<World>().entities;
    std::int32_t found = 0;
    float least = INFINITY;
    for (const auto& [obj, actor] : entities.objects()) {
        const std::string his = text::lower(actor->info.name);
        if (actor->dead || !his.starts_with(wanted)) continue;
        // Taking EXACT off puts a full match before every partial one: at a distance of 3000 it
        // counts as -997000 and beats a mere beginning of a name at 50. Among equals the nearer
        // wins.
        const float distance =
            glm::distance(actor->at(), entities.own.at()) - (his == wanted ? EXACT : 0);
        if (distance < least) least = distance, found = obj;
    }
    const auto* party = module<PartyFace>(*this);
    // Party members are tried only when no living object fits, and by the whole name, since the
    // party's list gives no distance to choose by here.
    if (found == 0 && party)
        for (const PartyMember& member : party->members())
            if (text::lower(member.name) == wanted) found = member.obj;
    if (found == 0) return told.emit(Phrase("Цель не найдена: %s", name));
    select(found);
}

// Only chooses him, whatever modifiers the player holds.
void TargetChoice::select(std::int32_t obj) {
    constexpr bool AS_IS = true;
    service<World>().entities.targeting.choose(obj, AS_IS);
}

}  // namespace kv
