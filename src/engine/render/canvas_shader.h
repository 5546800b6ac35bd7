#pragma once

#include "engine/render/gpu.h"

namespace kv {

// The one program that draws the interface. It takes no vertices: index / 4 is a slot in the table
// of quads, index % 4 its corner, and each quad names its item in the table of items.
//
// A slot has three cells of four numbers; colours and pairs of small numbers are halves.
//
//     head, size, colour x 2   head: kind, premultiplied, lane, light, item
//     picture, box: rectangle             shape: corners 0 and 1
//     picture: part of the page           shape: corners 2 and 3       box: radii, border widths
//
// The kinds with "more" go on in a second slot, whose own head is 0 and draws nothing.
//
//     0, shadow offset, border colour x 2
//     box: shadow colour x 2, skew        shape: texture coordinates of corners 0 and 1
//                                         shape: texture coordinates of corners 2 and 3
//
// `size` is, for pictures, the texels in a unit; for boxes soft edge and size of the shadow; for
// shapes half their width and the distance of corners 1 and 3 from its middle.
namespace canvas_shader {

enum Kind : std::uint32_t { NOTHING, PICTURE, BOX, SHAPE, BOX_MORE, SHAPE_MORE };

inline constexpr int SLOT = 3;  // cells
inline constexpr int ITEM = 4;  // cells: x and y axis; origin and clip start; clip end; tint

// Textures of one draw call, by lane. Pages of small pictures have their own.
inline constexpr int LANES = 8, PAGE_LANES = 4, NO_LANE = LANES;

constexpr std::uint32_t head(Kind kind, int item, int lane = NO_LANE, bool premultiplied = false,
                             bool light = false) {
    return kind | static_cast<std::uint32_t>(premultiplied) << 3 |
           static_cast<std::uint32_t>(lane) << 4 | static_cast<std::uint32_t>(light) << 8 |
           static_cast<std::uint32_t>(item) << 9;
}

ProgramText text();

}  // namespace canvas_shader
}  // namespace kv
