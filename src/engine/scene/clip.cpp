#include "engine/scene/clip.h"

#include <algorithm>

namespace kv {
namespace {

Turn turn_of(Vec4 v) { return {v.w, v.x, v.y, v.z}; }

std::vector<Clip> sorted(std::vector<Clip> clips) {
    std::ranges::stable_sort(clips, {}, &Clip::name);
    return clips;
}

}  // namespace

void Track::apply(float time, JointPlace& place) const {
    const std::size_t after = std::ranges::upper_bound(times, time) - times.begin();
    const std::size_t a = after > 0 ? after - 1 : 0, b = std::min(after, times.size() - 1);
    const float share = a == b || steps ? 0 : (time - times[a]) / (times[b] - times[a]);
    switch (part) {
        case Part::move:
            place.move = glm::mix(values[a], values[b], share);
            break;
        case Part::scale:
            place.scale = glm::mix(values[a], values[b], share);
            break;
        case Part::turn:
            place.turn = mixed(turn_of(values[a]), turn_of(values[b]), share);
            break;
    }
}

ClipSet::ClipSet(std::vector<std::string> targets, std::vector<Clip> clips)
    : targets(std::move(targets)), clips(sorted(std::move(clips))) {}

const Clip* ClipSet::find(std::string_view name) const {
    const auto found = std::ranges::lower_bound(clips, name, {}, &Clip::name);
    return found != clips.end() && found->name == name ? &*found : nullptr;
}

}  // namespace kv
