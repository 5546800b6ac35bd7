#pragma once

#include <list>
#include <map>
#include <memory_resource>
#include <mutex>

#include "engine/base/bytes.h"

namespace kv {

enum class Lane : std::uint8_t {
    normal,
    fast,     // overtakes the normal ones
    barrier,  // a normal one that no later packet overtakes
};

// Where a packet goes in the queue.
struct Place {
    Lane lane = Lane::normal;
    // It replaces a waiting packet of the same key; the low half is an object.
    std::uint64_t key = 0;
    std::uint32_t forget = 0;  // an object about which nothing that waits is replaced any more
};

// Packets on their way from the network thread to the main thread.
class PacketQueue {
public:
    struct Entry {
        Bytes body;
        std::int64_t arrived_ms = 0, updated_ms = 0;
        std::uint64_t key = 0;
        bool fast = false, barrier = false;
    };

    // Network thread. Gives the bytes that wait now, with what each packet costs besides its body.
    std::int64_t add(ByteView body, const Place& place, std::int64_t now_ms);

    // Main thread. The next packet, good until the next call; null: none waits.
    const Entry* next();

    // Any thread.
    struct Backlog {
        int packets = 0;
        std::int64_t bytes = 0;
    };
    Backlog backlog() const;
    std::int64_t age_ms(std::int64_t now_ms) const;   // of the oldest normal packet; 0: none
    std::int64_t take_peak_bytes();                   // the most bytes since the last call
    std::map<int, int> ops(int limit = 20000) const;  // how many of each opcode among the first
    void clear();

private:
    using List = std::list<Entry>;
    Entry& append(const Place& place, std::int64_t now_ms);

    mutable std::mutex mutex_;
    List normal_, fast_;
    List taken_, spare_;  // the packet being delivered; entries to be used again
    std::pmr::unsynchronized_pool_resource pool_;
    std::pmr::map<std::uint64_t, Entry*> by_key_{&pool_};  // ordered by object
    int barriers_ = 0;
    std::int64_t bytes_ = 0, peak_bytes_ = 0;
};

}  // namespace kv
