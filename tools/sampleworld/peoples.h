#pragma once

#include "sampleworld/heads.h"
#include "sampleworld/human.h"

// How the peoples of the world differ from each other.
namespace kv::sample {

enum Race : std::uint8_t { HUMANS, ELVES, DARK_ELVES, ORCS, DWARFS, RACES };  // the game's numbers

struct HairColour {
    const char* name;
    Colour colour;
};

struct People {
    Build build;
    Skull skull;
    Countenance face;
    Colour skin;
    std::vector<Haircut> haircuts;  // to choose from, like the colours
    std::vector<HairColour> hair;
    Pose bearing{};  // added to all that they do
};
const People& people(int race, bool female);

}  // namespace kv::sample
