/*
 * Walks in a circle through a short list of angles, of which index 0 is straight on. note counts
 * refusals and remembers a detour that got through, while goes_on prolongs only such a one. Both
 * share one count of periods, and at its limit the way is straight again.
 */
#include "hud/detours.h"

#include <array>

namespace kv {
namespace {

constexpr std::array<float, 5> ANGLES{0, 45, -45, 80, -80};
constexpr int BLOCKS = 2, LONGEST = 15;  // periods

}  // namespace

float Detours::angle() const { return ANGLES[static_cast<std::size_t>(now_)]; }

void Detours::note(bool blocked) {
    blocks_ = blocked ? blocks_ + 1 : 0;
    if (!blocked && !straight()) {
        works_ = true;
        good_ = now_;
    }
    if (blocks_ >= BLOCKS)
        next();
    else if (!straight() && ++periods_ >= LONGEST)
        now_ = 0;
}

void Detours::next() {
    // The remembered way is used up when it is tried. With good_ at 3 the order is 0, 3, 4 and 0
    // again.
    if (straight() && good_ != 0) {
        now_ = good_;
        good_ = 0;
    } else {
        now_ = (now_ + 1) % static_cast<int>(ANGLES.size());
    }
    works_ = false;
    blocks_ = periods_ = 0;
}

void Detours::rest() {
    const int good = good_;
    forget();
    good_ = good;
}

bool Detours::goes_on(bool moving) {
    if (straight() || !works_) return false;
    if (++periods_ < LONGEST && moving) return true;
    now_ = 0;
    works_ = false;
    return false;
}

}  // namespace kv
