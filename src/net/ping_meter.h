#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>

namespace kv {

struct PingStats {  // over the last 24 probes, in ms
    int samples = 0;
    int net_min = 0, net_avg = 0, net_p95 = 0, net_max = 0;  // on the network
    int client_avg = 0, client_max = 0;                      // what the main thread added
};

// Measures the client's own pings: the network thread sees the answer, however busy the game is.
// Any thread.
class PingMeter {
public:
    void sent(std::int64_t now_ms);
    void answered(std::int64_t now_ms);

    // Time on the network of the last round trip; -1: none, or it was taken already. Taking it
    // compares it with the whole time that the main thread measured.
    int waiting() const;
    int take(int client_ms);

    std::optional<PingStats> stats() const;

private:
    mutable std::mutex mutex_;
    std::int64_t sent_ms_ = 0;  // 0: no probe is under way
    int net_ms_ = -1;
    std::deque<int> net_, client_;
};

}  // namespace kv
