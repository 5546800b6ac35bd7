/*
 * Builds a steed: its bones, its skin with saddle and bridle, and its motions. Tables of
 * cross-sections in hundredths of a scene unit become rings, and each ring names the bones it
 * follows, so the numbers of HorseJoint tie horse_joints, the tables and the poses together. horse
 * lets the constructor of HorseShape fill a Sculpture, describes motions as bends of joints, and
 * hands everything to creature. In the tables x runs ahead and y up; the left side has negative z.
 */
#include <fmt/format.h>

#include <cmath>
#include <span>

#include "sampleworld/animal.h"
#include "sampleworld/grains.h"

namespace kv::sample {
namespace {

constexpr Colour COAT = Colour::hex(0xA0673F), BELLY = Colour::hex(0xB98257),
                 POINTS = Colour::hex(0x3A2C2A), MUZZLE = Colour::hex(0x6E564E),
                 WHITE_HAIR = Colour::hex(0xEDE6DA), HOOF = Colour::hex(0x5E5148),
                 LEATHER = Colour::hex(0x7C4A32), CLOTH = Colour::hex(0x9C3F3A),
                 BRASS = Colour::hex(0xD9B25C), EYE = Colour::hex(0x1F1A1C);

// The numbers have to equal positions in horse_joints: six single joints, then three for each leg
// in the order front left, front right, hind left, hind right. The calf of the hind right leg is
// LEGS + 3 * 3 + 1 = 16.
enum HorseJoint : std::uint8_t { RUMP, WITHERS, THROAT, POLL, DOCK, TAIL, LEGS };  // three a leg
constexpr int A_LEG = 3;

// A cross-section: half as tall and as wide as it is, square to the way.
struct Slice {
    float x, y, tall, wide;
    Colour colour;
    // Without a next the ring follows bone alone; with one, each has half, which lets the skin
    // bend smoothly across a joint.
    int bone, next = -1;  // equal shares
};

// From the buttocks to the ears in one piece.
constexpr Slice TRUNK[]{{-21.8f, 37.6f, 2.6f, 2, COAT, RUMP},
                        {-20.2f, 37, 6.2f, 4.6f, COAT, RUMP},
                        {-15.5f, 36.2f, 8.7f, 6.5f, COAT, RUMP},
                        {-8.5f, 35.4f, 8.5f, 6.4f, COAT, RUMP},
                        {-1, 34.6f, 9, 6.9f, COAT, RUMP, WITHERS},
                        {7, 34.9f, 9.7f, 6.7f, COAT, WITHERS},
                        {13.4f, 37.2f, 9.6f, 5.9f, COAT, WITHERS},
                        {18.6f, 42, 7.9f, 4.2f, COAT, WITHERS, THROAT},
                        {22.2f, 47.4f, 6, 3, COAT, THROAT},
                        {25.2f, 52.6f, 4.8f, 2.5f, COAT, THROAT},
                        {27.4f, 56.6f, 3.9f, 2.3f, COAT, THROAT, POLL},
                        {28.4f, 58.6f, 2.4f, 1.7f, COAT, POLL}};
constexpr Slice HEAD_SLICES[]{
    {26.4f, 58.8f, 2, 1.5f, COAT, POLL},    {28.4f, 57, 4, 2.5f, COAT, POLL},
    {31, 54.6f, 4.2f, 2.8f, COAT, POLL},    {33.8f, 51.9f, 3.3f, 2.2f, COAT, POLL},
    {36.8f, 49, 2.55f, 1.65f, COAT, POLL},  {39, 46.8f, 2.35f, 1.75f, MUZZLE, POLL},
    {40.8f, 45, 2.05f, 1.7f, MUZZLE, POLL}, {41.7f, 44.1f, 1.1f, 1, MUZZLE, POLL}};

// Of a leg, downwards: how far ahead, how high, half as deep and as wide, and how far out.
struct Cut {
    float x, y, deep, wide, out;
    Colour colour;
    int bone, next = -1;  // of the leg
};
// The first cut lies within the trunk, which hides where the leg begins. Cuts with a next sit
// where horse_joints puts a joint, at 15 and 5.4. The place at 2.3 comes twice, in POINTS and in
// HOOF, so the colour changes at a hard edge instead of fading.
constexpr Cut FORELEG[]{
    {8.6f, 37, 3.6f, 1.4f, 3.6f, COAT, 0},         {9.8f, 32, 4.6f, 2.3f, 4, COAT, 0},
    {10.8f, 27.4f, 3.7f, 2.5f, 4.1f, COAT, 0},     {11, 21.5f, 2.5f, 2, 4, COAT, 0},
    {11.2f, 15, 1.95f, 1.75f, 3.9f, POINTS, 0, 1}, {11, 12.6f, 1.45f, 1.3f, 3.9f, POINTS, 1},
    {10.7f, 8.6f, 1.25f, 1.1f, 3.9f, POINTS, 1},   {10.6f, 5.4f, 1.7f, 1.45f, 3.9f, POINTS, 1, 2},
    {11.6f, 3.4f, 1.35f, 1.3f, 3.9f, POINTS, 2},   {12.1f, 2.3f, 1.75f, 1.6f, 3.9f, POINTS, 2},
    {12.1f, 2.3f, 1.75f, 1.6f, 3.9f, HOOF, 2},     {12.7f, 0, 2.4f, 2.05f, 3.9f, HOOF, 2}};
constexpr Cut HIND_LEG[]{{-15, 39, 4.4f, 1.6f, 3.4f, COAT, 0},
                         {-14.8f, 34.4f, 6.6f, 2.7f, 3.7f, COAT, 0},
                         {-14, 29.6f, 6, 3, 4, COAT, 0},
                         {-14.2f, 24.8f, 4.2f, 2.6f, 4.1f, COAT, 0},
                         {-16.8f, 20, 2.8f, 1.95f, 4, COAT, 0},
                         {-19, 15.8f, 2.2f, 1.6f, 3.9f, POINTS, 0, 1},
                         {-19, 12.8f, 1.6f, 1.35f, 3.9f, POINTS, 1},
                         {-18.6f, 8.8f, 1.3f, 1.15f, 3.9f, POINTS, 1},
                         {-18.4f, 5.6f, 1.75f, 1.45f, 3.9f, WHITE_HAIR, 1, 2},
                         {-17.4f, 3.5f, 1.4f, 1.3f, 3.9f, WHITE_HAIR, 2},
                         {-16.9f, 2.3f, 1.8f, 1.6f, 3.9f, WHITE_HAIR, 2},
                         {-16.9f, 2.3f, 1.8f, 1.6f, 3.9f, HOOF, 2},
                         {-16.3f, 0, 2.4f, 2.05f, 3.9f, HOOF, 2}};

// A joint names its parent by position, so a parent has to come before its children. Places are in
// the units of the tables and have to stay in step with the shared slices and cuts there, or the
// skin folds beside the joint.
Joints horse_joints() {
    Joints joints{joint("Bip01", -1, {-10, 36, 0}, 7),
                  joint("Bip01_Spine", RUMP, {2, 35, 0}, 8),
                  joint("Bip01_Neck", WITHERS, {17, 41, 0}),
                  joint("Bip01_Head", THROAT, {27.5f, 57, 0}, 3, {11, -11, 0}),
                  joint("Bip01_Tail", RUMP, {-20.5f, 41.5f, 0}),
                  joint("Bip01_Tail1", DOCK, {-25.6f, 33, 0})};
    for (const bool front : {true, false})
        for (const char side : {'L', 'R'}) {
            const float out = side == 'R' ? 4 : -4;
            // Moves down the leg: add makes the joint just pushed the parent of the next, so a
            // foreleg hangs from WITHERS and a hind leg from RUMP.
            int above = front ? WITHERS : RUMP;
            const auto add = [&](const char* name, float x, float y, float thick = 0,
                                 Vec3 tip = Vec3(0)) {
                joints.push_back(
                    joint(fmt::format("Bip01_{}_{}", side, name), above, {x, y, out}, thick, tip));
                above = static_cast<int>(joints.size()) - 1;
            };
            add(front ? "UpperArm" : "Thigh", front ? 9 : -13, front ? 31 : 34);
            add(front ? "Forearm" : "Calf", front ? 11.2f : -19, front ? 15 : 15.8f, 1.4f);
            add(front ? "Hand" : "Foot", front ? 10.6f : -18.4f, 5.4f, 0.6f, {2, -4.8f, 0});
        }
    // Comes last, at 6 + 12 = 18, since a joint put before the legs would shift their numbers.
    joints.push_back(joint("Seat", WITHERS, {-1.5f, 45.6f, 0}));
    return joints;
}

// Lays all parts on the given Sculpture within the constructor and holds only a reference to it.
// Tubes carry bones in their rings, while lump and strap pass none, so shape_.bone has to be set
// before those two are called.
class HorseShape {
public:
    explicit HorseShape(Sculpture& shape) : shape_(shape) {
        add_body();
        add_head();
        add_hair();
        for (int leg = 0; leg < 4; ++leg) add_leg(leg);
        add_saddle();
        add_bridle();
    }

private:
    static Ring ring(const Slice& slice, float z = 0) {
        return {body_point(slice.x, slice.y, z),
                Vec2(slice.tall, slice.wide) * 0.01f,
                slice.colour,
                slice.bone,
                slice.next < 0 ? slice.bone : slice.next,
                0.5f};
    }
    void tube(std::span<const Slice> slices, int sides, float z = 0) {
        std::vector<Ring> rings;
        for (const Slice& slice : slices) rings.push_back(ring(slice, z));
        shape_.tube(rings, sides);
    }
    void lump(Vec3 at, Vec3 half, Colour colour, int sides = 8) {
        shape_.colour = colour;
        shape_.lump(body_point(at.x, at.y, at.z), half * 0.01f, 0, 0, sides);
    }
    void strap(Vec3 from, Vec3 to, float thick, Colour colour) {
        shape_.colour = colour;
        shape_.rod(body_point(from.x, from.y, from.z), body_point(to.x, to.y, to.z), thick * 0.01f,
                   thick * 0.01f, 4);
    }

    void add_body() { tube(TRUNK, 14); }

    void add_head() {
        tube(HEAD_SLICES, 12);
        const Slice blaze[]{{31.6f, 58.2f, 0.2f, 0.3f, WHITE_HAIR, POLL},
                            {33.6f, 56.6f, 0.4f, 1, WHITE_HAIR, POLL},
                            {36.4f, 53.3f, 0.4f, 0.7f, WHITE_HAIR, POLL},
                            {39.4f, 50, 0.3f, 0.6f, WHITE_HAIR, POLL},
                            {40.6f, 48.6f, 0.2f, 0.2f, WHITE_HAIR, POLL}};
        tube(blaze, 6);
        shape_.bone = POLL;
        for (const float side : {-1.0f, 1.0f}) {
            lump({30.2f, 53.6f, side * 1.7f}, {3, 3, 1.5f}, COAT, 10);  // its cheeks
            lump({32.4f, 55.6f, side * 2.35f}, {0.85f, 0.8f, 0.6f}, EYE);
            lump({32.8f, 56, side * 2.85f}, Vec3(0.22f), WHITE, 4);
            lump({40.6f, 46.6f, side * 1.4f}, {0.55f, 0.65f, 0.35f}, EYE, 6);
            const Slice ear[]{{27.4f, 59.6f, 0.9f, 0.8f, COAT, POLL},
                              {27.6f, 61.4f, 1.05f, 0.8f, COAT, POLL},
                              {27.9f, 63.2f, 0.7f, 0.5f, POINTS, POLL},
                              {28.2f, 64.4f, 0.1f, 0.1f, POINTS, POLL}};
            tube(ear, 6, side * 1.5f);
        }
    }

    // Locks that hang from the crest to both sides, one that falls between the eyes, and the tail.
    void add_hair() {
        constexpr int LOCKS = 9;
        for (int i = 0; i < LOCKS; ++i) {
            const float way = static_cast<float>(i) / (LOCKS - 1);
            // Follows the top of the neck. As 3.1 is almost pi, the sine is about 0 at both ends
            // and 1 in the middle, where the crest arches: the fifth lock has a way of 0.5 and
            // starts near 17.25, 54.2.
            const Vec3 crest = glm::mix(Vec3(11.5f, 47.2f, 0), Vec3(25, 60, 0), way) +
                               Vec3(-1, 0.6f, 0) * std::sin(way * 3.1f);
            const float reach = 8.5f - 2.5f * way, thick = 4.4f - 1.9f * way;
            // The last two locks, with a way of 0.875 and 1, nod with the head; the others stay
            // with the neck. A lock has one bone throughout, so it stays stiff.
            const int bone = way > 0.85f ? POLL : THROAT;
            for (const float side : {-1.0f, 1.0f}) {
                const auto at = [&](float down, float out, Vec2 half) {
                    const Vec3 place = crest + Vec3(down * 0.16f, -down, side * out);
                    return Ring{body_point(place.x, place.y, place.z), half * 0.01f, POINTS, bone,
                                bone};
                };
                // Every other lock lies 0.35 further out, so that neighbours overlap without
                // sharing a surface.
                const float lift = i % 2 == 0 ? 0.35f : 0;
                shape_.tube({at(-0.9f, 0.1f, {1.2f, 0.4f}), at(0.2f, 1.1f, {1.7f, 0.8f}),
                             at(reach * 0.45f, thick * 0.75f + lift, {1.7f, 0.65f}),
                             at(reach, thick + lift, {0.3f, 0.2f})},
                            5);
            }
        }
        const Slice forelock[]{{26.4f, 61.2f, 0.7f, 1, POINTS, POLL},
                               {29.2f, 60.9f, 0.8f, 1.3f, POINTS, POLL},
                               {32.4f, 58.6f, 0.6f, 1, POINTS, POLL},
                               {34.6f, 56, 0.15f, 0.2f, POINTS, POLL}};
        tube(forelock, 6);
        shape_.bend = [](Vec3 at) {  // strands
            // The angle around an upright line through the tail. Moving corners out by the sine of
            // five times that angle gives five ridges down its length. The forelock is laid before
            // this and stays smooth; the legs come after the bend is taken off.
            const float turn = std::atan2(at.z, at.x + 0.255f);
            return at + Vec3(std::cos(turn), 0, std::sin(turn)) * (0.0035f * std::sin(turn * 5));
        };
        const Slice tail[]{
            {-19.6f, 41.4f, 1.3f, 1.3f, POINTS, DOCK}, {-22.6f, 41.8f, 1.4f, 1.4f, POINTS, DOCK},
            {-24.9f, 39, 1.9f, 1.8f, POINTS, DOCK},    {-25.9f, 33, 2.3f, 2.4f, POINTS, DOCK, TAIL},
            {-25.8f, 26, 2.2f, 2.5f, POINTS, TAIL},    {-25, 19, 1.5f, 1.7f, POINTS, TAIL},
            {-23.8f, 11.5f, 0.2f, 0.2f, POINTS, TAIL}};
        tube(tail, 10);
        for (const float side : {-1.0f, 1.0f}) {
            const Slice lock[]{{-25.2f, 34, 0.6f, 0.6f, POINTS, DOCK, TAIL},
                               {-26.6f, 27, 1.3f, 1.1f, POINTS, TAIL},
                               {-27, 20.5f, 1, 0.9f, POINTS, TAIL},
                               {-26.4f, 14.5f + side, 0.15f, 0.15f, POINTS, TAIL}};
            tube(lock, 6, side * 1.4f);
        }
        shape_.bend = nullptr;
    }

    // Odd legs are right and the first two in front, as horse_joints pushes them. Cuts count bones
    // from the top of their own leg, so first is added: leg 2 has 6 + 2 * 3 = 12, and its cuts
    // follow 12, 13 and 14.
    void add_leg(int leg) {
        const bool front = leg < 2;
        const float side = leg % 2 == 1 ? 1 : -1;
        const int first = LEGS + leg * A_LEG;
        std::vector<Ring> rings;
        for (const Cut& cut : front ? std::span<const Cut>(FORELEG) : HIND_LEG)
            rings.push_back({body_point(cut.x, cut.y, side * cut.out),
                             Vec2(cut.deep, cut.wide) * 0.01f, cut.colour, first + cut.bone,
                             first + (cut.next < 0 ? cut.bone : cut.next), 0.5f});
        shape_.tube(rings, 8);
    }

    void add_saddle() {
        // A cloth around the back, whose lower half is within the horse.
        shape_.bend = [](Vec3 at) {
            // Corners below the edge are lifted to it and drawn in to 0.8 of their width. At its
            // widest the cloth then has 7.4 * 0.8 = 5.9 to a side against the trunk's 6.9, so this
            // part stays hidden.
            const float edge = FLOOR + 0.325f;
            return at.y < edge ? Vec3(at.x, edge, at.z * 0.8f) : at;
        };
        const Slice cloth[]{{-9.6f, 35.4f, 8.9f, 6.8f, BRASS, RUMP, WITHERS},
                            {-8.8f, 35.4f, 9.1f, 7, BRASS, RUMP, WITHERS},
                            {-8.8f, 35.4f, 9.1f, 7, CLOTH, RUMP, WITHERS},
                            {-1, 34.8f, 9.5f, 7.4f, CLOTH, RUMP, WITHERS},
                            {5.4f, 34.8f, 10.1f, 7.2f, CLOTH, WITHERS},
                            {5.4f, 34.8f, 10.1f, 7.2f, BRASS, WITHERS},
                            {6.2f, 34.9f, 9.9f, 7, BRASS, WITHERS}};
        tube(cloth, 14);
        shape_.bend = nullptr;
        const Slice seat[]{
            {6, 45.4f, 0.3f, 0.6f, LEATHER, WITHERS}, {5, 46.2f, 1.9f, 1.7f, LEATHER, WITHERS},
            {3, 45, 1.5f, 2.7f, LEATHER, WITHERS},    {-1.5f, 44.2f, 1.3f, 3.8f, LEATHER, WITHERS},
            {-5, 45, 1.7f, 4.2f, LEATHER, WITHERS},   {-7.2f, 46.6f, 1.7f, 3.8f, LEATHER, WITHERS},
            {-8.2f, 46.8f, 0.3f, 1, LEATHER, WITHERS}};
        tube(seat, 10);
        // Goes all the way round, since the bend is off again, and is a little larger than the
        // trunk there: 9.6 by 7.2 against about 9.3 by 6.8.
        const Slice girth[]{{2, 34.7f, 9.6f, 7.2f, LEATHER, WITHERS},
                            {3.6f, 34.7f, 9.8f, 7.2f, LEATHER, WITHERS}};
        tube(girth, 14);
        shape_.bone = WITHERS;
        for (const float side : {-1.0f, 1.0f}) {
            const auto flap = [&](float y, float out, float deep, float thick) {
                return Ring{body_point(0.2f, y, side * out), Vec2(deep, thick) * 0.01f, LEATHER,
                            WITHERS, WITHERS};
            };
            shape_.tube({flap(43, 4.6f, 2.6f, 0.6f), flap(40.4f, 6.8f, 3.2f, 0.6f),
                         flap(36.6f, 7.9f, 3.7f, 0.5f), flap(32.6f, 7.7f, 3.8f, 0.5f),
                         flap(31.4f, 7.5f, 2.8f, 0.3f)},
                        8);
            const float out = side * 9;
            strap({0.6f, 38, side * 8}, {1.4f, 29.6f, out}, 0.35f, LEATHER);
            strap({-0.2f, 27, out}, {3, 27, out}, 0.4f, BRASS);
            strap({-0.2f, 27, out}, {1.4f, 29.8f, out}, 0.3f, BRASS);
            strap({3, 27, out}, {1.4f, 29.8f, out}, 0.3f, BRASS);
        }
    }

    void add_bridle() {
        // Bands have to be larger than HEAD_SLICES at the same place to show: 2.85 by 1.95 at 36.7
        // against 2.55 by 1.65 at 36.8.
        const Slice nose[]{{36, 49.8f, 2.95f, 2, LEATHER, POLL},
                           {36.7f, 49.1f, 2.85f, 1.95f, LEATHER, POLL}};
        tube(nose, 10);
        const Slice brow[]{{29.2f, 56.3f, 4.35f, 2.8f, LEATHER, POLL},
                           {29.8f, 55.7f, 4.4f, 2.9f, LEATHER, POLL}};
        tube(brow, 10);
        shape_.bone = POLL;
        for (const float side : {-1.0f, 1.0f}) {
            strap({30, 55, side * 3}, {37.6f, 46.9f, side * 2}, 0.28f, LEATHER);
            lump({37.8f, 46.8f, side * 2}, {0.6f, 0.6f, 0.35f}, BRASS, 6);
            // The rein is slack enough to follow both ends.
            const Slice rein[]{{37.6f, 46.6f, 0.25f, 0.25f, LEATHER, POLL},
                               {28, 43.4f, 0.25f, 0.25f, LEATHER, THROAT, POLL},
                               {18, 44.6f, 0.25f, 0.25f, LEATHER, WITHERS, THROAT},
                               {6.5f, 48.2f, 0.25f, 0.25f, LEATHER, WITHERS}};
            std::vector<Ring> rings;
            // The distance from the middle changes along the rein, from 2.1 at the bit over 4.6
            // beside the neck to 0.6 before the saddle, so tube with its single z won't do.
            for (const auto& [slice, out] :
                 {std::pair{rein[0], 2.1f}, {rein[1], 4.2f}, {rein[2], 4.6f}, {rein[3], 0.6f}})
                rings.push_back(ring(slice, side * out));
            shape_.tube(rings, 4);
        }
    }

    Sculpture& shape_;
};

}  // namespace

Creature horse() {
    Sculpture shape;
    shape.hide = &grains::SEWN;
    HorseShape made(shape);
    const Motion go = [](float share) {
        Pose pose;
        constexpr float PHASES[]{0, 0.12f, 0.55f, 0.45f};  // a canter
        for (int leg = 0; leg < 4; ++leg) {
            const int upper = LEGS + leg * A_LEG;
            const bool front = leg < 2;
            // The upper joint swings with ahead. The lower two fold only with lifted, a wave a
            // quarter of a cycle off whose negative half is cut to 0, so they are unbent for part
            // of the stride.
            const float ahead = wave(share, PHASES[leg]),
                        lifted = std::max(wave(share, PHASES[leg] + 0.25f), 0.0f);
            // With ahead at 0 and lifted at 1 a foreleg gets bends of 10, -68 and -46, a hind leg
            // 4, 38 and -62: knee and hock fold opposite ways.
            pose.bends[upper] = {0, 0, (front ? 34 : 28) * ahead + (front ? 10 : 4) * lifted};
            pose.bends[upper + 1] = {0, 0, (front ? -68 : 38) * lifted};
            pose.bends[upper + 2] = {0, 0, (front ? -46 : -62) * lifted};
        }
        pose.bends[RUMP] = {0, 0, 4 * wave(share, 0.2f)};
        // Bends add up along the neck, so the throat works against the rump. With the wave at 1
        // the head comes to 4 - 19 + 14 = -1, at -1 to -4 - 5 + 6 = -3, and so stays almost level.
        pose.bends[THROAT] = {0, 0, -12 - 7 * wave(share, 0.2f)};
        pose.bends[POLL] = {0, 0, 10 + 4 * wave(share, 0.2f)};
        pose.bends[DOCK] = {0, 6 * wave(share), -24};
        pose.bends[TAIL] = {0, 8 * wave(share, -0.2f), -18 + 8 * wave(share * 2)};
        // The absolute value makes two hops out of one wave and keeps the shift from going below
        // 0.
        return pose.moved({0, 0.02f * std::abs(wave(share, 0.1f)), 0});
    };
    // share is taken once or twice, never by a fraction, so that whole waves fit and the end of
    // the motion meets its start.
    const Motion stand = [](float share) {
        return Pose{{THROAT, {0, 8 * wave(share), -4 + 3 * wave(share * 2)}},
                    {POLL, {0, 6 * wave(share, -0.1f), 3 * wave(share * 2, 0.3f)}},
                    {DOCK, {0, 8 * wave(share * 2), 0}},
                    {TAIL, {0, 12 * wave(share * 2, -0.15f), 0}}};
    };
    // The rump is the root, so its 38 lifts the whole horse. The hind legs take back 34 of that
    // and stay nearly upright with 4 left; throat and poll together take back 34 as well. The
    // forelegs differ, 48 and 30, so they don't strike as one.
    const Pose reared{{RUMP, {0, 0, 38}},
                      {THROAT, {0, 0, -16}},
                      {POLL, {0, 0, -18}},
                      {LEGS, {0, 0, 48}},
                      {LEGS + 1, {0, 0, -92}},
                      {LEGS + A_LEG, {0, 0, 30}},
                      {LEGS + A_LEG + 1, {0, 0, -70}},
                      {LEGS + 2 * A_LEG, {0, 0, -34}},
                      {LEGS + 3 * A_LEG, {0, 0, -34}}};
    // The same pose at 0.4 and 0.58 holds the horse up in between, and the empty poses at both
    // ends bring it back to where it began.
    return creature("steed", horse_joints(), shape,
                    {stand, go, through({{0, {}}, {0.4f, reared}, {0.58f, reared}, {1, {}}}),
                     falling_over(), 0.68f});
}

}  // namespace kv::sample
