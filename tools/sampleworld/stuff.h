#pragma once

#include "engine/base/colour.h"
#include "engine/base/geometry.h"

namespace kv::sample {

// A part of a picture that lies on what stands in the world.
struct Grain {
    Rect part;    // of the picture, whose edge is 1
    Vec2 reach;   // how far it goes in the world; longer things stretch it
    bool fibres;  // run along what it lies on
    bool around =
        false;  // a tube has it once around: seen from outside, with its front in the middle
};

// What a thing is made of.
struct Stuff : Colour {
    constexpr Stuff() = default;
    constexpr Stuff(Colour colour, const Grain* grain = nullptr) : Colour(colour), grain(grain) {}

    const Grain* grain = nullptr;

    Stuff lightened(float amount) const { return {Colour::lightened(amount), grain}; }
    Stuff darkened(float amount) const { return {Colour::darkened(amount), grain}; }
    Stuff mixed(Colour other, float amount) const { return {Colour::mixed(other, amount), grain}; }
    friend constexpr Stuff operator*(const Stuff& stuff, Colour light) {
        return {static_cast<Colour>(stuff) * light, stuff.grain};
    }
};

}  // namespace kv::sample
