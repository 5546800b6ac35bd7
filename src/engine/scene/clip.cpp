/*
 * Works out what a track gives at a moment, turns curves into short straight ways so that mixing
 * two keys is enough, and keeps clips in the order of their names for a quick search.
 */
#include "engine/scene/clip.h"

#include <algorithm>

#include "engine/base/text.h"

namespace kv {
namespace {

Turn turn_of(Vec4 v) { return {v.w, v.x, v.y, v.z}; }

std::vector<Clip> sorted(std::vector<Clip> clips) {
    std::ranges::stable_sort(clips, {}, &Clip::name);
    return clips;
}

}  // namespace

void Track::apply(float time, JointPlace& place) const {
    // The first key later than the time: at 1.5, keys at 0, 1 and 2 give a = 1, b = 2 and a share
    // of 0.5. Before the first key and after the last, a equals b and that key holds. There must
    // be at least one key.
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

void Track::straighten() {
    constexpr int STEPS = 6;  // from one key to the next
    std::vector<float> new_times{times.front()};
    std::vector<Vec4> new_values{values[1]};
    for (std::size_t key = 1; key < times.size(); ++key) {
        const float start = times[key - 1], length = times[key] - start;
        // Key n has its value at 3n + 1, between its two slopes, which are per second and so are
        // multiplied by the length.
        const Vec4 a = values[3 * key - 2], slope_a = values[3 * key - 1] * length;
        const Vec4 slope_b = values[3 * key] * length, b = values[3 * key + 1];
        for (int i = 1; i <= STEPS; ++i) {
            const float t = static_cast<float>(i) / STEPS, t2 = t * t, t3 = t2 * t;
            new_times.push_back(i < STEPS ? start + length * t : times[key]);
            new_values.push_back(a * (2 * t3 - 3 * t2 + 1) + slope_a * (t3 - 2 * t2 + t) +
                                 b * (3 * t2 - 2 * t3) + slope_b * (t3 - t2));
        }
    }
    times = std::move(new_times);
    values = std::move(new_values);
}

ClipSet::ClipSet(std::vector<std::string> targets, std::vector<Clip> clips)
    : targets(std::move(targets)), clips(sorted(std::move(clips))) {
    // Read from the member, since the parameter has been moved from. Both lists share their
    // indexes.
    for (const Clip& clip : this->clips) low_names_.push_back(text::lower(clip.name));
}

const Clip* ClipSet::find(std::string_view name) const {
    const auto found = std::ranges::lower_bound(clips, name, {}, &Clip::name);
    return found != clips.end() && found->name == name ? &*found : nullptr;
}

}  // namespace kv
