/*
 * Holds back a cast's shots until they may fly. begin() opens a cast and voids the caster's
 * earlier one, wait() stores the shots, and launch() or the timer from wait() lets them go through
 * release(). They go once, whichever comes first.
 */
#include "effects/pending_casts.h"

#include <algorithm>

#include "engine/base/tree.h"

namespace kv {

CastKey PendingCasts::begin(const Actor& caster, int hit_ms) {
    constexpr std::size_t MANY = 128;
    // Past 128 entries, those of vanished casters with nothing to release are dropped.
    if (casts_.size() > MANY)
        std::erase_if(casts_, [](const auto& entry) {
            return !entry.second.release && !Object::find(entry.first);
        });
    const std::int64_t due_ms = host_.tree().clock().ms() + std::max(hit_ms, 0);
    // Replacing the entry destroys the old mark, which makes every earlier key of this caster
    // void.
    Cast& cast = casts_[caster.id()] = {std::make_shared<char>(), due_ms};
    return {caster.id(), cast.mark};
}

void PendingCasts::wait(const CastKey& cast, std::int32_t skill, Release release) {
    constexpr double GRACE = 0.3;  // seconds
    Cast& waiting = casts_[cast.caster];
    waiting.release = std::move(release);
    waiting.skill = skill;
    const std::int64_t left = waiting.due_ms - host_.tree().clock().ms();
    // The fallback fires 0.3 seconds after the due time, with no targets.
    host_.after(static_cast<double>(left) / 1000 + GRACE,
                [this, cast] { this->release(cast, {}); });
}

bool PendingCasts::is_casting(const Actor& caster) const {
    const auto found = casts_.find(caster.id());
    return found != casts_.end() &&
           (found->second.release || host_.tree().clock().ms() < found->second.due_ms);
}

void PendingCasts::launch(const Actor& caster, std::int32_t skill, const Targets& targets) {
    constexpr std::int64_t EARLY_MS = 600;
    const auto found = casts_.find(caster.id());
    if (found == casts_.end() || !found->second.release || found->second.skill != skill) return;
    const CastKey cast{caster.id(), found->second.mark};
    const std::int64_t left = found->second.due_ms - host_.tree().clock().ms();
    // Word that comes 500 ms early releases at once; 1000 ms early, it waits out that second.
    if (left <= EARLY_MS) return release(cast, targets);
    host_.after(static_cast<double>(left) / 1000,
                [this, cast, targets] { release(cast, targets); });
}

void PendingCasts::release(const CastKey& cast, const Targets& targets) {
    if (cast.is_void()) return;
    // Taken out before the call, so a later timer finds nothing to run.
    if (const Release shots = std::exchange(casts_[cast.caster].release, nullptr)) shots(targets);
}

}  // namespace kv
