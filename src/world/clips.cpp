/*
 * Chooses which of a model's animation clips serves each purpose and starts them on an actor.
 * `resolve_clips` turns a clip set and a figure into `ClipRoles` by a table of wishes; the later
 * calls combine those roles with the actor's flags. Loops and actions go through `play`, which
 * swaps in swimming and sets the speed, while the death pose and a resumed action drive the player
 * directly. `carry_on` holds back while `until` marks an action in progress, so whoever wants to
 * break one clears `until` first.
 */
#include "world/clips.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/scene/animation_player.h"
#include "faces/figure.h"
#include "world/actor.h"

namespace kv {
namespace {

// One row of the table. Pointers to members let a single loop in `resolve_clips` fill the roles; a
// null `basic` or `stance` leaves that source of wishes out.
struct RoleRule {
    std::string ClipRoles::*role;
    std::string Figure::Basic::*basic;  // the model's own clip for it
    const char* stance;                 // before the figure's suffix
    std::vector<std::string> names;
};

const std::vector<RoleRule>& role_rules() {
    using Roles = ClipRoles;
    using Basic = Figure::Basic;
    // Running and walking can stand in for each other: a model that has only "run" gets it for
    // both roles.
    static const std::vector<RoleRule> RULES{
        {&Roles::wait, &Basic::wait, "Wait", {"Wait_Hand", "Wait", "wait"}},
        {&Roles::run, &Basic::run, "Run", {"Run_Hand", "run", "Run", "Walk", "walk"}},
        {&Roles::walk, &Basic::walk, "Walk", {"Walk_Hand", "Walk", "walk", "Run_Hand", "run"}},
        {&Roles::death, &Basic::death, nullptr, {"Death", "death"}},
        {&Roles::atk, &Basic::atk, "Atk01", {"Atk01_Hand", "Atk01", "atk01", "Atk", "atk"}},
        {&Roles::atkwait, &Basic::atkwait, "AtkWait", {"AtkWait_Hand", "AtkWait", "atkwait"}},
        {&Roles::cast, nullptr, nullptr, {"CastMid", "CastShort", "Cast", "cast"}},
        {&Roles::shot,
         nullptr,
         nullptr,
         {"Magicshot", "MagicShot", "magic", "MagicThrow", "Atk01", "atk01"}},
        {&Roles::sit, nullptr, nullptr, {"Sit", "sit"}},
        {&Roles::sitwait, nullptr, nullptr, {"SitWait", "sitwait"}},
        {&Roles::stand, nullptr, nullptr, {"Stand", "stand"}},
        {&Roles::spwait, nullptr, nullptr, {"SpWait", "spwait", "Social"}},
        {&Roles::swim, nullptr, nullptr, {"Swim", "swim"}},
        {&Roles::swimwait, nullptr, nullptr, {"SwimWait", "Swimwait", "swimwait"}},
    };
    return RULES;
}

bool is_or_begins(std::string_view name, const std::string& wish) {
    return name == wish || name.starts_with(wish + "_");
}

std::vector<std::string> special_attacks(const ClipSet& clips) {
    std::vector<std::string> found;
    for (const Clip& clip : clips.clips) {
        const std::string name = text::lower(clip.name);
        const auto begins = [&](const char* start) { return name.starts_with(start); };
        // Names are compared in lower case but returned as the model writes them. Waiting clips
        // are dropped below, wherever "wait" stands in the name.
        const bool magic = begins("magic") && !begins("magicshot") && !begins("magicthrow") &&
                           !begins("magicnotarget");
        if ((begins("spatk") || magic) && name.find("wait") == name.npos)
            found.push_back(clip.name);
    }
    return found;
}

std::vector<std::string> blows(const ClipSet& clips, const std::string& first) {
    // For "Atk01_1HS" the rest is "_1hs", so "atk02_1hs" and "atk03_1hs" are looked for, and a
    // missing one is left out. A first blow without "atk01_" yields nothing, and `Combat::swing`
    // then keeps to the single `atk`.
    const std::string low = text::lower(first);
    if (!low.starts_with("atk01_")) return {};
    std::vector<std::string> found{first};
    for (const char* start : {"atk02", "atk03"}) {
        const Clip* clip = clips.first(
            [next = start + low.substr(5)](const std::string& name) { return name == next; });
        if (clip) found.push_back(clip->name);
    }
    return found;
}

// The clips of running and walking are made for these speeds.
constexpr float RUN_PACE = 1.26f, WALK_PACE = 0.88f;  // scene units a second

float pace(const Actor& actor, const std::string& clip) {
    if (actor.npc) return 1;
    // At a speed of 1.6 the run plays at 1.6 / 1.26 = 1.27; below about 1.0 it stays at 0.8. A
    // clip that serves both roles is measured as running, since that is asked first.
    if (clip == actor.clips.run) return std::clamp(actor.speed() / RUN_PACE, 0.8f, 1.5f);
    if (clip == actor.clips.walk) return std::clamp(actor.speed() / WALK_PACE, 0.8f, 1.5f);
    return 1;
}

// The answer refers to one of the actor's roles or to `clip` itself, so `clip` must outlive its
// use. Without a swimming clip the one for land stays.
const std::string& in_water(const Actor& actor, const std::string& clip) {
    const ClipRoles& clips = actor.clips;
    const bool moves = clip == clips.run || clip == clips.walk;
    const bool waits = clip == clips.wait || clip == clips.atkwait;
    if (moves && !clips.swim.empty()) return clips.swim;
    return waits && !clips.swimwait.empty() ? clips.swimwait : clip;
}

const std::string& usual_clip(const Actor& actor) {
    const ClipRoles& clips = actor.clips;
    // Moving outranks sitting, and sitting outranks the fighting stance. The result may be empty,
    // which `play` ignores.
    if (actor.moving) return actor.running || clips.walk.empty() ? clips.run : clips.walk;
    if (actor.sitting && !clips.sitwait.empty()) return clips.sitwait;
    return actor.combat ? clips.atkwait : clips.wait;
}

}  // namespace

std::string pick_clip(const ClipSet& clips, const std::vector<std::string>& wishes) {
    // All three ways are tried for one wish before the next is looked at, so an early wish met by
    // a mere beginning beats a later one met by its whole name.
    for (const std::string& wish : wishes) {
        const auto first = [&](auto&& fits) {
            const auto found = std::ranges::find_if(clips.clips, fits, &Clip::name);
            return found == clips.clips.end() ? nullptr : &*found;
        };
        const Clip* clip = clips.find(wish);
        if (!clip) clip = first([&](const auto& name) { return name.starts_with(wish + "_"); });
        if (!clip) clip = first([&](const auto& name) { return name.starts_with(wish); });
        if (clip) return clip->name;
    }
    return {};
}

// Some models write the stance in other letter cases.
std::string pick_whole_clip(const ClipSet& clips, const std::vector<std::string>& wishes) {
    for (const std::string& wish : wishes) {
        // Whole names and "wish_..." rank alike here: the first in the order of the set wins.
        const auto same = std::ranges::find_if(
            clips.clips, [&](const Clip& clip) { return is_or_begins(clip.name, wish); });
        if (same != clips.clips.end()) return same->name;
        const Clip* alike = clips.first(
            [low = text::lower(wish)](const std::string& name) { return is_or_begins(name, low); });
        if (alike) return alike->name;
    }
    return {};
}

// Wishes are ranked from the particular to the general: the model's own clip, then the stance with
// the figure's suffix, then the common names.
ClipRoles resolve_clips(const ClipSet& clips, const Figure& figure, bool npc) {
    ClipRoles roles;
    for (const RoleRule& rule : role_rules()) {
        std::vector<std::string> wishes;
        if (rule.basic && !(figure.basic.*rule.basic).empty())
            wishes.push_back(figure.basic.*rule.basic);
        if (rule.stance && !figure.anim_suffix.empty()) {
            // The suffix "1HS" makes "Wait_1HS". The brackets are needed, as two plain character
            // pointers cannot be added.
            const std::string wish = rule.stance + ("_" + figure.anim_suffix);
            // This finds the spelling that the model uses, because the search by beginnings in
            // `pick_clip` heeds letter case. If nothing fits, the wish still goes in and may match
            // as a beginning.
            const std::string whole = pick_whole_clip(clips, {wish});
            wishes.push_back(whole.empty() ? wish : whole);
        }
        wishes.insert(wishes.end(), rule.names.begin(), rule.names.end());
        roles.*rule.role = pick_clip(clips, wishes);
    }
    if (roles.atkwait.empty()) roles.atkwait = roles.wait;
    if (npc)
        roles.spatks = special_attacks(clips);
    else
        roles.atks = blows(clips, roles.atk);
    return roles;
}

void play(Actor& actor, const std::string& wanted, const PlayClip& how) {
    AnimationPlayer* player = actor.player.get();
    if (!player || wanted.empty()) return;
    // While he feigns death, requests for other clips are dropped, not kept for later.
    if (actor.fake_dead && wanted != actor.clips.death) return;
    const std::string& clip = actor.swimming ? in_water(actor, wanted) : wanted;

    constexpr float LOOP_BLEND = 0.2f, BLEND = 0.12f;  // seconds
    // Must be asked before the player is told to play, as afterwards the wanted clip would seem to
    // have been running already.
    const bool running = player->playing() && player->clip()->name == clip;
    player->play(clip, {.blend = how.loop ? LOOP_BLEND : BLEND,
                        .speed = how.speed * pace(actor, clip),
                        .loop = how.loop,
                        .from_start = how.restart});
    if (!running || how.restart) actor.stepping = {};
}

void carry_on(Actor& actor) {
    if (!actor.dead && !actor.fake_dead && !actor.until) play(actor, usual_clip(actor));
}

void set_out(Actor& actor) {
    if (actor.dead) return;
    actor.moving = true;
    // Without this `carry_on` would leave the old action running. Somebody feigning death is
    // marked as moving, but still keeps his pose.
    actor.until = 0;
    ++actor.cast_token;
    carry_on(actor);
}

void carry_on_from(Actor& actor, const AnimationPlayer* last) {
    if (actor.dead || actor.fake_dead) return hold_death_pose(actor);
    AnimationPlayer* player = actor.player.get();
    if (!player) return;
    // An action goes on at the same position and speed if the new figure has its clip. Otherwise
    // the usual clip is played directly, not by `carry_on`, which would refuse while `until` is
    // set.
    const bool acts = actor.until && last && last->playing();
    if (acts && player->play(last->clip()->name, {.speed = last->speed, .loop = last->loop}))
        player->seek(last->position());
    else
        play(actor, usual_clip(actor));
}

void hold_death_pose(Actor& actor) {
    AnimationPlayer* player = actor.player.get();
    if (!player || !player->play(actor.clips.death)) return;
    // Jumping to the end shows him lying; from the start he would fall once more.
    player->seek(player->clip()->length);
}

void keep_pace(Actor& actor) {
    AnimationPlayer* player = actor.player.get();
    if (!player || !player->clip()) return;
    const std::string& clip = player->clip()->name;
    // Only the speed is changed, so the clip goes on without a new blend.
    if (clip == actor.clips.run || clip == actor.clips.walk) player->speed = pace(actor, clip);
}

}  // namespace kv
