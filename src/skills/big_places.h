#pragma once

#include <vector>

#include "skills/bar_plan.h"

namespace kv {

constexpr float BIG_BUTTON = 96;

// Centres for more large round buttons, close to the bar, with those that stand already. `hud` is
// what they must not cover. There may be room for fewer.
std::vector<Vec2> find_big_places(const BarPlan& bar, const BarRoom& room, std::vector<Rect> hud,
                                  const std::vector<Vec2>& standing, std::size_t more);

}  // namespace kv
