#pragma once

#include <array>
#include <string>
#include <vector>

#include "net/wire.h"

namespace kv {

// What the game's packets have cost since the last report. Main thread.
class TrafficReport {
public:
    void handled(std::uint8_t op, std::int64_t us);
    void skipped() { ++skipped_; }

    // Lines for the device report; starts over.
    std::vector<std::string> take(const Wire& wire, std::int64_t now_ms, int top = 8);

private:
    struct Cost {
        std::int64_t us = 0;
        int packets = 0;
    };
    std::array<Cost, 256> costs_{};
    int skipped_ = 0;
    int dropped_before_ = 0;
};

}  // namespace kv
