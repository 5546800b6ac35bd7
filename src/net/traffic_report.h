#pragma once

#include <array>
#include <map>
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

// What has come since the player chose a character, up to the world: tells where an entry hangs.
class EntryReport {
public:
    void start(std::int64_t now_ms);
    // The key is the opcode, or 0xFE00 plus the second one. True for the first few, which are worth
    // a note each.
    bool received(int key, std::size_t bytes, std::int64_t now_ms);

    std::string summary(const PacketQueue& queue, std::int64_t now_ms) const;
    std::int64_t quiet_ms(std::int64_t now_ms) const;  // -1: nothing has come

private:
    std::int64_t start_ms_ = 0, last_ms_ = 0;
    int last_key_ = 0;
    int packets_ = 0;
    std::size_t bytes_ = 0;
    std::map<int, int> counts_;  // of packets, by key
};

}  // namespace kv
