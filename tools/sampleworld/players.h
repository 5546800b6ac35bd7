#pragma once

#include <filesystem>

#include "sampleworld/peoples.h"

namespace kv::sample {

// One kind of player: what its body files are made of.
struct Folk {
    std::string model;
    int race;
    Body body;
    std::string wears = {};  // the model whose clothes fit; empty: its own

    const People& people() const { return sample::people(race, body.female); }
};
extern const std::vector<Folk> FOLKS;     // the first two are what others fall back to
double height_of(int race, bool female);  // in hundredths of a scene unit

void write_players(const std::filesystem::path& folder);

}  // namespace kv::sample
