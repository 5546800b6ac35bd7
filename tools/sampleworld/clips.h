#pragma once

#include "sampleworld/human.h"

// How people move.
namespace kv::sample {

// How weapons are held; the last is bare hands.
inline constexpr std::array STANCES{"1HS", "2HS", "Dual", "Bow", "Pole", "Fist", "Hand"};

// All that players do.
std::vector<Clip> player_clips(bool female, const Build& build = {}, const Pose& bearing = {});

// What people do who only live here, with their arms as in one of the stances.
std::vector<Clip> villager_clips(std::string_view stance = "Hand");

}  // namespace kv::sample
