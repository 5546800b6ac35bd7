#pragma once

#include "sampleworld/glb.h"
#include "sampleworld/pose.h"
#include "sampleworld/sculpture.h"

// The shape of people. Lengths are in hundredths of a scene unit, heights from the sole: a grown-up
// stands 52 high.
namespace kv::sample {

enum HumanJoint : std::uint8_t {
    HIPS,
    PELVIS,
    SPINE,
    CHEST,
    NECK,
    HEAD,
    L_CLAVICLE,
    L_ARM,
    L_FOREARM,
    L_HAND,
    L_THIGH,
    L_CALF,
    L_FOOT,
    R_CLAVICLE,
    R_ARM,
    R_FOREARM,
    R_HAND,
    R_THIGH,
    R_CALF,
    R_FOOT
};

extern const Joints HUMAN;

// How deep, long and broad a people is beside the humans, whose clothes fit all.
struct Build {
    Vec3 trunk{1}, head{1}, arms{1}, hands{1}, legs{1}, feet{1};
    float scale = 1;  // of all

    Vec3 at(int joint) const;
    Joints joints() const;                     // without the scale
    std::vector<Transform3> to_bones() const;  // from a human's mesh of that scale
};

Vec3 body_point(float ahead, float height, float right);

// What cloth covers a part of the body, and how.
struct Cloth {
    Stuff main, trim;
    float loose = 0.25f;
    // What is drawn has its belt and borders on a picture, and long ones have a skirt.
    enum Cut : std::uint8_t { plain, belted, armoured, robe, drawn } cut = plain;
    Stuff limbs = main, skirt = main;
    float length = cut == belted ? 9 : cut == robe ? 24 : 0;  // of the skirt
};

// One sculpture for each sort of garment.
struct Body {
    bool female = false;

    // `more` adds what hangs on the trunk.
    MeshData upper(const Cloth& cloth, const std::function<void(Sculpture&)>& more = {}) const;
    MeshData lower(const Cloth& cloth) const;
    MeshData hands(const Cloth& cloth) const;
    MeshData feet(const Cloth& cloth) const;
};

}  // namespace kv::sample
