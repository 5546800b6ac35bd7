#include "kit/hud_place.h"

#include <cmath>

namespace kv {

std::optional<HudPlace> HudPlace::of(const Value& value) {
    if (value.list().size() < 4) return {};
    const auto number = [&](std::size_t i) { return static_cast<float>(value[i].as_real()); };
    return HudPlace{{number(0), number(1)}, number(2), number(3), number(4) > 0.5f};
}

Value HudPlace::value() const {
    const auto readable = [](float number) { return std::round(number * 1000.0) / 1000; };
    Value::List items{readable(shift.x), readable(shift.y), readable(scale), readable(alpha)};
    if (hidden) items.emplace_back(1.0);
    return items;
}

}  // namespace kv
