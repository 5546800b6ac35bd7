/*
 * Turns motions, which give a pose for each share of a clip, into keyed tracks for a skeleton.
 * make_clip asks for a pose at even steps, stands the joints up with it and shifts the root so
 * that the lowest body part rests on FLOOR. Only the root carries the scale: bones and make_clip
 * both send its place through grown, so they must be given the same scale.
 */
#include "sampleworld/pose.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kv::sample {
namespace {

// Mirrors a bend for the two sides, then turns about z first, x next and y last. A bend.x of 30
// becomes -30 degrees on the right and stays 30 on the left; bend.y flips on the left instead. The
// trunk, with side 0, keeps both.
Turn turn_of(Vec3 bend, float side) {
    const Vec3 angles =
        glm::radians(Vec3(side > 0 ? -bend.x : bend.x, side < 0 ? -bend.y : bend.y, bend.z));
    return glm::angleAxis(angles.y, Vec3(0, 1, 0)) * glm::angleAxis(angles.x, Vec3(1, 0, 0)) *
           glm::angleAxis(angles.z, Vec3(0, 0, 1));
}

// Where each joint is, and how it is turned.
std::vector<JointPlace> stand(const Joints& joints, const Pose& pose) {
    std::vector<JointPlace> places;
    // Parents must come before their children in the list, since places[parent] is read while the
    // list is still growing.
    for (std::size_t i = 0; i < joints.size(); ++i) {
        const Joint& joint = joints[i];
        const auto bend = pose.bends.find(static_cast<int>(i));
        JointPlace place{joint.at};
        if (bend != pose.bends.end()) place.turn = turn_of(bend->second, joint.side());
        if (joint.parent >= 0) {
            const auto parent = static_cast<std::size_t>(joint.parent);
            place.move = places[parent].move + places[parent].turn * (joint.at - joints[parent].at);
            place.turn = places[parent].turn * place.turn;
        }
        places.push_back(place);
    }
    return places;
}

float lowest(const Joints& joints, const std::vector<JointPlace>& places) {
    // Joints without thickness do not count. If none has any, this huge start value comes back, so
    // a skeleton that stands needs at least one thick joint.
    float least = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < joints.size(); ++i)
        if (joints[i].thick > 0)
            least = std::min(
                least, places[i].move.y + (places[i].turn * joints[i].tip).y - joints[i].thick);
    return least;
}

}  // namespace

Vec3 grown(Vec3 place, float scale) {
    const Vec3 ground(0, FLOOR, 0);
    // FLOOR itself stays put: at scale 2 a height of 0.75 is 1 above it and goes to 1.75.
    return ground + (place - ground) * scale;
}

std::vector<Bone> bones(const Joints& joints, float scale) {
    std::vector<Bone> list;
    for (const Joint& joint : joints) {
        const Vec3 from =
            joint.parent < 0 ? Vec3(0) : joints[static_cast<std::size_t>(joint.parent)].at;
        list.push_back({joint.name, joint.parent, {.move = joint.at - from}});
    }
    // The first joint must be the root. Its children inherit its scale, so their own moves stay
    // unscaled.
    list.front().rest.move = grown(joints.front().at, scale);
    list.front().rest.scale = Vec3(scale);
    return list;
}

Pose Pose::moved(Vec3 by) const {
    Pose pose = *this;
    pose.move += by;
    return pose;
}

Pose Pose::mixed(const Pose& other, float share) const {
    Pose result;
    // A joint that only one pose names counts as unbent in the other: 40 degrees here and nothing
    // there give 30 at a share of 0.25. Whether it floats is not mixed but taken from this pose.
    for (const auto& [joint, bend] : bends) result.bends[joint] += bend * (1 - share);
    for (const auto& [joint, bend] : other.bends) result.bends[joint] += bend * share;
    result.move = glm::mix(move, other.move, share);
    result.floats = floats;
    return result;
}

Pose operator|(Pose under, const Pose& over) {
    for (const auto& [joint, bend] : over.bends) under.bends[joint] = bend;
    under.move += over.move;
    under.floats |= over.floats;
    return under;
}

Pose operator+(Pose a, const Pose& b) {
    for (const auto& [joint, bend] : b.bends) a.bends[joint] += bend;
    a.move += b.move;
    a.floats |= b.floats;
    return a;
}

float wave(float share, float shift) {
    return std::sin((share + shift) * 2 * std::numbers::pi_v<float>);
}

Motion through(std::vector<Moment> moments) {
    return [moments = std::move(moments)](float share) {
        const auto next =
            std::ranges::find_if(moments, [&](const Moment& m) { return m.at >= share; });
        if (next == moments.begin()) return next->pose;
        if (next == moments.end()) return moments.back().pose;
        const Moment& last = next[-1];
        // Never divides by zero: `last` lies before the share and `next` at or after it. Two
        // moments at the same share thus make a jump. The easing below turns a way of 0.25 into
        // about 0.16.
        const float way = (share - last.at) / (next->at - last.at);
        return last.pose.mixed(next->pose, way * way * (3 - 2 * way));
    };
}

Clip make_clip(const std::string& name, float length, const Motion& motion, const Joints& joints,
               float scale) {
    constexpr float STEPS_PER_SECOND = 12;
    // Half a second gives 6 steps and so 7 keys; the shortest clips still get 3.
    const int steps = std::max(2, static_cast<int>(std::ceil(length * STEPS_PER_SECOND)));
    Clip clip{.name = name, .length = length};
    std::vector<float> times;
    Track way{.target = 0, .part = Track::Part::move};
    std::map<int, Track> turns;
    for (int i = 0; i <= steps; ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(steps);
        times.push_back(share * length);
        const Pose pose = motion(share);
        Vec3 move = joints[0].at + pose.move;
        // The joints are stood up without pose.move, so a move upwards still lifts the figure off
        // the ground.
        if (!pose.floats) move.y += FLOOR - lowest(joints, stand(joints, pose));
        way.values.emplace_back(grown(move, scale), 0);
        for (const auto& [joint, bend] : pose.bends) {
            const Turn turn = turn_of(bend, joints[static_cast<std::size_t>(joint)].side());
            Track& track =
                turns.try_emplace(joint, Track{.target = joint, .part = Track::Part::turn})
                    .first->second;
            // A joint may first be bent, or be bent again, at a later step: the steps it missed
            // are filled with no turn, so that value i belongs to time i.
            track.values.resize(static_cast<std::size_t>(i), {0, 0, 0, 1});
            track.values.emplace_back(turn.x, turn.y, turn.z, turn.w);
        }
    }
    for (auto& [joint, track] : turns) {
        track.values.resize(times.size(), {0, 0, 0, 1});
        clip.tracks.push_back(std::move(track));
    }
    clip.tracks.push_back(std::move(way));
    for (Track& track : clip.tracks) {
        const bool still =
            std::ranges::all_of(track.values, [&](Vec4 v) { return v == track.values[0]; });
        // What never changes needs a single key; times and values must stay equally many.
        track.times = still ? std::vector{length} : times;
        if (still) track.values.resize(1);
    }
    return clip;
}

}  // namespace kv::sample
