/*
 * Sorts players and hovering NPCs into shown, lite, hidden or chest, and separately tunes how many
 * figures may move. judge first settles who is out of range, then hands out places by rank to
 * moving figures, sellers and newcomers; a later step may overrule an earlier one in the map it
 * returns. Passes depend on each other through Member::last, which the caller supplies, and
 * waiting_, which is kept here. adapt cuts live_ under load and raises it in steps towards
 * ceiling_, which itself recovers more slowly.
 */
#include "world/crowd_rules.h"

#include <algorithm>

namespace kv {
namespace {

constexpr float HYSTERESIS = 1.44f;  // of squared distances
// adapt adds this once per call instead of measuring time, so it must match the rate of the calls:
// 2 seconds of load are four calls.
constexpr double PASS_S = 0.5;
constexpr std::array LIVE_MIN{6, 10, 16}, LIVE_MAX{40, 80, 150}, LIVE_STEP{2, 4, 8};

// Whoever was lost must come nearer than where that happened.
bool beyond(float distance, float radius, bool lost) {
    // The distance comes squared, the radius does not. With radius 12 somebody is lost beyond 144
    // and returns at 100, that is, 10 units away.
    return radius > 0 && distance > radius * radius / (lost ? HYSTERESIS : 1);
}

// Points into the vector given to judge, so it must not outlive that call.
struct Ranked {
    float rank;
    const CrowdRules::Member* member;
};

}  // namespace

bool CrowdRules::waits(std::int32_t obj) const { return std::ranges::count(waiting_, obj) > 0; }

std::map<std::int32_t, CrowdLevel> CrowdRules::judge(const std::vector<Member>& members,
                                                     const Limits& limits) {
    constexpr int PROMOTE = 2, KEEP_EXTRA = 30, CROWDED = 30;
    constexpr float FLOATS_NEAR = 9;  // squared
    std::map<std::int32_t, CrowdLevel> levels;
    std::vector<Ranked> shown, sellers, newcomers;
    int around = 0;
    unseen_ = 0;
    for (const Member& member : members) {
        if (member.floats) continue;
        ++around;
        const bool waited = waits(member.obj);
        // A newcomer hidden only to wait his turn is not held to the stricter return distance.
        const bool lost = member.last == CrowdLevel::hidden && !waited;
        const bool far = beyond(member.distance, limits.radius, lost);
        if (far || (!member.in_view && beyond(member.distance, limits.behind, lost))) {
            unseen_ += !far;
            levels[member.obj] = CrowdLevel::hidden;
            continue;
        }
        const bool as_chest = limits.chests && member.sells;
        const bool is_new = waited || member.last == CrowdLevel::hidden;
        // A limit of 0 still collects newcomers and lets none in; only an absent limit skips this.
        if (limits.newcomers && is_new && !as_chest && !member.dressed)
            newcomers.push_back({member.distance, &member});
        if (member.sells)
            sellers.push_back(
                {member.distance * (member.last == CrowdLevel::hidden ? HYSTERESIS : 1), &member});
        if (as_chest)
            levels[member.obj] = CrowdLevel::chest;
        else
            shown.push_back(
                {member.distance * (member.last == CrowdLevel::shown ? 1 : HYSTERESIS), &member});
    }
    players_ = static_cast<int>(shown.size());

    if (limits.live > 0 && players_ > limits.live) {
        std::ranges::sort(shown, {}, &Ranked::rank);
        int promoted = 0;
        for (int i = 0; i < players_; ++i) {
            const Member& member = *shown[i].member;
            const bool was_lite = member.last == CrowdLevel::lite;
            const bool near = i < limits.live;
            const bool kept = i < limits.live + std::min(limits.live, KEEP_EXTRA) &&
                              member.last == CrowdLevel::shown && member.dressed;
            // At most two lite figures per pass regain a place among the nearest. Behind them,
            // dressed figures keep moving within a margin: with a limit of 10, ranks 10 to 19 stay
            // if they were shown.
            if (near ? was_lite && ++promoted > PROMOTE : !kept)
                levels[member.obj] = CrowdLevel::lite;
        }
    }
    if (limits.sellers > 0 && static_cast<int>(sellers.size()) > limits.sellers) {
        std::ranges::sort(sellers, {}, &Ranked::rank);
        for (std::size_t i = limits.sellers; i < sellers.size(); ++i)
            levels[sellers[i].member->obj] = CrowdLevel::hidden;
    }
    if (limits.hide_floating && around > CROWDED)
        for (const Member& member : members)
            if (member.floats &&
                member.distance > FLOATS_NEAR * (member.last == CrowdLevel::shown ? HYSTERESIS : 1))
                levels[member.obj] = CrowdLevel::hidden;

    // Cleared only now, because waits() reads the previous pass's list in the loop above.
    waiting_.clear();
    newcomers_ = static_cast<int>(newcomers.size());
    std::ranges::sort(newcomers, {}, &Ranked::rank);
    int revealed = 0;
    // Newcomers already made lite or hidden use up no turn.
    for (const auto& [rank, member] : newcomers)
        if (!levels.contains(member->obj) && ++revealed > *limits.newcomers) {
            levels[member->obj] = CrowdLevel::hidden;
            waiting_.push_back(member->obj);
        }
    return levels;
}

// --- how many may move ---

int CrowdRules::most_live(bool lean) const {
    return lean ? std::max(by_tier(LIVE_MIN), by_tier(LIVE_MAX) / 2) : by_tier(LIVE_MAX);
}

// Raising by whole steps meets each such window once: with step 4, 14 and 18 are not round, 22 is.
bool CrowdRules::is_round() const { return live_ == ceiling_ || live_ % 20 < by_tier(LIVE_STEP); }

void CrowdRules::reset() {
    live_ = by_tier(LIVE_MIN);
    ceiling_ = most_live(false);
    raise_s_ = drop_s_ = regrow_s_ = 0;
}

void CrowdRules::adapt(int wanted, int load, bool memory_low, bool lean, bool smooth) {
    constexpr double RAISE_S = 4, DROP_S = 2, REGROW_S = 60;
    const int least = by_tier(LIVE_MIN), top = most_live(lean), step = by_tier(LIVE_STEP);
    if (ceiling_ >= top) {
        ceiling_ = top;
        regrow_s_ = 0;
    } else if ((regrow_s_ += PASS_S) >= REGROW_S) {
        regrow_s_ = 0;
        ceiling_ = std::min(top, ceiling_ + step);
    }
    if (memory_low) {
        raise_s_ = 0;
        // The count held before the shortage becomes the ceiling, so the later climb stops there
        // at first.
        ceiling_ = std::max(least, std::min(ceiling_, live_));
        live_ = least;
    } else if (load > 0) {
        raise_s_ = 0;
        drop_s_ += PASS_S;
        if (drop_s_ < DROP_S || live_ <= least) return;
        drop_s_ = regrow_s_ = 0;
        // At 40 with step 4 the ceiling becomes 36 and the limit 26, so the climb back ends below
        // the count that was too much.
        ceiling_ = std::max(least, live_ - step);
        live_ = std::max(least, live_ * 2 / 3);
    } else {
        drop_s_ = 0;
        // One unsuitable call restarts the wait, so a raise needs four unbroken seconds.
        if (!smooth || wanted <= live_ || live_ >= ceiling_) {
            raise_s_ = 0;
        } else if ((raise_s_ += PASS_S) >= RAISE_S) {
            raise_s_ = 0;
            live_ = std::min(ceiling_, live_ + step);
        }
    }
}

}  // namespace kv
