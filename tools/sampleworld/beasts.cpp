/*
 * Makes the four-legged beasts from a table of measures. For each row `beast_joints` places the
 * skeleton, `BeastShape` models the body around it and `beast_moves` supplies the motions, and
 * `beasts` passes the three to `creature`. They agree through the numbers in `BeastJoint` and
 * through proportions of length, height and bulk that skeleton and shape reckon out separately, so
 * a change to one needs the same change in the other, or the skin bends away from its joints.
 */
#include <fmt/format.h>

#include <cmath>

#include "sampleworld/animal.h"
#include "sampleworld/grains.h"

namespace kv::sample {
namespace {

struct Beast {
    const char* name;
    float length, height, bulk;  // hundredths, like all that follows
    // A negative `neck` hangs the head below the line of the back, as with the boar.
    float head, snout, neck;     // `neck`: how far the head stands above the back
    float leg, tail;
    Colour fur, belly, accent;
    // Tusks come with shorter ears, a saddle with a mane. `ears` adds nothing, as every beast has
    // those.
    enum Extra : std::uint8_t { ears, tusks, saddle } extra;
    float step;
};
constexpr Beast BEASTS[]{
    {"wolf", 30, 17, 6, 4.6f, 5.2f, 3.6f, 1.8f, 14, Colour::hex(0x8A8F98), Colour::hex(0xC9CBC8),
     Colour::hex(0x5C616B), Beast::ears, 0.52f},
    {"boar", 27, 15, 7.2f, 5.2f, 5.4f, -1, 1.7f, 5, Colour::hex(0x7A5A46), Colour::hex(0x97765C),
     Colour::hex(0x4E3A30), Beast::tusks, 0.48f},
    {"gnawer", 17, 8.5f, 4.4f, 3.3f, 3.6f, 0.5f, 0.9f, 16, Colour::hex(0xA8907A),
     Colour::hex(0xD8C4AE), Colour::hex(0xC98F86), Beast::ears, 0.36f},
    {"greatwolf", 46, 27, 9.4f, 7.2f, 8.6f, 5.5f, 2.8f, 22, Colour::hex(0xD5D8DC),
     Colour::hex(0xF0EFEA), Colour::hex(0x7F93A8), Beast::saddle, 0.6f},
};

// The order in which `beast_joints` adds them. Leg n has its upper joint at LEGS + 2n and the
// lower one right after it, where 0 and 1 are the front legs, 2 and 3 the hind ones, left before
// right. The right hind leg thus has 12 and 13.
enum BeastJoint : std::uint8_t {
    BODY,
    FRONT,
    THROAT,
    SKULL,
    TAIL,
    TAIL_END,
    LEGS
};  // two joints a leg

Joints beast_joints(const Beast& b) {
    const float half = b.length / 2, back = b.height;
    Joints joints{
        joint("Bip01", -1, {-half * 0.4f, back, 0}, b.bulk),
        joint("Bip01_Spine", BODY, {half * 0.3f, back, 0}, b.bulk),
        joint("Bip01_Neck", FRONT, {half * 0.75f, back + b.bulk * 0.3f, 0}),
        joint("Bip01_Head", THROAT, {half + b.neck * 0.25f, back + b.neck, 0}, b.head * 0.9f),
        joint("Bip01_Tail", BODY, {-half * 0.95f, back + b.bulk * 0.4f, 0}),
        joint("Bip01_Tail1", TAIL, {-half - b.tail * 0.5f, back - b.tail * 0.1f, 0})};
    for (const bool front : {true, false})
        for (const char side : {'L', 'R'}) {
            const float x = front ? half * 0.62f : -half * 0.68f,
                        z = (side == 'R' ? 1.0f : -1.0f) * b.bulk * 0.58f;
            // `upper` is taken before the push, so it is the number of the joint about to be
            // added, and the lower one can name it as its parent.
            const int parent = front ? FRONT : BODY, upper = static_cast<int>(joints.size());
            joints.push_back(joint(fmt::format("Bip01_{}_{}", side, front ? "UpperArm" : "Thigh"),
                                   parent, {x, back * 0.8f, z}));
            // The tip leads from the knee back under the upper joint and ends 1 above the ground:
            // for the wolf from 6.8 down by 5.8.
            joints.push_back(joint(fmt::format("Bip01_{}_{}", side, front ? "Forearm" : "Calf"),
                                   upper, {x + (front ? -0.6f : -1.4f), back * 0.4f, z}, 1,
                                   {front ? 0.6f : 1.4f, 1 - back * 0.4f, 0}));
        }
    // Comes last, because `BeastJoint` has no number for it and the legs are counted from LEGS. It
    // hangs on the body, like the saddle.
    joints.push_back(joint("Seat", BODY, {-half * 0.05f, back + b.bulk * 0.95f, 0}));
    return joints;
}

class BeastShape {
public:
    BeastShape(Sculpture& shape, const Beast& beast) : shape_(shape), b_(beast) {
        add_trunk();
        add_head();
        add_tail();
        for (int leg = 0; leg < 4; ++leg) add_leg(leg);
        if (b_.extra == Beast::saddle) add_saddle();
    }

private:
    // With `next` the ring belongs to two joints, which lets the skin bend smoothly between them.
    // Left out, it belongs to one.
    Ring ring(float x, float y, float tall, float wide, Colour colour, int bone,
              int next = -1) const {
        return {body_point(x, y, 0),
                Vec2(tall, wide) * 0.01f,
                colour,
                bone,
                next < 0 ? bone : next,
                0.5f};
    }
    void lump(Vec3 at, Vec3 size, Colour colour) {
        shape_.colour = colour;
        shape_.lump(body_point(at.x, at.y, at.z), size * 0.01f, 0, 0, 6);
    }
    void rod(Vec3 from, Vec3 to, float thick, float thin, Colour colour) {
        shape_.colour = colour;
        shape_.rod(body_point(from.x, from.y, from.z), body_point(to.x, to.y, to.z), thick * 0.01f,
                   thin * 0.01f, 5);
    }

    void add_trunk() {
        const float w = b_.bulk;
        shape_.tube(
            {ring(-half_, back_, w * 0.45f, w * 0.4f, b_.fur, BODY),
             ring(-half_ * 0.75f, back_, w * 0.95f, w * 0.8f, b_.fur, BODY),
             ring(-half_ * 0.1f, back_ - w * 0.1f, w * 0.92f, w * 0.78f, b_.fur, BODY, FRONT),
             ring(half_ * 0.5f, back_, w * 1.08f, w * 0.9f, b_.fur, FRONT),
             ring(half_ * 0.85f, back_ + w * 0.15f, w * 0.7f, w * 0.6f, b_.fur, FRONT, THROAT)},
            10);
        // The neck starts inside the trunk, at 0.6 of half the length where the trunk reaches
        // 0.85, so no gap opens when it turns.
        shape_.tube(
            {ring(half_ * 0.6f, back_ + w * 0.2f, w * 0.62f, w * 0.5f, b_.fur, FRONT, THROAT),
             ring(head_.x - b_.head * 0.3f, head_.y - b_.head * 0.2f, b_.head * 0.72f,
                  b_.head * 0.6f, b_.fur, SKULL)});
    }

    void add_head() {
        const float h = b_.head;
        shape_.tube(
            {ring(head_.x - h * 0.75f, head_.y + h * 0.1f, h * 0.6f, h * 0.55f, b_.fur, SKULL),
             ring(head_.x, head_.y, h * 0.95f, h * 0.85f, b_.fur, SKULL),
             ring(head_.x + h * 0.7f, head_.y - h * 0.2f, h * 0.6f, h * 0.55f, b_.belly, SKULL),
             ring(head_.x + b_.snout, head_.y - h * 0.42f, h * 0.36f, h * 0.34f, b_.belly, SKULL)});
        shape_.bone = SKULL;
        lump(head_ + Vec3(b_.snout + 0.2f, -h * 0.3f, 0), Vec3(h * 0.16f), DARK);
        const bool tusks = b_.extra == Beast::tusks;
        for (const float side : {-1.0f, 1.0f}) {
            lump(head_ + Vec3(h * 0.55f, h * 0.28f, side * h * 0.55f), Vec3(h * 0.14f), DARK);
            const Vec3 ear = head_ + Vec3(-h * 0.3f, h * 0.7f, side * h * 0.5f);
            const Vec3 up(-h * 0.1f, h * (tusks ? 0.4f : 0.85f), side * h * 0.2f);
            rod(ear, ear + up, h * 0.32f, 0.08f, b_.accent);
            const Vec3 root = head_ + Vec3(b_.snout * 0.8f, -h * 0.5f, side * h * 0.36f);
            if (tusks) rod(root, root + Vec3(1.2f, 2.4f, side * 0.6f), 0.5f, 0.1f, IVORY);
        }
    }

    void add_tail() {
        // Tails longer than 12 are bushy in the middle: the wolf's goes from 1.44 at the root to
        // 2.34, the boar's, 5 long, from 1.36 to 0.85.
        const float end = -half_ - b_.tail * 0.5f, thick = b_.leg * (b_.tail > 12 ? 1.3f : 0.5f);
        shape_.tube(
            {ring(-half_ * 0.85f, back_ + b_.bulk * 0.3f, b_.leg * 0.8f, b_.leg * 0.8f, b_.fur,
                  TAIL),
             ring(end, back_ - b_.tail * 0.1f, thick, thick, b_.accent, TAIL, TAIL_END),
             ring(end - b_.tail * 0.3f, back_ - b_.tail * 0.5f, 0.3f, 0.3f, b_.belly, TAIL_END)},
            6);
    }

    void add_leg(int leg) {
        const bool front = leg < 2;
        const float x = half_ * (front ? 0.62f : -0.68f), knee = x - (front ? 0.6f : 1.4f);
        const float z = (leg % 2 == 1 ? 1.0f : -1.0f) * b_.bulk * 0.58f;
        const int upper = LEGS + leg * 2, lower = upper + 1;
        const auto at = [&](float px, float y, float thick, Colour colour, int bone, int next) {
            return Ring{
                body_point(px, y, z), Vec2(thick * b_.leg) * 0.01f, colour, bone, next, 0.5f};
        };
        // Just the ring at the knee is shared by both joints. It lies at the height of the lower
        // one, 0.4 of the back, so the leg folds there.
        shape_.tube({at(x, back_ * 0.95f, 1.9f, b_.fur, upper, upper),
                     at(x, back_ * 0.7f, 1.6f, b_.fur, upper, upper),
                     at(knee, back_ * 0.4f, 1, b_.fur, upper, lower),
                     at(x, back_ * 0.1f, 0.8f, b_.accent, lower, lower),
                     at(x + 0.6f, 0, 1.1f, b_.accent, lower, lower)},
                    6);
    }

    // And a mane to hold on to.
    void add_saddle() {
        const float w = b_.bulk;
        // The joint that also carries "Seat", so the saddle stays under it.
        shape_.bone = BODY;
        lump({-half_ * 0.02f, back_ + w * 0.62f, 0}, Vec3(0.85f, 0.4f, 0.82f) * w,
             Colour::hex(0x8C4A3C));
        for (const auto& [x, wide] : {std::pair{0.16f, 0.4f}, {-0.24f, 0.55f}})
            lump({half_ * x, back_ + w, 0}, Vec3(0.16f, 0.32f, wide) * w, Colour::hex(0xD9B25C));
        shape_.bone = THROAT;
        const Vec3 low(half_ * 0.6f, back_ + w * 0.8f, 0),
            high = head_ + Vec3(-0.6f, 0.7f, 0) * b_.head;
        // Dividing by 4 puts the first of the five tufts on `low` and the last on `high`.
        for (int i = 0; i < 5; ++i)
            lump(glm::mix(low, high, static_cast<float>(i) / 4), {2, 2.2f, 0.9f}, b_.accent);
    }

    static constexpr Colour DARK = Colour::hex(0x1F1B1E), IVORY = Colour::hex(0xF0E8D8);

    Sculpture& shape_;
    const Beast& b_;
    const float half_ = b_.length / 2, back_ = b_.height;
    // The middle of the skull, a little ahead of and above its joint: (16.82, 21.52) against
    // (15.9, 20.6) for the wolf. Members are set up in the order they stand in, so this has to
    // come after `b_`, `half_` and `back_`.
    const Vec3 head_{half_ + b_.neck * 0.25f + b_.head * 0.2f, back_ + b_.neck + b_.head * 0.2f, 0};
};

Moves beast_moves(const Beast& b) {
    const Motion go = [](float share) {
        Pose pose;
        // By leg. Front left and hind right are 0.05 apart, and so are front right and hind left,
        // so diagonal legs swing nearly together, as in a trot.
        constexpr float PHASES[]{0, 0.5f, 0.55f, 0.05f};
        for (int leg = 0; leg < 4; ++leg) {
            const float lifted = std::max(wave(share, PHASES[leg] + 0.25f), 0.0f);
            pose.bends[LEGS + leg * 2] = {0, 0, 32 * wave(share, PHASES[leg])};
            // The lower joints fold just while the leg is lifted, forelegs and hind legs in
            // opposite directions.
            pose.bends[LEGS + leg * 2 + 1] = {0, 0, (leg < 2 ? -52 : 44) * lifted};
        }
        pose.bends[FRONT] = {0, 0, 5 * wave(share)};
        pose.bends[THROAT] = {0, 0, -6 * wave(share, 0.1f)};
        pose.bends[TAIL] = {0, 12 * wave(share), 14};
        // The absolute value gives two rises in each cycle, one for each diagonal pair.
        return pose.moved({0, 0.012f * std::abs(wave(share)), 0});
    };
    const Motion stand = [](float share) {
        return Pose{{THROAT, {0, 10 * wave(share), 4 * wave(share * 2)}},
                    {TAIL, {0, 18 * wave(share * 2), -4}},
                    {FRONT, {0, 0, 1.2f * wave(share * 2)}}};
    };
    const Pose crouch{{BODY, {0, 0, -8}},      {THROAT, {0, 0, 24}},    {LEGS, {0, 0, -20}},
                      {LEGS + 2, {0, 0, -20}}, {LEGS + 1, {0, 0, -30}}, {LEGS + 3, {0, 0, -30}}};
    const Pose leap{{BODY, {0, 0, 20}},      {THROAT, {0, 0, -26}},   {SKULL, {0, 0, 16}},
                    {LEGS, {0, 0, 58}},      {LEGS + 2, {0, 0, 44}},  {LEGS + 1, {0, 0, -46}},
                    {LEGS + 3, {0, 0, -30}}, {LEGS + 4, {0, 0, -24}}, {LEGS + 6, {0, 0, -24}}};
    return {stand, go,
            through({{0, {}},
                     {0.3f, crouch},
                     {0.52f, leap.moved({0.05f, 0.02f, 0})},
                     {0.66f, leap},
                     {1, {}}}),
            falling_over(), b.step};
}

}  // namespace

std::vector<Creature> beasts() {
    std::vector<Creature> all;
    for (const Beast& beast : BEASTS) {
        Sculpture shape;
        shape.hide = &grains::SEWN;
        // Fills `shape` while it is constructed and is gone after this line. `creature` finishes
        // the sculpture, so this has to come first.
        BeastShape(shape, beast);
        all.push_back(creature(beast.name, beast_joints(beast), shape, beast_moves(beast)));
    }
    return all;
}

}  // namespace kv::sample
