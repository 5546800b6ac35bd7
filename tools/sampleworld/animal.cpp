/*
 * Makes a finished creature of a sculpture, its joints and the motions for four roles. `creature`
 * finishes the sculpture as one body part and has `clips` spread those four motions over eight
 * named clips, so a kind of animal needs no clip list of its own.
 */
#include "sampleworld/animal.h"

#include "sampleworld/grains.h"

namespace kv::sample {
namespace {

std::vector<Clip> clips(const Joints& joints, const Moves& moves) {
    std::vector<Clip> list;
    const auto add = [&](const char* name, float length, const Motion& motion) {
        list.push_back(make_clip(name, length, motion, joints));
    };
    add("Wait", 3, moves.stand);
    add("AtkWait", 1.6f, moves.stand);
    add("Walk", moves.step, moves.go);
    // The walk in less time: a `step` of 0.6 with a `hurry` of 0.7 takes 0.42 seconds.
    add("Run", moves.step * moves.hurry, moves.go);
    for (const char* name : {"Atk01", "Atk02", "SpAtk01"}) add(name, 0.9f, moves.strike);
    add("Death", 1.1f, moves.fall);
    return list;
}

}  // namespace

Joint joint(std::string name, int parent, Vec3 at, float thick, Vec3 tip) {
    return {std::move(name), parent, body_point(at.x, at.y, at.z), thick * 0.01f, tip * 0.01f};
}

Creature creature(const char* name, const Joints& joints, Sculpture& shape, const Moves& moves) {
    return {name,
            {.bones = bones(joints),
             .parts = {{"body", shape.finish(true)}},
             .clips = clips(joints, moves),
             .looks = {{"paint", {.picture = grains::fur()}},
                       {"glow", {.light = {0.45f, 0.4f, 0.25f, 1}}}}}};
}

Motion falling_over(float side) {
    // The last two keys are alike, so the body stays down from 0.7 on.
    return through({{0, {}},
                    {0.2f, {{0, {0, 0, 14}}}},
                    {0.7f, {{0, {side, 0, 0}}}},
                    {1, {{0, {side, 0, 0}}}}});
}

}  // namespace kv::sample
