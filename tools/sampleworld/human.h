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

Vec3 body_point(float ahead, float height, float right);

// What cloth covers a part of the body, and how.
struct Cloth {
    Colour main, trim;
    float loose = 0.25f;
    enum Cut : std::uint8_t { plain, belted, armoured, robe } cut = plain;
};

// One sculpture for each sort of garment.
struct Body {
    bool female = false;

    MeshData upper(const Cloth& cloth) const;
    MeshData lower(const Cloth& cloth) const;
    MeshData hands(const Cloth& cloth) const;
    MeshData feet(const Cloth& cloth) const;
    MeshData head(float ears = 1) const;  // white, for a picture of a face
    MeshData hair(int style, bool under_hat) const;
};
inline constexpr int HAIR_STYLES = 5;

}  // namespace kv::sample
