/*
 * Decides whether a new effect may play. set_quality() picks the base limits, fight_level lowers
 * them, and judge() holds the caller's counts against these and the fixed maximums. Nothing is
 * counted here, so the caller has to bring fresh Counts.
 */
#include "effects/fx_budget.h"

#include <algorithm>
#include <array>

namespace kv {
namespace {

struct Quality {
    int effects, particles;
    float cull_distance;
};
constexpr std::array<Quality, 3> QUALITIES{{{12, 500, 25}, {20, 1000, 35}, {28, 1500, 45}}};

// By the level of the fight, in percent.
constexpr std::array COUNT_SHARES{100, 60, 35};
// fight_level is the index into both arrays and is not clamped, so it must stay within 0 to 2.
constexpr std::array CULL_FACTORS{1.0f, 0.8f, 0.6f};

constexpr int MIN_EFFECTS = 6;

int for_others(int budget) { return budget * 3 / 4; }

}  // namespace

void FxBudget::set_quality(int quality) {
    const Quality& chosen = QUALITIES[std::clamp(quality, 0, 2)];
    quality_effects_ = chosen.effects;
    quality_particles_ = chosen.particles;
    cull_distance_ = chosen.cull_distance;
}

int FxBudget::effect_budget() const {
    // The lowest quality in the hardest fight would give 12 * 35 / 100 = 4, which the minimum
    // raises to 6.
    return std::max(MIN_EFFECTS, quality_effects_ * COUNT_SHARES[fight_level] / 100);
}
int FxBudget::particle_budget() const {
    return quality_particles_ * COUNT_SHARES[fight_level] / 100;
}
float FxBudget::cull_distance(bool prio) const {
    return cull_distance_ * (prio ? 1 : CULL_FACTORS[fight_level]);
}

bool FxBudget::over_budget(bool prio, const Counts& counts) const {
    const int particles = particle_budget(), effects = effect_budget();
    return counts.transient_particles >= (prio ? particles : for_others(particles)) ||
           counts.transient >= (prio ? effects : for_others(effects));
}

FxBudget::Verdict FxBudget::judge(const Newcomer& newcomer, const Counts& counts) const {
    const bool plain = newcomer.kind == Newcomer::plain;
    // At level 1 with 20 effects the budget is 12, so plain newcomers are refused from 6 transient
    // ones on.
    if (plain && !newcomer.prio &&
        (fight_level == 2 || (fight_level == 1 && 2 * counts.transient >= effect_budget())))
        return Verdict::refused;
    // A state is held back only by the limit on live effects.
    const bool full = counts.live >= MAX_LIVE_FX ||
                      (newcomer.kind != Newcomer::state &&
                       (counts.particles >= MAX_PARTICLES || counts.transient >= MAX_EFFECTS ||
                        over_budget(newcomer.prio, counts)));
    if (!full) return Verdict::admitted;
    return plain && !newcomer.own ? Verdict::refused : Verdict::needs_room;
}

}  // namespace kv
