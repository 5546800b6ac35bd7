#pragma once

#include <cstdint>
#include <optional>

#include "net/fields.h"

namespace kv {

struct GaugeStart {
    static constexpr Op op{0x6D};
    enum Kind : std::int32_t { CAST = 0, BREATH = 2 };
    struct Gauge {
        std::int32_t kind{}, ms{};
        void fields(auto& io) { io(kind, ms); }
    };
    std::optional<Gauge> gauge;
    void fields(auto& io) { io(gauge); }
};

// What makes the character's life harder, or its blows; 0: nothing of the kind.
struct Burdens {
    static constexpr Op op{0xF3};
    std::int32_t charges{}, weight{}, chat_ban{}, danger{}, grade{}, charm{}, death{};
    void fields(auto& io) { io(charges, weight, chat_ban, danger, grade, charm, death); }
};

// In what kind of zone the player is now.
struct CompassZone {
    static constexpr Op op{0xFE, 0x32};
    std::optional<std::int32_t> kind;
    void fields(auto& io) { io(kind); }
};

}  // namespace kv
