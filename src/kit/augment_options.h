#pragma once

#include <string_view>

namespace kv {

// What augmentation can add to items, an option a line, by rising numbers:
//
//     1 pDef=15.45
//     14 pDef=7.725;mDef=6.165
//     99001 S9045.1                      a skill with its level
//     14561 T3080.1.ATTACK.1             one that comes by chance: upon what, in percent
extern const std::string_view AUGMENT_OPTIONS;

}  // namespace kv
