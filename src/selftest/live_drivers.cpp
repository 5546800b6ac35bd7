/*
 * Looks for places where dry ground drops under water, walks the character to them and has him
 * fish there; the remaining functions save pictures and write what is around the player to the
 * log. Shores are found by sampling the terrain along rays that start at the player's present
 * position, so a list of them is good for the place where it was made. Each ray remembers the last
 * floor height, and its samples must therefore be taken from near to far. The flows that move the
 * character wait for an estimated time and do not check that he arrived.
 */
#include "selftest/live_drivers.h"

#include <fmt/ranges.h>
#include <algorithm>
#include <glm/geometric.hpp>

#include "activities/fishing.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "faces/skills.h"
#include "figures/visual_states.h"
#include "kit/items.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "scenery/gfx.h"
#include "selftest/self_test.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// Follows the floor away from the player, up and down.
class GroundWalk {
public:
    GroundWalk(const World& world, int number, int ways)
        : way(way_of(number, ways)), world_(world), floor_(world.entities.own.at().y) {}

    const Vec3 way;

    // The floor there, if there is one.
    std::optional<Vec3> at(float distance) {
        // The height found becomes the start of the next probe, which lets the walk follow a
        // slope. Where nothing is found the old height stays, so a gap does not end the walk.
        const auto found = floor_at(distance);
        if (found) floor_ = found->y;
        return found;
    }
    // Leaves the remembered height alone, so a caller can look ahead without disturbing the walk.
    std::optional<Vec3> floor_at(float distance) const {
        constexpr float ABOVE = 0.5f, FALL = 10;  // from a pier to the ground under the water
        Vec3 point = world_.entities.own.at() + way * distance;
        point.y = floor_ + ABOVE;
        const float floor = world_.terrain.floor_at(point, Terrain::By::client, FALL);
        // Getting back exactly the height that was passed in counts as no floor. The comparison of
        // floats is meant to be exact, as it is the same value.
        if (floor == point.y) return {};
        return Vec3(point.x, floor, point.z);
    }

private:
    static Vec3 way_of(int number, int ways) {
        // Number 0 points along +x, and number 12 of 48 lies a quarter of WHOLE further. The
        // result has length one and no height, so distances along it are horizontal.
        const float angle =
            static_cast<float>(turn::WHOLE) * static_cast<float>(number) / static_cast<float>(ways);
        return {std::cos(angle), 0, std::sin(angle)};
    }

    const World& world_;
    float floor_;
};

struct Shore {
    Vec3 stand, way;
    float distance;  // from the player

    Vec3 inland() const { return stand - way * 2.0f; }  // from there he comes to face the water
};

// Where the ground goes under water for good, behind some that is dry.
std::optional<Shore> find_shore(const World& world, int water, int number, int ways) {
    // At most 120 / 0.25 = 480 samples are taken on a ray.
    constexpr float STEP = 0.25f, FARTHEST = 120, DEEP = 0.2f, DRY = 0.05f, OUT = 1, BACK = 0.65f;
    GroundWalk walk(world, number, ways);
    std::optional<Vec3> dry;
    for (float distance = 0; distance < FARTHEST; distance += STEP) {
        const auto floor = walk.at(distance);
        if (!floor) continue;
        // A given level is in server units: 350 becomes 3.5. With 0 the world is asked at each
        // sample, and samples without water there are skipped.
        const auto top = water != 0 ? std::optional(static_cast<float>(water) / 100)
                                    : world.gfx.water_top_at(floor->x, floor->z);
        if (!top) continue;
        // The last dry sample wins. With the water at 3.5, a floor at 3.6 is dry, one at 3.2 is
        // deep, and one at 3.4 is neither: the walk goes on and keeps the dry point it has.
        if (floor->y >= *top + DRY) dry = floor;
        if (!dry || floor->y >= *top - DEEP) continue;
        // One unit farther out it must still be deep, which rules out puddles and narrow ditches.
        const auto farther = walk.floor_at(distance + OUT);
        if (!farther || farther->y >= *top - DEEP) continue;
        // Steps back from the edge towards the player. If the dry sample was nearer than 0.65,
        // this place lies behind him.
        const Vec3 stand = *dry - walk.way * BACK;
        return Shore{stand, walk.way, glm::distance(stand, world.entities.own.at())};
    }
    return {};
}

std::vector<Shore> find_shores(const World& world, int water) {
    constexpr int WAYS = 48;
    std::vector<Shore> found;
    // Rays are 7.5 degrees apart. Without an avatar the loop does not start and the result is
    // empty.
    for (int i = 0; world.avatar() && i < WAYS; ++i)
        if (const auto shore = find_shore(world, water, i, WAYS)) found.push_back(*shore);
    // Callers rely on this order: the front is the nearest shore, and equal distances keep the
    // order of the rays.
    std::ranges::stable_sort(found, {}, &Shore::distance);
    return found;
}

// The shore is taken by value because the flow still needs it after its first wait.
Flow walk_to(World& world, Shore shore) {
    constexpr float PACE = 1.5f;  // scene units a second; the character's is a little faster
    world.walker.move_to(shore.inland());
    // For 15 units this waits 15 / 1.5 + 2 = 12 seconds. The assumed pace is below the real one,
    // so the estimate errs on the long side.
    co_await seconds(glm::distance(shore.inland(), world.entities.own.at()) / PACE + 2);
    world.walker.move_to(shore.stand);
    // The last two units take about 1.3 seconds at that pace; the rest is reserve.
    co_await seconds(2.5);
}

}  // namespace

Flow save_shot(Node& from, const std::string& name) {
    // "fight" becomes ../screens/64_live_fight.png, whereas "day/fight" becomes
    // ../screens/day/fight.png.
    const bool has_folder = name.find('/') != std::string::npos;
    return shot(from, fmt::format("../screens/{}{}.png", has_folder ? "" : "64_live_", name),
                "[live] снимок ");
}

std::string server_text(Vec3 scene) {
    const Vec3i at = scene_to_server(scene);
    return fmt::format("({}, {}, {})", at.x, at.y, at.z);
}

Flow walk_to_shore(World& world, int water) {
    const auto shores = find_shores(world, water);
    if (shores.empty()) {
        log::print("[live] берег не найден");
        co_return;
    }
    const Shore shore = shores.front();
    log::print("[live] берег: стоять {} вода по направлению {} ({:.1f} ед.)",
               server_text(shore.stand), text_of(shore.way), shore.distance);
    co_await finished(walk_to(world, shore));
}

Flow fish_along_shore(World& world, int water, int tries) {
    auto* fishing = world.find_below<Fishing>();
    if (!fishing) co_return;
    const auto shores = find_shores(world, water);
    log::print("[live] мест у берега: {}", shores.size());
    for (const Shore& shore : shores) {
        // Checked before each walk, so a cast that worked ends the search at the next shore. With
        // 0 tries he does not set out at all.
        if (fishing->state().fishing || tries-- <= 0) break;
        co_await finished(walk_to(world, shore));
        fishing->use_skill(CAST_LINE);
        co_await seconds(3);
        log::print("[live] заброс у {} -> рыбачит {} (я {})", server_text(shore.stand),
                   fishing->state().fishing, server_text(world.entities.own.at()));
    }
}

Flow watch_fishing(World& world, double length, std::string picture) {
    constexpr double EVERY = 2, PATIENCE = 4;
    auto* fishing = world.find_below<Fishing>();
    if (!fishing) co_return;
    const FishingState& state = fishing->state();
    // A length of 10 gives five rounds, the last at 10 seconds; a length of 5 gives three and ends
    // at 6.
    for (double time = EVERY; time < length + EVERY; time += EVERY) {
        co_await seconds(EVERY);
        log::print("[live] рыба: fishing {} combat {} hp {}/{} mode {:d}", state.fishing,
                   state.fight, state.hp, state.max_hp, state.fish.fights);
        if (state.fight) {
            // Exchanging the name for an empty one limits this to one picture a watch. The shot is
            // not awaited, so the fight goes on meanwhile.
            if (!picture.empty()) save_shot(world, std::exchange(picture, ""));
            fishing->use_skill(fishing->recommended());
        } else if (!state.fishing && time > PATIENCE) {
            // With rounds of 2 seconds this can first happen at 6, which leaves a fresh cast time
            // to begin.
            break;
        }
    }
}

void tell_ground(const World& world) {
    constexpr int WAYS = 8, SAMPLES = 21;
    constexpr float APART = 2;
    if (!world.avatar()) return;
    for (int i = 0; i < WAYS; ++i) {
        GroundWalk walk(world, i, WAYS);
        std::string line;
        for (int k = 0; k < SAMPLES; ++k) {
            // Twenty-one samples reach from the player's feet to 40 units away.
            const auto floor = walk.at(APART * static_cast<float>(k));
            const auto water = floor ? world.gfx.water_top_at(floor->x, floor->z) : std::nullopt;
            // Heights are floor/water times 100, as the server counts, for example " 350/320".
            // Water that is absent prints as 0, a floor that is absent as "-".
            line += floor ? fmt::format(" {:.0f}/{:.0f}", floor->y * 100, water.value_or(0) * 100)
                          : " -";
        }
        log::print("[live] профиль {}:{}", text_of(walk.way), line);
    }
}

void tell_state(const World& world) {
    const UserInfo& me = world.service<OwnCharacter>().info;
    log::print(
        "[live] me: name={} level={} class_id={} clan_id={} ally_id={} hero={} noble={} title={} "
        "mount_type={} pos={}",
        me.name, me.level, me.class_id, me.clan_id, me.ally_id, me.hero, me.noble, me.title,
        me.mount_type, server_text(world.entities.own.at()));

    std::vector<std::string> lines;
    for (const auto& [obj, item] : inventory(world)) {
        // An equipped item 57 with enchantment 16 and augmentations 1 and 2 reads "57+16 aug1/2*".
        std::string line = std::to_string(item.id);
        if (item.enchant > 0) line += fmt::format("+{}", item.enchant);
        if (item.aug1 != 0) line += fmt::format(" aug{}/{}", item.aug1, item.aug2);
        lines.push_back(line + (item.equipped ? "*" : ""));
    }
    log::print("[live] inv: {}", fmt::join(lines, ", "));

    lines.clear();
    if (const auto* skills = module<SkillsFace>(world))
        for (const SkillEntry& skill : skills->skills())
            lines.push_back(fmt::format("{}/{}", skill.id, skill.level));
    log::print("[live] skills: {}", fmt::join(lines, ", "));

    for (const auto& [obj, state] : world.entities.vis.states)
        if (!state.npc) log::print("[live] vis {}: {}", obj, text_of(state));

    constexpr float NEAR = 15;
    lines.clear();
    for (const auto& [obj, actor] : world.entities.objects()) {
        const float distance = glm::distance(actor->at(), world.entities.own.at());
        if (distance < NEAR)
            lines.push_back(fmt::format("{}[{} npc{}] {:.1f}", actor->info.name, obj,
                                        actor->info.npc_id, distance));
    }
    log::print("[live] рядом: {}", fmt::join(lines, ", "));
}

}  // namespace kv
