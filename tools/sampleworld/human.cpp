/*
 * Makes the clothed parts of a human body and the skeleton that moves them. Tables give
 * cross-sections of trunk and limbs in hundredths of a unit above the floor; these become rings
 * tied to bones, and a Sculpture joins the rings into tubes. Limbs are listed for the right side
 * and mirrored for the left. Body turns a Cloth into meshes for upper body, legs, hands and feet,
 * while Build stretches the skeleton for other proportions. Tables, joints and meshes share one
 * set of coordinates, so a change to one must be followed in the others.
 */
#include "sampleworld/human.h"

#include <array>

namespace kv::sample {
namespace {

// Multiplied into a colour to darken it, the blue a little less than the rest.
constexpr Colour SHADE{0.82f, 0.8f, 0.84f, 1};

// A height of the trunk: how far ahead its middle is, half its depth and width.
struct Row {
    float height, ahead, depth, width;
    HumanJoint bone = HEAD, next = HEAD;
    float share = 0;
};
// The first index is the flag female, 0 or 1. Rows run upwards, and other code picks them by
// number: 1 for the hips, 2 for the waist and ARMHOLE for the arms. A row added in between shifts
// all of these.
constexpr Row TRUNK[2][8]{
    {{25.4f, 0, 2.9f, 4.2f, PELVIS, PELVIS, 0},
     {28, 0, 3.1f, 4.5f, PELVIS, PELVIS, 0},
     {30.5f, 0.1f, 2.7f, 4.0f, PELVIS, SPINE, 0.5f},
     {33, 0.2f, 2.7f, 4.1f, SPINE, CHEST, 0.2f},
     {36, 0.3f, 3.1f, 5.0f, SPINE, CHEST, 0.7f},
     {38.8f, 0.2f, 3.2f, 5.5f, CHEST, CHEST, 0},
     {40.6f, 0, 2.6f, 4.3f, CHEST, CHEST, 0},
     {41.6f, 0.1f, 1.9f, 2.5f, CHEST, NECK, 0.5f}},
    {{25.4f, -0.1f, 2.9f, 4.3f, PELVIS, PELVIS, 0},
     {28, -0.2f, 3.2f, 4.7f, PELVIS, PELVIS, 0},
     {30.8f, 0.1f, 2.3f, 3.5f, PELVIS, SPINE, 0.5f},
     {33, 0.2f, 2.2f, 3.2f, SPINE, CHEST, 0.2f},
     {36.4f, 0.6f, 3.0f, 4.1f, SPINE, CHEST, 0.7f},
     {38.6f, 0.5f, 2.9f, 4.5f, CHEST, CHEST, 0},
     {40.5f, 0, 2.2f, 3.6f, CHEST, CHEST, 0},
     {41.4f, 0.1f, 1.6f, 2.2f, CHEST, NECK, 0.5f}},
};

// A place along a limb of the right side.
struct Limb {
    Vec3 at;
    float depth, width;
    HumanJoint bone, next;
    float share;
};
// Runs from shoulder to wrist. Places 4 and 5, the forearm, are also used by number for cuffs and
// the tops of gloves.
constexpr Limb ARM[]{
    {{0, 38.6f, 3.9f}, 1.9f, 1.9f, CHEST, CHEST, 0},  // the hole in the trunk
    {{0, 38.4f, 5.6f}, 1.95f, 1.75f, R_CLAVICLE, R_ARM, 0.6f},
    {{-0.1f, 36.8f, 6.45f}, 1.75f, 1.6f, R_ARM, R_ARM, 0},
    {{-0.2f, 33, 7.0f}, 1.4f, 1.3f, R_ARM, R_FOREARM, 0.5f},
    {{0, 30.5f, 7.3f}, 1.5f, 1.4f, R_FOREARM, R_FOREARM, 0},
    {{0.2f, 26.2f, 7.7f}, 1.05f, 1.0f, R_FOREARM, R_HAND, 0.4f},
};
constexpr int ARMHOLE = 4;  // the row of the trunk where it begins
// The last ring lies just under the one before and is narrower, which turns the edge of the sleeve
// inwards.
constexpr Limb BELL[]{{{0, 31, 7.2f}, 1.5f, 1.4f, R_FOREARM, R_FOREARM, 0},
                      {{0.2f, 27.2f, 7.6f}, 2.6f, 2.1f, R_FOREARM, R_FOREARM, 0},
                      {{0.2f, 27.1f, 7.6f}, 2.3f, 1.8f, R_FOREARM, R_FOREARM, 0}};
// Closed around what it holds, which lies along x through the joint.
constexpr Limb PALM[]{
    {{0.2f, 26.4f, 7.7f}, 0.9f, 0.8f, R_FOREARM, R_HAND, 0.6f},
    {{0.35f, 25.3f, 8.1f}, 1.35f, 0.75f, R_HAND, R_HAND, 0},
    {{0.45f, 24, 8.5f}, 1.55f, 0.65f, R_HAND, R_HAND, 0},
    {{0.5f, 22.8f, 8.4f}, 1.5f, 0.5f, R_HAND, R_HAND, 0},
};
// One finger, curled. It is drawn four times, shifted ahead by the values in FINGERS, so its own x
// stays 0.
constexpr Limb FINGER[]{
    {{0, 23.2f, 8.4f}, 0.42f, 0.45f, R_HAND, R_HAND, 0},
    {{0, 22.5f, 7.95f}, 0.42f, 0.45f, R_HAND, R_HAND, 0},
    {{0, 22.7f, 7.35f}, 0.38f, 0.4f, R_HAND, R_HAND, 0},
    {{0, 23.4f, 7.3f}, 0.3f, 0.3f, R_HAND, R_HAND, 0},
};
constexpr float FINGERS[]{-0.65f, 0.1f, 0.85f, 1.55f};  // how far ahead each is
constexpr Limb THUMB[]{
    {{1.3f, 25.2f, 7.9f}, 0.55f, 0.55f, R_HAND, R_HAND, 0},
    {{1.8f, 24.2f, 7.5f}, 0.5f, 0.48f, R_HAND, R_HAND, 0},
    {{1.5f, 23.3f, 7.2f}, 0.32f, 0.32f, R_HAND, R_HAND, 0},
};
constexpr Limb LEG[]{
    {{0, 27.5f, 2.2f}, 2.7f, 2.1f, PELVIS, R_THIGH, 0.5f},
    {{0.1f, 24.5f, 2.5f}, 2.9f, 2.35f, R_THIGH, R_THIGH, 0},
    {{0.2f, 20, 2.6f}, 2.45f, 2.1f, R_THIGH, R_THIGH, 0},
    {{0.3f, 15.5f, 2.7f}, 1.9f, 1.75f, R_THIGH, R_CALF, 0.4f},
    {{-0.1f, 12, 2.8f}, 1.95f, 1.75f, R_CALF, R_CALF, 0},
    {{-0.4f, 8, 2.9f}, 1.6f, 1.4f, R_CALF, R_CALF, 0},
    {{-0.4f, 3.6f, 2.95f}, 1.2f, 1.1f, R_CALF, R_FOOT, 0.4f},
};

// Works only while the joints of both sides are numbered in the same order and the right ones come
// last. Joints of the trunk have lower numbers and pass unchanged.
constexpr HumanJoint of_side(HumanJoint joint, bool left) {
    return left && joint >= R_CLAVICLE ? static_cast<HumanJoint>(joint - R_CLAVICLE + L_CLAVICLE)
                                       : joint;
}

// The place where ring measures leave hundredths: body_point() converts the middle and adds the
// floor, and the half sizes are scaled here.
Ring ring(Vec3 at, Vec2 half, const Stuff& colour, HumanJoint bone, HumanJoint next, float share) {
    return {body_point(at.x, at.y, at.z), half * 0.01f, colour, bone, next, share};
}

// A piece of a limb, from one place to another and thicker than the skin.
std::vector<Ring> limb_rings(std::span<const Limb> limb, bool left, float loose, const Stuff& from,
                             const Stuff& to, float slim, float ahead = 0) {
    std::vector<Ring> rings;
    for (std::size_t i = 0; i < limb.size(); ++i) {
        const Limb& place = limb[i];
        // Slim ones have narrower shoulders, but their hands are where their bones are.
        const float inwards = std::lerp(1.0f, slim, glm::clamp((place.at.y - 26) / 12, 0.0f, 1.0f));
        const Vec3 at(place.at.x + ahead, place.at.y, place.at.z * (left ? -inwards : inwards));
        // Looseness is added after the slimming, so cloth keeps the same distance from a slim limb
        // as from a thick one.
        const Vec2 half = Vec2(place.depth, place.width) * slim + Vec2(loose);
        // Colours blend from one end to the other by position in the list, so a limb needs at
        // least two places; with one this would divide zero by zero.
        rings.push_back(ring(
            at, half, from.mixed(to, static_cast<float>(i) / static_cast<float>(limb.size() - 1)),
            of_side(place.bone, left), of_side(place.next, left), place.share));
    }
    return rings;
}

// On both sides.
void limbs(Sculpture& shape, std::span<const Limb> limb, float loose, const Stuff& from,
           const Stuff& to, float slim = 1, int sides = 10, float ahead = 0) {
    for (const bool left : {false, true})
        shape.tube(limb_rings(limb, left, loose, from, to, slim, ahead), sides);
}

// A ring of another colour around a limb or the trunk.
Limb band_place(const Limb& a, const Limb& b, float share) {
    // Sizes and positions can be blended but bones cannot, so the ties come whole from the nearer
    // end. A share outside 0 to 1 is allowed and goes on beyond the end.
    Limb place = share < 0.5f ? a : b;
    place.at = glm::mix(a.at, b.at, share);
    place.depth = std::lerp(a.depth, b.depth, share);
    place.width = std::lerp(a.width, b.width, share);
    return place;
}

void bands(Sculpture& shape, const Limb& a, const Limb& b, float from, float to, float loose,
           const Stuff& colour, float slim) {
    const Limb band[]{band_place(a, b, from), band_place(a, b, to)};
    limbs(shape, band, loose, colour, colour, slim);
}

// Sways with both legs, the more the lower it hangs, and below the knees with the calves.
Sculpture::Tie skirt_tie(Vec3 at) {
    const float height = (at.y - FLOOR) * 100;
    // Slides from the left leg to the right one over 5 hundredths: 0 at z = -2.5, one half in the
    // middle, 1 at 2.5.
    const float right = glm::clamp(0.5f + at.z * 100 / 5, 0.0f, 1.0f);
    constexpr float KNEE = 18;
    if (height < KNEE) {
        // At height 15 half the weight is on the calves, and from 12.6 down it stays at 0.9.
        const float calf = glm::clamp((KNEE - height) / 6, 0.0f, 0.9f);
        return {{L_THIGH, R_THIGH, L_CALF, R_CALF},
                {(1 - calf) * (1 - right), (1 - calf) * right, calf * (1 - right), calf * right}};
    }
    // The pelvis alone holds the cloth from 29 upwards, and the thighs alone from 22 down. At the
    // knee both branches therefore give the thighs everything, so there is no jump, and the
    // weights add up to 1 in either.
    const float low = glm::clamp((29 - height) / 7, 0.0f, 1.0f);
    return {{PELVIS, L_THIGH, R_THIGH, 0}, {1 - low, low * (1 - right), low * right, 0}};
}

constexpr int PLEATS = 9;

// Folds, the deeper the lower.
Vec3 pleated(Vec3 at) {
    // Goes from 0 at height 28.5 to 1 at 8.5, so the folds deepen from 3 to 13 percent of the
    // distance from the middle. Points above are left alone, which keeps the cloth smooth under
    // the belt.
    const float low = glm::clamp((FLOOR + 0.285f - at.y) / 0.2f, 0.0f, 1.0f);
    const float fold = 1 + (0.03f + 0.1f * low) * std::sin(std::atan2(at.z, at.x) * PLEATS);
    return at.y > FLOOR + 0.285f ? at : Vec3(at.x * fold, at.y, at.z * fold);
}

void skirt(Sculpture& shape, const Cloth& cloth, bool female) {
    // These two apply to what is added while they are set, so they are cleared after the tube;
    // otherwise parts added later would be pleated and sway too.
    shape.ties = skirt_tie;
    shape.bend = pleated;
    const Stuff& edge = cloth.cut == Cloth::drawn ? cloth.skirt : cloth.trim;
    // A length of 22 gives a hem at height 8 and a width factor of 1; longer skirts are wider.
    const float hem = 30 - cloth.length, wide = cloth.length / 22;
    const auto at = [&](float height, float depth, float width, const Stuff& colour) {
        return ring({0, height, 0}, Vec2(depth, width) + Vec2(cloth.loose - 0.3f), colour, PELVIS,
                    PELVIS, 0);
    };
    const Row &waist = TRUNK[female][2], &hips = TRUNK[female][1];
    std::vector<Ring> rings{
        at(29.8f, waist.depth + 0.2f, waist.width + 0.2f, cloth.skirt),  // below the belt
        at(28.6f, hips.depth + 0.55f, hips.width + 0.6f, cloth.skirt),
        at(27, hips.depth + 0.85f, hips.width + 0.8f, cloth.skirt)};
    for (const float knee : {20.0f, 14.0f})  // there it bends
        if (knee > hem + 2) {
            // How far the knee is on the way from 27 down to the border at hem + 2. At 1 the sizes
            // below equal those of the ring there, so the extra rings lie on a straight flare. The
            // test above keeps the divisor well over zero.
            const float low = (27 - knee) / (25 - hem);
            rings.push_back(at(knee, 4 + low * (0.1f + wide * 1.6f),
                               5.3f + low * (wide * 1.4f - 0.2f), cloth.skirt * SHADE));
        }
    // Two rings at one height let the border start sharply.
    rings.insert(rings.end(),
                 {at(hem + 2, 4.1f + wide * 1.6f, 5.1f + wide * 1.4f, cloth.skirt * SHADE),
                  at(hem + 2, 4.2f + wide * 1.6f, 5.2f + wide * 1.4f, edge),
                  at(hem, 4.2f + wide * 1.8f, 5.3f + wide * 1.6f, edge)});
    // Two sides for each pleat. Fewer could not follow the folds.
    shape.tube(rings, 2 * PLEATS);
    shape.ties = nullptr;
    shape.bend = nullptr;
}

}  // namespace

Vec3 body_point(float ahead, float height, float right) {
    return Vec3(ahead, height, right) * 0.01f + Vec3(0, FLOOR, 0);
}

// The order matters: joints are looked up by HumanJoint number, and each parent comes before its
// children. Positions are absolute, not relative to the parent.
const Joints HUMAN = [] {
    Joints joints{{"Bip01", -1, {0, 27.5f, 0}},
                  {"Bip01_Pelvis", HIPS, {0, 27.5f, 0}, 3.2f},
                  {"Bip01_Spine", PELVIS, {0, 30.5f, 0}},
                  {"Bip01_Spine1", SPINE, {0, 35, 0}, 3.2f, {0, 3, 0}},
                  {"Bip01_Neck", CHEST, {0, 42.3f, 0}},
                  {"Bip01_Head", NECK, {0, 44, 0}, 4, {0, 4, 0}}};
    for (const char side : {'L', 'R'}) {
        const float out = side == 'R' ? 1 : -1;
        const auto add = [&](const char* name, int parent, Vec3 at, float thick = 0,
                             Vec3 tip = Vec3(0)) {
            joints.push_back(
                {std::string("Bip01_") + side + name, parent, at * Vec3(1, 1, out), thick, tip});
        };
        // Parents within a limb are counted from the clavicle, so first + 4 is the thigh and first
        // + 5 the calf. Inserting a joint means changing these offsets.
        const int first = static_cast<int>(joints.size());
        add("_Clavicle", CHEST, {0, 41, 1.5f});
        add("_UpperArm", first, {0, 40.2f, 5.4f});
        add("_Forearm", first + 1, {-0.2f, 33, 7.0f}, 1.2f);
        add("_Hand", first + 2, {0.4f, 24, 7.8f}, 1);
        add("_Thigh", PELVIS, {0, 26.5f, 2.5f});
        add("_Calf", first + 4, {0.3f, 15.3f, 2.7f}, 1.7f);
        add("_Foot", first + 5, {-0.4f, 3, 2.95f}, 1, {4.5f, -2, 0});
    }
    // Brings the table's hundredths to world size. The tip is an offset from its joint, so it is
    // scaled but gets no floor.
    for (Joint& joint : joints) {
        joint.at = joint.at * 0.01f + Vec3(0, FLOOR, 0);
        joint.thick *= 0.01f;
        joint.tip *= 0.01f;
    }
    return joints;
}();

// Builds the trunk first, because the sleeves grow out of holes in it, then lays on cuffs, belt,
// shoulder pieces, wide sleeves and skirt as the cut asks. The callback may be empty; otherwise it
// runs last, when the skirt has cleared its bend and ties.
MeshData Body::upper(const Cloth& cloth, const std::function<void(Sculpture&)>& more) const {
    Sculpture shape;
    const bool drawn = cloth.cut == Cloth::drawn;
    std::vector<Ring> trunk;
    int armhole = 0;
    for (const Row& row : TRUNK[female]) {
        const bool neck = row.next == NECK;
        // Under a skirt the lower rows shrink to 0.9, so the shirt does not poke through.
        const bool tucked = row.height < 30 && cloth.length > 0;
        if (row.height < 27) continue;  // trousers or a skirt begin there
        const bool hem = row.height < 29 && !tucked;
        const float size = tucked ? 0.9f : 1, loose = cloth.loose + (hem ? 0.55f : 0.15f);
        const Stuff& colour = (neck || hem) && !drawn ? cloth.trim : cloth.main;
        Ring next =
            ring({row.ahead, row.height, 0}, Vec2(row.depth, row.width) * size + Vec2(loose),
                 colour, row.bone, row.next, row.share);
        // Colours blend between rings, so a change needs two rings in one place. At the neck the
        // extra ring takes the new height and the main colour; at the hem it repeats the old ring
        // in the new colour.
        if (!trunk.empty() && trunk.back().colour != colour) {  // a border with a sharp edge
            Ring edge = neck ? next : trunk.back();
            edge.colour = neck ? cloth.main : colour;
            trunk.push_back(edge);
        }
        // The place in the list is noted here because border rings may have been put in before,
        // which makes it differ from the row's number.
        if (&row == &TRUNK[female][ARMHOLE]) armhole = static_cast<int>(trunk.size());
        trunk.push_back(next);
    }
    trunk.front().colour.grain = cloth.main.grain;  // from end to end
    const Sculpture::Tube body = shape.tube(trunk, 12);
    const float slim = female ? 0.88f : 1;
    const bool from_behind = cloth.main.grain && cloth.main.grain->around;
    // Sides 7 and 1 are half a turn apart on a tube of twelve. Cloth with a grain that runs around
    // has the two exchanged.
    for (const bool left : {false, true})
        shape.branch(body, {armhole, left != from_behind ? 7 : 1, 2, 3},
                     limb_rings(ARM, left, cloth.loose, cloth.limbs, cloth.limbs * SHADE, slim));
    if (!drawn) bands(shape, ARM[4], ARM[5], 0.6f, 1, cloth.loose + 0.15f, cloth.trim, slim);
    if (cloth.cut != Cloth::plain && !drawn) {
        const Row& waist = TRUNK[female][2];
        // Stands out 0.3 farther than the shirt at the waist, which adds 0.15 to the looseness
        // where the belt adds 0.45.
        const Vec2 half = Vec2(waist.depth, waist.width) + Vec2(cloth.loose + 0.45f);
        const auto belt = [&](float height) {
            return ring({waist.ahead, height, 0}, half, cloth.trim, PELVIS, SPINE, 0.5f);
        };
        shape.tube({belt(29.6f), belt(31.2f)}, 12);
        shape.colour = cloth.trim.lightened(0.3f);
        shape.bone = PELVIS;
        const float front = waist.ahead + half.x;
        shape.box(body_point(front - 0.3f, 29.5f, -0.9f), body_point(front + 0.25f, 31.3f, 0.9f));
    }
    if (cloth.cut == Cloth::armoured) {
        for (const float side : {-1.0f, 1.0f}) {
            shape.colour = cloth.trim;
            // Tied to the upper arm, so the shoulder pieces lift with it. The second is smaller
            // and sits higher and farther in, which leaves the first showing as a rim.
            shape.bone = side > 0 ? R_ARM : L_ARM;
            shape.lump(body_point(0, 40.6f, side * 5.9f * slim), Vec3(2.9f, 2.1f, 2.5f) * 0.01f, 0,
                       0);
            shape.colour = {cloth.main.lightened(0.15f), cloth.trim.grain};
            shape.lump(body_point(0, 41.3f, side * 5.4f * slim), Vec3(2.4f, 1.9f, 2.2f) * 0.01f, 0,
                       0);
        }
    }
    if (cloth.cut == Cloth::robe) limbs(shape, BELL, cloth.loose, cloth.limbs, cloth.trim, slim);
    if (cloth.length > 0) skirt(shape, cloth, female);
    if (more) more(shape);
    return shape.finish(true);
}

MeshData Body::lower(const Cloth& cloth) const {
    Sculpture shape;
    const Row &hips = TRUNK[female][1], &waist = TRUNK[female][2];
    const auto at = [&](float height, const Row& row, float wide) {
        return ring({0, height, 0}, Vec2(row.depth, row.width) * wide + Vec2(cloth.loose),
                    cloth.main, PELVIS, PELVIS, 0);
    };
    // Reaches up to 29, above the shirt's lowest row at 28, and down to 24.6, below the tops of
    // the legs at 27.5. These overlaps hide the joins when the body bends.
    shape.tube({at(24.6f, hips, 0.8f), at(26, hips, 0.97f), at(28, hips, 1), at(29, waist, 1)}, 12);
    limbs(shape, LEG, cloth.loose, cloth.limbs, cloth.limbs * SHADE, female ? 0.95f : 1);
    if (cloth.cut == Cloth::armoured)
        bands(shape, LEG[2], LEG[4], 0.35f, 0.75f, cloth.loose + 0.35f, cloth.trim, 1);
    return shape.finish(true);
}

MeshData Body::hands(const Cloth& cloth) const {
    Sculpture shape;
    const float slim = female ? 0.88f : 1, loose = cloth.loose * 0.3f;
    limbs(shape, PALM, loose, cloth.main, cloth.main, slim, 7);
    limbs(shape, THUMB, loose, cloth.main, cloth.main, slim, 4);
    // The same finger four times on each hand, told apart by how far ahead it lies.
    for (const float ahead : FINGERS)
        limbs(shape, FINGER, loose, cloth.main, cloth.main, slim, 4, ahead);
    if (cloth.cut != Cloth::plain)
        bands(shape, ARM[4], ARM[5], 0.3f, 1, cloth.loose + 0.3f, cloth.trim, slim);
    return shape.finish(true);
}

MeshData Body::feet(const Cloth& cloth) const {
    constexpr Limb SHAFT[]{{{-0.2f, 11.5f, 2.8f}, 2.15f, 1.95f, R_CALF, R_CALF, 0},
                           {{-0.4f, 7.5f, 2.9f}, 1.75f, 1.6f, R_CALF, R_CALF, 0},
                           {{-0.4f, 5.2f, 2.9f}, 1.65f, 1.5f, R_CALF, R_CALF, 0},
                           {{-0.4f, 3.2f, 2.95f}, 1.5f, 1.35f, R_CALF, R_FOOT, 0.6f},
                           {{-0.3f, 1.4f, 2.95f}, 1.6f, 1.35f, R_FOOT, R_FOOT, 0}};
    // Down into the ground, where the sole is flat.
    constexpr Limb FOOT[]{{{-2.3f, 0.4f, 2.95f}, 1.1f, 0.8f, R_FOOT, R_FOOT, 0},
                          {{-1.6f, 0.6f, 2.95f}, 1.7f, 1.25f, R_FOOT, R_FOOT, 0},
                          {{0.5f, 0.75f, 2.95f}, 2.05f, 1.4f, R_FOOT, R_FOOT, 0},
                          {{2.6f, 0.55f, 3.05f}, 1.5f, 1.6f, R_FOOT, R_FOOT, 0},
                          {{4.4f, 0.4f, 3.1f}, 1.1f, 1.35f, R_FOOT, R_FOOT, 0},
                          {{5.2f, 0.3f, 3.1f}, 0.7f, 0.75f, R_FOOT, R_FOOT, 0}};
    Sculpture shape;
    const std::span<const Limb> shaft = SHAFT;
    // Plain shoes take the last three places and start at height 5.2; others go up the calf to
    // 11.5.
    limbs(shape, cloth.cut == Cloth::plain ? shaft.last(3) : shaft, cloth.loose * 0.5f, cloth.limbs,
          cloth.limbs * SHADE);
    // Rings of the foot dip below the floor, and lifting those points to it makes the flat sole.
    // It must be cleared before the next part is added.
    shape.bend = [](Vec3 at) { return Vec3(at.x, std::max(at.y, FLOOR), at.z); };
    limbs(shape, FOOT, 0, cloth.main * SHADE, cloth.main, 1, 8);
    shape.bend = nullptr;
    if (cloth.cut != Cloth::plain && cloth.cut != Cloth::drawn)
        bands(shape, SHAFT[0], SHAFT[1], -0.1f, 0.3f, cloth.loose * 0.5f + 0.25f, cloth.trim, 1);
    return shape.finish(true);
}

// One size for each group of joints. What is not listed, such as the clavicles and the neck,
// follows the trunk.
Vec3 Build::at(int joint) const {
    switch (joint) {
        case HEAD:
            return head;
        case L_ARM:
        case R_ARM:
        case L_FOREARM:
        case R_FOREARM:
            return arms;
        case L_HAND:
        case R_HAND:
            return hands;
        case L_THIGH:
        case R_THIGH:
        case L_CALF:
        case R_CALF:
            return legs;
        case L_FOOT:
        case R_FOOT:
            return feet;
        default:
            return trunk;
    }
}

Joints Build::joints() const {
    Joints made = HUMAN;
    // Begins after the root, which has no parent, and relies on parents being done first. The step
    // from a parent is stretched by the parent's size, because the bone between them belongs to
    // it: long legs move the foot, not the hip.
    for (std::size_t i = 1; i < made.size(); ++i) {
        const auto parent = static_cast<std::size_t>(made[i].parent);
        const Vec3 size = at(static_cast<int>(i));
        made[i].at = made[parent].at + (HUMAN[i].at - HUMAN[parent].at) * at(made[i].parent);
        made[i].thick *= size.x;
        made[i].tip *= size;
    }
    // Longer legs push the soles through the floor. With legs of 1.1 the 23.5 from thigh to foot
    // become 25.85, so everything is raised by 2.35 hundredths. Thicker feet count as well,
    // through feet.y.
    const float sole = made[R_FOOT].at.y - (HUMAN[R_FOOT].at.y - FLOOR) * feet.y;
    for (Joint& joint : made) joint.at.y += FLOOR - sole;
    return made;
}

std::vector<Transform3> Build::to_bones() const {
    std::vector<Transform3> list;
    for (std::size_t i = 0; i < HUMAN.size(); ++i) {
        // Meshes are taken as already grown by the overall scale, so each bone adds just what its
        // own size differs from it. The joint is moved to the origin before the stretch, or the
        // part would slide away from it.
        const Transform3 stretch = JointPlace{.scale = at(static_cast<int>(i)) / scale}.whole();
        list.push_back(stretch * Transform3::moved(-grown(HUMAN[i].at, scale)));
    }
    return list;
}

}  // namespace kv::sample
