#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "core/device.h"

namespace kv {

// How much of somebody is shown when there are too many.
enum class CrowdLevel : std::uint8_t {
    shown,
    lite,    // one plain mesh that does not move
    hidden,  // nothing, not even the name
    chest,   // a seller as a chest
};

// Decides that for everybody at once. The nearest stay longest, and whoever is reduced has to come
// a little nearer than where he was lost, so that nobody flickers.
class CrowdRules {
public:
    explicit CrowdRules(Tier tier) : tier_(tier) { reset(); }

    // Somebody as the rules see him. Distances are squared, in scene units, from the player.
    struct Member {
        std::int32_t obj;
        float distance;
        CrowdLevel last = CrowdLevel::shown;
        bool floats = false;  // an NPC that hovers beside its master; others are players
        bool sells = false;
        bool in_view = true;  // or close to it
        bool dressed = true;  // his figure is there
    };

    struct Limits {
        float radius = 0;              // beyond it nobody is shown; 0: no limit
        float behind = 0;              // beyond it nobody is shown who is out of view; 0: no limit
        int live = 0;                  // figures that move; 0: no limit
        int sellers = 0;               // shown at once; 0: no limit
        std::optional<int> newcomers;  // that may appear in this pass; none: no limit
        bool chests = false;
        bool hide_floating = false;  // when players crowd
    };
    // Who is not listed is shown.
    std::map<std::int32_t, CrowdLevel> judge(const std::vector<Member>& members,
                                             const Limits& limits);
    int players() const { return players_; }      // that competed to be shown
    int newcomers() const { return newcomers_; }  // that may have appeared
    int unseen() const { return unseen_; }        // hidden because they are out of view
    int waiting() const { return static_cast<int>(waiting_.size()); }  // newcomers, for their turn
    bool waits(std::int32_t obj) const;

    // The most figures that move, as frames allow. Twice a second.
    void adapt(int wanted, int load, bool memory_low, bool lean, bool smooth);
    void reset();
    int live_limit() const { return live_; }
    bool is_round() const;  // the limit: at its most, or near another 20

    template <class T>
    T by_tier(const std::array<T, 3>& values) const {
        return values[static_cast<int>(tier_)];
    }

private:
    int most_live(bool lean) const;

    const Tier tier_;
    int players_ = 0, newcomers_ = 0, unseen_ = 0;
    std::vector<std::int32_t> waiting_;
    int live_ = 0, ceiling_ = 0;
    double raise_s_ = 0, drop_s_ = 0, regrow_s_ = 0;
};

}  // namespace kv
