#pragma once

#include <filesystem>

#include "sampleworld/human.h"

namespace kv::sample {

// One kind of player: what its body files are made of.
struct Folk {
    std::string model;
    Body body;
    float scale = 1, ears = 1;
    Colour skin;
    std::string wears = {};  // the model whose clothes fit; empty: its own
};
extern const std::vector<Folk> FOLKS;     // the first two are what others fall back to
double height_of(int race, bool female);  // in hundredths of a scene unit

void write_players(const std::filesystem::path& folder);

}  // namespace kv::sample
