/*
 * Decides whether the player's wish differs noticeably from the program's own place, and converts
 * it to and from the list of numbers in configuration files.
 */
#include "kit/hud_place.h"

#include <cmath>

namespace kv {
namespace {

// Whatever passes here would also be rounded to 1 by value().
bool is_one(float share) { return std::abs(share - 1) < 0.0005f; }

}  // namespace

bool HudPlace::is_moved() const {
    constexpr float VISIBLE = 0.5f;
    return std::abs(shift.x) >= VISIBLE || std::abs(shift.y) >= VISIBLE || !is_one(scale);
}

bool HudPlace::is_default() const { return !is_moved() && is_one(alpha) && !hidden; }

std::optional<HudPlace> HudPlace::of(const Value& value) {
    if (value.list().size() < 4) return {};
    const auto number = [&](std::size_t i) { return static_cast<float>(value[i].as_real()); };
    // One test for both: the sum is not finite if either number is infinite or not a number.
    if (!std::isfinite(number(0) + number(1))) return {};
    return HudPlace{{number(0), number(1)}, number(2), number(3), number(4) > 0.5f};
}

Value HudPlace::value() const {
    const auto readable = [](float number) { return std::round(number * 1000.0) / 1000; };
    Value::List items{readable(shift.x), readable(shift.y), readable(scale), readable(alpha)};
    if (hidden) items.emplace_back(1.0);
    return items;
}

}  // namespace kv
