#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "sampleworld/glb.h"

// What stands in the world, each around its own place on the ground. Fronts look along +z.
namespace kv::sample {

struct Scenery {
    std::string name;
    Model model;
};
std::vector<Scenery> houses();
std::vector<Scenery> plants();  // and rocks
std::vector<Scenery> things();  // that people have made
void write_scenery(const std::filesystem::path& folder);

// A model of one sculpture; `glow` shines by itself.
class Sculpture;
Model modelled(Sculpture& shape);

namespace palette {
inline constexpr Colour PLASTER = Colour::hex(0xEBDDC6), CREAM = Colour::hex(0xDFCBA8),
                        ROSE = Colour::hex(0xDDB8A0), SAGE = Colour::hex(0xC3CDB4);
inline constexpr Colour TIMBER = Colour::hex(0x6E5240), PLANK = Colour::hex(0xA5835F),
                        PALE_PLANK = Colour::hex(0xC2A57E);
inline constexpr Colour PALE_STONE = Colour::hex(0xCBC5B8);
inline constexpr Colour STONE = Colour::hex(0xAEA9A0), DARK_STONE = Colour::hex(0x8B8780),
                        IRON = Colour::hex(0x4E5058);
inline constexpr Colour TILE = Colour::hex(0xC67A56), SLATE = Colour::hex(0x6F8798),
                        STRAW = Colour::hex(0xCDB077), MOSS = Colour::hex(0x7F9468);
inline constexpr Colour TEAL = Colour::hex(0x5E9C98), AMBER = Colour::hex(0xE6A84E),
                        CLOTH = Colour::hex(0xE9E1D0), PANE = Colour::hex(0xD9B47C),
                        GLASS = Colour::hex(0x8FB0BE);
}  // namespace palette

}  // namespace kv::sample
