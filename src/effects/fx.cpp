/*
 * Answers how far a playing effect has faded, places it by the node it follows, counts its living
 * particles and ends it.
 */
#include "effects/fx.h"

#include <algorithm>
#include <numeric>

#include "core/frame_prof.h"

namespace kv {

Actor* present(const Ref<Actor>& actor) {
    Actor* found = actor.get();
    return found && found->body && found->body->in_tree() ? found : nullptr;
}

float Fx::fade() const {
    // With fade_from 2 and age 2.1 it is 1 - 0.1 / 0.25 = 0.6.
    return fade_from < 0 ? 1 : std::clamp(1 - (age - fade_from) / FADE_TIME, 0.0f, 1.0f);
}

bool Fx::follow_update() {
    if (!follow || !follow->in_tree()) return false;
    const Transform3& place = follow->world_place();
    // The followed node's scale is taken out, so that only its turn and place carry over.
    set_world_place(Transform3{unscaled(place.basis), place.origin} * follow_xf);
    return true;
}

int Fx::particles() const {
    return std::accumulate(
        emitters.begin(), emitters.end(), 0,
        [](int sum, const Emitter& emitter) { return sum + emitter.alive_count(); });
}

void Fx::end() {
    const FrameProf::Section timing(service<FrameProf>(), "fx free");
    free_now();
}

}  // namespace kv
