#pragma once

#include <functional>

#include "engine/base/bytes.h"
#include "engine/base/colour.h"
#include "engine/render/mesh.h"

// Heads, and the pictures that lie on them.
namespace kv::sample {

// What stands out more or less than on a man of the humans, who has 1 of all.
struct Skull {
    float brow = 1, nose = 1, nose_width = 1, cheeks = 1, lips = 1, jaw = 1, chin = 1;
    float length = 0;   // of the face, beside the usual one
    float ears = 0.5f;  // their length
    float neck = 1;
    bool tusks = false, bearded = false;
};

// What is painted on it. Sizes of eyes are in 64ths of the picture.
struct Countenance {
    float eye_width = 4.6f, eye_height = 3.4f;
    float slant = 0;  // how much higher the outer corners are
    float brows = 1;  // their thickness
    const char* eyes[5];
    Colour lips;
};

MeshData head(const Skull& skull);  // white, for a picture of a face

enum Haircut : std::uint8_t {
    WAVES,
    PARTED,
    TAIL,
    LONG,
    KNOT,
    BOB,
    PLAITS,
    CREST,       // on a shaven head
    ROPES,       // thick and twisted
    SWEPT,       // back behind the ears
    ELVEN,       // the same, with thin plaits
    CROWN_TAIL,  // from the top of the head
    FRINGE       // around a bald one
};
MeshData hair(const Skull& skull, Haircut cut, bool under_hat);

// Around the place of the head, in hundredths of a scene unit: an eye is at a height of 47.
inline constexpr float HEAD_SIZE = 1.14f;  // larger than life: faces are seen from afar
Vec3 head_point(Vec3 at);
void set_head_coordinates(MeshData& mesh, const std::function<Vec2(Vec3)>& place);

// As PNG.
inline constexpr int FACES = 4;  // to choose from, beside the usual one
Bytes face_picture(const Countenance& looks, Colour skin, bool female, int face);
Bytes hair_picture(Colour colour);

}  // namespace kv::sample
