#pragma once

#include <algorithm>
#include <span>

#include "engine/scene/skeleton.h"

namespace kv {

// How one part of a place changes over time.
struct Track {
    enum class Part : std::uint8_t { move, turn, scale };

    int target = 0;  // in the clip set
    Part part = Part::move;
    bool steps = false;        // no values between the keys
    std::vector<float> times;  // rising
    std::vector<Vec4> values;  // as many; a turn has all four parts

    void apply(float time, JointPlace& place) const;

    // Makes short straight ways of a curve, whose keys have three values each: the slope before,
    // the value itself and the slope after.
    void straighten();
};

struct Clip {
    std::string name;
    float length = 0;  // seconds
    std::vector<Track> tracks;
};

// The clips of one file. All its models share them, so the id may stand for the kind of model.
class ClipSet : public Object {
public:
    ClipSet(std::vector<std::string> targets, std::vector<Clip> clips);

    const std::vector<std::string> targets;  // names of bones or nodes
    const std::vector<Clip> clips;           // in ascending order of their names

    const Clip* find(std::string_view name) const;
    const Clip* first(auto&& fits) const {  // by its name in lower case
        const auto found = std::ranges::find_if(low_names_, fits);
        return found == low_names_.end() ? nullptr : &clips[found - low_names_.begin()];
    }

private:
    std::vector<std::string> low_names_;  // of the clips
};
using ClipSetPtr = std::shared_ptr<const ClipSet>;

}  // namespace kv
