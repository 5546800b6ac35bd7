#pragma once

#include <string_view>
#include <vector>

namespace kv::sample {

// A picture for a small sheet of 48 by 48: layers from back to front, with "; " between them.
//   steel M24 3 L30 9 Z  a shape of a material, with a dark outline
//   steel o24 8 3        a circle: its centre and radius
//   ~steel M24 3 V40     a rod along a line; # instead of ~: a thick one
//   -white M24 3 V40     a thin line
//   &hilt                another drawing
//   <sabre               another drawing, seen in a mirror
// A first @ turns all of it as weapons lie, from the lower left to the upper right: straight up,
// it may stand out of the sheet by 7. A first layer ^fight is the ground of what people do; things
// lie on that of their grade. The materials and grounds are those of `icons.cpp`.
struct Drawing {
    std::string_view name, layers;
};

extern const std::vector<Drawing> WEAPON_DRAWINGS, CLOTHES_DRAWINGS, THING_DRAWINGS,
    DEED_DRAWINGS,  // skills and actions
    PART_DRAWINGS;  // only within others

}  // namespace kv::sample
