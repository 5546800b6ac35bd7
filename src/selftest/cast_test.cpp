/*
 * Logs casts and photographs them, for one skill, a long fight or a whole run of skills. Tracing
 * and causing are apart: trace_casts and trace_fight listen to the casts that Casts shows, while
 * fake_casts and use_skill make some happen, and do so only if a tracing hook is set. From a
 * listener, watch follows each cast by itself to its middle and past its hit. SkillCycle does
 * both, asking the server for a steady row of casts and taking a ring of pictures at the steps.
 * Listeners are connected at once, without waiting for the world to be shown.
 */
#include "selftest/self_test.h"

#include <fmt/ranges.h>
#include <algorithm>
#include <glm/geometric.hpp>
#include <set>

#include "core/config.h"
#include "core/game_data.h"
#include "core/power.h"
#include "effects/skill_casts.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/casts.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// --- casts of everybody, once the world shows them ---

void on_cast(World& world, std::function<void(Actor& caster, const MagicSkillUse& use)> listener) {
    // A Casts must already be below the world when this is called, as the result is used
    // unchecked.
    world.find_below<Casts>()->shown.connect(world, std::move(listener));
}

void tell_skills(World& world, std::string lead) {
    // Hears each packet and passes over all but skill lists. The lead is captured by value, since
    // the listener outlives this call.
    world.service<Net>().packet.connect(world, [lead](ByteView body) {
        if (!is<SkillList>(body)) return;
        std::vector<std::int32_t> active;
        for (const auto& skill : read<SkillList>(body).skills)
            if (!skill.passive) active.push_back(skill.id);
        log::print("{}: {}", lead, active);
    });
}

std::string name_of(const Actor& actor) { return actor.info.name.empty() ? "?" : actor.info.name; }
float speed_of(const Actor& actor) { return actor.player ? actor.player->speed : 0; }

Flow shoot(World& world, std::string path, std::string lead) {
    // An open NPC page would cover the picture.
    close_npc_page(world);
    co_await finished(shot(world, path, lead));
}

// Half way, and after the hit.
struct Watch {
    std::string tag, kind;            // of the lines in the log
    std::string half_way, after_hit;  // pictures; "": none
    double rest = 0.25;               // seconds after the hit
};
Flow watch(World& world, Ref<Actor> caster, int hit_ms, Watch how) {
    // For a hit at 1500 ms the first look is at 0.75 s. The second wait is 1.5 + 0.25 - 0.75 = 1.0
    // s, so that look comes at 1.75 s. The floor of 0.15 s gives even an instant cast time to
    // begin, and is below both values of rest in use, so the second wait stays positive.
    const double hit = hit_ms / 1000.0, half = std::max(hit / 2, 0.15);
    struct Moment {
        const char* name;
        double wait;
        // Refers into the parameter, which the flow holds until it ends.
        const std::string& picture;
    };
    const Moment moments[]{{"середина", half, how.half_way},
                           {"после", hit + how.rest - half, how.after_hit}};
    for (const auto& [name, wait, picture] : moments) {
        co_await seconds(wait);
        // He may have left the world during the wait, and the reference is empty then.
        if (!caster) co_return;
        log::print("{}{}: играет '{}', эффектов {}", how.tag,
                   how.kind.empty() ? name : fmt::format("  {} {}", name, how.kind),
                   clip_of(*caster), world.entities.fight.fx);
        // Not awaited, so that taking the first picture does not put off the second look.
        if (!picture.empty()) shoot(world, picture, how.tag + "снимок ");
    }
}

// --- the first casts ---

void trace_casts(World& world, std::string prefix, int photographed) {
    tell_skills(world, "[cast] активные умения персонажа");
    // The count lives in the listener itself, which is why it is mutable. Each cast is logged, but
    // only the first few are watched; with 0 there is just the log, as SkillCycle wants it.
    on_cast(world, [&world, prefix, photographed, number = 0](Actor& caster,
                                                              const MagicSkillUse& use) mutable {
        log::print(
            "[cast] кастер {} self={} умение {} hit {} мс: анимация '{}' (shot '{}'), играет '{}' "
            "x{:.2f}, эффектов {}",
            name_of(caster), caster.self, use.skill, use.hit_ms, caster.clips.cast,
            caster.clips.shot, clip_of(caster), speed_of(caster), world.entities.fight.fx);
        if (number >= photographed) return;
        // Numbers go up by two: the first cast gives _2_mid and _2_hit, the sixth _12_mid and
        // _12_hit.
        const std::string name = fmt::format("{}_{}", prefix, ++number * 2);
        watch(world, caster, use.hit_ms, {"[cast] ", "", name + "_mid.png", name + "_hit.png"});
    });
}

Flow test_casts(World& world, std::string prefix) {
    constexpr int PHOTOGRAPHED = 6;
    // Otherwise both would listen, and each cast would be logged twice.
    if (world.service<Config>().hook("TYV_SKILL_CYCLE").empty())  // which traces them itself
        trace_casts(world, prefix, PHOTOGRAPHED);
    co_return;
}

bool traces_casts(const World& world) {
    const auto& config = world.service<Config>();
    // The two values are joined, so one that is set is enough.
    return !(config.hook("TYV_CAST_TEST") + config.hook("TYV_SKILL_CYCLE")).empty();
}

// By the player's character and the two who stand nearest.
Flow fake_casts(World& world, std::string skills) {
    constexpr std::size_t CASTERS = 3;
    if (!traces_casts(world)) co_return;
    co_await finished(world_shown(world));
    Entities& entities = world.entities;
    if (!world.avatar()) {
        log::print("[cast] нет своего персонажа");
        co_return;
    }
    std::vector<Ref<Actor>> casters{entities.own};
    // His own character is in the list already; only living NPCs are added.
    for (const auto& [obj, actor] : entities.objects())
        if (actor->npc && !actor->dead) casters.emplace_back(*actor);
    // By distance from his own character, who is at 0 from himself. A stable sort keeps him first
    // even if an NPC stands on the same spot, so the cut below cannot drop him.
    std::ranges::stable_sort(casters, {}, [&](const Ref<Actor>& actor) {
        return glm::distance(actor->at(), entities.own.at());
    });
    casters.resize(std::min(casters.size(), CASTERS));
    for (const Ref<Actor>& caster : casters)
        for (const float skill : leading_reals(skills)) {
            // Leaves only the loop over skills; the next caster still gets his turn.
            if (!caster) break;
            // A quarter turn from where he faces, so he is seen from the side.
            world.view.yaw = caster->body->yaw() + std::numbers::pi_v<float> / 2;
            world.view.pitch = 0.35f;
            world.view.distance = 2.6f;
            // Only to be seen: his skills are not used up.
            world.find_below<Casts>()->take_use(
                {caster->obj, entities.own.obj, static_cast<std::int32_t>(skill), 1, 1500, 3000});
            // Outlasts the looks that watch takes at a hit of 1500 ms, the last of them at 1.75 s,
            // before the next cast begins.
            co_await seconds(2.6);
        }
}

Flow use_skill(World& world, std::string wish) {
    // Numbers too big for the type are cut to its limit; zero and negative ones end the flow
    // below.
    const auto skill = saturated<std::int32_t>(leading_int(wish));
    if (skill <= 0 || !traces_casts(world)) co_return;
    co_await finished(world_shown(world));
    log::print("[cast] RequestMagicSkillUse {}", skill);
    world.service<Net>().send(SkillRequest{skill});
}

// --- casts of a long fight ---

// Every frame of a cast's first seconds.
Flow trace_frames(World& world, Ref<Actor> caster, std::string kind, std::string pictures) {
    // Frames are logged for 3 s, with pictures at least 100 ms apart.
    constexpr int LONGEST_MS = 3000, PICTURE_MS = 100;
    const Clock& clock = world.tree().clock();
    const std::int64_t start = clock.ms();
    for (std::int64_t ms = 0, next_picture = 0; ms < LONGEST_MS;) {
        co_await frames(1);
        if (!caster) co_return;
        ms = clock.ms() - start;
        std::vector<std::string> effects;
        for (const auto& child : world.find_below<Effects>()->children()) {
            // Unchecked: the children of Effects have to be Fx.
            const auto& fx = static_cast<const Fx&>(*child);
            const Vec3 at = fx.world_position();
            effects.push_back(fmt::format("{}{}({:.2f},{:.2f},{:.2f}) ч{}",
                                          fx.act.fx.empty() ? "?" : fx.act.fx, fx.flying ? "*" : "",
                                          at.x, at.y, at.z, fx.particles()));
        }
        const AnimationPlayer* player = caster->player.get();
        // An actor may have no player, or one without a clip; zeros are logged then.
        const bool plays = player && player->clip();
        log::print("[seq] {} {:4} мс: '{}' {:.2f}/{:.2f} x{:.2f} | {}", kind, ms, clip_of(*caster),
                   plays ? player->position() : 0, plays ? player->clip()->length : 0,
                   speed_of(*caster), fmt::join(effects, "; "));
        // The first frame is always due. If it comes at 16 ms, the next picture waits for the
        // first frame at 116 ms or later, so a slow frame delays pictures but does not pile them
        // up.
        if (pictures.empty() || ms < next_picture) continue;
        next_picture = ms + PICTURE_MS;
        shot(world, fmt::format("{}_{:04}.png", pictures, ms));
    }
}

std::string kind_of(const Actor& caster, const Value& style) {
    // The skill's style goes before the caster: number 0 and physical styles give the same kind
    // whoever casts. Any other style, or none, is named after him, and his own character is asked
    // for before NPCs.
    if (!style.is_null()) {
        const Casts::Style known{static_cast<int>(style.as_int())};
        if (known.number == 0) return "shotcharge";
        if (known.is_physical()) return "phys";
    }
    return caster.self ? "cast_self" : caster.npc ? "cast_mob" : "cast_pc";
}

Flow trace_fight(World& world, std::string prefix) {
    tell_skills(world, "[fight] активные умения");
    world.service<Net>().packet.connect(world, [](ByteView body) {
        if (is<MagicSkillLaunched>(body))
            log::print("[fight] MagicSkillLaunched {}", read<MagicSkillLaunched>(body).caster);
    });
    const auto& config = world.service<Config>();
    const std::string frames = config.hook("TYV_FIGHT_SEQ");
    // Pictures are taken unless the hook says "0", so an unset hook means yes.
    const bool photographs = config.hook("TYV_FIGHT_SHOTS") != "0";
    // The kinds seen so far belong to the listener and last as long as it does.
    on_cast(world, [&world, prefix, frames, photographs, seen = std::set<std::string>()](
                       Actor& caster, const MagicSkillUse& use) mutable {
        const Value& style = world.service<GameData>().entry("skill_anims", use.skill)[0];
        const std::string kind = kind_of(caster, style);
        auto* skills = world.find_below<SkillCasts>();
        log::print(
            "[fight] каст {} {} умение {} стиль {} hit {}: анимация '{}', играет '{}' x{:.2f}, "
            "эффектов {}, fx-запись {}",
            kind, name_of(caster), use.skill, style.as_text("?"), use.hit_ms,
            caster.player ? clip_of(caster) : "", clip_of(caster), speed_of(caster),
            world.entities.fight.fx, skills && !skills->skill_entry(use.skill).empty());
        // The order matters: while the world is covered the kind is not noted, so a later cast of
        // the same kind can still be the first and get its picture.
        const bool first = !world.service<Power>().world.covered && seen.insert(kind).second;
        // The value "shots" adds pictures to the frames; any other text only logs them.
        if (first && !frames.empty() && kind != "cast_pc" && kind != "shotcharge")
            trace_frames(world, caster, kind, frames == "shots" ? prefix + "seq_" + kind : "");
        // Each cast is watched and logged, but only the first of its kind is photographed, half
        // way and not after the hit.
        watch(world, caster, use.hit_ms,
              {"[fight] ", kind, first && photographs ? prefix + kind + ".png" : "", "", 0.3});
    });
    co_return;
}

// --- all skills, one after the other ---

// The world stands still while it lives, and the camera stays where the test puts it.
class Standstill {
public:
    explicit Standstill(World& world) : clock_(world.tree().clock()), walker_(world.walker) {
        // Stopped time holds the cast at one moment, and the walker is stopped too so that it does
        // not move the camera away.
        clock_.time_scale = 0;
        walker_->set_updating(false);
    }
    ~Standstill() {
        // Goes back to 1, not to an earlier value, so two of these must not overlap.
        clock_.time_scale = 1;
        // The walker may be gone by then.
        if (walker_) walker_->set_updating(true);
    }
    // A copy would set the world going again at its own end, while the first still needs it to
    // stand.
    Standstill(const Standstill&) = delete;

private:
    Clock& clock_;
    const Ref<Walker> walker_;
};

// Asks the server to show them at a fixed rhythm, and photographs each step all around the one whom
// they are cast at.
class SkillCycle : public Node {
public:
    // The step must be above 0, as count_step divides by it; cycle_skills sees to that.
    SkillCycle(World& world, std::string prefix, std::int64_t step_ms)
        : world_(world), prefix_(std::move(prefix)), step_ms_(step_ms) {}

    void ready() override {
        // No pictures from here: the rings are the pictures, and this only adds the log of each
        // cast.
        trace_casts(world_, prefix_, 0);
        on_cast(world_, [this](Actor&, const MagicSkillUse&) { count_step(); });
        run();
    }

private:
    const Actor* target() const {
        const Actor* found = nullptr;
        // Known by the title alone. The search does not stop at a match, so of several the last
        // one counts; null if there is none.
        for (const auto& [obj, actor] : world_.entities.objects())
            if (actor->info.title.find("Skill target") != std::string::npos) found = actor.get();
        return found;
    }

    Flow run() {
        constexpr int PATIENCE_MS = 70'000, END_MS = 20'000;
        const auto& net = service<Net>();
        const Clock& clock = tree().clock();
        co_await finished(world_shown(world_));
        log::print("[cycle] //look_skills {}", step_ms_);
        net.send(BypassRequest{fmt::format("admin_look_skills {}", step_ms_)});
        co_await seconds(6);
        // Looked for only after the wait above. If it is not there, the camera turns to his own
        // character.
        const Actor* aim = target();
        look_at(world_, aim ? aim->at() : world_.entities.own.at(), 0.42f, 6);
        // Set ahead of the clock to give the first cast more time: with none at all the loop below
        // ends after 70 + 20 = 90 s. Each cast then sets it to the present, so the end comes about
        // 20 s after the last one.
        last_ms_ = clock.ms() + PATIENCE_MS;
        while (clock.ms() - last_ms_ < END_MS) co_await seconds(1);
        log::print("[cycle] конец, шагов {}", steps_);
        net.send(BypassRequest{"admin_look_skills_stop"});
        co_await seconds(1);
        service<Engine>().quit();
    }

    void count_step() {
        last_ms_ = tree().clock().ms();
        // 0 stands for no cast yet; the first one becomes the zero point of the rhythm.
        if (start_ms_ == 0) start_ms_ = last_ms_;
        // Rounded to the nearest step, so casts may come a little early or late. With steps of
        // 4000 ms, one at 1900 is still 1 + 3900 / 4000 = 1, one at 3900 is 1 + 5900 / 4000 = 2,
        // and one at 12100 is step 4 even if no cast marked step 3.
        const std::int64_t step = 1 + (last_ms_ - start_ms_ + step_ms_ / 2) / step_ms_;
        // Further casts of the same step are not counted again.
        if (step <= steps_) return;
        steps_ = step;
        log::print("[cycle] шаг {}", step);
        // A step that comes while the last rings are still being taken is counted and logged but
        // gets no pictures.
        if (!shooting_) shoot_step(fmt::format("{}_{:03}", prefix_, step));
    }

    Flow shoot_step(std::string name) {
        shooting_ = true;
        co_await seconds(0.35);
        co_await finished(shoot_ring(name, "a"));
        // Runs between the rings, when time moves again, so "b" shows a later moment of the cast
        // than "a".
        co_await seconds(0.85);
        co_await finished(shoot_ring(name, "b"));
        shooting_ = false;
    }

    Flow shoot_ring(std::string name, std::string tag) {
        constexpr int SIDES = 6;
        const Actor* aim = target();
        // No target, no ring; the step goes on without it.
        if (!aim) co_return;
        const Vec3 centre = aim->origin();
        // Lives until this flow ends, so all six sides show the same moment.
        const Standstill still(world_);
        Camera& camera = world_.camera();
        for (int side = 0; side < SIDES; ++side) {
            // The half puts the views at 30, 90, 150 degrees and so on, 60 apart.
            const float angle =
                2 * std::numbers::pi_v<float> * (static_cast<float>(side) + 0.5f) / SIDES;
            const Vec3 way{std::cos(angle), 0, std::sin(angle)};
            camera.set_position(centre + way * 2.0f + Vec3(0, 1.2f, 0));
            // Looks outwards: the camera is 2 from the centre and aims at a point 5 from it in the
            // same direction. The target is thus behind it, and the six views show what stands
            // around him.
            camera.look_at(centre + way * 5.0f + Vec3(0, 0.7f, 0));
            // The camera has just moved, and the picture must be of a frame drawn from the new
            // place.
            co_await frame_drawn();
            co_await finished(shot(*this, fmt::format("{}_s{}_{}.jpg", name, side, tag)));
        }
    }

    World& world_;
    const std::string prefix_;
    const std::int64_t step_ms_;
    std::int64_t steps_ = 0;
    std::int64_t start_ms_ = 0, last_ms_ = 0;  // of the first cast and of the last one
    bool shooting_ = false;
};

// "prefix" or "prefix,4000", with the length of a step in ms.
Flow cycle_skills(World& world, std::string wish) {
    constexpr std::int64_t USUAL_MS = 4000;
    const auto parts = text::split(wish, ",");
    // With no number after the comma, or one that is not above 0, the usual step is taken.
    const std::int64_t step_ms = parts.size() > 1 ? leading_int(parts[1]) : 0;
    // The node goes into the world and works on from ready, so this flow can end at once.
    world.make<SkillCycle>(world, parts[0], step_ms > 0 ? step_ms : USUAL_MS);
    co_return;
}

// The fake and the single skill do nothing by themselves: TYV_CAST_TEST or TYV_SKILL_CYCLE has to
// be set as well.
constexpr SelfTest TESTS[]{{"TYV_CAST_TEST", test_casts},
                           {"TYV_CAST_FAKE", fake_casts},
                           {"TYV_CAST_SKILL", use_skill},
                           {"TYV_FIGHT_TEST", trace_fight},
                           {"TYV_SKILL_CYCLE", cycle_skills}};

}  // namespace

const SelfTests CAST_TESTS = TESTS;

}  // namespace kv
