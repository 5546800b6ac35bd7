#pragma once

#include <cstdint>

namespace kv {

// The clan's window asks for the alliance, and the answer comes as a run of messages that only the
// window wants to read. Until then the chat hides them. Hangs on the `Net`.
struct QuietAlliance {
    std::int64_t until_ms = 0;
    static constexpr bool concerns(std::int32_t message) {
        return message >= 490 && message <= 500;
    }
};

// The same of the player's block list. The chat shows it all the same.
struct QuietBlockList {
    std::int64_t until_ms = 0;
};

}  // namespace kv
