#pragma once

#include <algorithm>
#include <cstdint>

namespace kv {

// How late the packet comes that is being delivered, for handlers that skip what no longer matters.
struct Lag {
    static constexpr std::int64_t LATE_MS = 700;

    std::int64_t packet_age_ms = 0;   // since it came, or last replaced an older one; 0 in between
    std::int64_t queue_delay_ms = 0;  // since its place in the queue was taken

    // Also when it tells of something that lasts for a while.
    bool stale(std::int64_t duration_ms = 0) const {
        return packet_age_ms > LATE_MS + std::max<std::int64_t>(0, duration_ms);
    }
};

}  // namespace kv
