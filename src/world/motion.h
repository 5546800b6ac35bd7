#pragma once

#include <vector>

#include "world/actor.h"
#include "world/terrain.h"

namespace kv {

class Entities;
class World;

// Level, as fast as people turn.
void turn_towards(Node3D& body, Vec3 way, double dt);

// Walks everybody but the player to where the server sends them, on the floor or through water.
// What the server corrects is walked off within moments; only large errors make somebody jump.
class Motion {
public:
    Motion(World& world, Entities& entities) : world_(world), entities_(entities) {}

    // Where the feet stand when they are to be at this point; notices the water, too.
    Vec3 ground(Actor& actor, Vec3 point, Terrain::By by);
    void place(Actor& actor, Vec3 server_point);  // at once

    // --- as the server says; points are in the scene ---

    void correct(Actor& actor, Vec3 point);
    void move(Actor& actor, Vec3 from, Vec3 to);
    void start(Actor& actor, Vec3 target);
    void stop(Actor& actor);
    void follow(Actor& actor, Actor& whom, float distance);  // goes on while the other one moves
    void set_running(Actor& actor, bool running);

    // --- every frame ---

    void step(Actor& actor, double dt);
    // Idle ones are put on the floor again, some in each frame, since more of it may have come.
    void resnap_soon() { resnap_at_ = 0; }
    void resnap();

private:
    bool keep_following(Actor& actor);
    void walk(Actor& actor, double dt);
    void arrive(Actor& actor);
    int frames_to_floor(const Actor& actor) const;

    World& world_;
    Entities& entities_;
    std::vector<Ref<Actor>> unsnapped_;  // of the running pass, the next one last
    std::int64_t resnap_at_ = 0;         // ms
};

}  // namespace kv
