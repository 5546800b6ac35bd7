/*
 * Turns taps into a target, asks the server for it and marks the answer with a ring. pick() and
 * tap() lead to action(), which online only sends the request; target_ changes when a message
 * reaches set_target(). Until then asked_, answers_due_ and answer_until_ms_ describe the choice
 * that awaits its answer, and attack_ holds an attack to be sent once that answer comes. Offline,
 * action() and cancel_target() set the target at once. Each change of target ends in refresh(),
 * which moves the ring and emits target_changed.
 */
#include "world/targeting.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/ui/ui.h"
#include "faces/coordinates.h"
#include "kit/settings_ui.h"
#include "net/input_modifiers.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/gfx.h"
#include "world/doors.h"
#include "world/entities.h"
#include "world/foot_shadows.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr Colour FOE{1, 0.25f, 0.2f, 0.9f}, FRIEND{0.3f, 1, 0.4f, 0.9f};

// A flat band around the feet.
MeshPtr ring_mesh(const MaterialPtr& material) {
    constexpr int STEPS = 32;
    constexpr float INNER = 0.15f, OUTER = 0.215f;
    MeshData mesh;
    auto& surface = mesh.surfaces.emplace_back();
    surface.material = material;
    for (std::uint32_t i = 0; i <= STEPS; ++i) {
        const float angle = static_cast<float>(turn::WHOLE) * static_cast<float>(i) / STEPS;
        const Vec3 way{std::cos(angle), 0, std::sin(angle)};
        mesh.positions.insert(mesh.positions.end(), {way * INNER, way * OUTER});
        // The last pair of points lies on the first one and closes the band, so no triangles start
        // there. Elsewhere each step joins four points: step 1 gives 2, 3, 4 and 4, 3, 5.
        if (i == STEPS) break;
        const std::uint32_t at = i * 2;
        for (const std::uint32_t corner : {0u, 1u, 2u, 2u, 1u, 3u})
            surface.indices.push_back(at + corner);
    }
    return Mesh::make(std::move(mesh));
}

}  // namespace

Targeting::Targeting(World& world, Entities& entities) : world_(world), entities_(entities) {
    StandardLook look;
    look.rules = {.blend = Blend::mix,
                  .lit = false,
                  .depth_write = false,
                  .two_sided = true,
                  .casts_shadow = false};
    ring_material_ = std::make_shared<Material>(look);
    ring_material_->priority = 1;
}

void Targeting::ready() {
    ring_ = make<MeshNode>(ring_mesh(ring_material_));
    ring_->set_visible(false);
    tree().before_draw.connect(*this, [this] { show_ring(find(target_id())); });
    auto& net = service<Net>();
    net.on(*this, &Targeting::take_selected);
    net.on(*this, &Targeting::take_actors_target);
    net.on(*this, &Targeting::take_cleared);
    // The server may name a target whose actor is not here yet; target_info() was empty then, so
    // listeners are told again when he appears.
    entities_.appeared.connect(*this, [this](const Actor& actor) {
        if (actor.obj == target_id()) refresh();
    });
    service<Ui>().input.listen_unhandled(*this, [this](Event& event) {
        auto* key = std::get_if<KeyEvent>(&event);
        if (!key || !key->pressed || key->repeat || key->key != Key::escape) return;
        if (target_id() == 0) return;
        cancel_target();
        key->taken = true;
    });
}

void Targeting::take_selected(const TargetSelected& target) { set_target(target.obj_id); }

// Messages about other actors are passed over. An unchanged target is left alone, which spares the
// listeners of target_changed a repeat.
void Targeting::take_actors_target(const ActorTargetSelected& selected) {
    if (selected.obj_id == entities_.my_obj_id() && selected.target != target_)
        set_target(selected.target);
}

void Targeting::take_cleared(const TargetCleared& cleared) {
    if (cleared.obj_id == entities_.my_obj_id()) set_target(0);
}

Actor* Targeting::find(std::int32_t obj) const {
    if (Actor* actor = entities_.actor(obj)) return actor;
    return entities_.doors.find(obj);
}

// --- whom the player means ---

bool Targeting::pick(Vec2 screen) {
    const std::int32_t obj = pick_object(screen);
    if (obj != 0) tap(obj);
    return obj != 0;
}

// For a seller not yet chosen both actions go out at once. Online the second one finds him in
// asked_, so it starts no new wait.
void Targeting::tap(std::int32_t obj) {
    // The first action chooses a seller, the second one opens his workshop.
    if (entities_.opens_on_second_action && entities_.opens_on_second_action(obj) &&
        obj != target_id())
        action(obj);
    action(obj);
}

std::int32_t Targeting::pick_object(Vec2 screen) const {
    const std::int32_t obj = pick_by_ray(screen);
    return obj ? obj : pick_nearby(screen);
}

std::int32_t Targeting::pick_by_ray(Vec2 screen) const {
    constexpr float FAR = 300;
    const Ray ray = world_.camera().ray_through(screen);
    std::array<RayHit, 32> hits;
    const int count =
        world_.scene.rays().all(ray.from, ray.at(FAR), hits, {.layers = RayFilter::AREAS});
    const RayHit *taken = nullptr, *corpse = nullptr;
    // A living target wins over a corpse that was hit before it, so the loop runs on past corpses
    // and remembers just the first.
    for (int i = 0; i < count && !taken; ++i) {
        const Actor* actor = find(static_cast<std::int32_t>(hits[i].user));
        if (!actor || actor->crowd_hidden) continue;
        if (!(actor->npc && actor->dead))
            taken = &hits[i];
        else if (!corpse)
            corpse = &hits[i];
    }
    if (!taken) taken = corpse;
    if (!taken || !world_.terrain.is_clear(ray.from, taken->point, 0.25f)) return 0;
    return static_cast<std::int32_t>(taken->user);
}

// Fingers are thick: whoever stands close to the point on the screen will do.
std::int32_t Targeting::pick_nearby(Vec2 screen) const {
    constexpr float REACH = 40, FAR = 25;
    const Vec3 eye = world_.camera().position();
    const Vec3 around = world_.avatar() ? entities_.own.at() : eye;
    struct {
        std::int32_t obj = 0;
        float distance = REACH;
    } living, corpse;
    for (const auto& [obj, actor] : entities_.objects()) {
        const Vec3 centre = actor->centre();
        if (actor->crowd_hidden || glm::distance(around, centre) > FAR) continue;
        const auto at = world_.camera().to_screen(centre);
        auto& best = actor->npc && actor->dead ? corpse : living;
        // A centre without a place on the screen gets REACH itself and fails the next test, as
        // best.distance starts there and only falls.
        const float distance = at ? glm::distance(*at, screen) : REACH;
        if (distance >= best.distance) continue;
        const Vec3 head = centre + Vec3(0, 0.45f * actor->height, 0);
        // The living may also be picked by the head when something low hides the centre.
        const bool seen = world_.terrain.is_clear(eye, centre) ||
                          (&best == &living && world_.terrain.is_clear(eye, head));
        if (seen) best = {obj, distance};
    }
    return living.obj ? living.obj : corpse.obj;
}

bool Targeting::can_see(const Actor& actor) const {
    const Actor& own = entities_.own;
    if (!own.body || !actor.body) return false;
    const Vec3 way = actor.at() - own.at();
    if (glm::length(Vec2(way.x, way.z)) < 1 && std::abs(way.y) < 0.6f) return true;
    // The eye is at nine tenths of the height but within limits: a height of 0.5 gives 0.45, and 2
    // gives 1.3 rather than 1.8.
    const Vec3 eye = own.at() + Vec3(0, std::clamp(own.height * 0.9f, 0.3f, 1.3f), 0);
    return std::ranges::any_of(std::array{0.5f, 0.9f}, [&](float share) {
        return world_.terrain.is_clear(eye, actor.at() + Vec3(0, share * actor.height, 0));
    });
}

// --- what the server hears ---

void Targeting::action(std::int32_t obj, bool shift, bool as_is) {
    if (!world_.is_online()) return set_target(obj);
    constexpr int ANSWER_MS = 1500;
    const std::int64_t now = tree().clock().awake_ms();
    const bool waits = now < answer_until_ms_;
    // While an answer is due, the request is compared with asked_, not with the old target. A new
    // choice drops the waiting attack and opens a wait of 1.5 seconds; the same one again is an
    // act upon him and only notes the time, unless as_is is set.
    if (obj != (waits ? asked_ : target_)) {
        attack_.reset();
        ++answers_due_;
        asked_ = obj;
        answer_until_ms_ = now + ANSWER_MS;
    } else if (!as_is)
        sent_ms_ = tree().clock().ms();
    Packet packet = write(ActionRequest{obj, scene_to_server(world_.walker.stands()), shift});
    packet.no_mods = as_is;
    service<Net>().send(packet);
}

void Targeting::choose(std::int32_t obj, bool as_is) {
    const bool awaits_answer = tree().clock().awake_ms() < answer_until_ms_;
    // The same comparison as in action(): with target 5 and 7 awaited, 7 is not sent again, while
    // 5 is a new choice.
    if (obj != (awaits_answer ? asked_ : target_)) action(obj, false, as_is);
}

std::int32_t Targeting::awaited_id() const {
    return tree().clock().awake_ms() < answer_until_ms_ ? asked_ : 0;
}

void Targeting::attack(bool standing) {
    constexpr int ANSWER_MS = 2000;
    // An attack on one who is still awaited is kept for set_target(). The modifier state is kept
    // with it, as it may be another by then.
    if (const std::int32_t awaited = awaited_id()) {
        const bool helps = service<SettingsUi>().value("tgt_filter").as_text() == "party";
        if (helps && entities_.party.contains(awaited)) return;
        sent_ms_ = tree().clock().ms();
        attack_ = {awaited, tree().clock().awake_ms() + ANSWER_MS, standing,
                   service<InputModifiers>().mods_suppressed};
        return;
    }
    if (!target_id() || !world_.is_online()) return;
    sent_ms_ = tree().clock().ms();
    service<Net>().send(
        AttackRequest{{target_id(), scene_to_server(world_.walker.stands()), standing}});
}

void Targeting::cancel_target(bool dead) {
    // Online, target_ stays until the server answers; just the wait and the held attack end here.
    answer_until_ms_ = 0;
    attack_.reset();
    if (!world_.is_online()) return set_target(0);
    service<Net>().send(TargetCancelRequest{dead});
}

// --- the target ---

void Targeting::set_target(std::int32_t obj) {
    const std::int32_t before = std::exchange(target_, obj);
    fallen_ = false;
    // Some servers let go of the old one first.
    if (obj && obj != before) --answers_due_;
    // After choosing 7 and then 9, two answers are due. The answer 7 leaves one, so 9 is still
    // awaited; the answer 9 ends the wait whatever the count. Letting go, with 0, changes neither.
    if (obj && (obj == asked_ || answers_due_ <= 0)) answers_due_ = 0, answer_until_ms_ = 0;
    refresh();
    if (!attack_ || attack_->obj != obj) return;
    // Emptied first; and as the wait is over, attack() sends to the new target instead of storing
    // the attack again.
    const Attack due = *std::exchange(attack_, {});
    if (tree().clock().awake_ms() < due.until_ms)
        service<InputModifiers>().with_suppressed(due.mods_suppressed,
                                                  [&] { attack(due.standing); });
}

void Targeting::forget(std::int32_t obj) {
    if (asked_ == obj) answer_until_ms_ = 0;
    if (attack_ && attack_->obj == obj) attack_.reset();
    if (target_ && target_ == obj) set_target(0);
}

// The next attack is for somebody else, whenever the server agrees. It would also let go of whom
// the player has just chosen.
void Targeting::let_go_of_fallen() {
    if (tree().clock().awake_ms() >= answer_until_ms_) cancel_target(true);
    // Set after the cancel, which offline runs set_target() and would clear it. Online,
    // target_id() now gives 0, while last_target_id() names the fallen one until the server lets
    // go.
    fallen_ = true;
    refresh();
}

void Targeting::refresh() {
    show_ring(find(target_id()));
    target_changed.emit(target_info());
}

// Also before each picture: it lies on the ground, which would hide it else.
void Targeting::show_ring(const Actor* target) {
    constexpr float ABOVE_GROUND = 0.025f, USUAL = 0.12f;  // of the radius
    if (!ring_) return;
    ring_->set_visible(target && target->body && target->body->shown());
    if (!ring_->visible()) return;
    StandardLook look = *ring_material_->look();
    const Colour colour = target->info.attackable ? FOE : FRIEND;
    // The material is touched only when the colour differs, as this runs before each picture.
    if (std::exchange(look.albedo, colour) != colour) ring_material_->set_look(look);
    const bool door = entities_.doors.find(target->obj);
    // A radius of 0.12 keeps the mesh as it is, and 0.3 makes it 2.5 times as wide. The upper
    // limit is reached at 0.48, or at 1.44 for doors.
    const float scale = std::clamp(target->radius / USUAL, 0.9f, door ? 12.0f : 4.0f);
    const Vec3 feet = target->body->world_position();
    ring_->set_place(
        {lying_at(tree().find_service<Gfx>(), feet, scale), feet + Vec3(0, ABOVE_GROUND, 0)});
}

TargetInfo Targeting::target_info() const {
    // A target out of sight has an id but no actor, and the info is then empty.
    const Actor* actor = find(target_id());
    if (!actor) return {};
    TargetInfo info;
    info.obj_id = actor->obj;
    info.name = actor->info.name;
    info.title = actor->info.title;
    info.npc = actor->npc;
    info.attackable = actor->info.attackable;
    info.door = entities_.doors.find(actor->obj);
    info.colour = info.attackable ? FOE : FRIEND;
    return info;
}

std::int32_t target_id(const Node& from) {
    const auto* world = from.tree().find_service<World>();
    return world ? world->entities.targeting.target_id() : 0;
}

}  // namespace kv
