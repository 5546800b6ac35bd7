#pragma once

#include <initializer_list>
#include <string>
#include <vector>

namespace kv {

class AnimationPlayer;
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
// The same without mere beginnings, rather in the letter case of the wish.
std::string pick_whole_clip(const ClipSet& clips, const std::vector<std::string>& wishes);

// --- what somebody does ---

struct PlayClip {
    bool loop = true;
    float speed = 1;
    bool restart = false;
};
// Swimmers swim, and those who feign death lie still.
void play(Actor& actor, const std::string& clip, const PlayClip& how = {});
void hold_death_pose(Actor& actor);

// He goes his way or waits. Death, a feigned one too, and actions are seen to their end instead:
// whoever binds somebody by an action lets him carry on afterwards.
void carry_on(Actor& actor);
void set_out(Actor& actor);  // he moves now, whatever he was doing; not the dead
// A new figure does what the last one was doing.
void carry_on_from(Actor& actor, const AnimationPlayer* last);

// His steps keep up with the speed that he has.
void keep_pace(Actor& actor);

}  // namespace kv
