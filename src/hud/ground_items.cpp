/*
 * Keeps the items that the server reports on the ground, draws them as nodes below the world and
 * asks the server for one when the player taps it or wants the nearest. Spawn and drop messages go
 * through admit(), which shows an item or lets it wait in pending_ once MAX_SHOWN are out;
 * remove() frees places and refill() hands them to those waiting. A request changes nothing here:
 * the item stays until the server reports it taken or deleted.
 */
#include "hud/ground_items.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "engine/scene/sprite3d.h"
#include "engine/ui/tween.h"
#include "faces/coordinates.h"
#include "net/game_messages.h"
#include "net/ground_item_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/combat.h"
#include "world/entities.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {

namespace {

constexpr float VIEW_RANGE = 30, ICON_SIZE = 0.15f;  // scene units

// Cut to whole thousands from 10,000 on, and given with one decimal from a million on: 9,999 stays
// 9999, 19,999 becomes 19к, 1,500,000 becomes 1.5кк.
std::string count_text(const I18n& i18n, std::int32_t count) {
    constexpr int MANY = 10'000, MILLION = 1'000'000;
    if (count >= MILLION) return i18n.t("%.1fкк", static_cast<double>(count) / MILLION);
    if (count >= MANY) return i18n.t("%dк", count / 1000);
    return std::to_string(count);
}

void label(Node3D& item, const std::string& text) {
    static const Label3D::Look LOOK{.text = {.size = 30, .outline = 8}, .pixel = 0.0022f};
    auto& label = item.make<Label3D>(text, LOOK);
    label.set_offset({0, 0.72f * ICON_SIZE});
    label.set_sight({.end = VIEW_RANGE});
}

}  // namespace

void GroundItems::ready() {
    world_ = &service<World>();
    ground_ = &world_->make<Node3D>();
    ground_->set_name("GroundItems");
    world_->tapped.connect(*this, [this](World::Tap& tap) {
        if (!tap.taken) tap.taken = pick(tap.at);
    });
    auto& net = service<Net>();
    net.on(*this, &GroundItems::take_spawn);
    net.on(*this, &GroundItems::take_drop);
    net.on(*this, &GroundItems::take_pickup);
    net.on(*this, &GroundItems::take_delete);
    net.on(*this, &GroundItems::take_teleport);
}

// Compares where the items appear on the screen with the tap and asks for the closest one less
// than PICK_RADIUS away. Those without a place on the screen or beyond VIEW_RANGE, where picture
// and label end too, don't count. An id of 0 stands for none.
bool GroundItems::pick(Vec2 screen) {
    constexpr float PICK_RADIUS = 56;
    if (!world_->avatar()) return false;
    const Camera& camera = world_->camera();
    std::int32_t picked = 0;
    float nearest = PICK_RADIUS;
    for (const auto& [obj, item] : shown_) {
        const Vec3 at = item.node->world_position();
        const auto there = camera.to_screen(at);
        if (!there || glm::distance(at, camera.world_position()) > VIEW_RANGE) continue;
        const float away = glm::distance(*there, screen);
        if (away < nearest) picked = obj, nearest = away;
    }
    if (picked != 0) ask_for(picked);
    return picked != 0;
}

bool GroundItems::pick_nearest() {
    constexpr float REACH = 600, OTHER_FLOOR = 200;  // server units
    if (!world_->avatar()) return false;
    const std::int32_t item =
        nearest(scene_to_server(world_->avatar()->position()), REACH, OTHER_FLOOR);
    if (item == 0)
        log::print("[actions] рядом нет предметов");
    else
        ask_for(item);
    return item != 0;
}

// reach shrinks with each hit, so the nearest wins: with items at 500 and then 300 it goes from
// 600 to 500 to 300. Distance is measured on the level; height only rules out items too far above
// or below.
std::int32_t GroundItems::nearest(Vec3i from, float reach, float height) const {
    std::int32_t found = 0;
    for (const auto& [obj, item] : shown_) {
        const Vec3 way = Vec3(item.pos) - Vec3(from);
        const float away = glm::length(Vec2(way.x, way.y));
        if (std::abs(way.z) <= height && away < reach) found = obj, reach = away;
    }
    return found;
}

void GroundItems::ask_for(std::int32_t obj) {
    service<Net>().send(ActionRequest{obj, scene_to_server(world_->walker.stands())});
}

// --- the server's words ---

void GroundItems::take_spawn(const SpawnItem& spawn) {
    admit(spawn.obj_id, {spawn.item_id, spawn.count, lowered(spawn.pos)}, Arrival::lies);
}

void GroundItems::take_drop(const DropItem& drop) {
    admit(drop.obj_id, {drop.item_id, drop.count, lowered(drop.pos)}, Arrival::falls);
}

void GroundItems::take_pickup(const ItemTaken& taken) {
    // The item goes even if its picker is unknown here or dead; then only the animation is left
    // out.
    remove(taken.obj_id);
    Actor* picker = world_->entities.actor(taken.picker);
    if (!picker || picker->dead) return;
    if (const std::string clip = find_clip(*picker, {"PicItem"}); !clip.empty())
        world_->entities.combat.play_action(*picker, clip);
}

void GroundItems::take_delete(const DeleteObject& gone) { remove(gone.obj_id); }

// The server says nothing of what the player leaves behind.
void GroundItems::take_teleport(const TeleportNotice& notice) {
    if (notice.obj_id != service<Net>().player_obj_id()) return;
    // These go together: shown_ points to nodes below ground_, and what waits belongs to the old
    // place as well.
    pending_.clear();
    shown_.clear();
    ground_->free_children();
}

// --- what is shown ---

void GroundItems::admit(std::int32_t obj, const Item& item, Arrival arrival) {
    // A second message about an item already shown changes nothing. One that waits takes the newer
    // data even when pending_ is full, while a new id is dropped then.
    if (shown_.contains(obj)) return;
    if (shown_.size() < MAX_SHOWN) {
        pending_.erase(obj);
        show(obj, item, arrival);
    } else if (pending_.contains(obj) || pending_.size() < MAX_PENDING)
        pending_.set(obj, item);
}

void GroundItems::show(std::int32_t obj, const Item& item, Arrival arrival) {
    constexpr float OTHER_FLOOR = 3, ABOVE_FLOOR = 0.1f, FALL = 0.35f;
    Vec3 at = server_to_scene(Vec3(item.pos));
    const float floor = world_->terrain.floor_at(at, Terrain::By::server);
    // A floor within 3 units of the server's height takes the item: 10 with a floor at 11.5 ends
    // at 11.6 after the lift, but with a floor at 14 it ends at 10.1.
    if (std::abs(floor - at.y) <= OTHER_FLOOR) at.y = floor;
    at.y += ABOVE_FLOOR;

    auto& node = ground_->make<Node3D>(Transform3::moved(at));
    node.set_name("item_" + std::to_string(obj));
    // Keeps the server's position, from which nearest() measures, not the adjusted one of the
    // node.
    shown_.set(obj, {&node, item.pos});

    auto& data = service<GameData>();
    if (const TexturePtr icon = data.item_icon(item.id)) {
        auto& sprite = node.make<Sprite3D>(icon, Sprite3D::Look{.width = ICON_SIZE});
        sprite.set_sight({.end = VIEW_RANGE});
        if (item.count > 1) label(node, count_text(service<I18n>(), item.count));
    } else {
        const std::string name = data.item(item.id).name;
        label(node, name.empty() ? "?" : name);
    }
    if (arrival == Arrival::falls)
        Tween(node).run({0.25, Curve::quad_in}, [&node, at](float share) {
            node.set_position(at + Vec3(0, FALL * (1 - share), 0));
        });
}

void GroundItems::remove(std::int32_t obj) {
    pending_.erase(obj);
    // item points into shown_, so its node is freed before the entry goes. Only a place that was
    // really taken calls for a refill.
    if (const Shown* item = shown_.find(obj)) {
        item->node->free();
        shown_.erase(obj);
        if (!pending_.empty()) refill_();
    }
}

// The nearest of those that wait come first.
void GroundItems::refill() {
    const Vec3 me(world_->avatar() ? scene_to_server(world_->avatar()->position()) : Vec3i(0));
    // A separate list, since the loop over it erases from pending_.
    std::vector<std::pair<float, std::int32_t>> waiting;
    for (const auto& [obj, item] : pending_)
        waiting.emplace_back(glm::distance(Vec3(item.pos), me), obj);
    std::ranges::stable_sort(waiting, {}, &std::pair<float, std::int32_t>::first);
    for (const auto& [distance, obj] : waiting) {
        if (shown_.size() == MAX_SHOWN) return;
        show(obj, *pending_.find(obj), Arrival::lies);
        // Only after show(), which reads the item by reference out of pending_.
        pending_.erase(obj);
    }
}

}  // namespace kv
