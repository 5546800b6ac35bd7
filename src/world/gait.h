#pragma once

#include "world/actor.h"
#include "world/terrain.h"

// How people walk, the player's character and everybody else alike: whoever follows somebody stops
// beside him, and what the server corrects is walked off. Distances are in scene units.
namespace kv::gait {

inline constexpr float ARRIVED = 0.02f,
                       SLACK = 0.3f;                  // nearer than that nobody sets out or goes on
inline constexpr float JUMP = 4, NEGLIGIBLE = 0.03f;  // errors: put right at once, or not at all
inline constexpr int FOLLOW_MS = 2000;                // that he stays ready to follow again

void set_swimming(Actor& actor, bool on);

// The server sees him there. Returns how far that is from where he is taken to be; up to a jump he
// walks it off.
float correct(Actor::Way& way, Vec3 at, Vec3 server_point);
Vec3 take_part(Vec3& correction, float share);  // for one frame

bool can_follow(const Actor::Follow& follow);
// Where he goes for that; none: he is near enough.
std::optional<Vec3> place_beside(const Actor::Follow& follow, Vec3 at, float slack);

// From where an idle one is put on the floor: the server knows better, if it means the same place.
struct IdlePlace {
    Vec3 point;
    Terrain::By by;
};
IdlePlace idle_place(const Actor::Way& way, Vec3 at);

}  // namespace kv::gait
