#include "sampleworld/human.h"

#include <array>
#include <numbers>

namespace kv::sample {
namespace {

constexpr float HEAD_SIZE = 1.14f;  // larger than life: faces are seen from afar
constexpr Vec3 HEAD_AT{0.2f, 43, 0};
constexpr Colour SHADE{0.82f, 0.8f, 0.84f, 1};

// A height of the trunk: how far ahead its middle is, half its depth and width.
struct Row {
    float height, ahead, depth, width;
    HumanJoint bone = HEAD, next = HEAD;
    float share = 0;
};
constexpr Row TRUNK[2][8]{
    {{25.4f, 0, 2.9f, 4.2f, PELVIS, PELVIS, 0},
     {28, 0, 3.1f, 4.5f, PELVIS, PELVIS, 0},
     {30.5f, 0.1f, 2.7f, 4.0f, PELVIS, SPINE, 0.5f},
     {33, 0.2f, 2.7f, 4.1f, SPINE, CHEST, 0.2f},
     {36, 0.3f, 3.1f, 5.0f, SPINE, CHEST, 0.7f},
     {39, 0.2f, 3.2f, 5.7f, CHEST, CHEST, 0},
     {41.3f, 0, 2.5f, 5.0f, CHEST, CHEST, 0},
     {42.6f, 0, 1.7f, 2.2f, CHEST, NECK, 0.5f}},
    {{25.4f, -0.1f, 2.9f, 4.3f, PELVIS, PELVIS, 0},
     {28, -0.2f, 3.2f, 4.7f, PELVIS, PELVIS, 0},
     {30.8f, 0.1f, 2.3f, 3.5f, PELVIS, SPINE, 0.5f},
     {33, 0.2f, 2.2f, 3.2f, SPINE, CHEST, 0.2f},
     {36.4f, 0.6f, 3.0f, 4.1f, SPINE, CHEST, 0.7f},
     {38.6f, 0.5f, 2.9f, 4.5f, CHEST, CHEST, 0},
     {41, 0, 2.1f, 4.2f, CHEST, CHEST, 0},
     {42.4f, 0, 1.4f, 1.9f, CHEST, NECK, 0.5f}},
};

// A place along a limb of the right side.
struct Limb {
    Vec3 at;
    float depth, width;
    HumanJoint bone, next;
    float share;
};
constexpr Limb ARM[]{
    {{0, 39.9f, 3.4f}, 1.5f, 1.4f, R_CLAVICLE, R_ARM, 0.3f},
    {{0, 39.9f, 5.0f}, 1.85f, 1.75f, R_CLAVICLE, R_ARM, 0.7f},
    {{0, 38.5f, 6.1f}, 1.85f, 1.65f, R_ARM, R_ARM, 0},
    {{-0.1f, 36.3f, 6.5f}, 1.65f, 1.5f, R_ARM, R_ARM, 0},
    {{-0.2f, 33, 7.0f}, 1.4f, 1.3f, R_ARM, R_FOREARM, 0.5f},
    {{0, 30.5f, 7.3f}, 1.5f, 1.4f, R_FOREARM, R_FOREARM, 0},
    {{0.2f, 26.2f, 7.7f}, 1.05f, 1.0f, R_FOREARM, R_HAND, 0.4f},
};
constexpr Limb HAND[]{
    {{0.2f, 26.4f, 7.7f}, 0.9f, 0.8f, R_FOREARM, R_HAND, 0.6f},
    {{0.35f, 25, 7.8f}, 1.5f, 0.95f, R_HAND, R_HAND, 0},
    {{0.5f, 23.2f, 7.85f}, 1.6f, 1.05f, R_HAND, R_HAND, 0},
    {{0.8f, 21.8f, 7.6f}, 1.1f, 0.8f, R_HAND, R_HAND, 0},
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

constexpr HumanJoint of_side(HumanJoint joint, bool left) {
    return left && joint >= R_CLAVICLE ? static_cast<HumanJoint>(joint - R_CLAVICLE + L_CLAVICLE)
                                       : joint;
}

Ring ring(Vec3 at, Vec2 half, Colour colour, HumanJoint bone, HumanJoint next, float share) {
    return {body_point(at.x, at.y, at.z), half * 0.01f, colour, bone, next, share};
}

// A piece of a limb on both sides, from one place to another and thicker than the skin.
void limbs(Sculpture& shape, std::span<const Limb> limb, float loose, Colour from, Colour to,
           float slim = 1) {
    for (const bool left : {false, true}) {
        std::vector<Ring> rings;
        for (std::size_t i = 0; i < limb.size(); ++i) {
            const Limb& place = limb[i];
            const Vec3 at = place.at * Vec3(1, 1, left ? -slim : slim);
            const Vec2 half = Vec2(place.depth, place.width) * slim + Vec2(loose);
            rings.push_back(
                ring(at, half,
                     from.mixed(to, static_cast<float>(i) / static_cast<float>(limb.size() - 1)),
                     of_side(place.bone, left), of_side(place.next, left), place.share));
        }
        shape.tube(rings, 10);
    }
}

// A ring of another colour around a limb or the trunk.
Limb band_place(const Limb& a, const Limb& b, float share) {
    Limb place = share < 0.5f ? a : b;
    place.at = glm::mix(a.at, b.at, share);
    place.depth = std::lerp(a.depth, b.depth, share);
    place.width = std::lerp(a.width, b.width, share);
    return place;
}

void bands(Sculpture& shape, const Limb& a, const Limb& b, float from, float to, float loose,
           Colour colour, float slim) {
    const Limb band[]{band_place(a, b, from), band_place(a, b, to)};
    limbs(shape, band, loose, colour, colour, slim);
}

void set_coordinates(MeshData& mesh, const std::function<Vec2(Vec3)>& place) {
    mesh.coordinates.clear();
    for (const Vec3 at : mesh.positions)
        mesh.coordinates.push_back(place((at - Vec3(0, FLOOR, 0)) * 100.0f));
}

// Sways with both legs, the more the lower it hangs.
Sculpture::Tie skirt_tie(Vec3 at) {
    const float height = (at.y - FLOOR) * 100;
    const float low = glm::clamp((29 - height) / 7, 0.0f, 0.92f);
    const float right = glm::clamp(0.5f + at.z * 100 / 5, 0.0f, 1.0f);
    return {{PELVIS, L_THIGH, R_THIGH, 0}, {1 - low, low * (1 - right), low * right, 0}};
}

void skirt(Sculpture& shape, const Cloth& cloth, float length) {
    shape.ties = skirt_tie;
    const float hem = 30 - length, wide = length / 22;
    const auto at = [&](float height, float depth, float width, Colour colour) {
        return ring({0, height, 0}, Vec2(depth, width) + Vec2(cloth.loose - 0.3f), colour, PELVIS,
                    PELVIS, 0);
    };
    shape.tube({at(30.4f, 2.95f, 4.1f, cloth.main), at(29, 3.65f, 5, cloth.main),
                at(27, 3.9f, 5.3f, cloth.main),
                at(hem + 2, 4.1f + wide * 1.6f, 5.1f + wide * 1.4f, cloth.main * SHADE),
                at(hem + 2, 4.2f + wide * 1.6f, 5.2f + wide * 1.4f, cloth.trim),
                at(hem, 4.2f + wide * 1.8f, 5.3f + wide * 1.6f, cloth.trim)},
               12);
    shape.ties = nullptr;
}

}  // namespace

Vec3 body_point(float ahead, float height, float right) {
    return Vec3(ahead, height, right) * 0.01f + Vec3(0, FLOOR, 0);
}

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
        const int first = static_cast<int>(joints.size());
        add("_Clavicle", CHEST, {0, 41, 1.5f});
        add("_UpperArm", first, {0, 40.2f, 5.4f});
        add("_Forearm", first + 1, {-0.2f, 33, 7.0f}, 1.2f);
        add("_Hand", first + 2, {0.4f, 24, 7.8f}, 1);
        add("_Thigh", PELVIS, {0, 26.5f, 2.5f});
        add("_Calf", first + 4, {0.3f, 15.3f, 2.7f}, 1.7f);
        add("_Foot", first + 5, {-0.4f, 3, 2.95f}, 1, {4.5f, -2, 0});
    }
    for (Joint& joint : joints) {
        joint.at = joint.at * 0.01f + Vec3(0, FLOOR, 0);
        joint.thick *= 0.01f;
        joint.tip *= 0.01f;
    }
    return joints;
}();

MeshData Body::upper(const Cloth& cloth) const {
    Sculpture shape;
    std::vector<Ring> trunk;
    for (const Row& row : TRUNK[female]) {
        const bool neck = row.height > 42;
        const bool tucked =
            row.height < 30 && (cloth.cut == Cloth::belted || cloth.cut == Cloth::robe);
        if (row.height < 27) continue;  // trousers or a skirt begin there
        const bool hem = row.height < 29 && !tucked;
        const float size = tucked ? 0.9f : 1, loose = cloth.loose + (hem ? 0.55f : 0.15f);
        trunk.push_back(ring({row.ahead, row.height, 0},
                             Vec2(row.depth, row.width) * size + Vec2(loose),
                             neck || hem ? cloth.trim : cloth.main, row.bone, row.next, row.share));
    }
    shape.tube(trunk, 12);
    const float slim = female ? 0.88f : 1;
    limbs(shape, ARM, cloth.loose, cloth.main, cloth.main * SHADE, slim);
    bands(shape, ARM[5], ARM[6], 0.6f, 1, cloth.loose + 0.15f, cloth.trim, slim);
    if (cloth.cut != Cloth::plain) {
        const Row& waist = TRUNK[female][2];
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
            shape.bone = side > 0 ? R_ARM : L_ARM;
            shape.lump(body_point(0, 40.6f, side * 5.9f * slim), Vec3(2.9f, 2.1f, 2.5f) * 0.01f, 0,
                       0);
            shape.colour = cloth.main.lightened(0.15f);
            shape.lump(body_point(0, 41.3f, side * 5.4f * slim), Vec3(2.4f, 1.9f, 2.2f) * 0.01f, 0,
                       0);
        }
    }
    if (cloth.cut == Cloth::robe) skirt(shape, cloth, 24);
    if (cloth.cut == Cloth::belted) skirt(shape, cloth, 9);
    return shape.finish(true);
}

MeshData Body::lower(const Cloth& cloth) const {
    Sculpture shape;
    const Row& hips = TRUNK[female][1];
    const auto at = [&](float height, float wide) {
        return ring({0, height, 0}, Vec2(hips.depth, hips.width) * wide + Vec2(cloth.loose),
                    cloth.main, PELVIS, PELVIS, 0);
    };
    shape.tube({at(24.6f, 0.8f), at(26, 0.97f), at(28, 1), at(30.5f, 0.85f)}, 12);
    limbs(shape, LEG, cloth.loose, cloth.main, cloth.main * SHADE, female ? 0.95f : 1);
    if (cloth.cut == Cloth::armoured)
        bands(shape, LEG[2], LEG[4], 0.35f, 0.75f, cloth.loose + 0.35f, cloth.trim, 1);
    return shape.finish(true);
}

MeshData Body::hands(const Cloth& cloth) const {
    Sculpture shape;
    const float slim = female ? 0.88f : 1;
    limbs(shape, HAND, cloth.loose * 0.5f, cloth.main, cloth.main, slim);
    const Limb thumb[]{{{1.2f, 25, 7.4f}, 0.5f, 0.5f, R_HAND, R_HAND, 0},
                       {{1.8f, 23.4f, 7.0f}, 0.45f, 0.45f, R_HAND, R_HAND, 0}};
    limbs(shape, thumb, cloth.loose * 0.3f, cloth.main, cloth.main, slim);
    if (cloth.cut != Cloth::plain)
        bands(shape, ARM[5], ARM[6], 0.3f, 1, cloth.loose + 0.3f, cloth.trim, slim);
    return shape.finish(true);
}

MeshData Body::feet(const Cloth& cloth) const {
    constexpr Limb SHAFT[]{{{-0.2f, 11.5f, 2.8f}, 2.15f, 1.95f, R_CALF, R_CALF, 0},
                           {{-0.4f, 7.5f, 2.9f}, 1.75f, 1.6f, R_CALF, R_CALF, 0},
                           {{-0.4f, 3.2f, 2.95f}, 1.5f, 1.35f, R_CALF, R_FOOT, 0.6f},
                           {{-0.3f, 1.4f, 2.95f}, 1.6f, 1.4f, R_FOOT, R_FOOT, 0}};
    constexpr Limb FOOT[]{{{-2, 1.2f, 2.95f}, 1.1f, 1.15f, R_FOOT, R_FOOT, 0},
                          {{-0.2f, 1.9f, 2.95f}, 1.8f, 1.5f, R_FOOT, R_FOOT, 0},
                          {{2.6f, 1.4f, 3.05f}, 1.35f, 1.6f, R_FOOT, R_FOOT, 0},
                          {{5, 0.9f, 3.1f}, 0.85f, 1.2f, R_FOOT, R_FOOT, 0}};
    Sculpture shape;
    const std::span<const Limb> shaft = SHAFT;
    limbs(shape, cloth.cut == Cloth::plain ? shaft.last(2) : shaft, cloth.loose * 0.5f, cloth.main,
          cloth.main * SHADE);
    limbs(shape, FOOT, 0, cloth.main * SHADE, cloth.main);
    if (cloth.cut != Cloth::plain)
        bands(shape, SHAFT[0], SHAFT[1], -0.1f, 0.3f, cloth.loose * 0.5f + 0.25f, cloth.trim, 1);
    return shape.finish(true);
}

MeshData Body::head(float ears) const {
    const float jaw = female ? 0.88f : 1;
    const auto at = [&](float height, float ahead, float depth, float width,
                        HumanJoint bone = HEAD) {
        const Vec3 place = HEAD_AT + (Vec3(ahead, height, 0) - HEAD_AT) * HEAD_SIZE;
        return ring(place, Vec2(depth, width) * HEAD_SIZE, WHITE, bone, HEAD, 0);
    };
    Sculpture shape;
    const float neck = female ? 1.25f : 1.55f;
    shape.tube({ring({-0.1f, 41, 0}, {neck, neck}, WHITE * SHADE, CHEST, NECK, 0.5f),
                ring({0.1f, 44.5f, 0}, {neck, neck}, WHITE * SHADE, NECK, HEAD, 0.5f)});
    shape.tube(
        {at(43.1f, 0.9f, 1.6f * jaw, 1.2f * jaw), at(43.7f, 0.9f, 2.4f, 1.9f * jaw),
         at(45, 0.6f, 3.0f, 2.55f * jaw), at(46.6f, 0.4f, 3.3f, 2.95f), at(48.4f, 0.1f, 3.5f, 3.1f),
         at(50, -0.1f, 3.2f, 2.9f), at(51.3f, -0.2f, 2.2f, 2.1f), at(51.8f, -0.2f, 1, 1)},
        16);
    shape.bone = HEAD;
    const auto point = [&](float ahead, float height, float right) {
        const Vec3 place = HEAD_AT + (Vec3(ahead, height, right) - HEAD_AT) * HEAD_SIZE;
        return body_point(place.x, place.y, place.z);
    };
    shape.rod(point(3.4f, 47.6f, 0), point(3.95f, 46.3f, 0), 0.0025f, 0.0055f);
    for (const float side : {-1.0f, 1.0f})
        shape.rod(point(0.3f, 46.2f, side * 2.9f),
                  point(-0.3f - ears * 0.3f, 47 + ears, side * (3.1f + ears * 0.4f)), 0.007f,
                  0.007f / (0.5f + ears));
    MeshData mesh = shape.finish(true);
    // The picture lies on the front; its upper edge has nothing but skin for all the rest.
    set_coordinates(mesh, [](Vec3 corner) {
        const float across = 0.5f + corner.z / (7.4f * HEAD_SIZE);
        const bool front = corner.x > 1 && corner.y > 43;
        return Vec2(across,
                    front ? (HEAD_AT.y + 8.8f * HEAD_SIZE - corner.y) / (8.8f * HEAD_SIZE) : 0.02f);
    });
    return mesh;
}

MeshData Body::hair(int style, bool under_hat) const {
    // From the nape to the crown: how far ahead its middle is, half its depth and width. Above the
    // brow it reaches further than the head.
    constexpr Row SHORT[]{{43.2f, -1.8f, 1.2f, 2.2f},  {44.4f, -1.6f, 2.0f, 3.0f},
                          {46.2f, -1.6f, 2.3f, 3.4f},  {48, -1.2f, 2.6f, 3.5f},
                          {49.4f, -0.6f, 3.55f, 3.5f}, {50.2f, -0.15f, 4.0f, 3.4f},
                          {51.6f, -0.3f, 3.4f, 2.95f}, {52.5f, -0.4f, 1.8f, 1.7f}};
    constexpr Row LONG[]{
        {34.5f, -2.9f, 0.8f, 2.4f}, {37, -2.7f, 1.5f, 3.5f}, {41, -2.3f, 1.9f, 3.8f}};
    constexpr int LONG_STYLE = 3;
    // Women begin with long hair, men with short.
    const int cut =
        female ? std::array{LONG_STYLE, 2, 1, 4, 0}[static_cast<std::size_t>(style)] : style;

    Sculpture shape;
    const auto at = [&](const Row& row) {
        const Vec3 place = HEAD_AT + (Vec3(row.ahead, row.height, 0) - HEAD_AT) * HEAD_SIZE;
        const float tight = under_hat && row.height > 48 ? 0.93f : 1;
        return ring(place, Vec2(row.depth, row.width) * HEAD_SIZE * tight, WHITE, HEAD, HEAD, 0);
    };
    std::vector<Ring> rings;
    if (cut == LONG_STYLE)
        for (const Row& row : LONG) rings.push_back(at(row));
    for (const Row& row : std::span(SHORT).subspan(cut == LONG_STYLE ? 1 : 0))
        rings.push_back(at(row));
    shape.tube(rings, 16);

    shape.bone = HEAD;
    const auto lump = [&](Vec3 middle, Vec3 half, float rugged = 0.04f) {
        const Vec3 place = HEAD_AT + (middle - HEAD_AT) * HEAD_SIZE;
        shape.lump(body_point(place.x, place.y, place.z), half * HEAD_SIZE * 0.01f, rugged,
                   static_cast<std::uint32_t>(style), 10);
    };
    if (cut == 2) {  // a tail
        lump({-4.4f, 48.8f, 0}, {1.2f, 1.1f, 1.1f});
        lump({-5.2f, 44.6f, 0}, {1.1f, 4.2f, 1.2f}, 0.06f);
    }
    if (cut == 4) lump({-2, 53, 0}, {1.6f, 1.4f, 1.6f});  // a knot
    if (cut == LONG_STYLE)
        for (const float side : {-1.0f, 1.0f})
            lump({1.1f, 46.4f, side * 3.0f}, {0.9f, 3.6f, 0.55f}, 0.03f);
    if (!under_hat && cut < 2) {  // waves above the brow
        const float to_side = cut == 1 ? 0.9f : 0;
        lump({2.4f, 51, to_side}, {1.7f, 0.95f, 2.2f}, 0.1f);
        lump({0.9f, 52, -to_side * 0.5f}, {2.4f, 0.9f, 2.0f}, 0.1f);
    }
    MeshData mesh = shape.finish(true);
    set_coordinates(mesh, [](Vec3 corner) {
        return Vec2(0.5f + corner.z / 12, glm::clamp((54.5f - corner.y) / 22, 0.02f, 0.98f));
    });
    return mesh;
}

}  // namespace kv::sample
