#pragma once

namespace kv {

// How many effects and particles there may be, by the quality of the graphics and the load of the
// fight, and who has to stand back. What concerns the player counts more: it is `prio`.
class FxBudget {
public:
    static constexpr int MAX_LIVE_FX = 176;  // of every kind
    static constexpr int MAX_EFFECTS = 28, MAX_PARTICLES = 1500;

    int fight_level = 0;
    void set_quality(int quality);  // 0 to 2

    int effect_budget() const;
    int particle_budget() const;
    float cull_distance(bool prio) const;  // from the camera

    // Transient ones are all but those that last until they are stopped.
    struct Counts {
        int live = 0, transient = 0;
        int particles = 0, transient_particles = 0;
    };
    bool over_budget(bool prio, const Counts& counts) const;

    struct Newcomer {
        enum Kind { plain, cast, state } kind = plain;
        bool prio = false;
        bool own = false;  // on the player's character
    };
    enum class Verdict { admitted, needs_room, refused };
    Verdict judge(const Newcomer& newcomer, const Counts& counts) const;

private:
    int quality_effects_ = MAX_EFFECTS, quality_particles_ = MAX_PARTICLES;
    float cull_distance_ = 45;
};

}  // namespace kv
