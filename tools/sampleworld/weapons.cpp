/*
 * Builds the models of weapons, tools and shields out of rods, boxes, lumps and flat faces.
 * WEAPON_KINDS ties the icon of an item to one shape function, which gets a Sculpture to add to
 * and the GradeLook that supplies most of the colours. Colour, surface and place are state of the
 * Sculpture that holds for whatever is added next, so the order of assignments and calls matters.
 * A function that switches the surface to blade puts it back to paint, so that the next part does
 * not inherit it.
 */
#include <fmt/format.h>

#include <algorithm>
#include <numbers>

#include "engine/scene/turns.h"
#include "sampleworld/sculpture.h"
#include "sampleworld/wardrobe.h"

namespace kv::sample {
namespace {

// All weapons lie along x, their grip at the origin and the edge below.

// A blade from hilt to point, with a ridge along its middle.
void add_blade(Sculpture& shape, float from, float to, float wide, Colour metal, float curve = 0) {
    // The cuts fall at shares 0, 0.2, 0.4, 0.6, 0.8 and 1, where half gives 1, 0.95, 0.9, 0.85,
    // 0.64 and 0 times wide.
    constexpr int PARTS = 5;
    // The bend grows with the square of the share, so the blade leaves the hilt straight and has
    // dropped by the whole of curve at the point.
    const auto middle = [&](float share) {
        return Vec3(std::lerp(from, to, share), -curve * share * share, 0);
    };
    // Measured from the middle to one edge: the sword's 0.018 makes a blade 0.036 across at the
    // hilt.
    const auto half = [&](float share) {
        return wide * (share < 0.75f ? 1 - share * 0.25f : (1 - share) * 3.2f);
    };
    shape.surface = "blade";
    for (int i = 0; i < PARTS; ++i) {
        const float a = static_cast<float>(i) / PARTS, b = static_cast<float>(i + 1) / PARTS;
        const Vec3 start = middle(a), end = middle(b);
        for (const float side : {1.0f, -1.0f}) {
            const Vec3 out(0, 0, side * wide * 0.28f);
            for (const float edge : {1.0f, -1.0f}) {
                // Facets diagonally opposite share a tone and neighbours differ, which makes the
                // ridge stand out.
                const float lit = side * edge > 0 ? 1.05f : 0.88f;
                shape.colour = metal * Colour{lit, lit, lit, 1};
                const Vec3 up(0, edge, 0);
                // In the last part b is exactly 1, so both the thickness and the width vanish and
                // all four facets meet in one point.
                std::vector<Vec3> corners{start + out, end + out * (b < 1 ? 1.0f : 0.0f),
                                          end + up * half(b), start + up * half(a)};
                // Mirroring a facet turns the order of its corners round; reversing two of the
                // four keeps the same winding for all.
                if (side * edge < 0) std::ranges::reverse(corners);
                shape.face(corners);
            }
        }
    }
    shape.surface = "paint";
}

// The grip reaches from -back to front, and guard is half the length of the crosspiece. A guard of
// 0 leaves out both crosspiece and gem, as for the mace and the orb. The colour is that of the gem
// on return, so whatever follows has to set its own.
void add_hilt(Sculpture& shape, const GradeLook& look, float back, float front, float guard) {
    shape.colour = look.grip;
    shape.rod({-back, 0, 0}, {front, 0, 0}, 0.0095f, 0.0085f);
    shape.colour = look.trim;
    shape.lump({-back - 0.008f, 0, 0}, Vec3(0.015f), 0, 0, 6);
    if (guard > 0) shape.box({front, -guard, -0.01f}, {front + 0.014f, guard, 0.01f});
    shape.colour = look.gem;
    if (guard > 0) shape.lump({front + 0.007f, 0, 0}, Vec3(0.011f, 0.011f, 0.016f), 0, 0, 6);
}

void sword(Sculpture& shape, const GradeLook& look) {
    add_hilt(shape, look, 0.035f, 0.03f, 0.045f);
    // No face closes the near end of a blade, so it starts inside the guard, which here spans 0.03
    // to 0.044 along x.
    add_blade(shape, 0.04f, 0.34f, 0.018f, look.metal);
}
void greatsword(Sculpture& shape, const GradeLook& look) {
    add_hilt(shape, look, 0.09f, 0.035f, 0.065f);
    add_blade(shape, 0.045f, 0.52f, 0.026f, look.metal);
}
void dagger(Sculpture& shape, const GradeLook& look) {
    add_hilt(shape, look, 0.03f, 0.025f, 0.025f);
    add_blade(shape, 0.035f, 0.19f, 0.014f, look.metal, 0.012f);
}
void mace(Sculpture& shape, const GradeLook& look) {
    add_hilt(shape, look, 0.05f, 0.2f, 0);
    shape.colour = look.metal;
    shape.surface = "blade";
    shape.lump({0.235f, 0, 0}, {0.045f, 0.038f, 0.038f}, 0, 0, 8);
    for (int i = 0; i < 6; ++i) {
        // Six spikes, 60 degrees apart around the shaft.
        const float turn = static_cast<float>(i) * std::numbers::pi_v<float> / 3;
        const Vec3 out(0, std::cos(turn), std::sin(turn));
        shape.rod(Vec3(0.235f, 0, 0) + out * 0.03f, Vec3(0.24f, 0, 0) + out * 0.062f, 0.014f,
                  0.004f, 4);
    }
    shape.surface = "paint";
}
void staff(Sculpture& shape, const GradeLook& look) {
    shape.colour = look.grip;
    shape.rod({-0.24f, 0, 0}, {0.3f, 0, 0}, 0.009f, 0.011f);
    shape.colour = look.trim;
    // Two mirrored prongs spread to 0.04 off the axis and bend back to 0.022, with the gem between
    // them.
    for (const float side : {1.0f, -1.0f}) {
        shape.rod({0.29f, 0, 0}, {0.36f, side * 0.04f, 0}, 0.009f, 0.007f, 5);
        shape.rod({0.36f, side * 0.04f, 0}, {0.42f, side * 0.022f, 0}, 0.007f, 0.003f, 5);
    }
    shape.colour = look.gem;
    shape.surface = "blade";
    shape.lump({0.365f, 0, 0}, Vec3(0.026f), 0, 0, 8);
    shape.surface = "paint";
}
void spear(Sculpture& shape, const GradeLook& look) {
    shape.colour = look.grip;
    shape.rod({-0.3f, 0, 0}, {0.38f, 0, 0}, 0.008f, 0.008f);
    shape.colour = look.trim;
    shape.rod({0.36f, 0, 0}, {0.4f, 0, 0}, 0.014f, 0.011f);
    add_blade(shape, 0.4f, 0.53f, 0.026f, look.metal);
}
void fists(Sculpture& shape, const GradeLook& look) {
    shape.colour = look.trim;
    shape.box({-0.016f, -0.025f, -0.02f}, {0.022f, 0.004f, 0.02f});
    for (const float z : {-0.013f, 0.0f, 0.013f}) {
        // The plate is added before place changes, so it stays put. The claws share one turn and
        // differ only in their shift along z, which keeps them parallel.
        shape.place = Transform3::moved({0, 0, z}) * Transform3{turned(0, 0, -1.2f), {}};
        add_blade(shape, 0.015f, 0.1f, 0.007f, look.metal, 0.012f);
    }
    // Without this, parts added to the same sculpture later would be moved like the last claw.
    shape.place = {};
}
// Its string is on the side of the archer.
void bow(Sculpture& shape, const GradeLook& look) {
    // Both limbs are one drawing mirrored in x. Each piece starts where the one before it ends, so
    // a joint has to be moved in both calls.
    for (const float side : {1.0f, -1.0f}) {
        const auto at = [&](float x, float y) { return Vec3(side * x, y, 0); };
        shape.colour = look.grip;
        shape.rod(at(0, 0), at(0.05f, -0.006f), 0.011f, 0.01f);
        shape.colour = look.metal;
        shape.surface = "blade";
        shape.rod(at(0.05f, -0.006f), at(0.16f, 0.006f), 0.01f, 0.008f);
        shape.rod(at(0.16f, 0.006f), at(0.25f, 0.055f), 0.008f, 0.005f);
        shape.surface = "paint";
        shape.colour = look.trim;
        shape.rod(at(0.25f, 0.055f), at(0.275f, 0.05f), 0.006f, 0.003f);
        shape.colour = Colour::hex(0xEDE6D6);
        // Half of the string: the halves meet at y 0.06 above the grip, and the outer end lies
        // within the tip, which begins at 0.25.
        shape.rod(at(0, 0.06f), at(0.255f, 0.055f), 0.0015f, 0.0015f, 3);
    }
}
void orb(Sculpture& shape, const GradeLook& look) {
    add_hilt(shape, look, 0.02f, 0.03f, 0);
    shape.colour = look.trim;
    shape.rod({0.03f, 0, 0}, {0.055f, 0, 0}, 0.012f, 0.03f, 8);
    shape.colour = look.gem;
    shape.surface = "blade";
    shape.lump({0.09f, 0, 0}, Vec3(0.04f), 0, 0, 10);
    shape.surface = "paint";
}
void rod(Sculpture& shape, const GradeLook& look) {
    shape.colour = look.grip;
    shape.rod({-0.1f, 0, 0}, {0.15f, 0, 0}, 0.009f, 0.007f);
    // A fixed colour, so this part looks alike in all grades.
    shape.colour = Colour::hex(0xB59A62);
    shape.rod({0.15f, 0, 0}, {0.42f, 0.012f, 0}, 0.006f, 0.004f, 5);
    shape.rod({0.42f, 0.012f, 0}, {0.66f, -0.02f, 0}, 0.004f, 0.002f, 5);
    shape.colour = look.trim;
    shape.rod({0.06f, -0.012f, -0.014f}, {0.06f, -0.012f, 0.014f}, 0.017f, 0.017f, 8);
}
// On the left arm: its face looks away from the body.
void shield(Sculpture& shape, const GradeLook& look) {
    // The thickness goes towards negative z, away from the body, and the front is a little smaller
    // than the back.
    const auto disc = [&](float size, float z, float thick, Colour colour) {
        shape.colour = colour;
        shape.rod({0, 0.03f, z}, {0, 0.03f, z - thick}, size, size * 0.93f, 14);
    };
    // Each disc starts inside the one before, so no gap opens: the trim ends at -0.042 and the
    // cloth starts at -0.038. Each is also smaller, which leaves a ring of the lower one in sight.
    disc(0.115f, -0.028f, 0.014f, look.trim);
    disc(0.1f, -0.038f, 0.01f, look.cloth);
    disc(0.034f, -0.044f, 0.02f, look.metal);
    shape.colour = look.metal;
    for (int i = 0; i < 8; ++i) {
        // The half step puts the first stud at 22.5 degrees. All sit on the front of the trim at z
        // -0.042, in the ring between the cloth's 0.1 and the trim's 0.107.
        const float turn = (static_cast<float>(i) + 0.5f) * std::numbers::pi_v<float> / 4;
        shape.lump({std::cos(turn) * 0.104f, 0.03f + std::sin(turn) * 0.104f, -0.042f},
                   Vec3(0.008f), 0, 0, 5);
    }
}

}  // namespace

// From nothing to the rarest.
const std::array<GradeLook, 8> GRADE_LOOKS{{
    {"", Colour::hex(0xA8ACB0), Colour::hex(0x8A6B4A), Colour::hex(0x6B4E38), Colour::hex(0x8E6F52),
     Colour::hex(0xB5A184)},
    {"d", Colour::hex(0xB8BEC4), Colour::hex(0xA98552), Colour::hex(0x5A4436),
     Colour::hex(0x7FA08A), Colour::hex(0x7C8C66)},
    {"c", Colour::hex(0xC6CCD2), Colour::hex(0xC29A55), Colour::hex(0x46505C),
     Colour::hex(0x5E9FC4), Colour::hex(0x5F7F9C)},
    {"b", Colour::hex(0xC9D6DC), Colour::hex(0xD9B25C), Colour::hex(0x3F4A3E),
     Colour::hex(0x63B57C), Colour::hex(0x4F7F62)},
    {"a", Colour::hex(0xE0D9CC), Colour::hex(0xE0B452), Colour::hex(0x4A2E30),
     Colour::hex(0xD0605C), Colour::hex(0x9C4A4A)},
    {"s", Colour::hex(0xD8E6EE), Colour::hex(0xE9EDF0), Colour::hex(0x33485A),
     Colour::hex(0x6FD0D8), Colour::hex(0xD9DCD4)},
    {"s80", Colour::hex(0xC9BEE6), Colour::hex(0xD5D8E4), Colour::hex(0x3E3358),
     Colour::hex(0xB58AEA), Colour::hex(0x6A5A94)},
    {"s84", Colour::hex(0xF2DFB0), Colour::hex(0xF0C060), Colour::hex(0x2C2E44),
     Colour::hex(0xFFB45C), Colour::hex(0x39415F)},
}};

// The shape functions are local to this file and are reached through this table. The duals reuse
// the sword, as their 2 hands call for one in each. Being a vector, the table is filled at program
// start, so static initialisers in other files cannot count on it.
const std::vector<WeaponKind> WEAPON_KINDS{
    {"sword", "1HS", sword},     {"greatsword", "2HS", greatsword},
    {"mace", "1HS", mace},       {"staff", "2HS", staff},
    {"dagger", "1HS", dagger},   {"spear", "Pole", spear},
    {"fists", "Fist", fists, 2}, {"bow", "Bow", bow, -1},
    {"orb", "1HS", orb},         {"duals", "Dual", sword, 2},
    {"rod", "2HS", rod},         {"shield", "", shield, -1},
};

}  // namespace kv::sample
