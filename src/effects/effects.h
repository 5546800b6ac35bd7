#pragma once

#include <array>
#include <string>
#include <vector>

#include "effects/fx.h"
#include "effects/pending_casts.h"

namespace kv {

class Camera;
class FxStore;
class World;

// What is to be shown, and for whom.
struct FxPlay {
    FxAction act;
    Ref<Actor> owner, other;
    std::optional<Vec3> at;  // a place in the world, in place of an owner
    FxBudget::Newcomer::Kind kind = FxBudget::Newcomer::plain;
    CastKey cast;
    float duration = 0;  // seconds in which particles begin; 0: as the effect has it
    float scale = 1, sprite_scale = 1, msh = 1;
};

// Shows effects in the world, as many as the device can bear. Its children are the live ones, the
// oldest first.
class Effects : public Node3D {
public:
    Effects(World& world, FxStore& store);

    World& world;
    FxStore& store;
    PendingCasts casts{*this};

    // --- playing; null without room, when it begins later, and when nobody would see it ---

    Fx* play_act(const FxPlay& play);
    Fx* play_named(Actor& actor, std::string name, float scale = 1);
    Fx* play_at(Vec3 place, std::string name, float scale = 1);
    // Lasts until it is stopped. Null while its files are read: ask again.
    Fx* play_state_fx(FxPlay play);
    void stop_fx(Fx& fx);         // its particles live on
    void end_cast_fx(Id caster);  // what belongs to his casts fades away
    void attach_fx_to_node(Fx& fx, Node3D& node, const Transform3& place);

    // --- who and where ---

    bool skill_fx_blocked(const Actor* owner, const Actor* other) const;  // by the player's choice
    // Of a spell with many, the nearest to the camera.
    std::vector<Ref<Actor>> extra_targets(const Actor& main,
                                          const PendingCasts::Targets& all) const;
    std::optional<Vec3> bone_pos(const Actor& actor, std::string_view bone) const;

    bool legacy_placement = false;  // where files say nothing, effects stay in the middle of bodies

    int particle_count() const { return particles_.particle_count; }

    void ready() override;
    void update(double dt) override;

private:
    // --- coming ---

    void play_later(FxPlay play);
    void play_when_read(const FxPlay& play);
    bool crowd_blocked(const FxPlay& play, Vec3 middle) const;
    bool make_room(const FxPlay& play, bool prio);
    bool evict_one(bool prio);
    Fx& create_fx(const FxPlay& play, const FxAction& act, std::shared_ptr<const EffectData> data);
    Vec3 attach_point(const Actor& owner, const FxAction& act) const;
    FxBudget::Counts counts() const;

    // --- living ---

    struct Sight {
        Vec3 eye;
        Mat3 turn;
        std::array<Plane, 6> planes;
    };
    void step_all(float dt);
    void step_fx(Fx& fx, float dt, int number);
    bool step_emitters(Fx& fx, float seconds) const;  // false: all have ended
    bool place(Fx& fx, float dt);                     // false: it has arrived and is gone
    bool fly(Fx& fx, float dt);                       // likewise
    bool in_view(const Fx& fx) const;
    float time_for(Fx& fx, float dt, int number);  // 0: it has to wait for its next step
    void place_followers();
    void end_states();
    void count_frame(double dt, std::int64_t us);

    Fx& fx(const std::unique_ptr<Node>& child) const { return static_cast<Fx&>(*child); }

    Particles particles_;
    std::vector<Ref<Fx>> walk_;  // kept to spare allocations
    Sight sight_;
    int frame_no_ = 0;
    std::int64_t frame_start_us_ = 0;

    bool tells_ = false;       // in the log what begins
    bool step_saving_ = true;  // what is far or unseen moves in fewer steps
    struct Statistics {
        double seconds = 0;
        std::int64_t us = 0, most_us = 0;
        int frames = 0, culled = 0, skips = 0;
    } statistics_;
};

}  // namespace kv
