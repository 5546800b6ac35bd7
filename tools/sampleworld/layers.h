#pragma once

#include <filesystem>

#include "engine/files/image.h"

namespace kv::sample {

void write_layers(const std::filesystem::path& folder);  // what the ground looks like

// What makes a coloured ground less smooth: only light and shade, four units wide, without a seam.
Image speckles();
Image cobbles();
Image blades();

}  // namespace kv::sample
