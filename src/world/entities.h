#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <tuple>

#include "engine/base/ordered_map.h"
#include "world/animator.h"
#include "world/fight.h"
#include "world/motion.h"

namespace kv {

class Combat;
class Crowd;
class Doors;
class FigureLoader;
class Spawns;
class Targeting;
class VisualStates;
class World;
struct DeleteObject;
struct MoveToLocation;
struct StopMove;
struct ValidateLocation;

// Everybody whom the player sees in the world, and the player's own record.
class Entities : public Node, public Actors {
public:
    explicit Entities(World& world);
    ~Entities() override;

    World& world;
    Fight fight;
    Motion motion;
    Targeting& targeting;
    FigureLoader& figures;
    VisualStates& vis;
    Combat& combat;
    Doors& doors;
    Crowd& crowd;

    // --- who is there ---

    // By object id, in the order in which they came; without the player.
    const OrderedMap<std::int32_t, std::unique_ptr<Actor>>& objects() const { return objects_; }
    Actor* actor(std::int32_t obj) override;  // the player, too, once he stands there; else null
    Actor own{0};
    std::int32_t my_obj_id() const override;  // -1 without a game
    void set_own_repute(std::int32_t karma, std::int32_t pvp_flag) override;

    std::set<std::int32_t> own_pets;
    std::map<std::int32_t, Ride> mounts;  // of players who ride
    Ride ride_of(std::int32_t obj) const;
    std::set<std::int32_t> party;  // refreshed every second by whom the party window names
    std::function<std::vector<std::int32_t>()> party_members;
    // Whether somebody runs a workshop, which opens when his owner is chosen already.
    std::function<bool(std::int32_t obj)> opens_on_second_action;

    // --- coming and going ---

    // Somebody is described: he comes into sight, or changes. His figure follows when it is built.
    Actor& meet(std::int32_t obj, ActorInfo info, Vec3i server_pos, int heading);
    void dress(Actor& actor, std::unique_ptr<Node3D> figure);  // in place of the one he has
    void remove_object(std::int32_t obj);
    Signal<Actor&> appeared;                      // his figure follows
    Signal<Actor&> removed;                       // still whole
    Signal<std::int32_t, std::int32_t> attacked;  // by whom, and whom

    int clear_for_teleport();  // of the player: everybody is out of sight. Answers how many were
    void forget_parked() { parked_.clear(); }

    void ready() override;
    void update(double dt) override;
    void exit() override;

private:
    struct Parked {
        std::unique_ptr<Actor> actor;
        std::unique_ptr<Node> body;
        std::int64_t since_ms;
    };

    void take_move(const MoveToLocation& move);
    void take_stop(const StopMove& stop);
    void take_place(const ValidateLocation& place);
    void take_delete(const DeleteObject& gone);

    Actor& appear(std::int32_t obj, const ActorInfo& info);
    void take_away(std::int32_t obj);
    std::unique_ptr<Actor> take_parked(std::int32_t obj);
    void park(std::unique_ptr<Actor> actor);
    void describe(Actor& actor, ActorInfo info);
    void resize(Actor& actor);  // by what the server says, and his figure's scale
    void stand_up(Actor& actor, float from, float height);  // what is picked, and the name above
    void fit_lying_body(Actor& actor);
    const ClipRoles& roles_of(const ClipSet& clips, const Figure& figure, bool npc);
    void every_second();
    void trim_models();

    OrderedMap<std::int32_t, std::unique_ptr<Actor>> objects_;
    std::map<std::int32_t, Parked> parked_;           // players who may come back soon
    std::vector<std::unique_ptr<Node>> left_behind_;  // by the teleport; freed after it
    std::int64_t teleport_ms_ = 0;
    // By the clips, the model, the stance and whether it is an NPC.
    std::map<std::tuple<Id, std::string, std::string, bool>, ClipRoles> roles_;
    double second_ = 0, trim_in_ = 20;  // seconds
    Animator animator_;
    Spawns& spawns_;
};

}  // namespace kv
