/*
 * Hands packets from one thread to another through two lists, the fast one emptied first. add()
 * overwrites a waiting entry with the same key or appends a new one, and next() moves an entry to
 * taken_, where it stays until the next call. Splicing keeps the entries' addresses, so by_key_
 * can point at them. The mutex covers all of this state, and append() relies on add() holding it.
 */
#include "net/packet_queue.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace kv {
namespace {

constexpr std::int64_t ENTRY_OVERHEAD = 256;
constexpr std::size_t MAX_SPARE = 1024, MAX_SPARE_BODY = 4096;

std::int64_t cost(const PacketQueue::Entry& entry) {
    return static_cast<std::int64_t>(entry.body.size()) + ENTRY_OVERHEAD;
}

// The object on top: all keys about it stand side by side.
std::uint64_t sorted_by_object(std::uint64_t key) { return std::rotl(key, 32); }

}  // namespace

std::int64_t PacketQueue::add(ByteView body, const Place& place, std::int64_t now_ms) {
    const std::lock_guard lock(mutex_);
    if (place.forget) {
        const std::uint64_t first = sorted_by_object(place.forget);
        // Only the keys go; the packets stay queued. For object 5 the range runs from 0x500000000
        // to 0x5FFFFFFFF, which takes in every kind.
        by_key_.erase(by_key_.lower_bound(first), by_key_.upper_bound(first | 0xFFFFFFFF));
    }
    const auto same = by_key_.find(sorted_by_object(place.key));
    const bool replaces = same != by_key_.end();
    Entry& entry = replaces ? *same->second : append(place, now_ms);
    // The old body must be uncounted before assign() changes its size. The entry keeps its place
    // and its arrived_ms.
    if (replaces) bytes_ -= cost(entry);
    entry.body.assign(body.begin(), body.end());
    entry.updated_ms = now_ms;
    bytes_ += cost(entry);
    peak_bytes_ = std::max(peak_bytes_, bytes_);
    return bytes_;
}

PacketQueue::Entry& PacketQueue::append(const Place& place, std::int64_t now_ms) {
    // While a barrier waits, fast packets join the normal list behind it.
    const bool fast = place.lane == Lane::fast && barriers_ == 0;
    List& list = fast ? fast_ : normal_;
    if (spare_.empty()) spare_.emplace_back();
    list.splice(list.end(), spare_, spare_.begin());
    Entry& entry = list.back();
    entry.arrived_ms = now_ms;
    entry.key = place.key;
    entry.fast = fast;
    entry.barrier = place.lane == Lane::barrier;
    barriers_ += entry.barrier;
    // Key 0 is never entered, so add() finds nothing for it and appends.
    if (place.key) by_key_[sorted_by_object(place.key)] = &entry;
    return entry;
}

const PacketQueue::Entry* PacketQueue::next() {
    const std::lock_guard lock(mutex_);
    // An entry with a large body is freed instead of kept, so that the spares do not hold on to
    // its memory.
    if (!taken_.empty() && spare_.size() < MAX_SPARE &&
        taken_.front().body.capacity() <= MAX_SPARE_BODY)
        spare_.splice(spare_.begin(), taken_);
    taken_.clear();

    List& list = fast_.empty() ? normal_ : fast_;
    if (list.empty()) return nullptr;
    taken_.splice(taken_.begin(), list, list.begin());
    const Entry& entry = taken_.front();
    bytes_ -= cost(entry);
    barriers_ -= entry.barrier;
    const auto same = by_key_.find(sorted_by_object(entry.key));
    // After a forget, a newer entry may own the same key, and that one must stay replaceable.
    if (same != by_key_.end() && same->second == &entry) by_key_.erase(same);
    return &entry;
}

PacketQueue::Backlog PacketQueue::backlog() const {
    const std::lock_guard lock(mutex_);
    return {static_cast<int>(normal_.size() + fast_.size()), bytes_};
}

std::int64_t PacketQueue::age_ms(std::int64_t now_ms) const {
    const std::lock_guard lock(mutex_);
    return normal_.empty() ? 0 : now_ms - normal_.front().arrived_ms;
}

std::int64_t PacketQueue::take_peak_bytes() {
    const std::lock_guard lock(mutex_);
    // The next peak starts from what waits now, not from 0.
    return std::exchange(peak_bytes_, bytes_);
}

std::map<int, int> PacketQueue::ops(int limit) const {
    const std::lock_guard lock(mutex_);
    std::map<int, int> counts;
    for (const Entry& entry : normal_) {
        if (limit-- <= 0) break;
        if (!entry.body.empty()) ++counts[entry.body[0]];
    }
    return counts;
}

void PacketQueue::clear() {
    // taken_ is left alone, as the main thread may still be reading the packet it got from next().
    const std::lock_guard lock(mutex_);
    by_key_.clear();
    normal_.clear();
    fast_.clear();
    barriers_ = 0;
    bytes_ = 0;
}

}  // namespace kv
