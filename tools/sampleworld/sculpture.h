#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "engine/render/mesh.h"
#include "sampleworld/stuff.h"

namespace kv::sample {

// A cross-section of something long, tied to one bone or partly to a second one.
struct Ring {
    Vec3 at;
    Vec2 half;  // its depth (x) and its width (z), halved
    Stuff colour;
    int bone = 0, next = 0;
    float share = 0;  // of the next bone
};

// Grows a mesh from simple bodies. What is set here holds for all that is added later.
class Sculpture {
public:
    std::string surface = "paint";
    Stuff colour;
    const Grain* hide = nullptr;  // lies on all that has no grain of its own
    Transform3 place;
    std::function<Vec3(Vec3)> bend;  // moves each corner before
    int bone = 0;
    // In place of the bones above: by the place in the model.
    struct Tie {
        std::array<std::uint8_t, 4> bones;
        Vec4 shares;
    };
    std::function<Tie(Vec3)> ties;

    // A flat face, its corners counter-clockwise for who looks at it.
    void face(const std::vector<Vec3>& corners);
    // The same as a board: as thick behind the face.
    void board(const std::vector<Vec3>& corners, float thick);
    // The top may be narrower or wider than the bottom.
    void box(Vec3 least, Vec3 most, Vec2 top = {1, 1});
    // An upright wedge like a roof: its ridge runs along x above the middle.
    void ridge(Vec3 least, Vec3 most);
    // Smooth along a way of rings, with closed ends. The colours are those of the rings.
    struct Tube {
        std::uint32_t first;  // its first corner
        int columns;          // of them in each ring
    };
    Tube tube(const std::vector<Ring>& rings, int sides = 8);
    // Smoothly out of a hole in the side of a tube, whose edge takes the place of the first ring.
    struct Hole {
        int ring, side;  // where it begins
        int high, wide;  // in rings and sides
    };
    void branch(const Tube& from, const Hole& hole, const std::vector<Ring>& rings);
    // Of one colour from end to end.
    void rod(Vec3 from, Vec3 to, float thick, float thin, int sides = 6);
    // Rounded and more or less rugged, each time in its own way.
    void lump(Vec3 centre, Vec3 half, float rugged, std::uint32_t seed, int sides = 8);

    std::size_t corners() const { return mesh_.positions.size(); }

    // A leaf or blade of `colour`, which turns into another one at its tip. It is seen from both
    // sides and lit like the ground on which it grows.
    void leaf(Vec3 foot, Vec3 middle, Vec3 tip, float wide, const Stuff& end);
    // The same as one triangle, for those that stand close together.
    void blade(Vec3 foot, Vec3 tip, float wide, const Stuff& end);
    // Five petals around a heart of `colour`, seen from above. `aside` and `ahead` reach to their
    // tips.
    void blossom(Vec3 heart, Vec3 aside, Vec3 ahead, const Stuff& petals);

    // Gives every triangle its own flat colour and edges.
    void facet();

    // With gentle shadows below. `tied`: it follows bones.
    MeshData finish(bool tied = false);

private:
    std::uint32_t corner(Vec3 at, Vec3 normal, Vec2 on_picture, const Ring& ring);
    // Begins at the corners of `root` if there are any.
    Tube grow(const std::vector<Ring>& rings, int sides, std::vector<std::uint32_t> root);
    std::vector<std::uint32_t>& indices();

    MeshData mesh_;
    std::vector<std::array<std::uint32_t, 2>> joined_;  // corners of two parts in one place
    bool grained_ = false;                              // something of it
};

}  // namespace kv::sample
