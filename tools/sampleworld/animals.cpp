#include <fmt/format.h>

#include <cmath>
#include <numbers>

#include "sampleworld/creatures.h"
#include "sampleworld/human.h"

namespace kv::sample {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;
float wave(float share, float shift = 0) { return std::sin((share + shift) * TURN); }

// How one kind of animal moves in each role. Joint 0 is the whole body.
struct Moves {
    Motion stand, go, strike, fall;
    float step = 0.6f;   // seconds
    float hurry = 0.7f;  // of it, at a run
};

std::vector<Clip> clips(const Joints& joints, const Moves& moves) {
    std::vector<Clip> list;
    const auto add = [&](const char* name, float length, const Motion& motion) {
        list.push_back(make_clip(name, length, motion, joints));
    };
    add("Wait", 3, moves.stand);
    add("AtkWait", 1.6f, moves.stand);
    add("Walk", moves.step, moves.go);
    add("Run", moves.step * moves.hurry, moves.go);
    for (const char* name : {"Atk01", "Atk02", "SpAtk01"}) add(name, 0.9f, moves.strike);
    add("Death", 1.1f, moves.fall);
    return list;
}

Joint joint(std::string name, int parent, Vec3 at, float thick = 0, Vec3 tip = Vec3(0)) {
    return {std::move(name), parent, body_point(at.x, at.y, at.z), thick * 0.01f, tip * 0.01f};
}

Creature creature(const char* name, const Joints& joints, Sculpture& shape, const Moves& moves) {
    return {name,
            {.bones = bones(joints),
             .parts = {{"body", shape.finish(true)}},
             .clips = clips(joints, moves),
             .looks = {{"glow", {.light = {0.45f, 0.4f, 0.25f, 1}}}}}};
}

Motion falling_over(float side = 88) {
    return through({{0, {}},
                    {0.2f, {{0, {0, 0, 14}}}},
                    {0.7f, {{0, {side, 0, 0}}}},
                    {1, {{0, {side, 0, 0}}}}});
}

// --- on four legs ---

struct Beast {
    const char* name;
    float length, height, bulk;  // hundredths, like all that follows
    float head, snout, neck;     // `neck`: how far the head stands above the back
    float leg, tail;
    Colour fur, belly, accent;
    enum Extra : std::uint8_t { ears, tusks, mane, saddle } extra;
    float step;
};
constexpr Beast BEASTS[]{
    {"wolf", 30, 19, 5.2f, 4.2f, 4.6f, 5, 1.4f, 13, Colour::hex(0x8A8F98), Colour::hex(0xC9CBC8),
     Colour::hex(0x5C616B), Beast::ears, 0.52f},
    {"boar", 27, 15, 7.2f, 5.2f, 5.4f, -1, 1.7f, 5, Colour::hex(0x7A5A46), Colour::hex(0x97765C),
     Colour::hex(0x4E3A30), Beast::tusks, 0.48f},
    {"gnawer", 17, 8.5f, 4.4f, 3.3f, 3.6f, 0.5f, 0.9f, 16, Colour::hex(0xA8907A),
     Colour::hex(0xD8C4AE), Colour::hex(0xC98F86), Beast::ears, 0.36f},
    {"steed", 46, 36, 8.4f, 5.6f, 8.5f, 17, 2.2f, 15, Colour::hex(0xB98A5E), Colour::hex(0xD8B48A),
     Colour::hex(0x5E4030), Beast::saddle, 0.62f},
    {"greatwolf", 46, 31, 8.6f, 6.8f, 7.2f, 8, 2.3f, 20, Colour::hex(0xD5D8DC),
     Colour::hex(0xF0EFEA), Colour::hex(0x7F93A8), Beast::saddle, 0.6f},
};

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
            const int parent = front ? FRONT : BODY, upper = static_cast<int>(joints.size());
            joints.push_back(joint(fmt::format("Bip01_{}_{}", side, front ? "UpperArm" : "Thigh"),
                                   parent, {x, back * 0.8f, z}));
            joints.push_back(joint(fmt::format("Bip01_{}_{}", side, front ? "Forearm" : "Calf"),
                                   upper, {x + (front ? -0.6f : -1.4f), back * 0.4f, z}, 1,
                                   {front ? 0.6f : 1.4f, 1 - back * 0.4f, 0}));
        }
    joints.push_back(joint("Seat", BODY, {-half * 0.05f, back + b.bulk * 0.95f, 0}));
    return joints;
}

void shape_beast(Sculpture& shape, const Beast& b) {
    const float half = b.length / 2, back = b.height, w = b.bulk;
    const auto ring = [&](float x, float y, float tall, float wide, Colour colour, int bone,
                          int next = -1, float share = 0.5f) {
        return Ring{body_point(x, y, 0),
                    Vec2(tall, wide) * 0.01f,
                    colour,
                    bone,
                    next < 0 ? bone : next,
                    share};
    };
    shape.tube({ring(-half, back, w * 0.45f, w * 0.4f, b.fur, BODY),
                ring(-half * 0.75f, back, w * 0.95f, w * 0.8f, b.fur, BODY),
                ring(-half * 0.1f, back - w * 0.1f, w * 0.92f, w * 0.78f, b.fur, BODY, FRONT),
                ring(half * 0.5f, back, w * 1.08f, w * 0.9f, b.fur, FRONT),
                ring(half * 0.85f, back + w * 0.15f, w * 0.7f, w * 0.6f, b.fur, FRONT, THROAT)},
               10);
    const Vec3 head(half + b.neck * 0.25f + b.head * 0.2f, back + b.neck + b.head * 0.2f, 0);
    shape.tube({ring(half * 0.6f, back + w * 0.2f, w * 0.62f, w * 0.5f, b.fur, FRONT, THROAT),
                ring(head.x - b.head * 0.3f, head.y - b.head * 0.2f, b.head * 0.72f, b.head * 0.6f,
                     b.fur, SKULL)},
               8);
    shape.tube({ring(head.x - b.head * 0.75f, head.y + b.head * 0.1f, b.head * 0.6f, b.head * 0.55f,
                     b.fur, SKULL),
                ring(head.x, head.y, b.head * 0.95f, b.head * 0.85f, b.fur, SKULL),
                ring(head.x + b.head * 0.7f, head.y - b.head * 0.2f, b.head * 0.6f, b.head * 0.55f,
                     b.belly, SKULL),
                ring(head.x + b.snout, head.y - b.head * 0.42f, b.head * 0.36f, b.head * 0.34f,
                     b.belly, SKULL)},
               8);
    shape.bone = SKULL;
    const auto lump = [&](Vec3 at, Vec3 size, Colour colour) {
        shape.colour = colour;
        shape.lump(body_point(at.x, at.y, at.z), size * 0.01f, 0, 0, 6);
    };
    lump(head + Vec3(b.snout + 0.2f, -b.head * 0.3f, 0), Vec3(b.head * 0.16f),
         Colour::hex(0x2E2A2C));
    for (const float side : {-1.0f, 1.0f}) {
        lump(head + Vec3(b.head * 0.55f, b.head * 0.28f, side * b.head * 0.55f),
             Vec3(b.head * 0.14f), Colour::hex(0x1F1B1E));
        shape.colour = b.accent;
        const Vec3 ear = head + Vec3(-b.head * 0.3f, b.head * 0.7f, side * b.head * 0.5f),
                   tip =
                       ear + Vec3(-b.head * 0.1f, b.head * (b.extra == Beast::tusks ? 0.4f : 0.85f),
                                  side * b.head * 0.2f);
        shape.rod(body_point(ear.x, ear.y, ear.z), body_point(tip.x, tip.y, tip.z),
                  b.head * 0.0032f, 0.0008f, 4);
        if (b.extra != Beast::tusks) continue;
        shape.colour = Colour::hex(0xF0E8D8);
        const Vec3 root = head + Vec3(b.snout * 0.8f, -b.head * 0.5f, side * b.head * 0.36f);
        shape.rod(body_point(root.x, root.y, root.z),
                  body_point(root.x + 1.2f, root.y + 2.4f, root.z + side * 0.6f), 0.005f, 0.001f,
                  5);
    }
    shape.tube(
        {ring(-half * 0.85f, back + w * 0.3f, b.leg * 0.8f, b.leg * 0.8f, b.fur, TAIL),
         ring(-half - b.tail * 0.5f, back - b.tail * 0.1f, b.leg * (b.tail > 12 ? 1.3f : 0.5f),
              b.leg * (b.tail > 12 ? 1.3f : 0.5f), b.accent, TAIL, TAIL_END),
         ring(-half - b.tail * 0.8f, back - b.tail * 0.5f, 0.3f, 0.3f, b.belly, TAIL_END)},
        6);
    for (int leg = 0; leg < 4; ++leg) {
        const bool front = leg < 2;
        const float x = front ? half * 0.62f : -half * 0.68f,
                    z = (leg % 2 == 1 ? 1.0f : -1.0f) * w * 0.58f,
                    knee = x + (front ? -0.6f : -1.4f);
        const int upper = LEGS + leg * 2;
        const auto at = [&](float px, float y, float thick, Colour colour, int bone, int next) {
            return Ring{body_point(px, y, z), Vec2(thick) * 0.01f, colour, bone, next, 0.5f};
        };
        shape.tube({at(x, back * 0.95f, b.leg * 1.9f, b.fur, upper, upper),
                    at(x, back * 0.7f, b.leg * 1.6f, b.fur, upper, upper),
                    at(knee, back * 0.4f, b.leg, b.fur, upper, upper + 1),
                    at(x, back * 0.1f, b.leg * 0.8f, b.accent, upper + 1, upper + 1),
                    at(x + 0.6f, 0, b.leg * 1.1f, b.accent, upper + 1, upper + 1)},
                   6);
    }
    if (b.extra == Beast::saddle) {
        shape.bone = BODY;
        lump({-half * 0.02f, back + w * 0.62f, 0}, Vec3(w * 0.85f, w * 0.4f, w * 0.82f),
             Colour::hex(0x8C4A3C));
        lump({half * 0.16f, back + w * 1.0f, 0}, Vec3(w * 0.16f, w * 0.3f, w * 0.4f),
             Colour::hex(0xD9B25C));
        lump({-half * 0.24f, back + w * 1.0f, 0}, Vec3(w * 0.16f, w * 0.34f, w * 0.55f),
             Colour::hex(0xD9B25C));
        shape.bone = THROAT;
        for (int i = 0; i < 5; ++i) {
            const float t = static_cast<float>(i) / 4;
            lump({std::lerp(half * 0.6f, head.x - b.head * 0.6f, t),
                  std::lerp(back + w * 0.8f, head.y + b.head * 0.7f, t), 0},
                 {2, 2.2f, 0.9f}, b.accent);
        }
    }
}

Moves beast_moves(const Beast& b) {
    const Motion go = [](float share) {
        Pose pose;
        constexpr float PHASES[]{0, 0.5f, 0.55f, 0.05f};
        for (int leg = 0; leg < 4; ++leg) {
            const float lifted = std::max(wave(share, PHASES[leg] + 0.25f), 0.0f);
            pose.bends[LEGS + leg * 2] = {0, 0, 32 * wave(share, PHASES[leg])};
            pose.bends[LEGS + leg * 2 + 1] = {0, 0, (leg < 2 ? -52 : 44) * lifted};
        }
        pose.bends[FRONT] = {0, 0, 5 * wave(share)};
        pose.bends[THROAT] = {0, 0, -6 * wave(share, 0.1f)};
        pose.bends[TAIL] = {0, 12 * wave(share), 14};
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

// --- in the air ---

Creature raven() {
    enum : std::uint8_t { TRUNK, HEAD_, TAIL_, L_WING, L_TIP, R_WING, R_TIP };
    const Colour black = Colour::hex(0x454A5C), sheen = Colour::hex(0x6B7FA0);
    const Joints joints{
        joint("Bip01", -1, {0, 9, 0}, 4, {0, -4, 0}), joint("Bip01_Head", TRUNK, {4.5f, 12.5f, 0}),
        joint("Bip01_Tail", TRUNK, {-5, 8.5f, 0}),    joint("Bip01_L_Wing", TRUNK, {0, 11, -2.6f}),
        joint("Bip01_L_Tip", L_WING, {-1, 11, -11}),  joint("Bip01_R_Wing", TRUNK, {0, 11, 2.6f}),
        joint("Bip01_R_Tip", R_WING, {-1, 11, 11})};
    Sculpture shape;
    const auto ring = [&](float x, float y, float half, Colour colour, int bone) {
        return Ring{body_point(x, y, 0), Vec2(half) * 0.01f, colour, bone, bone};
    };
    shape.tube({ring(-7, 8.5f, 1, black, TRUNK), ring(-3, 9, 3.4f, black, TRUNK),
                ring(2, 10, 3.8f, black, TRUNK), ring(5, 12, 2.3f, black, HEAD_)},
               8);
    shape.bone = HEAD_;
    shape.colour = black;
    shape.lump(body_point(6, 13.6f, 0), Vec3(0.027f), 0, 0, 8);
    shape.colour = Colour::hex(0xD8A24C);
    shape.rod(body_point(8, 13.4f, 0), body_point(12, 12.6f, 0), 0.011f, 0.002f, 5);
    shape.colour = Colour::hex(0xF2D27A);
    for (const float z : {-1.7f, 1.7f})
        shape.lump(body_point(7.4f, 14.4f, z), Vec3(0.006f), 0, 0, 5);
    shape.bone = TAIL_;
    shape.colour = sheen;
    shape.board({body_point(-5, 9, -1.6f), body_point(-5, 9, 1.6f), body_point(-14, 8, 3),
                 body_point(-14, 8, -3)},
                0.006f);
    for (const float side : {-1.0f, 1.0f}) {
        const auto wing = [&](int bone, float from, float to, float deep, Colour colour) {
            shape.bone = bone;
            shape.colour = colour;
            std::vector<Vec3> corners{
                body_point(4, 11, side * from), body_point(-deep, 10.6f, side * from),
                body_point(-deep * 0.9f, 10.6f, side * to), body_point(2.5f, 11, side * to)};
            if (side < 0) std::ranges::reverse(corners);
            shape.board(corners, 0.006f);
        };
        wing(side < 0 ? L_WING : R_WING, 2, 11, 6, black);
        wing(side < 0 ? L_TIP : R_TIP, 11, 20, 5, sheen);
    }
    for (const float z : {-1.4f, 1.4f}) {
        shape.bone = TRUNK;
        shape.colour = Colour::hex(0x6A5A4A);
        shape.rod(body_point(0.5f, 7, z), body_point(1.4f, 1, z), 0.005f, 0.004f, 4);
    }
    const Pose folded{{L_WING, {-58, -64, 0}},
                      {R_WING, {-58, -64, 0}},
                      {L_TIP, {0, -12, 0}},
                      {R_TIP, {0, -12, 0}}};
    const Motion flight = [](float share) {
        const float beat = wave(share) * 42;
        Pose pose{{TRUNK, {0, 0, -8}},
                  {L_WING, {beat, 0, 0}},
                  {R_WING, {beat, 0, 0}},
                  {L_TIP, {wave(share, -0.15f) * 30, 0, 0}},
                  {R_TIP, {wave(share, -0.15f) * 30, 0, 0}}};
        pose.floats = true;
        return pose.moved({0, 0.3f - 0.03f * wave(share, 0.1f), 0});
    };
    const Motion stand = [=](float share) {
        return folded | Pose{{HEAD_, {0, 34 * wave(share), 8 * wave(share * 3)}},
                             {TAIL_, {0, 0, 6 * wave(share * 2)}}};
    };
    return creature(
        "raven", joints, shape,
        {stand, flight,
         through({{0, folded},
                  {0.3f, {{TRUNK, {0, 0, 26}}, {L_WING, {40, 0, 0}}, {R_WING, {40, 0, 0}}}},
                  {0.55f, {{TRUNK, {0, 0, -30}}, {L_WING, {-30, 0, 0}}, {R_WING, {-30, 0, 0}}}},
                  {1, folded}}),
         falling_over(), 0.5f});
}

// Swims through the air with a light before its mouth.
Creature lanternfish(const char* name, float size, Colour skin, Colour fins) {
    const Joints joints{
        joint("Bip01", -1, {0, 22, 0}, 5), joint("Bip01_Head", 0, {3 * size, 22, 0}),
        joint("Bip01_Tail", 0, {-4 * size, 22, 0}), joint("Bip01_Tail1", 2, {-9 * size, 22, 0})};
    Sculpture shape;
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
    shape.surface = "glow";
    shape.colour = Colour::hex(0xFFE2A0);
    shape.lump(at(14.4f, 7.6f, 0), Vec3(0.017f * size), 0, 0, 8);
    shape.surface = "paint";
    const auto swim = [](float strong) {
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
Creature crawler(const Crawler& c) {
    Joints joints{joint("Bip01", -1, {0, 7 * c.size, 0}, 3.4f * c.size)};
    Sculpture shape;
    shape.colour = c.shell;
    shape.lump(body_point(0, 7.5f * c.size, 0), Vec3(6.5f, 3.6f, 6.5f * c.wide) * (0.01f * c.size),
               0.03f, 3, 10);
    if (!c.claws) {
        shape.lump(body_point(-9 * c.size, 9 * c.size, 0), Vec3(7, 5.6f, 6) * (0.01f * c.size),
                   0.02f, 4, 10);
        shape.colour = c.leg;
        shape.lump(body_point(-9 * c.size, 13 * c.size, 0), Vec3(3.6f, 2, 2.2f) * (0.01f * c.size),
                   0, 4, 8);
    }
    for (const float z : {-1.8f, 1.8f}) {
        const Vec3 eye = body_point(6 * c.size, 10.5f * c.size, z * c.size);
        shape.colour = c.leg;
        shape.rod(body_point(4.4f * c.size, 8.6f * c.size, z * c.size), eye, 0.006f * c.size,
                  0.005f * c.size, 5);
        shape.colour = Colour::hex(0x1F1C22);
        shape.lump(eye, Vec3(0.011f * c.size), 0, 0, 6);
    }
    for (int pair = 0; pair < c.pairs; ++pair)
        for (const char side : {'L', 'R'}) {
            const float out = side == 'R' ? 1 : -1,
                        x = (3.4f - static_cast<float>(pair) * 9.2f / static_cast<float>(c.pairs)) *
                            c.size;
            const int bone = static_cast<int>(joints.size());
            const Vec3 root(x, 7 * c.size, out * 4.5f * c.wide * c.size),
                knee(x * 1.5f, 11 * c.size, out * 11 * c.size),
                foot(x * 2.1f, 0.6f * c.size, out * 16 * c.size);
            joints.push_back(joint(fmt::format("Bip01_{}_Leg{}", side, pair), 0, root,
                                   0.5f * c.size, foot - root));
            shape.bone = bone;
            shape.colour = c.leg;
            shape.rod(body_point(root.x, root.y, root.z), body_point(knee.x, knee.y, knee.z),
                      0.012f * c.size, 0.01f * c.size, 5);
            shape.rod(body_point(knee.x, knee.y, knee.z), body_point(foot.x, foot.y, foot.z),
                      0.01f * c.size, 0.003f * c.size, 5);
        }
    const int arms = static_cast<int>(joints.size());
    if (c.claws)
        for (const char side : {'L', 'R'}) {
            const float out = side == 'R' ? 1 : -1;
            const Vec3 root(4.5f * c.size, 7 * c.size, out * 4.5f * c.size),
                hand(12 * c.size, 8.5f * c.size, out * 8 * c.size);
            shape.bone = static_cast<int>(joints.size());
            joints.push_back(joint(fmt::format("Bip01_{}_Hand", side), 0, root));
            shape.colour = c.shell;
            shape.rod(body_point(root.x, root.y, root.z), body_point(hand.x, hand.y, hand.z),
                      0.014f * c.size, 0.016f * c.size, 6);
            shape.lump(body_point(hand.x + 2.6f * c.size, hand.y, hand.z - out * c.size),
                       Vec3(4, 2, 2.6f) * (0.01f * c.size), 0.04f, 2, 8);
            shape.colour = c.leg;
            shape.rod(body_point(hand.x + 5 * c.size, hand.y + c.size, hand.z - out * c.size),
                      body_point(hand.x + 9 * c.size, hand.y + 0.4f * c.size,
                                 hand.z - out * 2.4f * c.size),
                      0.012f * c.size, 0.002f, 5);
        }
    const int pairs = c.pairs;
    const bool claws = c.claws;
    const Motion go = [=](float share) {
        Pose pose;
        for (int leg = 0; leg < pairs * 2; ++leg) {
            const float phase = (leg / 2 + leg) % 2 == 0 ? 0.0f : 0.5f;
            pose.bends[1 + leg] = {std::max(wave(share, phase + 0.25f), 0.0f) * 22,
                                   wave(share, phase) * 22, 0};
        }
        return pose;
    };
    const Motion stand = [=](float share) {
        Pose pose{{0, {0, 0, 2 * wave(share * 2)}}};
        if (claws)
            pose.bends[arms] =
                pose.bends[arms + 1] = {0, 8 * wave(share * 2), 14 + 8 * wave(share)};
        return pose;
    };
    Pose raised{{0, {0, 0, 24}}}, down{{0, {0, 0, -12}}};
    if (claws) {
        raised.bends[arms] = raised.bends[arms + 1] = {0, -20, 54};
        down.bends[arms] = down.bends[arms + 1] = {0, 24, -8};
    }
    return creature(
        c.name, joints, shape,
        {stand, go,
         through({{0, {}}, {0.35f, raised}, {0.55f, down.moved({0.05f, 0, 0})}, {1, {}}}),
         falling_over(176), 0.42f});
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
        const Vec3 at =
            i < 4 ? Vec3(10 - t * 2.4f, 27 - t * 7, 0) : Vec3(-1 - (t - 4) * 7.5f, 2.6f, 0);
        const int parent = i - 1;
        joints.push_back(joint(i == 0 ? "Bip01" : fmt::format("Bip01_Spine{}", i), parent, at,
                               i > 3 ? 2.4f : 0));
        const float thick = i < 4 ? 2.5f + t * 0.5f : 4.2f - (t - 4) * 0.85f;
        rings.push_back({body_point(at.x, at.y, at.z), Vec2(thick) * 0.01f,
                         i % 2 == 0 ? skin : skin.lightened(0.12f), i, i});
    }
    Sculpture shape;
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
    const Joints joints{joint("Bip01", -1, {0, 4, 0}, 4), joint("Bip01_Lid", 0, {-5.5f, 9, 0})};
    Sculpture shape;
    const auto box = [&](Vec3 least, Vec3 most, Colour colour) {
        shape.colour = colour;
        shape.box(body_point(least.x, least.y, least.z), body_point(most.x, most.y, most.z));
    };
    const Colour wood = Colour::hex(0x9A6E48), gold = Colour::hex(0xE0B252);
    box({-5.5f, 0, -8}, {5.5f, 9, 8}, wood);
    for (const float z : {-6.5f, 6.5f}) box({-5.8f, 0, z - 0.8f}, {5.8f, 9.1f, z + 0.8f}, gold);
    shape.bone = 1;
    for (int i = 0; i < 3; ++i)
        box({-5.7f + static_cast<float>(i) * 0.9f, 9 + static_cast<float>(i) * 1.3f, -8.2f},
            {5.7f - static_cast<float>(i) * 0.9f, 10.3f + static_cast<float>(i) * 1.3f, 8.2f},
            wood.lightened(0.07f * static_cast<float>(i)));
    for (const float z : {-6.5f, 6.5f}) box({-5.9f, 9, z - 0.8f}, {5.9f, 11.8f, z + 0.8f}, gold);
    box({5.4f, 6.8f, -1.4f}, {6.4f, 10, 1.4f}, gold);
    const Motion open = through({{0, {}}, {0.6f, {{1, {0, 0, 104}}}}, {1, {{1, {0, 0, 96}}}}});
    const Motion still = [](float) { return Pose{}; };
    return creature("coffer_a_m00", joints, shape, {still, still, open, open, 0.6f});
}

}  // namespace

std::vector<Creature> animals() {
    std::vector<Creature> all;
    for (const Beast& beast : BEASTS) {
        Sculpture shape;
        shape_beast(shape, beast);
        all.push_back(creature(beast.name, beast_joints(beast), shape, beast_moves(beast)));
    }
    all.push_back(raven());
    all.push_back(lanternfish("lanternfish", 1.15f, Colour::hex(0x5C86A0), Colour::hex(0xD98A5A)));
    all.push_back(lanternfish("familiar", 0.6f, Colour::hex(0xE9B0B8), Colour::hex(0xF6E2B8)));
    all.push_back(
        crawler({"crab", 1.2f, 1.35f, 3, Colour::hex(0xD0705A), Colour::hex(0xE8A078), true}));
    all.push_back(
        crawler({"spider", 1.3f, 0.9f, 4, Colour::hex(0x5E5468), Colour::hex(0x9C7FA8), false}));
    all.push_back(serpent());
    all.push_back(coffer());
    return all;
}

}  // namespace kv::sample
