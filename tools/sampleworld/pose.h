#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/scene/clip.h"

namespace kv::sample {

constexpr float FLOOR = -0.25f;  // under the feet of all figures: they float above their place

// A joint of a skeleton whose bones are not turned at rest: a figure looks along +x, its left side
// lies towards -z.
struct Joint {
    std::string name;
    int parent;
    Vec3 at;          // in the model
    float thick = 0;  // how far its body reaches: nothing sinks into the ground
    Vec3 tip{0};      // where that is, seen from the joint

    float side() const {
        return name.find("_R_") != name.npos ? 1.0f : name.find("_L_") != name.npos ? -1.0f : 0.0f;
    }
};
using Joints = std::vector<Joint>;

// Scaled from the ground up.
Vec3 grown(Vec3 place, float scale);
std::vector<Bone> bones(const Joints& joints, float scale = 1);

// How joints are bent, in degrees: outwards (the trunk: to its right), inwards about the upright
// axis (the trunk: to its left) and forwards and up (the trunk: backwards).
struct Pose {
    std::map<int, Vec3> bends;
    Vec3 move{0};         // of the whole figure
    bool floats = false;  // instead of standing or lying on the ground

    Pose() = default;
    Pose(std::initializer_list<std::pair<const int, Vec3>> list) : bends(list) {}
    Pose moved(Vec3 by) const;

    Pose mixed(const Pose& other, float share) const;
    friend Pose operator|(Pose under, const Pose& over);  // `over` replaces what it names
    friend Pose operator+(Pose a, const Pose& b);         // bends both ways
};

// Poses at rising shares of a clip, gone through smoothly.
struct Moment {
    float at;
    Pose pose;
};
using Motion = std::function<Pose(float)>;  // by the share of the clip, from 0 to 1
Motion through(std::vector<Moment> moments);
float wave(float share, float shift = 0);  // from -1 to 1, once in a share of 1

// Plays the motion on the joints of a skeleton of that scale.
Clip make_clip(const std::string& name, float length, const Motion& motion, const Joints& joints,
               float scale = 1);

}  // namespace kv::sample
