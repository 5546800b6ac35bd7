#pragma once

#include "net/lag.h"
#include "net/packet_queue.h"

// What the bytes of a game packet say about how it is to be received. Object ids are compared as
// 32-bit patterns.
namespace kv {

struct OwnPlayer {
    std::uint32_t obj_id = 0;  // 0: not known yet
    std::uint32_t target = 0;  // 0: none
};

// Only the latest state of an object waits in the queue, and what concerns the player overtakes the
// crowd.
Place place_of(ByteView packet, std::uint32_t player);

// Other actors' effects and chatter: nobody misses them when the game is behind.
bool is_droppable(ByteView packet, std::uint32_t player);

// Whether a packet comes too late to be worth showing. In the world only.
bool is_too_late(ByteView packet, const OwnPlayer& player, const Lag& lag);

}  // namespace kv
