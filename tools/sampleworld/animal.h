#pragma once

#include "sampleworld/creatures.h"
#include "sampleworld/human.h"

// What makes an animal of a sculpture.
namespace kv::sample {

// How one kind of animal moves in each role. Joint 0 is the whole body.
struct Moves {
    Motion stand, go, strike, fall;
    float step = 0.6f;   // seconds
    float hurry = 0.7f;  // of it, at a run
};
Motion falling_over(float side = 88);  // degrees

// Places and lengths are in hundredths of a scene unit, like those of people.
Joint joint(std::string name, int parent, Vec3 at, float thick = 0, Vec3 tip = Vec3(0));

Creature creature(const char* name, const Joints& joints, Sculpture& shape, const Moves& moves);

std::vector<Creature> beasts();  // on four legs
Creature horse();

}  // namespace kv::sample
