/*
 * Turns the server's messages about skills into what the caster does on screen. take_use() stops
 * him if the cast binds him and lets play_cast() choose between a spell, a row of blows and an
 * NPC's skill; take_launch() plays the clip kept for the release, and take_cancel() ends it all.
 * The state between these messages lies in the Actor: until, cast_end, launch, cast_skill and
 * cast_token. Clips that start later compare the token, so a newer cast or a cancel silences them.
 */
#include "world/casts.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <map>
#include <numeric>

#include "core/game_data.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/combat.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr int STOP_CAST_MS = 150;  // a longer cast needs a caster who stands still
constexpr int CAST_MS = 200;       // a shorter one has no cast of its own to be seen

// Potions and the like, which never stop anybody.
constexpr std::array NO_STOP_SKILLS{2003, 2024, 2025, 2230, 2231, 2232,
                                    2233, 2234, 2790, 3266, 6234};

// Finds the first clip that starts with "spatk" and has the stance behind an underscore: "1HS" is
// looked for as "_1hs". Without a player or a match the result is empty.
std::string special_attack_of(const Actor& actor, const std::string& stance) {
    if (!actor.player) return {};
    const Clip* clip =
        actor.player->clips()->first([end = "_" + text::lower(stance)](const std::string& name) {
            return name.starts_with("spatk") && name.find(end) != name.npos;
        });
    return clip ? clip->name : "";
}

}  // namespace

// Gives the clip names for a code in either case, without the stance: "mix02" becomes SpAtk07,
// SpAtk16 and SpAtk25, to be played in this order. An unknown code gives an empty list, for which
// play_blows() has its own fallback.
std::vector<std::string> clips_of_code(const std::string& code) {
    static const std::map<std::string, std::vector<int>> ATTACKS{
        {"MIX01", {9, 17, 24}},
        {"MIX02", {7, 16, 25}},
        {"MIX03", {7, 13, 20}},
        {"MIX04", {7, 12, 21}},
        {"MIX05", {8, 13, 22}},
        {"MIX06", {10, 11, 18}},
        {"MIX07", {10, 11, 19}},
        {"MIX08", {7, 14, 23}},
        {"MIX09", {9, 15, 26}},
        {"S", {1}},
        {"T", {2}},
        {"U", {3}},
        {"V", {4}},
        {"W", {5}},
        {"X", {6}},
        {"N", {27}},
        {"Z", {28}},
    };
    static const std::map<std::string, std::vector<std::string>> OTHERS{
        {"MS01", {"Atk01", "Atk02", "Atk03"}},
        {"Y", {"ShieldAtk"}},
        {"M", {"PicItem"}},
        {"A", {"CastShort"}},
        {"B", {"CastShort"}},
        {"C", {"CastShort"}},
        {"D", {"CastMid"}},
        {"E", {"CastMid"}},
        {"F", {"CastMid"}},
        {"G", {"CastLong"}},
        {"H", {"CastLong"}},
        {"I", {"CastLong"}},
        {"J", {"MagicNotarget"}},
        {"K", {"MagicShot"}},
        {"L", {"MagicThrow"}},
    };
    const std::string key = text::upper(code);
    if (const auto found = OTHERS.find(key); found != OTHERS.end()) return found->second;
    std::vector<std::string> clips;
    if (const auto found = ATTACKS.find(key); found != ATTACKS.end())
        for (const int number : found->second) clips.push_back(fmt::format("SpAtk{:02}", number));
    return clips;
}

bool Casts::Style::is_physical() const {
    return std::ranges::count(std::array{3, 5, 7, 8, 9, 10}, number) > 0;
}

void Casts::ready() {
    auto& net = service<Net>();
    net.on(*this, &Casts::take_use);
    net.on(*this, &Casts::take_launch);
    net.on(*this, &Casts::take_cancel);
}

// --- the server's words ---

void Casts::take_use(const MagicSkillUse& use) {
    // Sent before the checks, so listeners hear of it even if the caster is not known here or is
    // dead.
    entities_.attacked.emit(use.caster, use.target);
    Actor *caster = entities_.actor(use.caster), *target = entities_.targeting.find(use.target);
    if (!caster || caster->dead) return;
    // If the effects take the cast over, nothing below happens: he is neither stopped nor
    // animated, and shown is not emitted.
    if (combat_.effects && combat_.effects->cast(*caster, target, use.skill, use.hit_ms)) return;
    const bool stops =
        use.hit_ms > STOP_CAST_MS && std::ranges::count(NO_STOP_SKILLS, use.skill) == 0;
    // Must come before play_cast(), which is skipped for a caster who still moves. A cast that
    // does not stop him therefore leaves a runner running.
    if (stops) stop_for_cast(*caster, use.pos);
    if (target && target != caster) Combat::face(*caster, *target);
    if (!caster->moving) play_cast(*caster, target, use.skill, use.hit_ms);
    if (stops && caster->self) {
        caster->cast_end = tree().clock().ms() + use.hit_ms;
        // play_cast() may have set a later end, which must not be shortened.
        caster->until = std::max(caster->until, caster->cast_end);
    }
    shown.emit(*caster, use);
}

void Casts::take_launch(const MagicSkillLaunched& launch) {
    Actor* caster = entities_.actor(launch.caster);
    if (!caster || caster->dead) return;
    std::vector<Actor*> targets;
    for (const std::int32_t obj : launch.targets)
        if (Actor* target = entities_.targeting.find(obj)) targets.push_back(target);
    if (combat_.effects) combat_.effects->launch(*caster, launch.skill, targets);
    // Only the launch of the skill now being cast takes the clip, and taking it empties the field,
    // so a late launch of an earlier skill cannot use it up.
    if (launch.skill == caster->cast_skill)
        combat_.play_action(*caster, std::exchange(caster->launch, {}));
}

void Casts::take_cancel(const SkillCastCancelled& cancel) {
    Actor* caster = entities_.actor(cancel.obj_id);
    if (!caster || caster->dead) return;
    if (combat_.effects) combat_.effects->cancel(*caster);
    // Blows that are still to come see another token and do not start.
    ++caster->cast_token;
    caster->cast_end = 0;
    caster->launch.clear();
    const bool was_bound = std::exchange(caster->until, 0) > tree().clock().ms();
    // The closing clip is for a player who was still bound and neither moves nor sits; all others
    // go straight on with what they were doing.
    const bool may_end = was_bound && !caster->npc && !caster->moving && !caster->sitting;
    const std::string clip = may_end ? find_clip(*caster, {"CastEnd"}) : "";
    clip.empty() ? carry_on(*caster) : combat_.play_action(*caster, clip);
}

void Casts::stop_for_cast(Actor& caster, Vec3i server_pos) {
    constexpr float NEAR = 3;
    const Vec3 at = server_to_scene(server_pos), way = at - caster.at();
    // Only the distance on the ground counts, and a position of all zeros is taken as none. A
    // server position 3 units away or more is not used to correct him.
    const bool near = server_pos != Vec3i(0) && glm::length(Vec2(way.x, way.z)) < NEAR;
    const bool moved = std::exchange(caster.moving, false);
    caster.way.follow.reset();
    // A cast of style 0 plays nothing, and without this he would go on running on the spot.
    if (moved) carry_on(caster);  // not every cast is shown
    if (caster.self) {
        world_.walker.stand_still();
        if (moved && near) world_.walker.correct(at, "каст");
    } else if (moved && near) {
        entities_.motion.correct(caster, at);
    }
}

// --- how it looks ---

Casts::Style Casts::style_of(std::int32_t skill, int hit_ms) const {
    const Value& known = service<GameData>().entry("skill_anims", skill);
    // Without an entry the time decides: up to 200 ms gives style 0, which shows nothing, and
    // anything longer gives style 1.
    if (!known.is_list()) return {hit_ms > CAST_MS ? 1 : 0, ""};
    return {static_cast<int>(known[0].as_int()), known[2].as_text()};
}

void Casts::play_cast(Actor& caster, const Actor* target, std::int32_t skill, int hit_ms) {
    const Style style = style_of(skill, hit_ms);
    // Leaves before the token rises, so a skill that shows nothing does not disturb the cast that
    // is under way.
    if (style.number == 0) return;
    caster.launch.clear();
    caster.cast_skill = skill;
    ++caster.cast_token;
    const bool casts = !find_clip(caster, {"CastMid", "CastShort", "CastLong"}).empty();
    // An NPC plays a skill of his own if the data name a clip for it, or if he has blows but no
    // casting clips. Next come physical skills, then NPCs whose cast is too short or who have no
    // clip for it; the rest is a spell.
    const bool strikes = style.is_physical() || !caster.clips.spatks.empty();
    if (caster.npc && (!npc_clip(caster, skill).empty() || (!casts && strikes)))
        return play_npc_skill(caster, skill, hit_ms);
    if (style.is_physical()) return play_blows(caster, style.code, hit_ms);
    if (caster.npc && (hit_ms <= CAST_MS || find_clip(caster, {"Cast"}).empty()))
        return play_npc_skill(caster, skill, hit_ms);
    play_spell(caster, target && target != &caster, style, hit_ms);
}

void Casts::play_spell(Actor& caster, bool aimed, const Style& style, int hit_ms) {
    constexpr int THROWN = 2, LAUNCH_GRACE_MS = 600;
    std::string launch;
    // The release depends on the style first and the target second; where that clip is missing,
    // the usual shot stands in.
    if (style.number == THROWN)
        launch = find_clip(caster, {"MagicThrow"});
    else if (!aimed)
        launch = find_clip(caster, {"MagicNotarget"});
    if (launch.empty()) launch = caster.clips.shot;

    std::string clip;
    // The wishes start with the clip that fits the time best. Up to 200 ms none is looked for, and
    // the release is played at once.
    if (hit_ms >= 3000)
        clip = find_clip(caster, {"CastLong", "CastMid", "CastShort", "Cast"});
    else if (hit_ms >= 1200)
        clip = find_clip(caster, {"CastMid", "CastLong", "CastShort", "Cast"});
    else if (hit_ms > CAST_MS)
        clip = find_clip(caster, {"CastShort", "CastMid", "CastLong", "Cast"});
    if (clip.empty()) return combat_.play_action(caster, launch);

    // A whole number of rounds fills the time until the hit.
    const float length = clip_length(caster, clip), seconds = static_cast<float>(hit_ms) / 1000;
    // A clip of 1 second and a hit after 2.6 give 3 rounds at speed 1.15. At least one round is
    // kept, and the lower bound on the length avoids a division by zero.
    const float rounds = std::max(1.0f, std::floor(seconds / std::max(length, 0.05f) + 0.5f));
    const float speed = length > 0.05f ? std::clamp(length * rounds / seconds, 0.7f, 1.5f) : 1;
    play(caster, clip, {.speed = speed});
    // With a release to follow he stays bound 600 ms past the hit, which leaves time for the
    // launch message to come.
    caster.until = tree().clock().ms() + hit_ms + (launch.empty() ? 0 : LAUNCH_GRACE_MS);
    caster.launch = launch;
}

void Casts::play_blows(Actor& caster, const std::string& code, int hit_ms) {
    const std::string& stance = caster.stance;
    std::vector<std::string> clips;
    for (const std::string& base : clips_of_code(code)) {
        // For SpAtk07 in the stance "Dual" the wishes are SpAtk07_Dual and SpAtk07_Hand. The bare
        // name is tried only for clips other than SpAtk.
        std::vector<std::string> wishes{stance.empty() ? base : base + "_" + stance};
        if (stance == "Dual") wishes.push_back(base + "_Hand");
        if (!base.starts_with("SpAtk")) wishes.push_back(base);
        if (auto clip = find_clip(caster, wishes); !clip.empty()) clips.push_back(std::move(clip));
    }
    // If no clip of the code is found, one special attack of the stance takes its place, then the
    // plain attack.
    if (clips.empty()) {
        auto clip = stance.empty() ? "" : special_attack_of(caster, stance);
        if (clip.empty()) clip = caster.clips.atk;
        if (clip.empty()) return;
        clips.push_back(clip);
    }
    constexpr int SHORTEST_MS = 300;
    const int time_ms = std::max(hit_ms, SHORTEST_MS);
    const std::int64_t now = tree().clock().ms();
    // A casting clip is played alone at its own speed and holds him for the whole time.
    if (text::lower(clips.front()).starts_with("cast")) {
        play(caster, clips.front(), {.restart = true});
        caster.until = now + time_ms;
        return;
    }
    const float whole = std::accumulate(
        clips.begin(), clips.end(), 0.0f,
        [&](float sum, const std::string& clip) { return sum + clip_length(caster, clip); });
    // Three clips of 0.8 seconds and a hit after 1200 ms give speed 2, with starts at 0, 0.4 and
    // 0.8 seconds.
    const float speed = std::clamp(whole * 1000 / static_cast<float>(time_ms), 0.5f, 3.0f);
    // At the highest speed the clips may outlast the hit: 6 seconds for a hit after 1000 ms still
    // take 2, and he stays bound that long.
    caster.until = now + std::max<std::int64_t>(time_ms, std::llround(whole * 1000 / speed));
    double start = 0;
    for (const std::string& clip : clips) {
        play_later(caster, start, clip, speed);
        start += clip_length(caster, clip) / speed;
    }
}

void Casts::play_later(Actor& caster, double seconds, const std::string& clip, float speed) {
    const auto start = [clip, speed](Actor& actor) {
        play(actor, clip, {.loop = false, .speed = speed, .restart = true});
    };
    // The first blow starts within the call, not through a timer.
    if (seconds == 0) return start(caster);
    // The token is the one of this cast, so play_cast() must have raised it before.
    after(seconds, [who = Ref(caster), token = caster.cast_token, start] {
        if (who && who->cast_token == token && !who->dead) start(*who);
    });
}

std::string Casts::npc_clip(const Actor& caster, std::int32_t skill) const {
    // The table goes by the NPC and then by the skill number as text. The result is empty if there
    // is no entry or the figure lacks the clip.
    const Value& skills = service<GameData>().entry("npc_skill_anims", caster.info.npc_id);
    const std::string start = skills[std::to_string(skill)].as_text();
    return start.empty() ? "" : find_clip(caster, {start});
}

void Casts::play_npc_skill(Actor& caster, std::int32_t skill, int hit_ms) {
    constexpr float HIT_AT = 0.6f;  // of such a clip
    const auto& special = caster.clips.spatks;
    std::string clip = npc_clip(caster, skill);
    if (clip.empty() && !special.empty()) {
        const auto& list = service<GameData>().entry("npc_skills", caster.info.npc_id).list();
        const auto found =
            std::ranges::find_if(list, [&](const Value& id) { return id.as_int() == skill; });
        // The place of the skill in the NPC's list picks the clip, going round when there are
        // fewer clips: the third skill with two clips gets the first. A skill not in the list gets
        // the first too.
        const auto index = found == list.end() ? 0 : found - list.begin();
        clip = special[index % special.size()];
    }
    if (clip.empty()) clip = caster.clips.atk;
    if (clip.empty()) return;

    const std::int64_t now = tree().clock().ms();
    const float length = clip_length(caster, clip);
    const float seconds = static_cast<float>(std::max(hit_ms, 1)) / 1000;
    // A clip of 1.5 seconds for a hit after 1 second is played at speed 1.5 and ends with the hit.
    // Without a time until the hit it runs at its own speed, and he is bound until it ends.
    if (hit_ms <= 0 || length / seconds >= HIT_AT) {
        const float speed = hit_ms <= 0 ? 1 : std::clamp(length / seconds, 0.6f, 2.5f);
        play(caster, clip, {.loop = false, .speed = speed, .restart = true});
        caster.until = now + std::llround(std::max(seconds, length / speed) * 1000);
        return;
    }
    // Much shorter than the time until the hit: he waits for it.
    const float start = std::max(0.0f, seconds - HIT_AT * length);
    // With a clip of 1 second and a hit after 3, he stands ready for 2.4 seconds, so that the hit
    // falls 0.6 into the clip. He is bound until 50 ms after its end.
    play(caster, caster.clips.atkwait.empty() ? caster.clips.wait : caster.clips.atkwait);
    caster.until = now + std::llround((start + length) * 1000) + 50;
    play_later(caster, start, clip, 1);
}

}  // namespace kv
