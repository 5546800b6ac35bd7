#pragma once

#include <optional>

#include "engine/base/colour.h"
#include "engine/render/mesh.h"
#include "faces/target.h"
#include "world/actor.h"

namespace kv {

class Entities;
class MeshNode;
class World;
struct ActorTargetSelected;
struct TargetCleared;
struct TargetSelected;

// The player's target, as windows show it. Without one the id is 0.
struct TargetInfo : Target {
    std::string title;
    bool attackable = false;
    bool door = false;
    Colour colour;
};

// Whom the player means: finds out by taps, tells the server, and marks who was chosen by a ring on
// the ground. Which target he has is up to the server; everybody else asks here.
class Targeting : public Node {
public:
    Targeting(World& world, Entities& entities);

    std::int32_t target_id() const { return fallen_ ? 0 : target_; }  // also one out of sight
    TargetInfo target_info() const;                                   // only of whom one sees
    // Also a beast that has just fallen: the server has not let go of it yet.
    std::int32_t last_target_id() const { return target_; }
    Signal<const TargetInfo&> target_changed;  // or chosen again

    bool pick(Vec2 screen);  // and acts on him; false when nobody is there
    void tap(std::int32_t obj);
    std::int32_t pick_object(Vec2 screen) const;

    // `as_is`: to choose or to ask, whatever modifiers the player holds.
    void action(std::int32_t obj, bool shift = false, bool as_is = false);
    void choose(std::int32_t obj, bool as_is = false);  // never twice: a second action attacks
    std::int32_t awaited_id() const;     // whom he has chosen, while the server has yet to agree
    void attack(bool standing = false);  // him as soon as it does, or else the target
    // When the player last sent his character to the target, for an attack or a talk.
    std::int64_t sent_ms() const { return sent_ms_; }
    void call_off_attack() { attack_.reset(); }  // he goes somewhere else
    void cancel_target(bool dead = false);
    void set_target(std::int32_t obj);
    void forget(std::int32_t obj);  // he has gone
    void let_go_of_fallen();
    void refresh();  // something about the target has changed

    bool can_see(const Actor& actor) const;  // from where the player stands
    Actor* find(std::int32_t obj) const;     // whatever can be a target: doors, too

    void ready() override;

private:
    void take_selected(const TargetSelected& target);
    void take_actors_target(const ActorTargetSelected& selected);
    void take_cleared(const TargetCleared& cleared);
    std::int32_t pick_by_ray(Vec2 screen) const;
    std::int32_t pick_nearby(Vec2 screen) const;
    void show_ring(const Actor* target);

    World& world_;
    Entities& entities_;
    std::int32_t target_ = 0;  // as the server has told
    bool fallen_ = false;
    std::int32_t asked_ = 0;  // another one, whom the player has chosen
    int answers_due_ = 0;     // to that and to others before
    std::int64_t answer_until_ms_ = 0;
    struct Attack {
        std::int32_t obj;
        std::int64_t until_ms;
        bool standing, mods_suppressed;
    };
    std::optional<Attack> attack_;  // of whom is awaited
    std::int64_t sent_ms_ = 0;
    Ref<MeshNode> ring_;
    MaterialPtr ring_material_;
};

// Whom the player has chosen, for parts that may also run without a world; 0: nobody.
std::int32_t target_id(const Node& from);

}  // namespace kv
