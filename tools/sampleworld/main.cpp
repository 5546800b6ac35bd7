#include "sampleworld/creatures.h"
#include "sampleworld/icons.h"
#include "sampleworld/players.h"
#include "sampleworld/squares.h"
#include "sampleworld/tables.h"
#include "sampleworld/wardrobe.h"

// Writes the sample world into a folder: `sampleworld FOLDER`. The same program always writes the
// same bytes. Each part of the world has a function of its own here.
int main(int argc, char** argv) {
    const std::filesystem::path folder = argc > 1 ? argv[1] : "world";
    kv::sample::write_tables(folder);
    kv::sample::write_icons(folder);
    kv::sample::write_players(folder / "characters");
    kv::sample::write_wardrobe(folder / "characters");
    kv::sample::write_creatures(folder / "characters");
    kv::sample::write_squares(folder);
    kv::sample::write_scenery(folder);
    kv::sample::write_layers(folder);
}
