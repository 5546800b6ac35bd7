#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "sampleworld/glb.h"
#include "sampleworld/grains.h"

// What stands in the world, each around its own place on the ground. Fronts look along +z.
namespace kv::sample {

struct Scenery {
    std::string name;
    Model model;
};
std::vector<Scenery> houses();
std::vector<Scenery> plants();  // and rocks
std::vector<Scenery> herbs();
std::vector<Scenery> things();   // that people have made
std::vector<Scenery> scenery();  // all of these
void write_scenery(const std::filesystem::path& folder);

// A model of one sculpture; the surface `glow` shines by itself.
class Sculpture;
Model modelled(Sculpture& shape);
inline constexpr const char* SOFT = "soft";  // the surface that stops nobody

namespace palette {
constexpr Stuff of(std::uint32_t rgb, const Grain& grain) { return {Colour::hex(rgb), &grain}; }

inline constexpr Stuff PLASTER = of(0xEBDDC6, grains::PLASTER),
                       CREAM = of(0xDFCBA8, grains::PLASTER), ROSE = of(0xDDB8A0, grains::PLASTER),
                       SAGE = of(0xC3CDB4, grains::PLASTER);
inline constexpr Stuff TIMBER = of(0x6E5240, grains::WOOD), PLANK = of(0xA5835F, grains::WOOD),
                       PALE_PLANK = of(0xC2A57E, grains::WOOD);
inline constexpr Stuff PALE_STONE = of(0xCBC5B8, grains::STONE),
                       STONE = of(0xAEA9A0, grains::STONE),
                       DARK_STONE = of(0x8B8780, grains::STONE), MOSS = of(0x7F9468, grains::STONE);
inline constexpr Stuff TILE = of(0xC67A56, grains::TILES), SLATE = of(0x6F8798, grains::TILES),
                       STRAW = of(0xCDB077, grains::THATCH);
inline constexpr Stuff IRON = Colour::hex(0x4E5058), TEAL = Colour::hex(0x5E9C98),
                       AMBER = Colour::hex(0xE6A84E), CLOTH = Colour::hex(0xE9E1D0),
                       PANE = Colour::hex(0xD9B47C), GLASS = Colour::hex(0x8FB0BE);
}  // namespace palette

}  // namespace kv::sample
