/*
 * Builds the village's buildings as models: houses come from a table of sizes and colours, larger
 * landmarks from functions with fixed measures. Helpers such as the ones for roofs, doors and
 * windows add parts to a Sculpture passed by reference, and the finished shape goes through
 * modelled() and is listed under its name. The shape carries state from call to call, namely
 * colour, surface and place, so a part takes whatever was set last, and code that changes surface
 * or place puts it back. Ground is at y = 0, and fronts face +z.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "sampleworld/chance.h"
#include "sampleworld/scenery.h"
#include "sampleworld/sculpture.h"

namespace kv::sample {
namespace {

using namespace palette;

// Taken as a y coordinate, so it is negative. Parts that must reach farther down multiply it, as
// in DEEP * 2 = -1.8 for the town wall.
constexpr float DEEP = -0.9f;  // foundations reach below sloping ground

// One row of measures for build(). The wall height counts per floor, so a house with wall 1.15 and
// two floors has its eaves at 2.3, and rise is added on top of that up to the ridge.
struct House {
    const char* name;
    float length, width, wall;
    int floors;
    Stuff plaster, roof;
    float rise;
    bool chimney;
    bool barn = false;  // goods live there, not people
};
// The last row alone sets barn, which swaps its windows and door for what finish_barn() adds. Two
// floors also bring a jutting upper storey and a hanging sign.
constexpr House HOUSES[]{
    {"house_cottage", 2.6f, 2.0f, 1.15f, 1, PLASTER, STRAW, 1.25f, true},
    {"house_fisher", 2.3f, 1.9f, 1.1f, 1, SAGE, SLATE, 1.0f, false},
    {"house_tall", 2.6f, 2.2f, 1.15f, 2, PLASTER, TILE, 1.35f, true},
    {"house_merchant", 3.4f, 2.5f, 1.2f, 2, ROSE, TILE, 1.5f, true},
    {"house_inn", 4.4f, 3.0f, 1.25f, 2, CREAM, TILE, 1.7f, true},
    {"house_store", 4.0f, 2.6f, 1.7f, 1, PALE_PLANK, SLATE, 1.3f, false, true},
};

// Courses of tiles on both slopes, their ridge along x.
void add_roof(Sculpture& shape, float length, float width, float base, float rise,
              const Stuff& colour, float over = 0.26f) {
    constexpr int COURSES = 5;
    // The overhang continues the slope of the roof down past the wall, so its foot lies below
    // base. With width 2, rise 1.25 and base 1.15 the slope falls 1.25 per unit, and 0.26 of
    // overhang puts the foot at 0.825.
    const float half = width / 2 + over, x = length / 2 + over,
                foot = base - rise * over / (width / 2);
    for (const float side : {1.0f, -1.0f})
        for (int i = 0; i < COURSES; ++i) {
            // Share runs from 0 at the eaves to 1 at the ridge. The result holds y first and z
            // second, which is why low.x below is used as a height.
            const auto at = [&](float share, float lift) {
                return Vec2(std::lerp(foot, base + rise, share) + lift, side * half * (1 - share));
            };
            // A course is 1.15 steps long and lies higher at its lower edge than at its upper one,
            // so it tucks under the next course. The top one is cut at 1, or it would shoot past
            // the ridge.
            const Vec2 low = at(static_cast<float>(i) / COURSES, 0.07f),
                       high = at(std::min((static_cast<float>(i) + 1.15f) / COURSES, 1.0f), 0.02f);
            const float tone = 0.93f + 0.14f * chance(static_cast<std::uint32_t>(i), side > 0);
            shape.colour = colour * Colour{tone, tone, tone, 1};
            // The sign of side turns the order of the corners round, so the boards on both slopes
            // face outwards. Alternate courses are 0.015 shorter, with the slopes out of step, so
            // the ends of overlapping boards do not share a plane.
            const float end = side * (i % 2 == (side > 0) ? x : x - 0.015f);
            shape.board({{-end, low.x, low.y},
                         {end, low.x, low.y},
                         {end, high.x, high.y},
                         {-end, high.x, high.y}},
                        0.06f);
        }
    shape.colour = TIMBER;
    shape.box({-x - 0.02f, base + rise, -0.05f}, {x + 0.02f, base + rise + 0.1f, 0.05f});
}

// Here x is the middle, y the lower edge of the pane and front the face of the wall. Frame,
// shutters, pane and bar stand out by 0.035, 0.04, 0.045 and 0.055; equal depths would make
// overlapping faces flicker.
void add_window(Sculpture& shape, float x, float y, float front, float size = 0.3f) {
    shape.colour = TIMBER;
    shape.box({x - size / 2 - 0.04f, y - 0.05f, front - 0.02f},
              {x + size / 2 + 0.04f, y + size + 0.05f, front + 0.035f});
    shape.surface = "glow";
    shape.colour = GLASS;
    shape.box({x - size / 2, y, front}, {x + size / 2, y + size, front + 0.045f});
    // Back to paint at once, since the surface stays with the shape and later parts would glow
    // too.
    shape.surface = "paint";
    shape.colour = TIMBER;
    shape.box({x - 0.012f, y, front}, {x + 0.012f, y + size, front + 0.055f});
    shape.colour = TEAL;
    for (const float side : {-1.0f, 1.0f}) {
        // Half the pane, half a shutter and a gap of 0.05. For size 0.3 that is 0.272, so a
        // shutter spans 0.2 to 0.344 and just clears the frame, which ends at 0.19.
        const float middle = x + side * (size * 0.5f + size * 0.24f + 0.05f);
        shape.box({middle - size * 0.24f, y - 0.02f, front},
                  {middle + size * 0.24f, y + size + 0.02f, front + 0.04f});
    }
}

// The frame stands out by 0.11 and the leaf by 0.13, both beyond the foundation of a house, which
// sticks out 0.09 and would otherwise cover the foot of the door.
void add_door(Sculpture& shape, float x, float front, float width = 0.46f) {
    shape.colour = TIMBER;
    shape.box({x - width / 2 - 0.06f, 0, front - 0.02f},
              {x + width / 2 + 0.06f, 0.92f, front + 0.11f});
    shape.colour = PLANK;
    shape.box({x - width / 2, 0.05f, front}, {x + width / 2, 0.85f, front + 0.13f});
    shape.colour = AMBER;
    shape.box({x + width * 0.3f, 0.42f, front + 0.05f}, {x + width * 0.4f, 0.5f, front + 0.155f});
    shape.colour = STONE;
    // The step goes a little deeper than the foundation, so their undersides are not in one plane,
    // and on sloping ground it does not hang in the air.
    shape.box({x - width / 2 - 0.1f, DEEP * 1.1f, front - 0.01f},
              {x + width / 2 + 0.1f, 0.06f, front + 0.32f});
}

// Windows in a row from one end to the other; `door` leaves room in the middle.
void add_windows(Sculpture& shape, float length, float y, float front, bool door) {
    // Rounding down keeps windows at least 0.95 apart, more than the 0.69 one takes up with its
    // shutters. A length of 3.4 gives three, at about -1.13, 0 and 1.13. A front shorter than 0.95
    // gets none, and the division in the loop is then not reached.
    const int count = static_cast<int>(length / 0.95f);
    for (int i = 0; i < count; ++i) {
        const float x =
            (static_cast<float>(i) + 0.5f) / static_cast<float>(count) * length - length / 2;
        // A window is dropped when its middle is within 0.55 of the door's. In the row of three
        // above only the middle one goes; with two on a length of 2.6 they stand at -0.65 and
        // 0.65, and both stay.
        if (!door || std::abs(x) > 0.55f) add_window(shape, x, y, front);
    }
}

// Two leaves of planks, high enough for a loaded cart.
void add_barn_door(Sculpture& shape, float wall) {
    constexpr float HALF = 0.62f, HIGH = 1.2f, WIDE = 0.12f;
    // Each part stands out farther than what it lies on.
    const float planks = wall + 0.11f, brace = planks + 0.015f, ledge = planks + 0.03f,
                handle = planks + 0.045f, frame = planks + 0.05f;
    shape.colour = TIMBER;
    shape.box({-HALF - 0.2f, HIGH, wall - 0.028f}, {HALF + 0.2f, HIGH + 0.13f, frame + 0.02f});
    for (const float side : {-1.0f, 1.0f}) {
        // Takes distances from the middle of the door, so one set of numbers serves both leaves.
        // On the left they turn negative and change order, which minmax puts right before the box
        // gets its corners. The part's outer face is at front, and its thickness goes back towards
        // the wall.
        const auto part = [&](float from, float to, float low, float high, float front,
                              float thick = 0.06f) {
            const auto [left, right] = std::minmax({side * from, side * to});
            shape.box({left, low, front - thick}, {right, high, front});
        };
        shape.colour = TIMBER;
        // Thick enough to reach from its outer face to 0.012 inside the wall, so no gap shows
        // behind the post.
        part(HALF, HALF + 0.11f, 0, HIGH + 0.05f, frame, frame - wall + 0.012f);
        part(0.04f, HALF - 0.02f, 0.3f, 0.39f, ledge);
        part(0.04f, HALF - 0.02f, HIGH - 0.2f, HIGH - 0.11f, ledge);
        std::vector<Vec3> across{{side * 0.05f, 0.34f, brace},
                                 {side * 0.05f, 0.46f, brace},
                                 {side * (HALF - 0.03f), HIGH - 0.14f, brace},
                                 {side * (HALF - 0.03f), HIGH - 0.26f, brace}};
        // Mirroring the brace also turns its corners from counter-clockwise to clockwise as seen
        // from the front. Reversing them keeps the board facing outwards on both leaves.
        if (side > 0) std::ranges::reverse(across);
        shape.board(across, 0.03f);
        for (int i = 0; i < 5; ++i) {
            // Five planks of 0.12 starting at 0.01 end at 0.61, just within HALF. Another count or
            // width has to keep that sum.
            const float from = 0.01f + WIDE * static_cast<float>(i),
                        tone = 0.85f + 0.2f * chance(static_cast<std::uint32_t>(i), side > 0);
            shape.colour = PLANK * Colour{tone, tone, tone, 1};
            part(from + 0.004f, from + WIDE - 0.004f, 0.03f, HIGH + 0.02f, planks);
        }
        shape.colour = IRON;
        part(0.05f, 0.09f, 0.62f, 0.75f, handle);
    }
    shape.colour = STONE;
    shape.box({-HALF - 0.15f, DEEP * 1.1f, wall - 0.036f}, {HALF + 0.15f, 0.06f, wall + 0.38f});
}

// Posts, a rail at half height, and braces in the corners.
void add_timbers(Sculpture& shape, float length, float wall, float high) {
    // The number of spans is the length rounded, so posts stay about one unit apart: 4.0 gives
    // posts at -1, 0 and 1, and 2.6 gives two at about 0.43 either side. The length must be at
    // least 0.5, or there is no span to divide by. Posts at the corners come from build().
    const int spans = static_cast<int>(std::lround(length));
    const float span = length / static_cast<float>(spans), middle = high * 0.58f;
    shape.colour = TIMBER;
    for (int i = 1; i < spans; ++i) {
        const float x = span * static_cast<float>(i) - length / 2;
        shape.box({x - 0.055f, 0.1f, wall - 0.02f}, {x + 0.055f, high - 0.05f, wall + 0.042f});
    }
    // Rail, posts and braces stand out by 0.034, 0.042 and 0.026, so no two share a face where
    // they cross.
    shape.box({-length / 2, middle - 0.045f, wall - 0.004f},
              {length / 2, middle + 0.045f, wall + 0.034f});
    for (const float side : {-1.0f, 1.0f}) {
        // The brace climbs from the rail, one span in from the corner, to the top of the corner.
        // As with the barn door, one of the mirrored pair needs its corners reversed.
        const float foot = side * (length / 2 - span), head = side * length / 2;
        std::vector<Vec3> brace{{foot, middle, wall + 0.026f},
                                {foot, middle + 0.11f, wall + 0.026f},
                                {head, high - 0.06f, wall + 0.026f},
                                {head, high - 0.17f, wall + 0.026f}};
        if (side > 0) std::ranges::reverse(brace);
        shape.board(brace, 0.03f);
    }
}

// Goes around the building by turning the shape's place a quarter at a time, so each wall can be
// built as if it were the front.
void finish_barn(Sculpture& shape, const House& house) {
    for (int side = 0; side < 4; ++side) {
        shape.place.basis = turned(static_cast<float>(side) * std::numbers::pi_v<float> / 2);
        // Odd turns face the gables, since the ridge runs along x. There the wall is half the
        // length away and as broad as the house is wide; on even turns the two swap.
        const bool gable = side % 2 == 1;
        const float wall = (gable ? house.length : house.width) / 2;
        add_timbers(shape, gable ? house.width : house.length, wall, house.wall);
        if (side == 0) add_barn_door(shape, wall);
        if (!gable) continue;
        // A hatch, and a beam to hoist sacks.
        add_window(shape, 0, house.wall + 0.22f, wall, 0.34f);
        shape.colour = TIMBER;
        shape.box({-0.04f, house.wall + 0.78f, wall - 0.1f},
                  {0.04f, house.wall + 0.88f, wall + 0.62f});
        shape.colour = IRON;
        // The rod ends at 0.8 above the wall, inside the beam that spans 0.78 to 0.88, so the two
        // join without a gap.
        shape.rod({0, house.wall + 0.45f, wall + 0.54f}, {0, house.wall + 0.8f, wall + 0.54f},
                  0.012f, 0.012f, 4);
    }
    shape.place = {};
}

// Works upwards from the foundation through each floor to the gables and roof, then adds door and
// chimney. The walls are solid boxes, so details are laid on their outside and nothing is cut out.
Sculpture build(const House& house) {
    Sculpture shape;
    const float top = house.wall * static_cast<float>(house.floors);
    const Vec3 half(house.length / 2, 0, house.width / 2);
    shape.colour = STONE;
    shape.box({-half.x - 0.09f, DEEP, -half.z - 0.09f}, {half.x + 0.09f, 0.24f, half.z + 0.09f});
    for (int floor = 0; floor < house.floors; ++floor) {
        // Floors above the first jut out by 0.1 on all sides. The amount does not add up from
        // floor to floor, which lets the roof further down use the same 0.1.
        const float low = static_cast<float>(floor) * house.wall, out = floor > 0 ? 0.1f : 0,
                    high = low + house.wall;
        const Vec3 reach = half + Vec3(out, 0, out);
        shape.colour = house.plaster;
        shape.box({-reach.x, low, -reach.z}, {reach.x, high, reach.z});
        shape.colour = TIMBER;
        for (const float x : {-1.0f, 1.0f})
            for (const float z : {-1.0f, 1.0f})
                shape.box({x * reach.x - 0.05f, low, z * reach.z - 0.05f},
                          {x * reach.x + 0.05f, high - 0.05f, z * reach.z + 0.05f});
        shape.box({-reach.x - 0.07f, high - 0.1f, -reach.z - 0.07f},
                  {reach.x + 0.07f, high + 0.01f, reach.z + 0.07f});
        if (floor > 0)
            shape.box({-reach.x - 0.06f, low - 0.04f, -reach.z - 0.06f},
                      {reach.x + 0.06f, low + 0.07f, reach.z + 0.06f});
        // Skips just the windows; walls, corner posts and beams are already in place for the barn
        // as well.
        if (house.barn) continue;
        const float sill = low + house.wall * 0.42f;
        add_windows(shape, house.length, sill, reach.z, floor == 0);
        // Half a turn lets the same front coordinates fill the back wall. The place is reset
        // straight after, or the next floor would be built turned round.
        shape.place.basis = turned(std::numbers::pi_v<float>);
        add_windows(shape, house.length, sill, reach.z, false);
        shape.place = {};
    }
    const float out = house.floors > 1 ? 0.1f : 0;
    shape.colour = house.plaster;
    // The gable has the same slope as the roof but lies 0.12 lower, which keeps the plaster from
    // showing through the tiles. Its foot is hidden inside the top floor.
    shape.ridge({-half.x - out, top - 0.12f, -half.z - out},
                {half.x + out, top + house.rise - 0.12f, half.z + out});
    shape.colour = TIMBER;
    // A post in the middle of each gable. The barn goes without, because its hatch sits there.
    if (!house.barn)
        for (const float x : {-1.0f, 1.0f})
            shape.box({x * (half.x + out) - 0.03f, top, -0.05f},
                      {x * (half.x + out) + 0.03f, top + house.rise * 0.86f, 0.05f});
    // Length and width include the jutting floor, so the overhang is measured from the topmost
    // walls and not from the ground floor.
    add_roof(shape, house.length + out * 2, house.width + out * 2, top, house.rise, house.roof);
    if (house.barn)
        finish_barn(shape, house);
    else
        add_door(shape, 0, half.z);
    if (house.chimney) {
        shape.colour = DARK_STONE;
        // Starts at the eaves, hidden under the roof, and ends 0.35 above the height of the ridge.
        // It stands behind the ridge, at negative z, so it does not cut through the ridge beam.
        shape.box({half.x * 0.55f - 0.16f, top, -0.42f},
                  {half.x * 0.55f + 0.16f, top + house.rise + 0.35f, -0.1f}, {0.9f, 0.9f});
        shape.colour = TILE;
        shape.box({half.x * 0.55f - 0.19f, top + house.rise + 0.35f, -0.45f},
                  {half.x * 0.55f + 0.19f, top + house.rise + 0.42f, -0.07f});
    }
    return shape;
}

// The board is thin along x and hangs across the front, so it is seen by those walking along the
// house rather than facing it.
void hang_sign(Sculpture& shape, float x, float y, float front, const Stuff& colour) {
    shape.colour = IRON;
    shape.box({x - 0.02f, y, front}, {x + 0.02f, y + 0.03f, front + 0.6f});
    shape.colour = colour;
    shape.box({x - 0.03f, y - 0.36f, front + 0.18f}, {x + 0.03f, y - 0.03f, front + 0.56f});
}

Model lighthouse() {
    Sculpture shape;
    const auto ring = [](float y, float half, const Stuff& colour) {
        return Ring{{0, y, 0}, Vec2(half), colour};
    };
    std::vector<Ring> tower{ring(DEEP, 2.0f, DARK_STONE), ring(0.7f, 1.8f, STONE)};
    // Five bands of 1.7 reach from 0.7 to 9.2. Each has its own ring at both ends, so two rings of
    // different colour meet at one height and the border is sharp instead of blended. The radius
    // shrinks by 0.075 per unit of height, to 0.91 at the top.
    for (int i = 0; i < 5; ++i) {
        const Stuff colour = i % 2 == 0 ? CLOTH : TILE;
        const float y = 0.7f + static_cast<float>(i) * 1.7f;
        tower.push_back(ring(y, 1.6f - y * 0.075f, colour));
        tower.push_back(ring(y + 1.7f, 1.6f - (y + 1.7f) * 0.075f, colour));
    }
    shape.tube(tower, 14);
    shape.tube({ring(9.1f, 1.35f, TIMBER), ring(9.3f, 1.4f, TIMBER)}, 14);
    shape.surface = "glow";
    shape.tube({ring(9.3f, 0.62f, PANE), ring(10.3f, 0.62f, PANE)}, 8);
    shape.surface = "paint";
    shape.tube({ring(10.25f, 1.05f, SLATE), ring(10.4f, 0.95f, SLATE), ring(11.3f, 0.06f, SLATE)},
               8);
    for (int i = 0; i < 8; ++i) {
        const float turn = static_cast<float>(i) * std::numbers::pi_v<float> / 4;
        const Vec3 at(std::cos(turn) * 1.3f, 9.3f, std::sin(turn) * 1.3f);
        shape.colour = IRON;
        shape.rod(at, at + Vec3(0, 0.4f, 0), 0.03f, 0.03f, 4);
        // The factor 0.52 brings these bars to a radius of 0.676, just outside the panes at 0.62.
        // The rods before them are the short posts around the gallery.
        shape.rod(Vec3(at.x * 0.52f, 9.3f, at.z * 0.52f), Vec3(at.x * 0.52f, 10.3f, at.z * 0.52f),
                  0.035f, 0.035f, 4);
    }
    add_door(shape, 0, 1.62f);
    return modelled(shape);
}

Model windmill() {
    Sculpture shape;
    // Rings that repeat a height, at 0.6 and at 4, make a ledge and change the material there at a
    // stroke.
    shape.tube({{{0, DEEP, 0}, Vec2(1.5f), STONE},
                {{0, 0.6f, 0}, Vec2(1.4f), STONE},
                {{0, 0.6f, 0}, Vec2(1.35f), PLASTER},
                {{0, 4, 0}, Vec2(1.0f), PLASTER},
                {{0, 4, 0}, Vec2(1.12f), TIMBER},
                {{0, 4.2f, 0}, Vec2(1.1f), TIMBER},
                {{0, 5.2f, 0}, Vec2(0.1f), STRAW}},
               10);
    add_door(shape, 0, 1.32f);
    add_window(shape, 0, 2.2f, 1.2f);
    shape.colour = TIMBER;
    shape.rod({0, 4.1f, 0.8f}, {0, 4.15f, 1.6f}, 0.09f, 0.07f);
    for (int i = 0; i < 4; ++i) {
        // A sail is built upright at the origin, turned about z and then moved to the front end of
        // the axle. Moving first would swing it around the foot of the mill. The added 0.4 leaves
        // the cross standing askew.
        shape.place =
            Transform3::moved({0, 4.15f, 1.5f}) *
            Transform3{turned(0, 0, static_cast<float>(i) * std::numbers::pi_v<float> / 2 + 0.4f),
                       {}};
        shape.colour = TIMBER;
        // Each arm is 0.006 thicker to front and back than the one before, so the four do not
        // share faces at the hub.
        const float off = 0.006f * static_cast<float>(i);  // where they cross
        shape.box({-0.04f, 0, -off}, {0.04f, 3, 0.05f + off});
        shape.colour = CLOTH;
        shape.board({{0.05f, 0.6f, 0.03f},
                     {0.65f, 0.6f, 0.09f},
                     {0.65f, 2.95f, 0.09f},
                     {0.05f, 2.95f, 0.03f}},
                    0.02f);
    }
    shape.place = {};
    return modelled(shape);
}

// A tower with a bell, in the middle of the village.
Model bell_tower() {
    Sculpture shape;
    shape.colour = STONE;
    shape.box({-0.95f, DEEP, -0.95f}, {0.95f, 3.6f, 0.95f}, {0.86f, 0.86f});
    shape.colour = DARK_STONE;
    shape.box({-1.05f, DEEP, -1.05f}, {1.05f, 0.3f, 1.05f});
    shape.box({-0.95f, 3.6f, -0.95f}, {0.95f, 3.75f, 0.95f});
    shape.colour = TIMBER;
    // The posts run to 4.8 and the roof begins at 4.75, so their tops vanish in it. The bell hangs
    // free between them, from 4.0 to 4.62.
    for (const float x : {-0.8f, 0.8f})
        for (const float z : {-0.8f, 0.8f})
            shape.box({x - 0.08f, 3.75f, z - 0.08f}, {x + 0.08f, 4.8f, z + 0.08f});
    shape.colour = AMBER;
    shape.tube({{{0, 4.0f, 0}, Vec2(0.36f), AMBER},
                {{0, 4.15f, 0}, Vec2(0.27f), AMBER},
                {{0, 4.5f, 0}, Vec2(0.2f), AMBER},
                {{0, 4.62f, 0}, Vec2(0.06f), AMBER}},
               10);
    shape.colour = SLATE;
    shape.tube({{{0, 4.75f, 0}, Vec2(1.45f), SLATE},
                {{0, 4.85f, 0}, Vec2(1.4f), SLATE},
                {{0, 6.5f, 0}, Vec2(0.05f), SLATE}},
               4);
    add_door(shape, 0, 0.93f);
    add_window(shape, 0, 2.2f, 0.85f, 0.34f);
    return modelled(shape);
}

// --- the wall to the north, with its gate ---

void add_battlements(Sculpture& shape, float length, float top, float half) {
    shape.colour = STONE.lightened(0.06f);
    // Starting 0.2 from the end with steps of 0.5 lets the rhythm run on between neighbours: on a
    // length of 5 the last block is at 2.2, and the first of a next piece would be at 2.7.
    for (float x = -length / 2 + 0.2f; x < length / 2; x += 0.5f)
        for (const float z : {-half, half})
            shape.box({x - 0.13f, top, z - 0.07f}, {x + 0.13f, top + 0.22f, z + 0.07f});
}

// Courses of hewn stones on both faces of a wall.
void add_stones(Sculpture& shape, float from, float to, float top, float half) {
    constexpr float HIGH = 0.24f, GAP = 0.02f, OUT = 0.015f;
    // The seed comes from where the wall starts, so the two towers of the gatehouse get different
    // stones. From must not lie below -10, because a negative number does not fit the unsigned
    // type.
    std::uint32_t stone = static_cast<std::uint32_t>((from + 10) * 100);
    // Only whole courses are laid. A top of 1.75 takes seven, up to 1.68, and the caller has to
    // cover the strip that is left.
    for (int row = 0; static_cast<float>(row + 1) * HIGH <= top; ++row)
        for (float x = from; x < to - GAP;) {
            // If less than 0.3 would remain after this stone, it runs on to the end, so there are
            // no slivers. With 0.7 left and a width of 0.45 it takes all 0.7; with 0.8 left it
            // stops and leaves 0.35.
            const float rest = to - x, wide = 0.36f + 0.3f * chance(++stone, 1),
                        end = rest < wide + 0.3f ? to : x + wide,
                        y = static_cast<float>(row) * HIGH;
            for (const float side : {-1.0f, 1.0f}) {
                // Left and right are as seen by someone facing that side, so the corners are
                // swapped on the back and the stone faces outwards. GAP is left open beside and
                // above it, and the wall behind shows as the joint.
                const float z = side * (half + OUT), left = side > 0 ? x + GAP : end,
                            right = side > 0 ? end : x + GAP;
                const float tone = 0.88f + 0.2f * chance(stone, side > 0 ? 2 : 3);
                // Only the lowest course blends towards moss. This overwrites the shape's colour,
                // so callers set theirs again afterwards.
                shape.colour = STONE.mixed(row == 0 ? MOSS : DARK_STONE, 0.4f * chance(stone, 4)) *
                               Colour{tone, tone, tone, 1};
                shape.face({{left, y, z},
                            {right, y, z},
                            {right, y + HIGH - GAP, z},
                            {left, y + HIGH - GAP, z}});
            }
            x = end;
        }
}

Model wall() {
    Sculpture shape;
    // Darker than the stones laid over it, because this box is what shows in the joints.
    shape.colour = DARK_STONE.darkened(0.15f);
    shape.box({-2.5f, DEEP * 2, -0.33f}, {2.5f, 1.9f, 0.33f});
    add_stones(shape, -2.5f, 2.5f, 1.75f, 0.33f);
    shape.colour = PALE_STONE;
    for (const float side : {-1.0f, 1.0f}) {
        // The ledge covers the strip between the last course at 1.68 and the top. It stops 0.01
        // short of either end, so pieces set side by side do not have touching end faces.
        shape.box({-2.49f, 1.72f, side * 0.36f - 0.05f}, {2.49f, 1.82f, side * 0.36f + 0.05f});
        shape.box({-0.22f, DEEP * 2, side * 0.42f - 0.1f}, {0.22f, 1.5f, side * 0.42f + 0.1f},
                  {1, 0.5f});
    }
    add_battlements(shape, 5, 1.9f, 0.26f);
    return modelled(shape);
}

Model gatehouse() {
    Sculpture shape;
    // The towers span 1.1 to 2.4 on either side, which leaves a passage 2.2 wide.
    for (const float side : {-1.0f, 1.0f}) {
        shape.colour = STONE;
        shape.box({side * 1.75f - 0.65f, DEEP * 2, -0.75f}, {side * 1.75f + 0.65f, 3.1f, 0.75f});
        add_stones(shape, side * 1.75f - 0.65f, side * 1.75f + 0.65f, 3.1f, 0.75f);
        shape.colour = DARK_STONE;
        shape.box({side * 1.75f - 0.7f, 3.1f, -0.8f}, {side * 1.75f + 0.7f, 3.25f, 0.8f});
        shape.tube({{{side * 1.75f, 3.25f, 0}, Vec2(1.0f), TILE},
                    {{side * 1.75f, 4.5f, 0}, Vec2(0.04f), TILE}},
                   4);
    }
    shape.colour = STONE;
    // Reaches 0.1 into each tower to leave no seam. Its underside at 2.1 is the height of the
    // passage.
    shape.box({-1.2f, 2.1f, -0.5f}, {1.2f, 2.85f, 0.5f});
    add_battlements(shape, 2.2f, 2.85f, 0.42f);
    shape.colour = TEAL;
    shape.board({{-0.45f, 2.0f, 0.52f},
                 {0.45f, 2.0f, 0.52f},
                 {0.45f, 2.75f, 0.52f},
                 {-0.45f, 2.75f, 0.52f}},
                0.02f);
    shape.colour = AMBER;
    shape.lump({0, 2.38f, 0.53f}, {0.16f, 0.16f, 0.03f}, 0, 0);
    return modelled(shape);
}

Model gate_leaf() {
    Sculpture shape;
    // Eight planks of 0.275 make 2.2, which with the height of 2.1 fills the passage of the
    // gatehouse. Change the measures of both together.
    for (int i = 0; i < 8; ++i) {
        const float x = -1.1f + static_cast<float>(i) * 0.275f,
                    tone = 0.92f + 0.16f * chance(static_cast<std::uint32_t>(i));
        shape.colour = PLANK * Colour{tone, tone, tone, 1};
        shape.box({x + 0.01f, 0, -0.06f}, {x + 0.265f, 2.1f, 0.06f});
    }
    shape.colour = IRON;
    for (const float y : {0.35f, 1.6f}) shape.box({-1.08f, y, -0.09f}, {1.08f, y + 0.12f, 0.09f});
    return modelled(shape);
}

}  // namespace

std::vector<Scenery> houses() {
    std::vector<Scenery> all;
    for (const House& house : HOUSES) {
        Sculpture shape = build(house);
        // Fixed at 1.35, above the first floor's walls, so the bracket starts from the upper
        // storey, which is why 0.1 is added to the front. The sign has to be hung before the shape
        // is turned into a model.
        if (house.floors > 1)
            hang_sign(shape, house.length * 0.32f, 1.35f, house.width / 2 + 0.1f,
                      house.length > 4 ? AMBER : TEAL);
        all.push_back({house.name, modelled(shape)});
    }
    all.push_back({"lighthouse", lighthouse()});
    all.push_back({"windmill", windmill()});
    all.push_back({"bell_tower", bell_tower()});
    all.push_back({"wall", wall()});
    all.push_back({"gatehouse", gatehouse()});
    all.push_back({"gate_leaf", gate_leaf()});
    return all;
}

}  // namespace kv::sample
