/*
 * Keeps a record of each door that the server names and ties it to the mover which is its leaf on
 * the map. The first message about an object builds the record and its box for picking from the
 * doors table; later ones write the state, which apply hands on to box and mover. Movers can
 * arrive after the records, so a pass every second looks for those still lacking. The ids of
 * movers in use keep two doors from sharing one.
 */
#include "world/doors.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/gfx.h"
#include "scenery/mover_node.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

// What the table tells of a door, in server units.
struct DoorRow {
    Vec3 place;
    float low, high;
    std::array<Vec2, 4> corners;  // of its footprint
    std::string name;

    static std::optional<DoorRow> read(const Value& row) {
        const auto number = [](const Value& value) { return static_cast<float>(value.as_real()); };
        const auto& corners = row[5].list();
        if (row.list().size() < 7 || corners.size() != 8) return {};
        DoorRow door{
            {number(row[0]), number(row[1]), number(row[2])}, number(row[3]), number(row[4])};
        // The corners lie in one flat list of eight numbers, x before y: corner 3 is made of
        // numbers 6 and 7.
        for (std::size_t i = 0; i < door.corners.size(); ++i)
            door.corners[i] = {number(corners[2 * i]), number(corners[2 * i + 1])};
        door.name = text::lower(row[6].as_text());
        return door;
    }

    bool is_gate() const {
        return std::ranges::any_of(std::array{"outter", "outer", "gate", "_out_"},
                                   [&](auto* part) { return name.find(part) != name.npos; });
    }
};

}  // namespace

void Doors::ready() {
    auto& net = service<Net>();
    net.on(*this, &Doors::take_spawn);
    net.on(*this, &Doors::take_info);
    net.on(*this, &Doors::take_state);
    net.on(*this, &Doors::take_delete);
    // New collision may mean that a square has come, so each door without a mover returns to a
    // search in every second.
    world_.gfx.collision_added().connect(*this, [this](const std::string&) {
        for (const auto& [obj, door] : doors_) door->tries = 0;
    });
    every(1, [this] { bind_all(); });
    service<I18n>().changed.connect(*this, [this] {
        for (const auto& [obj, door] : doors_) name(*door);
        entities_.targeting.refresh();
    });
}

Door* Doors::find(std::int32_t obj) {
    const auto* door = doors_.find(obj);
    return door ? door->get() : nullptr;
}

// --- the server's words ---

void Doors::take_spawn(const DoorSpawn& spawn) { door_for(spawn.obj_id, spawn.door); }

void Doors::take_info(const DoorInfo& info) {
    Door* door = door_for(info.obj_id, info.door);
    if (!door) return;
    door->show_hp = info.show_hp;
    door->open = !info.closed;
    door->info.attackable = info.attackable;
    door->hp = info.hp;
    door->max_hp = info.max_hp;
    apply(*door);
}

void Doors::take_state(const DoorState& state) {
    Door* door = door_for(state.obj_id, state.door);
    if (!door) return;
    door->open = !state.closed;
    door->info.attackable = state.attackable;
    door->hp = state.hp;
    door->max_hp = state.max_hp;
    apply(*door);
}

void Doors::take_delete(const DeleteObject& gone) {
    Door* door = find(gone.obj_id);
    if (!door) return;
    // The mover is the map's and outlives the record, so it is left shut and not in this door's
    // last state.
    if (door->mover) door->mover->set_mover_open(false);
    door->body->free();
    doors_.erase(gone.obj_id);
}

// --- doors ---

Door* Doors::door_for(std::int32_t obj, std::int32_t id) {
    constexpr float THINNEST = 0.6f;  // of the box that is picked, in scene units
    if (Door* known = find(obj)) return known;
    const auto row = DoorRow::read(service<GameData>().entry("doors", id));
    if (!row) return nullptr;

    const auto& corners = row->corners;
    const Vec2 middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4.0f;
    // Both sides start at corner 0, so the table must list the corners in order round the
    // footprint.
    const Vec2 along = corners[1] - corners[0], across = corners[3] - corners[0];
    // A hundred server units make one scene unit: a height of 250 becomes 2.5, while 40 would be
    // 0.4 and is raised to 0.6.
    const float tall = std::max((row->high - row->low) * 0.01f, THINNEST);

    Door& door = *doors_.set(obj, std::make_unique<Door>(obj));
    auto& body = make<Node3D>();
    body.set_name("door_" + std::to_string(id));
    body.set_position(server_to_scene({middle.x, middle.y, row->low}));
    auto& area = body.make<PickArea>(Vec3(std::max(glm::length(along) * 0.01f, THINNEST), tall,
                                          std::max(glm::length(across) * 0.01f, THINNEST)));
    area.user = static_cast<std::uint32_t>(obj);
    area.set_position({0, tall / 2, 0});
    area.set_yaw(-std::atan2(along.y, along.x));
    door.body = body;
    door.area = area;
    door.npc = true;
    door.gate = row->is_gate();
    name(door);
    door.place = row->place;
    door.height = tall;
    // Half the longer side in scene units: 200 gives 1, and sides under 60 or over 800 meet the
    // limits.
    door.radius =
        std::clamp(std::max(glm::length(along), glm::length(across)) * 0.005f, 0.3f, 4.0f);
    auto used = used_movers();
    bind(door, tree().group(MoverNode::GROUP), used);
    return &door;
}

void Doors::name(Door& door) const {
    door.info.name = service<I18n>().t(door.gate ? "Ворота" : "Дверь");
}

void Doors::apply(Door& door) {
    // A door whose hit points are used up lets one through even when shut; one with max_hp 0 has
    // none to lose.
    door.area->set_solid(!door.passable());
    if (door.mover) door.mover->set_mover_open(door.passable());
}

// --- the map's movers ---

std::set<Id> Doors::used_movers() const {
    std::set<Id> used;
    for (const auto& [obj, door] : doors_)
        if (door->mover) used.insert(door->mover.id());
    return used;
}

// Takes the nearest mover that no other door has, from closer than 400. With a used one at 120 and
// a free one at 300, the door gets the second.
void Doors::bind(Door& door, const std::vector<Node*>& movers, std::set<Id>& used) {
    float nearest = 400;  // server units
    MoverNode* found = nullptr;
    for (Node* node : movers) {
        auto* mover = static_cast<MoverNode*>(node);
        const float distance = glm::distance(mover->server_place, door.place);
        if (distance >= nearest || used.contains(mover->id())) continue;
        nearest = distance;
        found = mover;
    }
    if (!found) return;
    door.mover = found;
    door.tries = 0;
    // Marked at once, since bind_all uses the same set for the next door of its pass.
    used.insert(found->id());
    // The server's word may have come before the mover did.
    apply(door);
}

// The squares with their movers come later than the doors. Who has waited long is tried less often.
void Doors::bind_all() {
    constexpr int PATIENT_AFTER = 10;
    service<HangWatch>().at(HangWatch::PHASE_DOORS);
    std::vector<Door*> waiting;
    // The count goes up even when the door is passed over: tries 1 to 10 all search, then 20, 30
    // and so on.
    for (const auto& [obj, door] : doors_)
        if (!door->mover && (++door->tries <= PATIENT_AFTER || door->tries % PATIENT_AFTER == 0))
            waiting.push_back(door.get());
    if (waiting.empty()) return;
    const auto movers = tree().group(MoverNode::GROUP);
    auto used = used_movers();
    for (Door* door : waiting) bind(*door, movers, used);
}

}  // namespace kv
