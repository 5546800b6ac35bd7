#pragma once

#include <optional>
#include <string>

#include "engine/base/value.h"

namespace kv {

// Where the player wants a part of the HUD, against the place that the program gives it.
struct HudPlace {
    Vec2 shift{0, 0};  // after scaling
    float scale = 1;
    float alpha = 1;
    bool hidden = false;

    bool is_moved() const;    // or scaled
    bool is_default() const;  // as good as what the program gives it

    // As configuration files hold it: [dx, dy, scale, alpha], and 1.0 at its end when hidden.
    static std::optional<HudPlace> of(const Value& value);
    Value value() const;

    friend bool operator==(const HudPlace&, const HudPlace&) = default;
};

using HudPlaces = OrderedMap<std::string, HudPlace>;

enum class Hand : std::uint8_t { right, left };  // that steers; each has a layout of its own

}  // namespace kv
