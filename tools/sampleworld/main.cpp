#include <future>

#include "sampleworld/creatures.h"
#include "sampleworld/effects.h"
#include "sampleworld/icons.h"
#include "sampleworld/layers.h"
#include "sampleworld/lobby.h"
#include "sampleworld/output.h"
#include "sampleworld/players.h"
#include "sampleworld/rain.h"
#include "sampleworld/scenery.h"
#include "sampleworld/sounds.h"
#include "sampleworld/squares.h"
#include "sampleworld/tables.h"
#include "sampleworld/tunes.h"
#include "sampleworld/wardrobe.h"

// Writes the sample world into a folder: `sampleworld FOLDER`. The same program always writes the
// same bytes. Each part of the world has a function of its own here. `sampleworld --scrolls FILE`
// only writes what the application package knows of it: which scrolls suit which items.
int main(int argc, char** argv) {
    using namespace kv::sample;
    if (argc > 2 && argv[1] == std::string_view("--scrolls")) {
        write_json(argv[2], enchanting());
        return 0;
    }
    const std::filesystem::path folder = argc > 1 ? argv[1] : "world";
    const auto people = folder / "characters";
    std::vector<std::future<void>> parts;
    const auto start = [&](auto write, const std::filesystem::path& where) {
        parts.push_back(std::async(std::launch::async, write, where));
    };
    start(write_tables, folder);
    start(write_icons, folder);
    start(write_class_marks, folder);
    start(write_ui_pictures, folder);
    start(write_players, people);
    start(write_wardrobe, people);
    start(write_creatures, people);
    start(write_squares, folder);
    start(write_scenery, folder);
    start(write_layers, folder);
    start(write_lobby, folder);
    start(write_rain, folder);
    start(write_sounds, folder);
    start(write_tunes, folder);
    start(write_effects, folder / "effects");
    for (auto& part : parts) part.get();
}
