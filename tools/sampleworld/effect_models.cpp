/*
 * Builds small effect models in code and hands them back as finished bytes or as a map of values.
 * Each solid is put together in a Sculpture, then goes through model, which lays a shaded picture
 * round it and writes it as a GLB; effect_models gathers the results under their paths. The wall
 * of light takes another way: light_wall works out the corners for every frame itself and returns
 * them with one shared set of picture coordinates and triangles. Nothing is kept between calls, so
 * each call builds its models anew.
 */
#include <cmath>
#include <numbers>

#include "engine/files/image_codec.h"
#include "sampleworld/effects.h"
#include "sampleworld/glb.h"
#include "sampleworld/sculpture.h"

namespace kv::sample {
namespace {

// One full circle in radians. It turns a share of a circle into an angle in light_wall, and an
// angle from atan2 back into a share in model.
constexpr float TURN = 2 * std::numbers::pi_v<float>;

// The colour of a surface that has one all over, darker towards its lower edge.
Bytes dye(Colour colour) {
    // Sixteen rows give the shading its steps. The columns within a row are all alike, and model
    // relies on that where the picture meets itself behind the shape.
    constexpr int EDGE = 16;
    Image image(EDGE, EDGE);
    // Row 0 keeps the plain colour and row 15 is darkened by 0.35 * 15 / 16, about 0.33, so the
    // full 0.35 is never reached. The cast makes the division a float one.
    for (int y = 0; y < EDGE; ++y)
        image.fill({0, y, EDGE, 1}, colour.darkened(0.35f * static_cast<float>(y) / EDGE));
    return encode_png(image, 6);
}

// Finishes the shape, swaps its picture coordinates for a wrap round the y axis, and paints it in
// one shaded colour. The shape comes in by plain reference because finish is called on it here, so
// callers add all their pieces first.
Bytes model(Sculpture& shape, Colour colour) {
    Model model{.parts = {{"shape", shape.finish()}}};
    // This has to be a reference: the new coordinates must land in the model that write_glb gets,
    // not in a copy.
    auto& mesh = model.parts[0].mesh;
    // The old coordinates must go before new ones are added, since a glTF mesh needs exactly one
    // pair for each position, in the same order. The angle gives u: a point on +z has a quarter
    // turn, so 0.25 + 0.5 = 0.75. Height gives v: 0.25 up is 0, the light top row, and 0.25 down
    // is 1, the dark one; taller shapes run past that range. Triangles that cross the -x side jump
    // between u near 1 and u near 0, which does not show because each row has a single colour.
    mesh.coordinates.clear();
    for (const Vec3 at : mesh.positions)
        mesh.coordinates.push_back({std::atan2(at.z, at.x) / TURN + 0.5f, 0.5f - at.y * 2});
    // Both sides are drawn because the arrow's vanes are single flat faces, which would vanish
    // when seen from behind.
    model.looks["paint"] = {.picture = dye(colour), .two_sided = true};
    return write_glb(model);
}

// The arrow lies along x with its point towards +x, 0.34 long from -0.16 to 0.18. Code that aims
// it has to start from that direction.
Bytes arrow() {
    Sculpture shape;
    shape.rod({-0.16f, 0, 0}, {0.13f, 0, 0}, 0.004f, 0.004f);
    // The head begins where the shaft ends, at 0.13, and is wider there, 0.011 against 0.004,
    // before it narrows to the tip. Move both ends together if the shaft's length changes.
    shape.rod({0.13f, 0, 0}, {0.18f, 0, 0}, 0.011f, 0.001f, 4);
    // Three vanes stand a third of a turn apart round the shaft: -0.5 and 0.87 are the cosine and
    // sine of 120 degrees, rounded. The four corners go round the outline, so swapping the last
    // two would make the vane cross itself. The outer edge sits further back than the root, from
    // -0.12 to -0.17 against -0.09 to -0.16, which sweeps the vane towards the tail.
    for (const Vec3 out : {Vec3(0, 1, 0), Vec3(0, -0.5f, 0.87f), Vec3(0, -0.5f, -0.87f)})
        shape.face({{-0.16f, 0, 0},
                    {-0.09f, 0, 0},
                    Vec3(-0.12f, 0, 0) + out * 0.022f,
                    Vec3(-0.17f, 0, 0) + out * 0.022f});
    return model(shape, Colour::hex(0xE8D7B0));
}

// A five-sided splinter one unit tall, standing on y and centred on the origin.
Bytes shard() {
    Sculpture shape;
    // The two rods meet at y 0.1 with the same radius, 0.2, and the same five sides. Change one
    // without the other and a step or gap opens at the joint.
    shape.rod({0, -0.5f, 0}, {0, 0.1f, 0}, 0.02f, 0.2f, 5);
    shape.rod({0, 0.1f, 0}, {0, 0.5f, 0}, 0.2f, 0.01f, 5);
    shape.facet();
    return model(shape, Colour::hex(0xCFEFFF));
}

Bytes dome() {
    Sculpture shape;
    // All three axes get the same 0.5, so the lump is not stretched in any direction.
    shape.lump(Vec3(0), Vec3(0.5f), 0, 0, 14);
    return model(shape, Colour::hex(0x201C14));
}

// The pointer to a quest lies flat and shows along x: a bed, the needle above it, and a stone in
// its head that turns.
Bytes needle(float grow, float height, Colour colour) {
    // Called twice for one pointer: the bed with grow 1.18 at height 0, and the needle with grow 1
    // at height 0.03. The lift keeps their flat faces out of one plane, where they would flicker
    // through each other.
    Sculpture shape;
    // Grows a point away from a spot near the pointer's middle, not from the origin, so that the
    // bed shows as a rim at both ends. With 1.18 the tip goes from 0.56 to 0.05 + 0.51 * 1.18,
    // about 0.65, and the tail from -0.42 to about -0.50. The flat y then becomes the model's z,
    // which lays the outline down.
    const auto outline = [&](Vec2 at) {
        const Vec2 middle(0.05f, 0);
        const Vec2 grown = middle + (at - middle) * grow;
        return Vec3(grown.x, height, grown.y);
    };
    // The shaft, narrowing from 0.1 to 0.07 either side of the middle line, with its last corner
    // cut into the tail as a notch. Corners go round in the same direction as those of the head
    // below; keep it so when adding any. The board's own 0.05 does not grow with the outline.
    shape.board({outline({-0.42f, 0.1f}), outline({0.08f, 0.07f}), outline({0.08f, -0.07f}),
                 outline({-0.42f, -0.1f}), outline({-0.32f, 0})},
                0.05f);
    // The head: its tip is at 0.56 and its last corner, at 0.16, notches the back edge.
    shape.board({outline({0.08f, 0.24f}), outline({0.56f, 0}), outline({0.08f, -0.24f}),
                 outline({0.16f, 0})},
                0.05f);
    return model(shape, colour);
}
// A six-sided stone made of two rods that meet at their widest, lying along x like the needle.
Bytes stone() {
    Sculpture shape;
    // The stone has to fit the needle's head. At x 0.3 the head is 0.24 * 0.26 / 0.48 = 0.13 wide
    // to each side, just more than the stone's 0.12, and the stone's ends at 0.14 and 0.42 stop
    // short of the tip at 0.56.
    const Vec3 middle(0.3f, 0.01f, 0);
    shape.rod(middle - Vec3(0.16f, 0, 0), middle, 0.005f, 0.12f, 6);
    shape.rod(middle, middle + Vec3(0.12f, 0, 0), 0.12f, 0.005f, 6);
    shape.facet();
    return model(shape, Colour::hex(0x8FC4FF));
}

}  // namespace

// Returns each model under its path. The map sorts by key, so the pointer's pieces come out as 00,
// 01, 02 whatever order they are written in here.
std::map<std::string, Bytes> effect_models() {
    // The shared front part of three paths, already holding the start of the file name, so a
    // piece's number and ending are simply added. Map keys are compared letter for letter, so the
    // odd spelling has to stay exactly as it is.
    const std::string pointer = "meshes/zirivuzoderizivavazivededa/etc.etc_questguide";
    return {{"meshes/arrow.glb", arrow()},
            {"meshes/shard.glb", shard()},
            {"meshes/dome.glb", dome()},
            {pointer + "02.glb", needle(1.18f, 0, Colour::hex(0x5B4320))},
            {pointer + "00.glb", needle(1, 0.03f, Colour::hex(0xE8C77A))},
            {pointer + "01.glb", stone()}};
}

// Makes a ring-shaped wall that spreads out from a point, as a run of frames. The frames differ
// only in their positions; the triangles and picture coordinates are worked out once and hold for
// each of them.
Value::Map light_wall() {
    // A ring of 24 sides has 25 columns, since the last stands on the first with a different u,
    // and each column has a bottom and a top corner: 2 * 25 = 50.
    constexpr int FRAMES = 16, SIDES = 24, CORNERS = 2 * (SIDES + 1);
    Value::List places, coordinates, indices;
    for (int frame = 0; frame < FRAMES; ++frame) {
        // Dividing by one less than the number of frames makes the last age exactly 1.
        const float age = static_cast<float>(frame) / (FRAMES - 1);
        for (int side = 0; side <= SIDES; ++side) {
            const float angle = TURN * static_cast<float>(side) / SIDES;
            // Six ripples round the rim. The 6 has to be a whole number, or the last column would
            // not meet the first. Age shifts the ripples by one full turn over the run.
            const float wave = 0.06f * std::sin(angle * 6 + age * TURN);
            // Bottom comes before top, so even corners are low and odd ones high. The coordinates
            // and triangles below count on this order.
            for (const bool top : {false, true}) {
                // The square root makes the ring spread fast and then slow: at frame 4 of 15 it
                // already has about half its final size. At frame 0 the radius is 0 and the whole
                // wall is one point. The top is wider than the bottom, so the wall leans outwards.
                const float radius = std::sqrt(age) * (top ? 1.2f + wave : 0.85f);
                places.push_back(std::cos(angle) * radius);
                // The angle ends at 360 / 2.4 = 150 degrees, so the wall rises to 0.9 at age 0.6,
                // frame 9, and has sunk to half that, 0.45, in the last frame.
                places.push_back(top ? std::sin(age * TURN / 2.4f) * 0.9f : 0.0f);
                places.push_back(std::sin(angle) * radius);
            }
        }
    }
    // Walks the corners in the same order as the positions, with v 1 for the bottom and 0 for the
    // top. This gives 50 pairs, enough for one frame.
    for (int side = 0; side <= SIDES; ++side)
        for (const double v : {1.0, 0.0}) {
            // u runs from 0 to 2, so the picture goes round the ring twice. Writing 2.0 keeps this
            // from being a whole-number division, which would give only 0, 1 and 2.
            coordinates.push_back(side * 2.0 / SIDES);
            coordinates.push_back(v);
        }
    // Each step joins a column to the next with two triangles, 0 2 1 and 1 2 3, which share the
    // slanting edge and turn the same way. The last i is 46, whose farthest corner is 49, so 24
    // sides give 144 indices. No step back to the first column is needed, as the doubled one
    // closes the ring.
    for (int i = 0; i + 3 < CORNERS; i += 2)
        for (const int corner : {0, 2, 1, 1, 2, 3}) indices.push_back(i + corner);
    // The count is the corners of a single frame, while pos holds all frames one after another: 16
    // * 50 * 3 = 2400 numbers. A reader finds a frame by skipping 150 numbers for each one before
    // it. The lists are moved from here, so they must not be used afterwards.
    return {{"frames", FRAMES},
            {"count", CORNERS},
            {"pos", std::move(places)},
            {"uv", std::move(coordinates)},
            {"surfaces",
             Value::List{Value::Map{
                 {"tex", "tex/curtain.png"}, {"blend", "add"}, {"idx", std::move(indices)}}}}};
}

}  // namespace kv::sample
