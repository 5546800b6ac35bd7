/*
 * Decides which effects may begin, builds them and ends them. Every way of playing leads to
 * play_act(), which goes from cheap refusals to costly ones and leaves the budget for last;
 * create_fx() then adds the new Fx as a child. An effect that is delayed or not yet read comes
 * back through play_act() later and is checked afresh. The children stand in order of age, which
 * evict_one() relies on. The rest finds targets, bones and the points where effects are fixed.
 */
#include "effects/effects.h"

#include <algorithm>
#include <numbers>

#include "core/config.h"
#include "core/device_report.h"
#include "core/frame_prof.h"
#include "effects/fx_store.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/skeleton.h"
#include "engine/scene/turns.h"
#include "kit/settings_ui.h"
#include "world/crowd.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// The first check takes the middle of the body, the second the exact point. The 3 between them let
// through a body at 42 whose hand is at 39.
constexpr float SPAWN_RANGE = 40, BODY_RANGE = 43;  // from the camera

bool is_prio_actor(const Actor* actor) { return actor && (actor->self || actor->prio); }

// The skeleton of a figure, or when to look for it again.
struct KnownBones {
    // While this is empty, bone_pos() searches again, though not in every frame.
    Ref<Skeleton> skeleton;
    std::int64_t next_search = 0;  // frame
};

}  // namespace

Effects::Effects(World& w, FxStore& s) : world(w), store(s), particles_{w.service<Chance>()} {
    set_updating(true);
}

void Effects::ready() {
    auto& config = service<Config>();
    // Set here as well, because the signal tells only of later changes.
    particles_.budget.set_quality(config.gfx_quality());
    config.gfx_quality_changed.connect(
        *this, [this](int quality) { particles_.budget.set_quality(quality); });
    legacy_placement = config.hook("TYV_FX_PLACE_LEGACY") == "1";
    tells_ = !config.hook("TYV_FX_TEST").empty();
    // On unless the hook says "0"; with "ab" count_frame() switches it back and forth.
    step_saving_ = config.hook("TYV_FX_OPT") != "0";
    tree().before_draw.connect(*this, &Effects::place_followers);
    service<SettingsUi>().value_changed.connect(*this, [this](const std::string& key) {
        // Called for either new value; end_states() itself leaves when states are switched on.
        if (key == "fx_states") end_states();
    });
    service<DeviceReport>().counting.connect(*this, [this](DeviceReport::World& counts) {
        counts.effects = static_cast<int>(children().size());
    });
    world.left_place.connect(*this, [this] {
        constexpr std::int64_t IDLE_MS = 60'000;
        store.trim_cache(IDLE_MS);
    });
}

// --- playing ---

Fx* Effects::play_named(Actor& actor, std::string name, float scale) {
    // Fixed to the body, so place() moves it along with the actor.
    return play_act(
        {.act = {.fx = std::move(name), .attach = FxAction::body}, .owner = actor, .scale = scale});
}

Fx* Effects::play_at(Vec3 place, std::string name, float scale) {
    return play_act({.act = {.fx = std::move(name)}, .at = place, .scale = scale});
}

Fx* Effects::play_state_fx(FxPlay play) {
    if (!service<SettingsUi>().value("fx_states").as_bool()) return nullptr;
    // As a state it passes the crowd check, is not queued while its files are read, and cannot be
    // evicted until stop_fx() makes it an ordinary one.
    play.kind = FxBudget::Newcomer::state;
    return play_act(play);
}

Fx* Effects::play_act(const FxPlay& play) {
    const Actor *owner = present(play.owner), *other = present(play.other);
    // Without an owner who is present there has to be a place.
    if (play.act.fx.empty() || (!owner && !play.at)) return nullptr;
    if (owner && owner->crowd_hidden) return nullptr;
    const Vec3 middle = play.at ? *play.at : owner->centre(), eye = world.camera().world_position();
    const bool lasts = play.kind == FxBudget::Newcomer::state;
    if (!lasts && crowd_blocked(play, middle)) return nullptr;
    if (glm::distance(eye, middle) > BODY_RANGE) return nullptr;
    // Everything above is checked again when the delay is over, since owner, camera and crowd may
    // have changed by then.
    if (play.act.delay > 0) {
        play_later(play);
        return nullptr;
    }
    const auto data = store.fx_data(play.act.fx);
    if (!data) {
        // A state is not queued, as its caller asks again; queueing each request would begin it
        // several times.
        if (!lasts) play_when_read(play);
        return nullptr;
    }
    FxAction act = play.act;
    // attach_point() multiplies this by half the height: for a body 1.8 high the effect goes 0.9
    // below the centre. An offset given by the action wins.
    if (data->prepivot && !act.off && act.attach == FxAction::body && !legacy_placement)
        act.off = Vec3(0, -1, 0);
    if (glm::distance(eye, owner ? attach_point(*owner, act) : middle) > SPAWN_RANGE)
        return nullptr;
    // Last of the checks, because it may end another effect, which would be lost for nothing if
    // this one were then refused.
    if (!make_room(play, is_prio_actor(owner) || is_prio_actor(other))) return nullptr;
    return &create_fx(play, act, data);
}

void Effects::play_later(FxPlay play) {
    constexpr float LONGEST = 6, SHORTEST = 0.05f;
    // Set to zero so that the second play_act() plays instead of waiting again.
    const float delay = std::exchange(play.act.delay, 0.0f);
    if (delay > LONGEST) return;
    // The duration counts from the request: 1 s with a delay of 0.3 leaves 0.7. It must not reach
    // 0, which would mean the effect's own length.
    if (play.duration > 0) play.duration = std::max(play.duration - delay, SHORTEST);
    after(delay, [this, play] {
        // A cast may have become void during the wait.
        if (!play.cast.is_void()) play_act(play);
    });
}

// Whatever comes too late is left out.
void Effects::play_when_read(const FxPlay& play) {
    store.when_read(play.act.fx, [this, play, since = tree().clock().ms()] {
        constexpr float LONGEST = 1.5f;
        const float waited = static_cast<float>(tree().clock().ms() - since) / 1000;
        if (waited > LONGEST || play.cast.is_void()) return;
        FxPlay late = play;
        if (play.duration > 0) {
            // Unlike after a delay, a duration that has run out while reading drops the effect. Of
            // 1 s with 0.4 waited, 0.6 is left.
            if (waited >= play.duration) return;
            late.duration = std::max(play.duration - waited, 0.05f);
        }
        play_act(late);
    });
}

// In a crowd only what is near, or concerns the player, is shown.
bool Effects::crowd_blocked(const FxPlay& play, Vec3 middle) const {
    const Actor *owner = present(play.owner), *other = present(play.other);
    const float radius = world.entities.crowd.fx_radius();
    // A radius of 0 or less switches the check off.
    if (radius <= 0 || !world.avatar() || is_prio_actor(owner) || is_prio_actor(other))
        return false;
    const Vec3 me = world.entities.own.at();
    // Both ends must be far for it to be blocked. With a radius of 10, an owner at 15 and a target
    // at 5 are shown. Without a target the owner, or the place, decides alone.
    return glm::distance(owner ? owner->at() : middle, me) > radius &&
           (!other || glm::distance(other->at(), me) > radius);
}

bool Effects::make_room(const FxPlay& play, bool prio) {
    using Verdict = FxBudget::Verdict;
    const Actor* owner = present(play.owner);
    particles_.budget.fight_level = world.entities.fight.level();
    const auto verdict = particles_.budget.judge({play.kind, prio, owner && owner->self}, counts());
    // When room is needed and nothing can be evicted, the newcomer is refused.
    return verdict == Verdict::admitted || (verdict == Verdict::needs_room && evict_one(prio));
}

FxBudget::Counts Effects::counts() const {
    // Children are counted anew at each call, while transient_particles is the sum that step_all()
    // left behind.
    const auto transient = std::ranges::count_if(
        children(), [this](const auto& child) { return !fx(child).persistent; });
    return {static_cast<int>(children().size()), static_cast<int>(transient),
            particles_.particle_count, particles_.transient_particles};
}

// The oldest one that matters less; one that matters as much only for the player's sake.
bool Effects::evict_one(bool prio) {
    // The first round looks for effects without priority, the second for those with it, and only a
    // newcomer with priority gets that far. Persistent ones are passed over in both.
    for (const bool important : {false, true}) {
        if (important && !prio) break;
        const auto found = std::ranges::find_if(children(), [&](const auto& child) {
            return !fx(child).persistent && fx(child).prio == important;
        });
        if (found == children().end()) continue;
        fx(*found).end();
        return true;
    }
    return false;
}

Fx& Effects::create_fx(const FxPlay& play, const FxAction& act,
                       std::shared_ptr<const EffectData> data) {
    constexpr float USUAL_RADIUS = 0.09f;
    const FrameProf::Section timing(service<FrameProf>(), "fx spawn");
    const Actor *owner = present(play.owner), *other = present(play.other);
    auto made = std::make_unique<Fx>();
    Fx& fx = *made;
    fx.data = std::move(data);
    fx.act = act;
    fx.caster = play.cast.caster;
    // Otherwise stop_at keeps its default; step_fx() takes a negative one to mean that no end was
    // set.
    if (play.duration > 0) fx.stop_at = play.duration;
    fx.sprite_scale = play.sprite_scale;
    fx.msh = play.msh;
    fx.scale = play.scale;
    // An owner with a radius of 0.18 doubles the size; the clamp keeps it between 0.7 and 4 times.
    if (act.size_scale && owner) fx.scale *= std::clamp(owner->radius / USUAL_RADIUS, 0.7f, 4.0f);
    if (act.attach != FxAction::world) fx.owner = play.owner;
    // Kept even for an effect that stays in the world, so that in_view() can hide it together with
    // the body.
    fx.bearer = play.owner;

    float heading = owner ? owner->body->yaw() : 0;
    // Turned towards the other actor unless the action wants the owner's own heading.
    if (!act.char_rot && owner && other && owner != other) {
        const Vec3 way = other->centre() - owner->centre();
        // Heading 0 looks along +x, and a way of (0, 0, -1) gives a quarter turn. If one stands
        // almost exactly above the other there is no direction to take, and the owner's heading
        // stays.
        if (glm::length(Vec2(way.x, way.z)) > 0.01f) heading = std::atan2(-way.z, way.x);
    }
    fx.set_place({turned(heading, 0, act.x_up ? std::numbers::pi_v<float> / 2 : 0),
                  owner ? attach_point(*owner, act) : *play.at});
    fx.centre = fx.position();
    // The emitters are given fx itself, so its data, scale and place are set before they are made.
    for (const EmitterData& emitter : fx.data->emitters)
        fx.emitters.emplace_back(fx, emitter, particles_);
    // What they have begun with counts like that of any other.
    fx.prio = is_prio_actor(owner) || is_prio_actor(other);
    fx.persistent = play.kind == FxBudget::Newcomer::state;
    add(std::move(made));
    if (tells_) {
        const Vec3 at = fx.position();
        const Vec3 feet = owner ? owner->at() : at;
        log::print(
            "fx test: {} у {}: точка ({:.2f}, {:.2f}, {:.2f}) (кастер ({:.2f}, {:.2f}, {:.2f})), "
            "эмиттеров {}, текстура {}",
            act.fx, owner ? owner->info.name : "?", at.x, at.y, at.z, feet.x, feet.y, feet.z,
            fx.emitters.size(), fx.emitters.empty() ? "-" : fx.data->emitters[0].tex);
    }
    return fx;
}

// --- ending ---

void Effects::stop_fx(Fx& fx) {
    fx.stop();
    // From now on it counts as transient and may be evicted.
    fx.persistent = false;
    fx.follow = nullptr;
}

void Effects::end_cast_fx(Id caster) {
    for (const auto& child : children()) {
        Fx& fx = this->fx(child);
        // One that is fading already is passed over, or each call would start its fading afresh.
        if (fx.caster != caster || fx.fade_from >= 0) continue;
        // step_fx() ends it once FADE_TIME has gone by since this age.
        fx.fade_from = fx.age;
        fx.stop();
    }
}

void Effects::end_states() {
    if (service<SettingsUi>().value("fx_states").as_bool()) return;
    // Gathered first, because end() may change the children while they are being walked through.
    walk_.clear();
    for (const auto& child : children())
        if (fx(child).persistent) walk_.emplace_back(fx(child));
    for (const Ref<Fx>& state : walk_) state->end();
}

// --- who and where ---

bool Effects::skill_fx_blocked(const Actor* owner, const Actor* other) const {
    const std::string shown = service<SettingsUi>().value("fx_skills").as_text();
    // "own" lets through what has the player or another actor with priority at either end; a value
    // other than these two blocks nothing.
    return shown == "off" || (shown == "own" && !is_prio_actor(owner) && !is_prio_actor(other));
}

std::vector<Ref<Actor>> Effects::extra_targets(const Actor& main,
                                               const PendingCasts::Targets& all) const {
    constexpr std::size_t MOST = 8;
    std::vector<Ref<Actor>> others;
    // Leaves out those who are gone, the main target, and repeats.
    for (const Ref<Actor>& target : all)
        if (present(target) && target.get() != &main && std::ranges::count(others, target) == 0)
            others.push_back(target);
    if (others.size() <= MOST) return others;
    const Vec3 eye = world.camera().world_position();
    // Only the first eight need to be in order. With eight or fewer the list has been returned
    // above in the order of the cast.
    std::ranges::partial_sort(others, others.begin() + MOST, {}, [&](const Ref<Actor>& target) {
        return glm::distance(target->at(), eye);
    });
    others.resize(MOST);
    return others;
}

std::optional<Vec3> Effects::bone_pos(const Actor& actor, std::string_view bone) const {
    constexpr int FRAMES = 20;
    if (bone.empty() || !actor.node) return std::nullopt;
    // Kept on the node itself, so what is known of a figure belongs to that node and not to the
    // actor.
    auto* known = actor.node->extra<KnownBones>();
    if (!known) known = &actor.node->set_extra(KnownBones{});
    // A search that fails in frame 100 is not repeated before frame 120; until then callers get no
    // bone.
    if (!known->skeleton && frame_no_ >= known->next_search) {
        known->skeleton = actor.node->find_below<Skeleton>();
        known->next_search = frame_no_ + FRAMES;
    }
    const int number = known->skeleton ? known->skeleton->find(bone) : -1;
    if (number < 0) return std::nullopt;
    return known->skeleton->world_bone_place(number).origin;
}

Vec3 Effects::attach_point(const Actor& owner, const FxAction& act) const {
    std::string_view bone;
    if (act.attach == FxAction::right_hand) bone = "Bip01_R_Hand";
    if (act.attach == FxAction::left_hand) bone = "Bip01_L_Hand";
    if (act.attach == FxAction::bone || act.attach == FxAction::other_bone) bone = act.bone_name;
    // An empty name or an unknown bone gives nothing, and the point is then reckoned from the body
    // as for any other effect.
    if (const auto at = bone_pos(owner, bone)) return *at;
    // Offsets are in hundredths with abs, so 50 means 0.5. Otherwise they are parts of the body: 1
    // upwards is half the height. Either way they turn with the actor.
    const Vec3 unit = act.abs ? Vec3(0.01f) : Vec3(owner.radius, owner.height / 2, owner.radius);
    return owner.centre() + turned(owner.body->yaw()) * (act.off.value_or(Vec3(0)) * unit);
}

void Effects::attach_fx_to_node(Fx& fx, Node3D& node, const Transform3& place) {
    // Without this, place() would take the effect back to its owner once the node is gone and
    // follow is cleared.
    fx.owner = nullptr;
    fx.follow = node;
    fx.follow_xf = place;
    // Placed at once, so that it does not spend the time until the next step at its old place.
    fx.follow_update();
}

}  // namespace kv
