/*
 * Decides twice a second how much is shown of the people around the player, so that a crowd stays
 * affordable. A pass collects the members and limits, lets `CrowdRules` judge them, and keeps the
 * result in `levels_`, where a missing entry means shown in full. `apply` then hides the actor,
 * shows a plain mesh or marks him for a chest; chests, shadows and names follow from those marks.
 * Between passes `greet` hides newcomers at once, and `look_soon` brings the next pass forward.
 * Whoever matters to the player is left out of the judging.
 */
#include "world/crowd.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/config.h"
#include "core/device.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "core/platform.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "kit/settings_ui.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/lite_figures.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

float squared(Vec3 a, Vec3 b) { return glm::dot(a - b, a - b); }

// What the camera sees, and what lies close to that.
struct Sight {
    explicit Sight(const Camera& camera) : planes(camera.planes()), eye(camera.position()) {}

    bool holds(Vec3 point, float wider = 1) const {
        // The margin grows with distance: at 20 units it is 4 + 3 = 7, and with `wider` at 1.6 it
        // is 11.2. A point fails once it lies beyond one plane by more than that.
        constexpr float MARGIN = 4, MARGIN_SHARE = 0.15f;
        const float margin = (MARGIN + MARGIN_SHARE * glm::distance(eye, point)) * wider;
        return std::ranges::all_of(
            planes, [&](const Plane& plane) { return plane.distance(point) <= margin; });
    }

    std::array<Plane, 6> planes;
    Vec3 eye;
};

void set_shadows(const Node& figure, bool on) {
    for (const auto& child : figure.children()) {
        if (auto* mesh = dynamic_cast<MeshNode*>(child.get())) {
            Visual::Sight sight = mesh->sight();
            // Only the shadow is changed in a copy of the present settings, so the others survive.
            sight.shadow = on ? ShadowMode::on : ShadowMode::off;
            mesh->set_sight(sight);
        }
        set_shadows(*child, on);
    }
}

}  // namespace

Crowd::Crowd(World& world, Entities& entities)
    : short_far_names(world.scene.service<Config>().hook("TYV_LABEL_FAR") == "1"),
      world_(world),
      entities_(entities),
      figures_(make<LiteFigures>(entities)),
      rules_(world.scene.service<Device>().tier()),
      fixed_(world.scene.service<Config>().hook("TYV_CROWD")),
      detail_(world.scene.service<Config>().hook("TYV_DETAIL")),
      auto_view_(world.scene.service<Config>().hook("TYV_VIEW_AUTO")),
      soft_(world.scene.service<Config>().hook("TYV_VIEW_SOFT")) {
    set_updating(true);
}

void Crowd::ready() {
    entities_.appeared.connect(*this, &Crowd::greet);
    entities_.attacked.connect(*this, &Crowd::note_attacker);
    entities_.removed.connect(*this, [this](Actor& actor) {
        levels_.erase(actor.obj);
        forget_plain(actor.obj);
        // The chests share one batch, so a seller who leaves remains in it until it is filled
        // anew.
        if (actor.chest) look_soon();
    });
}

bool Crowd::on() const {
    // A fixed limit switches the automatic measures off, even on phones.
    return fixed_.empty() &&
           (service<Platform>().is_mobile() || detail_ == "1" || auto_view_ == "1");
}

float Crowd::fx_radius() const {
    if (!on()) return 0;
    return service<Device>().is_memory_low() ? 5 : 15;
}

// Can only bring the next pass forward, not put it off.
void Crowd::look_soon(double seconds) { next_ = std::min(next_, seconds); }

void Crowd::reset() {
    levels_.clear();
    plain_.clear();
    rules_.reset();
}

// Who comes into a crowd is not loaded before the next pass has found room for him.
void Crowd::greet(Actor& actor) {
    if (actor.npc || matters(actor)) return;
    const auto limit = limits();
    // In these limits 0 means that there is no limit, hence the checks before comparing.
    const bool full = limit.live > 0 && rules_.players() >= limit.live;
    const bool far = limit.radius > 0 && world_.avatar() &&
                     glm::distance(entities_.own.at(), actor.at()) > limit.radius;
    if (!full && !far && !limit.newcomers) return;
    // Noted here too, so that the next pass knows him as hidden and not as shown.
    levels_[actor.obj] = CrowdLevel::hidden;
    apply(actor, CrowdLevel::hidden);
    look_soon();
}

// --- who matters ---

void Crowd::note_attacker(std::int32_t source, std::int32_t target) {
    constexpr int REMEMBERED_MS = 30'000;
    const Actor* actor = entities_.actor(source);
    const bool ours = target == entities_.my_obj_id() || entities_.own_pets.contains(target) ||
                      entities_.party.contains(target);
    // Only strangers who strike the player, his pets or his party are remembered.
    if (!actor || actor->npc || actor->self || source == target || !ours ||
        entities_.party.contains(source))
        return;
    // Somebody reduced until now should be seen soon once he attacks. Further blows merely renew
    // the 30 seconds.
    if (!attackers_.contains(source) && levels_.contains(source)) look_soon();
    attackers_[source] = tree().clock().ms() + REMEMBERED_MS;
}

bool Crowd::matters(const Actor& actor) const {
    return entities_.targeting.target_id() == actor.obj || entities_.party.contains(actor.obj) ||
           attackers_.contains(actor.obj);
}

// --- the pass ---

float Crowd::view_radius() const {
    constexpr std::array WHILE_LOADING{8.0f, 10.0f, 12.0f};
    constexpr float FAR_ON_PHONES = 30;
    const std::string wish = service<SettingsUi>().value("char_view").as_text();
    // Without a wish the radius is 30 where the crowd rules are on, and 0, no limit, elsewhere.
    // While loading it can only shrink: a wish of 20 becomes 8, 10 or 12 by the tier, and the 0
    // cannot get into that comparison.
    const float radius = wish == "near" ? 12 : wish == "mid" ? 20 : on() ? FAR_ON_PHONES : 0;
    return loading_ && on() ? std::min(radius, rules_.by_tier(WHILE_LOADING)) : radius;
}

CrowdRules::Limits Crowd::limits() const {
    constexpr std::array BEHIND{10.0f, 12.0f, 15.0f};
    constexpr std::array NEWCOMERS{2, 3, 5}, SELLERS{50, 100, 0};
    const auto& config = service<Config>();
    const auto& settings = service<SettingsUi>();
    const auto number = [&](Hook hook) { return strict_int(config.hook(hook)); };
    const bool soft = soft_ == "1" && on();

    CrowdRules::Limits limits;
    limits.radius = view_radius();
    // A limit that is not set here keeps its default.
    if (soft && config.hook("TYV_VIEW_SECTOR") != "0") limits.behind = rules_.by_tier(BEHIND);
    const auto newcomers = saturated<int>(number("TYV_REVEAL").value_or(rules_.by_tier(NEWCOMERS)));
    if (soft && !loading_ && newcomers > 0) limits.newcomers = newcomers;
    // A fixed number outranks the adaptive one; a negative one is raised to 0.
    if (!fixed_.empty())
        limits.live = std::max(0, saturated<int>(leading_int(fixed_)));
    else if (detail_ == "1")
        limits.live = rules_.live_limit();
    const std::string chests = config.hook("TYV_STORE_CHEST");
    // The hook decides if it is set, otherwise the player's setting. The limit of sellers works
    // the same way, with the device's tier as the last resort.
    limits.chests = chests.empty() ? settings.value("store_chest").as_int() != 0 : chests == "1";
    limits.sellers =
        saturated<int>(number("TYV_STORE_LIMIT")
                           .value_or(settings.kept("store_limit").as_int(rules_.by_tier(SELLERS))));
    limits.hide_floating = limits.live > 0 || service<Platform>().is_mobile();
    return limits;
}

std::vector<CrowdRules::Member> Crowd::members() const {
    constexpr float KEPT = 1.6f;
    const Sight sight(world_.camera());
    const Vec3 centre = world_.avatar() ? entities_.own.at() : sight.eye;
    std::vector<CrowdRules::Member> members;
    for (const auto& [obj, actor] : entities_.objects()) {
        // Left out of the judging, they get no level and so count as shown. Of the NPCs only those
        // that hover are judged, the player's pets excepted.
        if (matters(*actor) ||
            (actor->npc && (actor->hover == 0 || entities_.own_pets.contains(obj))))
            continue;
        const auto known = levels_.find(obj);
        const CrowdLevel last = known == levels_.end() ? CrowdLevel::shown : known->second;
        // Somebody hidden has to come within the plain margin, while somebody visible may stray
        // 1.6 times as far before he counts as out of view. The gap keeps people at the edge from
        // flickering.
        const bool in_view = sight.holds(actor->centre(), last == CrowdLevel::hidden ? 1 : KEPT);
        members.push_back({obj, squared(centre, actor->at()), last, actor->npc, actor->store != 0,
                           in_view, static_cast<bool>(actor->node)});
    }
    return members;
}

void Crowd::pass() {
    service<HangWatch>().at(HangWatch::PHASE_CROWD_MODE);
    const FrameProf::Section timing(service<FrameProf>(), "npc crowd");
    const std::int64_t now = tree().clock().ms();
    // Done before the members are collected, so that lapsed attackers are judged like everybody
    // else again.
    std::erase_if(attackers_, [&](const auto& entry) {
        return entry.second < now || !entities_.actor(entry.first);
    });
    constexpr int REVEAL_MS = 450;
    auto limit = limits();
    const bool revealed = now - revealed_ms_ < REVEAL_MS;
    if (limit.newcomers && revealed) limit.newcomers = 0;
    // `members()` reads the old levels, and as an argument it is finished before the exchange
    // replaces them.
    const auto before = std::exchange(levels_, rules_.judge(members(), limit));
    if (rules_.newcomers() > 0 && !revealed) revealed_ms_ = now;
    // Spreads the taking down of long hidden figures over several passes.
    undressings_left_ = 3;
    int shown = 0;
    for (const auto& [obj, actor] : entities_.objects()) {
        const auto level = levels_.find(obj);
        const CrowdLevel now_level = level == levels_.end() ? CrowdLevel::shown : level->second;
        // Besides the reduced ones, this reaches those who had a level before or still have a
        // plain mesh, as they must be brought back. For the rest nothing has changed.
        if (now_level != CrowdLevel::shown || before.contains(obj) || plain_.contains(obj))
            apply(*actor, now_level);
        shown += !actor->npc && now_level == CrowdLevel::shown;
        // `assign_shadows` relies on this mark, so it must be set before that runs.
        actor->prio = matters(*actor) || entities_.own_pets.contains(obj);
    }
    entities_.fight.players = shown;

    const auto& device = service<Device>();
    const int cap = tree().clock().frame_cap();
    const Fight& fight = entities_.fight;
    const bool smooth =
        !loading_ && fight.fps() > 0 && fight.fps() >= Fight::fps_thresholds(cap)[2];
    // Adapting comes after judging, so new limits take effect with the next pass. `tell_changes`
    // has to follow, as it compares the new limits with those last told.
    rules_.adapt(rules_.players(), fight.level(), device.is_memory_low(), device.lean(), smooth);
    tell_changes();
    place_chests();
    assign_shadows();
    shorten_far_names();
}

// For the player's report: why fewer people are seen.
void Crowd::tell_changes() {
    auto& device = service<Device>();
    const auto told = std::exchange(told_, {view_radius(), rules_.live_limit()});
    const char* low = device.is_memory_low() ? "true" : "false";
    // The first radius is not reported, since the earlier value is still 0.
    if (told_.radius > told.radius && told.radius > 0 && on())
        device.note(fmt::format(
            "толпа: радиус {:.0f} м (игроков {}, вне кадра скрыто {}, ждут появления {})",
            told_.radius, rules_.players(), rules_.unseen(), rules_.waiting()));
    if (told_.radius < told.radius && on())
        device.note(fmt::format("толпа: радиус {:.0f} -> {:.0f} м (мало памяти {}, игроков {})",
                                told.radius, told_.radius, low, rules_.players()));
    if (told_.live < told.live && detail_ == "1")
        device.note(
            fmt::format("толпа: живых моделей {} -> {} (FPS {:.0f}, мало памяти {}, игроков {})",
                        told.live, told_.live, entities_.fight.fps(), low, rules_.players()));
    if (told_.live > told.live && told.live > 0 && detail_ == "1" && rules_.is_round())
        device.note(
            fmt::format("толпа: живых моделей {} (игроков {})", told_.live, rules_.players()));
}

void Crowd::update(double dt) {
    constexpr double EVERY_S = 0.5;
    if ((next_ -= dt) > 0) return;
    // Set before the pass, because `place_chests` may ask for an earlier one; set afterwards, it
    // would wipe out that wish.
    next_ = EVERY_S;
    pass();
}

// --- what is shown of him ---

void Crowd::apply(Actor& actor, CrowdLevel level) {
    const bool hidden = level == CrowdLevel::hidden;
    // The body is touched only when hiding begins or ends, not on each pass.
    if (std::exchange(actor.crowd_hidden, hidden) != hidden) {
        actor.body->set_visible(!hidden);
        actor.hidden_ms = tree().clock().ms();
        if (!hidden) {
            // On his return he is put on the ground at once, so that he does not appear at the
            // height where he was last seen.
            actor.stepping.frames_left = 0;
            actor.way.frames_to_floor = 0;
            actor.body->set_position(
                entities_.motion.ground(actor, actor.at(), Terrain::By::client));
        }
    }
    entities_.figures.hold(actor, level != CrowdLevel::shown);
    // NPCs know only hidden or not: they have no plain mesh and no chest.
    if (actor.npc) return;
    // Comes before the plain mesh is dealt with, since `undress` changes `node`, which is asked
    // again below.
    if (hidden && actor.node && is_dear(actor)) undress(actor);
    actor.lite = level == CrowdLevel::lite || level == CrowdLevel::chest;
    actor.chest = level == CrowdLevel::chest;
    if (actor.lite)
        show_plain(actor, level);
    else if (actor.node || hidden)  // until then he stays as he is
        forget_plain(actor.obj);
}

void Crowd::forget_plain(std::int32_t obj) {
    // Taken out of the map before it is freed, so no entry is left that points to a freed mesh.
    const auto plain = plain_.extract(obj);
    if (!plain.empty() && plain.mapped()) plain.mapped()->free();
}

// Whether somebody hidden should not keep his figure any longer.
bool Crowd::is_dear(const Actor& actor) {
    constexpr int KEPT_MS = 20'000;
    // The count is asked last and goes down only for somebody hidden for more than 20 s. When
    // memory is low neither the time nor the count matters.
    return service<Device>().is_memory_low() ||
           (on() && tree().clock().ms() - actor.hidden_ms > KEPT_MS && undressings_left_-- > 0);
}

// The figure with its limbs goes; it comes back when he is shown whole again.
void Crowd::undress(Actor& actor) {
    actor.node->free();
    actor.node = {};
    // Dressing starts anew with the same look and is held at once. `apply` lifts the hold when he
    // is shown in full.
    entities_.figures.dress_player(actor, actor.look, entities_.ride_of(actor.obj));
    entities_.figures.hold(actor, true);
}

void Crowd::show_plain(Actor& actor, CrowdLevel level) {
    // The full figure goes first, so that the two are not seen inside each other.
    if (actor.node) undress(actor);
    auto& shown = plain_[actor.obj];
    if (!shown) {
        // Made as a child of the body, so it moves and turns with him.
        shown = actor.body->make<MeshNode>();
        shown->set_sight({.shadow = ShadowMode::off});
    }
    // A seller shown as a chest keeps his plain mesh, merely unseen.
    shown->set_visible(level == CrowdLevel::lite);
    if (level != CrowdLevel::lite) return;
    // If no mesh is to be had yet, the one shown so far stays.
    if (auto mesh = figures_.mesh_of(actor); mesh && mesh != shown->mesh()) shown->set_mesh(mesh);
    if (!actor.dead || !shown->mesh()) return shown->set_place({Mat3(1), {0, -actor.feet, 0}});
    // Turns the upright mesh so that its height runs along negative x and its own x points up. The
    // lowest point is then the least x of the box: at -0.3 the mesh is raised by 0.3 to lie on the
    // ground.
    const Mat3 on_his_back({0, 1, 0}, {-1, 0, 0}, {0, 0, 1});
    shown->set_place({on_his_back, {0, -shown->mesh()->bounds().least.x, 0}});
}

void Crowd::place_chests() {
    service<HangWatch>().at(HangWatch::PHASE_CHESTS);
    std::vector<Instance> places;
    Box3 around;
    MeshPtr mesh;
    for (const auto& [obj, actor] : entities_.objects()) {
        if (!actor->chest) continue;
        if (!mesh) mesh = figures_.chest();
        // Nothing is changed until the mesh is there; the next attempt comes after a tenth of a
        // second.
        if (!mesh) return look_soon(0.1);
        const Box3& box = mesh->bounds();
        // The lower bound keeps the scale finite for an empty or very thin mesh.
        const float width = std::max({0.01f, 2 * box.half().x, 2 * box.half().z});
        const float scale = LiteFigures::CHEST_SIZE / width;
        chest_top_ = std::max(0.2f, 2 * box.half().y * scale);
        // Puts the bottom of the box at his feet: a lowest point of -0.5 at scale 2 raises the
        // chest by 1.
        const Vec3 raised = actor->at() - Vec3(0, box.least.y * scale, 0);
        places.push_back(Instance::at({turned(actor->body->yaw()) * scale, raised}));
        around.add(raised);
    }
    if (!chests_) {
        // The batch is first made when somebody needs it, which also ensures that `mesh` is set.
        // Later an empty list just hides it.
        if (places.empty()) return;
        chests_ = make<BatchNode>(mesh);
        chests_->set_name("store_chests");
        chests_->set_sight({.shadow = ShadowMode::off});
    }
    chests_->set_visible(!places.empty());
    chests_->instances = std::move(places);
    if (!around.empty()) chests_->set_box({around.least - Vec3(1), around.most + Vec3(1)});
}

// Only the nearest cast shadows, fewer in a heavy fight.
void Crowd::assign_shadows() {
    constexpr int ON_PHONES = 8, ON_DESKTOP = 24;
    constexpr float RANGE = 64, NEAR = 6;
    if (service<Config>().gfx_quality() == 0) return;
    const int load = entities_.fight.level();
    // Load halves the number by shifting: 8 or 24 when calm, 4 or 12 at level 1, none at level 2.
    const int most =
        load == 2 ? 0 : (service<Platform>().is_mobile() ? ON_PHONES : ON_DESKTOP) >> load;
    const Sight sight(world_.camera());
    const Vec3 centre = world_.avatar() ? entities_.own.at() : sight.eye;
    std::vector<std::pair<float, Actor*>> order;
    for (const auto& [obj, actor] : entities_.objects()) {
        const float distance = glm::distance(centre, actor->at());
        // Within 6 units the view does not matter; farther off he has to be in sight.
        const bool may = !actor->crowd_hidden && distance < RANGE &&
                         (distance < NEAR || sight.holds(actor->at() + Vec3(0, 1, 0)));
        // Those who matter sort first with -1, and those who may not cast get the full range,
        // which fails the test below.
        order.emplace_back(actor->prio ? -1 : may ? distance : RANGE, actor.get());
    }
    std::ranges::sort(order, {}, &std::pair<float, Actor*>::first);
    int left = most;
    for (const auto& [distance, actor] : order) {
        // People with priority cast a shadow without using up the number, so they keep it even at
        // level 2.
        const bool casts = distance < 0 || (distance < RANGE && left-- > 0);
        // Walking through all limbs is spared if nothing changed. A new figure has not been set
        // yet, so a different `node` counts as a change.
        if (actor->no_shadow == !casts && actor->shaded == actor->node) continue;
        actor->no_shadow = !casts;
        actor->shaded = actor->node;
        if (actor->node) set_shadows(*actor->node, casts);
    }
}

void Crowd::shorten_far_names() {
    constexpr float FAR_AWAY = 12, NEARER = 10.5f;
    for (const auto& [obj, actor] : entities_.objects()) {
        if (actor->npc || actor->crowd_hidden) continue;
        const float distance = glm::distance(world_.camera().position(), actor->at());
        const bool was_far = std::exchange(actor->far_name, false);
        // A name becomes short beyond 12 units and long again only at 10.5, so that it does not
        // flip for somebody pacing at the border. Whoever matters keeps the full name.
        actor->far_name =
            short_far_names && !matters(*actor) && distance > (was_far ? NEARER : FAR_AWAY);
        actor->plate->set_far(actor->far_name);
    }
}

}  // namespace kv
