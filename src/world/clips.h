#pragma once

#include <initializer_list>
#include <string>
#include <vector>

namespace kv {

class ClipSet;
struct Actor;
struct Figure;

// The clips of a model by what they are for; "" for what it cannot do.
struct ClipRoles {
    std::string wait, run, walk, death, atk, atkwait, cast, shot;
    std::string sit, sitwait, stand, spwait, swim, swimwait;
    std::vector<std::string> spatks;  // special attacks of an NPC
    std::vector<std::string> atks;    // blows of a player, which take turns
};
ClipRoles resolve_clips(const ClipSet& clips, const Figure& figure, bool npc);

// The first wish that any clip fulfils: by its whole name, as "wish_...", or as a beginning.
std::string pick_clip(const ClipSet& clips, const std::vector<std::string>& wishes);

// --- what somebody does ---

struct PlayClip {
    bool loop = true;
    float speed = 1;
    bool restart = false;
};
// Swimmers swim, those who feign death lie still, and who is turned to stone stands frozen.
void play(Actor& actor, const std::string& clip, const PlayClip& how = {});
void play_idle(Actor& actor);
void play_gait(Actor& actor);  // he walks or runs
void hold_death_pose(Actor& actor);

// How fast the running clip goes now, for the speed that he has.
void keep_pace(Actor& actor);

}  // namespace kv
