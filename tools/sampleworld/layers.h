#pragma once

#include <filesystem>

#include "engine/files/image.h"

namespace kv::sample {

void write_layers(const std::filesystem::path& folder);  // what the ground looks like

// Grains and specks that make a coloured surface less smooth. It repeats without a seam.
Image speckles();

}  // namespace kv::sample
