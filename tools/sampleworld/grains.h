#pragma once

#include <filesystem>

#include "engine/base/bytes.h"
#include "sampleworld/stuff.h"

// One picture for all that stands in the world, so that each thing is drawn at once: its parts show
// what wood, plaster and leaves look like near by. All are about equally bright, for far away
// they run into each other.
namespace kv::sample::grains {

inline constexpr const char* PICTURE = "grains.png";  // beside the models

inline constexpr Grain PLASTER{{{0, 0}, {0.5f, 0.5f}}, {4.6f, 4.6f}, false};
inline constexpr Grain WOOD{{{0.5f, 0}, {0.5f, 0.25f}}, {3.2f, 1.2f}, true};
inline constexpr Grain STONE{{{0.5f, 0.25f}, {0.5f, 0.25f}}, {3.2f, 1.6f}, false};
inline constexpr Grain LEAVES{{{0.5f, 0.5f}, {0.5f, 0.5f}}, {3.0f, 3.0f}, false};
inline constexpr Grain TILES{{{0, 0.5f}, {0.5f, 0.25f}}, {4.6f, 0.5f}, false};
inline constexpr Grain THATCH{{{0, 0.75f}, {0.4f, 0.25f}}, {2.6f, 1.6f}, false};
inline constexpr Grain PLAIN{{{0.4f, 0.75f}, {0.1f, 0.25f}}, {1, 1}, false};  // of metal and glass

// Clothes have small pictures of their own, which each piece of them wears whole. In the corner
// there is nothing, for skin.
inline constexpr Grain SEWN{{{0.1f, 0}, {0.9f, 1}}, Vec2(0.001f), false};
Bytes sewn();          // with folds and seams, as PNG
float folds(Vec2 at);  // how light cloth is there; from 0 to 1 as `sewn` has it
Bytes hammered();      // metal
Bytes fur();           // on animals

void write(const std::filesystem::path& folder);

}  // namespace kv::sample::grains
