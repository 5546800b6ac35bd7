/*
 * Puts the playing world together and runs its beginning, its end and its taps. The scene node
 * makes the World, which offers itself to the tree on entering and starts a coroutine once ready.
 * That coroutine waits for the interface, places the avatar and only then lets the held server
 * messages through, so that they find a body to act on. User info then dresses the avatar, and
 * taps are offered to figures, to listeners and at last to the ground.
 */
#include "world/world.h"

#include "core/config.h"
#include "core/data_prefetch.h"
#include "core/device.h"
#include "core/device_report.h"
#include "engine/base/discard.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "faces/go_back.h"
#include "faces/target.h"
#include "figures/appearance.h"
#include "kit/settings_ui.h"
#include "kit/ui_root.h"
#include "net/game_client.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/gfx.h"
#include "scenery/grass.h"
#include "world/dest_marker.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/own_character.h"
#include "world/play_camera.h"
#include "world/square_stream.h"
#include "world/targeting.h"
#include "world/tried_on.h"
#include "world/walker.h"

namespace kv {
namespace {

// Until ready() has made the world, world_ is null: going back is then left unhandled and there is
// no target.
class WorldScene : public World3D, public GoBack, public TargetFace {
public:
    explicit WorldScene(const Modules& modules) : modules_(modules) {}

    void ready() override {
        // Cleared before the world is made, as World::exit() does on leaving, so that nothing
        // carries over from one world to the next.
        service<Appearance>().clear();
        auto& device = service<Device>();
        const auto mark = device.cost_mark();
        world_ = &make<World>(*this, modules_);
        device.note_cost("мир: всё вместе", mark);
    }
    bool on_go_back() override { return world_ && world_->ui.on_go_back(); }
    std::optional<Target> target() const override {
        const Target target = world_ ? world_->entities.targeting.target_info() : Target{};
        // An object id of 0 stands for no target.
        return target.obj_id ? std::optional(target) : std::nullopt;
    }

private:
    const Modules& modules_;
    World* world_ = nullptr;
};

}  // namespace

std::unique_ptr<Node> make_world_scene(const Modules& modules) {
    return std::make_unique<WorldScene>(modules);
}

// Each part gets *this while the members declared after it are still unbound, so its constructor
// may use only the earlier ones. Reordering the members in the header changes what is ready when.
World::World(World3D& s, const Modules& modules)
    : scene(s),
      gfx(make<Gfx>(scene)),
      terrain(scene, gfx),
      view(make<PlayCamera>(*this)),
      marker(make<DestMarker>()),
      entities(make<Entities>(*this)),
      walker(make<Walker>(*this)),
      squares(make<SquareStream>(*this)),
      ui(make<UiRoot>(modules)) {
    make<Grass>(scene, gfx);
    make<DataPrefetch>();
}

World::~World() = default;

void World::enter() { tree().provide(*this); }

void World::ready() {
    service<OwnCharacter>().renewed.connect(*this, &World::dress_avatar);
    // Goes through the coalesced call, so that a burst of new ground need not resnap everybody for
    // each piece.
    gfx.collision_added().connect(*this, [this](const std::string&) { resnap_(); });
    service<DeviceReport>().counting.connect(*this, [this](DeviceReport::World& counts) {
        // Added rather than assigned, because the report is filled in by whoever listens to the
        // signal.
        counts.objects += static_cast<int>(entities.objects().size());
        counts.squares += static_cast<int>(squares.loaded().size());
    });
    start();
}

void World::exit() {
    tree().withdraw<World>();
    service<Appearance>().clear();
    std::vector<std::unique_ptr<Node>> ground;
    // Ownership of the loaded ground moves out of the tree to discard(), together with the
    // workers, so that freeing it is not left to the destruction of this node. Squares without a
    // root are passed over.
    for (const auto& [square, root] : squares.loaded())
        if (root) ground.push_back(root->take());
    discard(service<Workers>(), std::move(ground));
}

Camera& World::camera() const { return view.lens; }
Node3D* World::avatar() const { return entities.own.body.get(); }

bool World::is_online() const {
    const auto& net = scene.service<Net>();
    // A connection alone is not enough: the own object id is 0 as long as no character is known.
    return net.game() && net.me.obj_id != 0;
}

// --- the player's character ---

Flow World::start() {
    const Vec3 entry(-71'338, 258'271, -3104);
    auto& net = service<Net>();
    const auto& config = service<Config>();
    // Kept from before the waits, so that the end can tell whether the same session is still
    // running.
    const Ref<GameClient> session = net.game();
    co_await frames_drawn(2);
    while (!ui.complete()) co_await frames(1);
    const auto there = leading_reals(config.hook("TYV_VIEW"));
    // The server's position comes first, then the hook if it holds exactly three numbers, then the
    // fixed entry. All of them are in server coordinates, which place_avatar() converts.
    place_avatar(net.me.obj_id       ? Vec3(net.me.pos)  // also when the connection is lost already
                 : there.size() == 3 ? Vec3(there[0], there[1], there[2])
                                     : entry);
    if (const auto look = leading_reals(config.hook("TYV_CAM")); look.size() == 3) {
        view.yaw = glm::radians(look[0]);
        view.pitch = glm::radians(look[1]);
        view.distance = look[2];
    }
    // The way is added to where he stands when the timer fires, not to where he was placed.
    if (const auto way = leading_reals(config.hook("TYV_MOVE")); way.size() == 2)
        after(1, [this, way] { walker.move_to(entities.own.at() + Vec3(way[0], 0, way[1])); });
    if (net.game() && !config.hook("TYV_TO_TOWN").empty())
        after(6, [this] { service<Net>().send(RestartPointRequest{}); });
    // Whatever the server has said since the entry is told now, unless the line was lost meanwhile:
    // the next session has a world of its own.
    co_await frames(1);
    if (net.game() == session.get()) net.drain();
}

// The order matters: the body must exist before the walker places it, and the camera and the
// marker read his position, so they come after walker.place().
void World::place_avatar(Vec3 server_pos) {
    constexpr float FACING = std::numbers::pi_v<float> / 2;
    squares.load(Square::at(server_pos));
    Actor& me = entities.own;
    auto& body = entities.make<Node3D>();
    body.set_name("avatar");
    body.set_yaw(FACING);
    me.body = body;
    me.plate = body.make<OwnNamePlate>();
    marker.follow = body;
    walker.place(server_to_scene(server_pos));
    view.follow(me.origin(), 0);
    marker.warm(me.at());
    // Without a server no user info will come to dress him, so he gets the default model here.
    if (!is_online()) entities.figures.dress_player(me, {Appearance::DEFAULT_MODEL}, {});
}

void World::dress_avatar(const UserInfo& info) {
    Actor& me = entities.own;
    // Info that comes before start() has placed the body is dropped.
    if (!me.body) return;
    me.obj = info.obj_id;
    // The move multiplier applies to running and walking only; the swimming speeds are taken with
    // 1.
    me.info = {.name = info.name,
               .title = info.title,
               .run_speed = actual_speed(info.run_spd, info.move_mult),
               .walk_speed = actual_speed(info.walk_spd, info.move_mult),
               .swim_speed = actual_speed(info.swim_run_spd, 1),
               .swim_walk = actual_speed(info.swim_walk_spd, 1),
               .attack_speed = info.patk_spd};
    // A height of 0 keeps the size he has. Otherwise a height of 23 gives 0.46 and a radius of 9
    // gives 0.09, and the clamps hold off absurd values.
    if (info.col_height > 0) {
        me.height = std::clamp(static_cast<float>(info.col_height) * 0.02f, 0.2f, 6.0f);
        me.radius = std::clamp(static_cast<float>(info.col_radius) * 0.01f, 0.06f, 2.0f);
    }
    // The cast relies on place_avatar() having made the plate as an OwnNamePlate.
    static_cast<OwnNamePlate&>(*me.plate).set_player(info, 0);

    me.look = {service<Appearance>().player_model(info.race, info.sex, info.base_class),
               paperdoll_slots(info.paperdoll), info.hair_style, info.hair_color, info.face};
    entities.figures.dress_player(me, me.look, ride_of(info));
}

void World::resnap() {
    entities.motion.resnap_soon();
    walker.resnap();
}

// --- taps ---

void World::tap(Vec2 screen) {
    constexpr float FAR = 300, ON_WATER = 0.2f;
    if (!avatar()) return;
    // What a fallen beast has dropped lies upon it.
    const std::int32_t obj = entities.targeting.pick_object(screen);
    const Actor* chosen = entities.actor(obj);
    const bool corpse = chosen && chosen->npc && chosen->dead;
    if (obj != 0 && !corpse) return entities.targeting.tap(obj);
    Tap tap{screen};
    // The tap is passed by reference: a listener that sets taken keeps it from the corpse and from
    // the ground.
    tapped.emit(tap);
    if (tap.taken) return;
    if (corpse) return entities.targeting.tap(obj);
    // The setting stops only walking by taps; figures and listeners have had their turn by now.
    if (!service<SettingsUi>().value("tap_move").as_bool() || walker.looks_on()) return;
    const Ray ray = camera().ray_through(screen);
    const auto hit = terrain.cast(ray.from, ray.way * FAR);
    if (!hit) return;
    const Vec3 target = move_target(hit->point);
    walker.move_to(target);
    // Dry ground comes back from move_target() unchanged, so a target more than 0.2 above the hit
    // point means water. The marker then goes on the surface straight above, also for a diver
    // whose target is 0.3 over the bottom.
    const auto water =
        target.y > hit->point.y + ON_WATER ? gfx.water_top(hit->point) : std::nullopt;
    if (water)
        marker.show_at({target.x, *water, target.z});
    else
        marker.show_at(hit->point, hit->normal);
}

// Whoever taps the bottom of a lake wants to swim there, unless he dives already.
Vec3 World::move_target(Vec3 ground) const {
    const float height = entities.own.stature();
    const auto top = gfx.water_top(ground);
    // Where there is no water, or the terrain names no equal level to swim at for his height, the
    // ground itself is the target.
    if (!top || terrain.swim_top(ground, height) != top) return ground;
    const float floats = Terrain::swim_feet_y(*top, height);
    const Actor& me = entities.own;
    const bool deep = (me.swimming && me.at().y < floats - 0.15f) || ground.y < floats - 2;
    // With a floating level of -0.5 and ground at -1.5, a swimmer at the surface aims for -0.5 and
    // one already diving for -1.2. The minimum keeps a diver's target from rising above the
    // floating level.
    return {ground.x, deep ? std::min(ground.y + 0.3f, floats) : floats, ground.z};
}

}  // namespace kv
