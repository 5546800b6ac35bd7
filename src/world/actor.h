#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/animation_player.h"
#include "engine/scene/rays.h"
#include "faces/actor.h"
#include "figures/player_look.h"
#include "kit/name_plate.h"
#include "world/clips.h"

namespace kv {

// What the server tells of somebody who comes into sight.
struct ActorInfo {
    std::string name, title;
    bool usual_name = false, usual_title = false;  // of his kind, in the player's language
    bool npc = false;
    bool attackable = false;
    std::int32_t npc_id = 0;  // 0: a player
    bool running = true;
    float run_speed = 0, walk_speed = 0;  // server units a second, with all that changes them
    float swim_speed = 0, swim_walk = 0;  // 0: as on land
    int attack_speed = 0;
    float col_radius = 0, col_height = 0;  // server units; half of the whole height
};

// Of a speed as the server tells it. Whoever is faster than this only flickers.
inline float actual_speed(std::int32_t base, double multiplier) {
    constexpr double MOST = 10'000;
    return static_cast<float>(std::clamp(base * (multiplier > 0 ? multiplier : 1), 0.0, MOST));
}

// Whom somebody rides on.
struct Ride {
    std::int32_t npc = 0;  // 0: on foot
    int type = 0;
    friend bool operator==(const Ride&, const Ride&) = default;
};

// Somebody in the world, or the player. The record lives as long as the player sees that one, and
// his body too; only the figure changes with what he wears. Keep it as a `Ref<Actor>`.
struct Actor : Object, ActorRecord {
    explicit Actor(std::int32_t id) : obj(id) {}

    std::int32_t obj;
    bool self = false;  // the player
    ActorInfo info;

    // --- the body ---

    Ref<Node3D> body;  // stands where the feet are, and holds the figure, the name and `area`
    Ref<PickArea> area;
    Ref<AnimationPlayer> player, rider;  // of the figure, and of who sits on it
    ClipRoles clips;
    std::string stance;    // in the names of a player's clips: "Hand", "1HS"
    PlayerLook look;       // of a player: what he wears
    int store = 0;         // of a player: what kind of shop he keeps; 0: none
    std::string npc_look;  // what an NPC is dressed as, or is to be
    float radius = 0.09f;
    float scale = 1;  // of the figure
    float hover = 0;  // above the floor

    Vec3 at() const { return body ? body->position() : Vec3(0); }  // the feet
    Vec3 centre() const { return at() + Vec3(0, height / 2, 0); }
    Vec3 origin() const { return at() - Vec3(0, feet, 0); }      // of the figure
    float stature() const { return std::max(-2 * feet, 0.3f); }  // for water and walls

    // --- what he does ---

    bool dead = false, fake_dead = false;
    bool combat = false, sitting = false;
    bool moving = false, running = true, swimming = false;
    std::int64_t until = 0;       // ms: when his action ends; 0: he does nothing that binds him
    std::int64_t cast_end = 0;    // ms: when a cast ends that he must stand still for; 0: none
    int atk_ms = 1100;            // from one blow to the next
    int last_blow = -1;           // among `clips.atks`
    int cast_token = 0;           // rises with each cast and whatever ends one: late steps know it
    std::string launch;           // the clip that follows when the spell flies; "" for none
    std::int32_t cast_skill = 0;  // whose spell that is
    bool sweepable = false;       // a dead one from whom more can be taken

    float speed() const;  // scene units a second

    // --- who cares about him ---

    bool prio = false;           // the target, of the party, an attacker or an own summon
    bool crowd_hidden = false;   // the crowd is too large to show him
    std::int64_t hidden_ms = 0;  // when the crowd last hid or showed him
    bool lite = false;           // drawn as one plain mesh
    bool chest = false;          // a seller, drawn as a chest

    // --- on his way; for `Motion`, and `Walker` where he is the player ---

    struct Follow {
        Ref<Actor> whom;
        float stop = 0;          // at this distance
        std::int64_t until = 0;  // ms: once there, he follows again until then
    };
    struct Way {
        Vec3 target{0};
        std::optional<Vec3> server;       // where the server saw him last
        std::optional<Vec3> destination;  // where it sends him
        Vec3 correction{0};               // still to be walked off
        std::optional<Follow> follow;
        int frames_to_floor = 0;  // until the floor is looked for again
    } way;

    // --- for `Animator` ---

    struct Stepping {
        int frames_left = 0;
        double seconds = 0;  // since the last step
    } stepping;
    bool seen = true;        // inside the picture at the last step
    bool far_name = false;   // without title and crests
    bool no_shadow = false;  // too far, or the scene too full
    Ref<Node3D> shaded;      // the figure that this has been told
};

}  // namespace kv
