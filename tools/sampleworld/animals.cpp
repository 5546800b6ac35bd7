/*
 * Builds the flying, crawling and gliding animals and a chest, and gathers them with the
 * four-legged ones in one list. Each maker sets up joints, adds tubes, lumps, rods and boards to a
 * sculpture, and hands both with the motions to `creature`. A joint is known by its place in the
 * joint list, and shapes and motions use that number, so one put in between shifts the meaning of
 * those after it. Colour, bone and surface set on a sculpture hold for what is added next, until
 * set again.
 */
#include <fmt/format.h>

#include <cmath>

#include "sampleworld/animal.h"
#include "sampleworld/grains.h"

namespace kv::sample {
namespace {

// --- in the air ---

enum : std::uint8_t { RAVEN, RAVEN_HEAD, RAVEN_TAIL, L_WING, L_TIP, R_WING, R_TIP };

Sculpture raven_shape() {
    const Colour black = Colour::hex(0x454A5C), sheen = Colour::hex(0x6B7FA0);
    Sculpture shape;
    shape.hide = &grains::SEWN;
    const auto ring = [&](float x, float y, float half, Colour colour, int bone) {
        return Ring{body_point(x, y, 0), Vec2(half) * 0.01f, colour, bone, bone};
    };
    shape.tube({ring(-7, 8.5f, 1, black, RAVEN), ring(-3, 9, 3.4f, black, RAVEN),
                ring(2, 10, 3.8f, black, RAVEN), ring(5, 12, 2.3f, black, RAVEN_HEAD)},
               8);
    shape.bone = RAVEN_HEAD;
    shape.colour = black;
    shape.lump(body_point(6, 13.6f, 0), Vec3(0.027f), 0, 0, 8);
    shape.colour = Colour::hex(0xD8A24C);
    shape.rod(body_point(8, 13.4f, 0), body_point(12, 12.6f, 0), 0.011f, 0.002f, 5);
    shape.colour = Colour::hex(0xF2D27A);
    for (const float z : {-1.7f, 1.7f})
        shape.lump(body_point(7.4f, 14.4f, z), Vec3(0.006f), 0, 0, 5);
    shape.bone = RAVEN_TAIL;
    shape.colour = sheen;
    shape.board({body_point(-5, 9, -1.6f), body_point(-5, 9, 1.6f), body_point(-14, 8, 3),
                 body_point(-14, 8, -3)},
                0.006f);
    for (const float side : {-1.0f, 1.0f}) {
        // One board of a wing, reaching outwards. The inner one ends at 11, where the outer one
        // starts and where its joint sits, so the wing stays whole when the tip bends.
        const auto wing = [&](int bone, float from, float to, float deep, Colour colour) {
            shape.bone = bone;
            shape.colour = colour;
            std::vector<Vec3> corners{
                body_point(4, 11, side * from), body_point(-deep, 10.6f, side * from),
                body_point(-deep * 0.9f, 10.6f, side * to), body_point(2.5f, 11, side * to)};
            // The left side is a mirror image, which turns the order of the corners round.
            // Reversed, they run the same way as on the right.
            if (side < 0) std::ranges::reverse(corners);
            shape.board(corners, 0.006f);
        };
        wing(side < 0 ? L_WING : R_WING, 2, 11, 6, black);
        wing(side < 0 ? L_TIP : R_TIP, 11, 20, 5, sheen);
    }
    for (const float z : {-1.4f, 1.4f}) {
        shape.bone = RAVEN;
        shape.colour = Colour::hex(0x6A5A4A);
        shape.rod(body_point(0.5f, 7, z), body_point(1.4f, 1, z), 0.005f, 0.004f, 4);
    }
    return shape;
}

Creature raven() {
    // In the order of the enum above, since bones and parents are given by its values. The left
    // joints lie at negative z, as in `raven_shape`.
    const Joints joints{
        joint("Bip01", -1, {0, 9, 0}, 4, {0, -4, 0}), joint("Bip01_Head", RAVEN, {4.5f, 12.5f, 0}),
        joint("Bip01_Tail", RAVEN, {-5, 8.5f, 0}),    joint("Bip01_L_Wing", RAVEN, {0, 11, -2.6f}),
        joint("Bip01_L_Tip", L_WING, {-1, 11, -11}),  joint("Bip01_R_Wing", RAVEN, {0, 11, 2.6f}),
        joint("Bip01_R_Tip", R_WING, {-1, 11, 11})};
    Sculpture shape = raven_shape();
    const Pose folded{{L_WING, {-58, -64, 0}},
                      {R_WING, {-58, -64, 0}},
                      {L_TIP, {0, -12, 0}},
                      {R_TIP, {0, -12, 0}}};
    const Motion flight = [](float share) {
        const float beat = wave(share) * 42;
        Pose pose{{RAVEN, {0, 0, -8}},
                  {L_WING, {beat, 0, 0}},
                  {R_WING, {beat, 0, 0}},
                  {L_TIP, {wave(share, -0.15f) * 30, 0, 0}},
                  {R_TIP, {wave(share, -0.15f) * 30, 0, 0}}};
        pose.floats = true;
        return pose.moved({0, 0.3f - 0.03f * wave(share, 0.1f), 0});
    };
    // `folded` names just wings and tips, the other pose just head and tail, so neither overrides
    // the other. Whole multiples of `share` bring each wave back to its start at the end of the
    // clip.
    const Motion stand = [=](float share) {
        return folded | Pose{{RAVEN_HEAD, {0, 34 * wave(share), 8 * wave(share * 3)}},
                             {RAVEN_TAIL, {0, 0, 6 * wave(share * 2)}}};
    };
    return creature(
        "raven", joints, shape,
        {stand, flight,
         through({{0, folded},
                  {0.3f, {{RAVEN, {0, 0, 26}}, {L_WING, {40, 0, 0}}, {R_WING, {40, 0, 0}}}},
                  {0.55f, {{RAVEN, {0, 0, -30}}, {L_WING, {-30, 0, 0}}, {R_WING, {-30, 0, 0}}}},
                  {1, folded}}),
         falling_over(), 0.5f});
}

// Swims through the air with a light before its mouth.
Creature lanternfish(const char* name, float size, Colour skin, Colour fins) {
    // Joints are plain numbers here: 0 body, 1 head, 2 tail, 3 its end. `size` stretches the shape
    // about a centre at height 22, which itself stays, so the small fish floats as high as the big
    // one.
    const Joints joints{
        joint("Bip01", -1, {0, 22, 0}, 5), joint("Bip01_Head", 0, {3 * size, 22, 0}),
        joint("Bip01_Tail", 0, {-4 * size, 22, 0}), joint("Bip01_Tail1", 2, {-9 * size, 22, 0})};
    Sculpture shape;
    shape.hide = &grains::SEWN;
    const auto ring = [&](float x, float tall, float wide, Colour colour, int bone) {
        return Ring{body_point(x * size, 22, 0), Vec2(tall, wide) * (0.01f * size), colour, bone,
                    bone};
    };
    shape.tube(
        {ring(9, 2.4f, 2.2f, fins, 1), ring(7, 5, 4.4f, skin, 1), ring(2, 6.6f, 5.4f, skin, 0),
         ring(-4, 4.4f, 3, skin, 2), ring(-9, 1.6f, 1, skin, 3)},
        10);
    shape.bone = 3;
    shape.colour = fins;
    const auto at = [&](float x, float y, float z) {
        return body_point(x * size, 22 + y * size, z * size);
    };
    shape.board({at(-8, 0, 0.3f), at(-15, -6, 0.3f), at(-12.5f, 0, 0.3f), at(-15, 6, 0.3f)},
                0.006f);
    shape.bone = 0;
    shape.board({at(3, 5.5f, 0.3f), at(-4, 4, 0.3f), at(-5, 9.5f, 0.3f), at(1, 9, 0.3f)}, 0.006f);
    shape.bone = 1;
    for (const float z : {-3.6f, 3.6f}) {
        shape.colour = WHITE;
        shape.lump(at(7, 2.2f, z), Vec3(0.014f * size), 0, 0, 7);
        shape.colour = Colour::hex(0x20242C);
        shape.lump(at(7.9f, 2.3f, z * 1.12f), Vec3(0.008f * size), 0, 0, 6);
    }
    shape.colour = fins;
    shape.rod(at(5, 5.5f, 0), at(10, 11, 0), 0.006f * size, 0.004f * size, 5);
    shape.rod(at(10, 11, 0), at(14, 8.5f, 0), 0.004f * size, 0.003f * size, 5);
    // Has to be one of the looks that `creature` gives, "paint" or "glow". The lamp alone glows,
    // so the setting goes back afterwards.
    shape.surface = "glow";
    shape.colour = Colour::hex(0xFFE2A0);
    shape.lump(at(14.4f, 7.6f, 0), Vec3(0.017f * size), 0, 0, 8);
    shape.surface = "paint";
    const auto swim = [](float strong) {
        // `strong` is copied into the motion, which is still called after `swim` has returned. The
        // swing grows and shifts from body to tail end, so a wave runs along the fish: 5, 22 and
        // 30 degrees at full strength, 3, 13.2 and 18 at 0.6.
        return Motion([=](float share) {
            Pose pose{{0, {0, wave(share) * 5 * strong, 0}},
                      {2, {0, wave(share, -0.1f) * 22 * strong, 0}},
                      {3, {0, wave(share, -0.25f) * 30 * strong, 0}}};
            pose.floats = true;
            return pose.moved({0, 0.02f * wave(share, 0.2f), 0});
        });
    };
    const auto floating = [](Pose pose) {
        pose.floats = true;
        return pose;
    };
    return creature(name, joints, shape,
                    {swim(0.6f), swim(1),
                     through({{0, floating({})},
                              {0.3f, floating(Pose{{0, {0, 0, 20}}}.moved({-0.06f, 0, 0}))},
                              {0.5f, floating(Pose{{0, {0, 0, -12}}}.moved({0.12f, 0, 0}))},
                              {1, floating({})}}),
                     falling_over(), 0.8f});
}

// --- on many legs, and on none ---

struct Crawler {
    const char* name;
    float size, wide;
    int pairs;
    Colour shell, leg;
    bool claws;
};
constexpr Crawler CRAWLERS[]{
    {"crab", 1.2f, 1.35f, 3, Colour::hex(0xD0705A), Colour::hex(0xE8A078), true},
    {"spider", 1.3f, 0.9f, 4, Colour::hex(0x5E5468), Colour::hex(0x9C7FA8), false}};

// Does its work in the constructor, after which `joints` and `shape` are ready to hand on. The
// order of the calls there fixes the joint numbers that `crawling` reckons with: body 0, then the
// legs pair by pair, left before right, then the claws. The crab has legs 1 to 6 and claws 7 and
// 8, the spider legs 1 to 8.
class CrawlerShape {
public:
    explicit CrawlerShape(const Crawler& crawler) : c_(crawler) {
        shape.hide = &grains::SEWN;
        joints.push_back(joint("Bip01", -1, Vec3(0, 7, 0) * c_.size, 3.4f * c_.size));
        add_body();
        for (int pair = 0; pair < c_.pairs; ++pair)
            for (const char side : {'L', 'R'}) add_leg(pair, side);
        if (c_.claws)
            for (const char side : {'L', 'R'}) add_claw(side);
    }

    Joints joints;
    Sculpture shape;

private:
    Vec3 point(Vec3 at) const { return body_point(at.x * c_.size, at.y * c_.size, at.z * c_.size); }
    void lump(Vec3 at, Vec3 half, Colour colour) {
        shape.colour = colour;
        shape.lump(point(at), half * (0.01f * c_.size), 0.03f, 4, 10);
    }
    void rod(Vec3 from, Vec3 to, float thick, float thin, Colour colour) {
        shape.colour = colour;
        shape.rod(point(from), point(to), thick * 0.01f * c_.size, thin * 0.01f * c_.size, 5);
    }
    // A new one that carries what is added next.
    void start_joint(const std::string& name, Vec3 at, float thick = 0, Vec3 tip = Vec3(0)) {
        // Read before the joint is added, so it is the number the new joint will get. Its parent
        // is the body, 0.
        shape.bone = static_cast<int>(joints.size());
        joints.push_back(joint(name, 0, at * c_.size, thick * c_.size, tip * c_.size));
    }

    void add_body() {
        lump({0, 7.5f, 0}, {6.5f, 3.6f, 6.5f * c_.wide}, c_.shell);
        if (!c_.claws) {
            lump({-9, 9, 0}, {7, 5.6f, 6}, c_.shell);
            lump({-9, 13, 0}, {3.6f, 2, 2.2f}, c_.leg);
        }
        for (const float z : {-1.8f, 1.8f}) {
            rod({4.4f, 8.6f, z}, {6, 10.5f, z}, 0.6f, 0.5f, c_.leg);
            lump({6, 10.5f, z}, Vec3(1.1f), Colour::hex(0x1F1C22));
        }
    }

    void add_leg(int pair, char side) {
        const float out = side == 'R' ? 1 : -1;
        // Spreads the roots evenly backwards from 3.4. Four pairs are 2.3 apart, at 3.4, 1.1, -1.2
        // and -3.5. Knee and foot multiply that x, so front legs reach forwards and hind legs
        // backwards.
        const float x = 3.4f - static_cast<float>(pair) * 9.2f / static_cast<float>(c_.pairs);
        const Vec3 root(x, 7, out * 4.5f * c_.wide), knee(x * 1.5f, 11, out * 11),
            foot(x * 2.1f, 0.6f, out * 16);
        // One joint carries both rods, so the knee never bends, and the tip of the bone is the
        // foot.
        start_joint(fmt::format("Bip01_{}_Leg{}", side, pair), root, 0.5f, foot - root);
        rod(root, knee, 1.2f, 1, c_.leg);
        rod(knee, foot, 1, 0.3f, c_.leg);
    }

    void add_claw(char side) {
        const float out = side == 'R' ? 1 : -1;
        const Vec3 root(4.5f, 7, out * 4.5f), hand(12, 8.5f, out * 8);
        start_joint(fmt::format("Bip01_{}_Hand", side), root);
        rod(root, hand, 1.4f, 1.6f, c_.shell);
        lump(hand + Vec3(2.6f, 0, -out), {4, 2, 2.6f}, c_.shell);
        rod(hand + Vec3(5, 1, -out), hand + Vec3(9, 0.4f, -out * 2.4f), 1.2f, 0.2f, c_.leg);
    }

    // Held by reference: the crawler has to outlive this object, as the entries of `CRAWLERS` do.
    const Crawler& c_;
};

Moves crawling(const Crawler& c) {
    const int legs = c.pairs * 2, left_claw = 1 + legs;
    // The claws are the last joints.
    const auto with_claws = [left_claw, claws = c.claws](Pose pose, Vec3 bend) {
        // Without claws there are no joints at these numbers, so the pose stays as it came: for
        // the spider `left_claw` is 9, while its last joint is 8.
        if (claws) pose.bends[left_claw] = pose.bends[left_claw + 1] = bend;
        return pose;
    };
    const Motion go = [legs](float share) {
        Pose pose;
        for (int leg = 0; leg < legs; ++leg) {
            // Every leg goes against its neighbour on the same side and against the one opposite.
            // Legs 0, 3, 4 and 7 share one phase, 1, 2, 5 and 6 the other, so one half stands
            // while the other is lifted.
            const float phase = (leg / 2 + leg) % 2 == 0 ? 0.0f : 0.5f;
            // A quarter of a cycle from the swing and cut off below 0: the foot is up for one half
            // of the cycle, highest in the middle of its swing, and down for the other.
            const float lifted = std::max(wave(share, phase + 0.25f), 0.0f);
            pose.bends[1 + leg] = {lifted * 22, wave(share, phase) * 22, 0};
        }
        return pose;
    };
    const Motion stand = [with_claws](float share) {
        return with_claws({{0, {0, 0, 2 * wave(share * 2)}}},
                          {0, 8 * wave(share * 2), 14 + 8 * wave(share)});
    };
    const Pose raised = with_claws({{0, {0, 0, 24}}}, {0, -20, 54});
    const Pose down = with_claws({{0, {0, 0, -12}}}, {0, 24, -8}).moved({0.05f, 0, 0});
    return {stand, go, through({{0, {}}, {0.35f, raised}, {0.55f, down}, {1, {}}}),
            falling_over(176), 0.42f};
}

Creature serpent() {
    constexpr int PARTS = 9;
    const Colour skin = Colour::hex(0x6F9C78), belly = Colour::hex(0xD6CF9E),
                 fin = Colour::hex(0xD98A5A);
    Joints joints;
    std::vector<Ring> rings;
    // From the neck, which stands upright, back to the end of the tail.
    for (int i = 0; i < PARTS; ++i) {
        const float t = static_cast<float>(i);
        // Joints 0 to 3 come down the neck from (10, 27) to (2.8, 6). From 4 on they lie at height
        // 2.6, from x -1 back to -31.
        const Vec3 at =
            i < 4 ? Vec3(10 - t * 2.4f, 27 - t * 7, 0) : Vec3(-1 - (t - 4) * 7.5f, 2.6f, 0);
        // A plain chain, with -1 for the first joint, the root. That is the top of the neck, so a
        // bend of joint 0 turns all the rest with it.
        const int parent = i - 1;
        joints.push_back(joint(i == 0 ? "Bip01" : fmt::format("Bip01_Spine{}", i), parent, at,
                               i > 3 ? 2.4f : 0));
        const float thick = i < 4 ? 2.5f + t * 0.5f : 4.2f - (t - 4) * 0.85f;
        rings.push_back({body_point(at.x, at.y, at.z), Vec2(thick) * 0.01f,
                         i % 2 == 0 ? skin : skin.lightened(0.12f), i, i});
    }
    Sculpture shape;
    shape.hide = &grains::SEWN;
    shape.tube(rings, 9);
    shape.bone = 0;
    const auto lump = [&](Vec3 at, Vec3 half, Colour colour) {
        shape.colour = colour;
        shape.lump(body_point(at.x, at.y, at.z), half * 0.01f, 0.02f, 1, 8);
    };
    lump({12.5f, 28.4f, 0}, {5.2f, 2.8f, 3.4f}, skin);
    lump({13.5f, 26.6f, 0}, {4, 1.3f, 2.6f}, belly);
    for (const float z : {-2.4f, 2.4f}) {
        lump({14, 30.2f, z}, Vec3(0.9f), Colour::hex(0xF2CE62));
        shape.colour = fin;
        shape.board({body_point(10, 28, z), body_point(4, 34, z * 2.6f),
                     body_point(2, 27, z * 2.4f), body_point(8, 25, z)},
                    0.006f);
    }
    const auto glide = [](float strong) {
        return Motion([=](float share) {
            Pose pose;
            // Only the lying part winds. Each joint is 0.16 of a cycle from the one before, so the
            // bend travels along the body, while joints 1 to 3 in the neck keep still.
            for (int i = 4; i < PARTS; ++i)
                pose.bends[i] = {0, 24 * strong * wave(share, -0.16f * static_cast<float>(i)), 0};
            pose.bends[0] = {0, 0, 4 * wave(share * 2)};
            return pose;
        });
    };
    return creature("serpent", joints, shape,
                    {glide(0.5f), glide(1),
                     through({{0, {}},
                              {0.35f, {{0, {0, 0, 24}}, {1, {0, 0, 10}}}},
                              {0.52f, {{0, {0, 0, -34}}}},
                              {1, {}}}),
                     falling_over(84), 0.8f});
}

// A chest that can be opened.
Creature coffer() {
    // The lid's joint lies on the upper back edge of the box, so that it turns like a hinge.
    const Joints joints{joint("Bip01", -1, {0, 4, 0}, 4), joint("Bip01_Lid", 0, {-5.5f, 9, 0})};
    Sculpture shape;
    shape.hide = &grains::SEWN;
    const auto box = [&](Vec3 least, Vec3 most, Colour colour) {
        shape.colour = colour;
        shape.box(body_point(least.x, least.y, least.z), body_point(most.x, most.y, most.z));
    };
    const Colour wood = Colour::hex(0x9A6E48), gold = Colour::hex(0xE0B252);
    box({-5.5f, 0, -8}, {5.5f, 9, 8}, wood);
    for (const float z : {-6.5f, 6.5f}) box({-5.8f, 0, z - 0.8f}, {5.8f, 9.1f, z + 0.8f}, gold);
    // From here on everything hangs on the lid, the lock as well. Three boxes, each 0.9 shorter at
    // front and back and starting where the one below ends (9, 10.3, 11.6), make a rounded top.
    shape.bone = 1;
    for (int i = 0; i < 3; ++i)
        box({-5.7f + static_cast<float>(i) * 0.9f, 9 + static_cast<float>(i) * 1.3f, -8.2f},
            {5.7f - static_cast<float>(i) * 0.9f, 10.3f + static_cast<float>(i) * 1.3f, 8.2f},
            wood.lightened(0.07f * static_cast<float>(i)));
    for (const float z : {-6.5f, 6.5f}) box({-5.9f, 9, z - 0.8f}, {5.9f, 11.8f, z + 0.8f}, gold);
    box({5.4f, 6.8f, -1.4f}, {6.4f, 10, 1.4f}, gold);
    // Flies open to 104 degrees, falls back to 96 and is still open at the end.
    const Motion open = through({{0, {}}, {0.6f, {{1, {0, 0, 104}}}}, {1, {{1, {0, 0, 96}}}}});
    const Motion still = [](float) { return Pose{}; };
    return creature("coffer_a_m00", joints, shape, {still, still, open, open, 0.6f});
}

}  // namespace

std::vector<Creature> animals() {
    std::vector<Creature> all = beasts();
    all.push_back(horse());
    all.push_back(raven());
    all.push_back(lanternfish("lanternfish", 1.15f, Colour::hex(0x5C86A0), Colour::hex(0xD98A5A)));
    all.push_back(lanternfish("familiar", 0.6f, Colour::hex(0xE9B0B8), Colour::hex(0xF6E2B8)));
    for (const Crawler& crawler : CRAWLERS) {
        // A fresh one for each crawler and not const, because `creature` finishes the sculpture in
        // place. The same entry must go to `crawling`, which works out joint numbers from its
        // pairs and claws.
        CrawlerShape made(crawler);
        all.push_back(creature(crawler.name, made.joints, made.shape, crawling(crawler)));
    }
    all.push_back(serpent());
    all.push_back(coffer());
    return all;
}

}  // namespace kv::sample
