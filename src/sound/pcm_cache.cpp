/*
 * Replaces short Ogg sounds by decoded copies once a worker has made them. The first request for a
 * path queues it and gives the original back; collect later stores the finished batch, drops the
 * least recently used copies when over budget, and starts the next batch. bytes_ follows the
 * entries, and tried_ keeps a path from being queued twice.
 */
#include "sound/pcm_cache.h"

#include <algorithm>
#include <utility>

#include "engine/base/discard.h"

namespace kv {
namespace {

constexpr double LONGEST = 3;  // seconds
constexpr std::size_t BATCH = 16;
constexpr std::int64_t BUDGET = 16 << 20;
constexpr std::int64_t LOW_BUDGET = 6 << 20;

std::int64_t size_of(const SoundPtr& sound) {
    return std::ssize(sound->pcm()->samples) * static_cast<std::int64_t>(sizeof(float));
}

}  // namespace

SoundPtr PcmCache::twin(const std::string& path, const SoundPtr& sound) {
    const auto found = entries_.find(path);
    if (found != entries_.end()) {
        found->second.used = ++uses_;
        return found->second.sound;
    }
    // The path is noted before the length is tested, so a long sound is turned down once and not
    // measured again.
    if (sound->ogg() && tried_.insert(path).second && sound->length() <= LONGEST) {
        queue_.emplace_back(path, sound);
        start_batch();
    }
    return sound;
}

void PcmCache::start_batch() {
    if (decoding_.running() || queue_.empty()) return;
    const auto end = queue_.begin() + std::min(queue_.size(), BATCH);
    Sounds batch(queue_.begin(), end);
    queue_.erase(queue_.begin(), end);
    decoding_.start("tyv audio pcm", [batch = std::move(batch)](StopFlag stop) {
        Sounds decoded;
        for (const auto& [path, sound] : batch) {
            if (stop.stopped()) break;
            // A sound that fails to decode stays in tried_, so it is not tried again and goes on
            // playing from its original.
            if (auto pcm = decode(*sound->ogg()))
                decoded.emplace_back(path, std::make_shared<Sound>(std::move(*pcm)));
        }
        return decoded;
    });
}

void PcmCache::collect() {
    const auto decoded = decoding_.take();
    if (!decoded) return;
    for (const auto& [path, sound] : *decoded) {
        // No entry is overwritten here, as tried_ holds a path until its entry is dropped; so
        // bytes_ counts each copy once.
        entries_[path] = {sound, ++uses_};
        bytes_ += size_of(sound);
    }
    const std::int64_t budget = memory_low ? LOW_BUDGET : BUDGET;
    // Going down to three quarters, 12 MiB of 16, leaves room before the next clearing.
    if (bytes_ > budget) drop_oldest(budget / 4 * 3);
    start_batch();
}

void PcmCache::drop_oldest(std::int64_t budget) {
    std::vector<std::pair<std::int64_t, std::string>> by_use;
    for (const auto& [path, entry] : entries_) by_use.emplace_back(entry.used, path);
    std::ranges::sort(by_use);
    for (const auto& [used, path] : by_use) {
        if (bytes_ <= budget) return;
        bytes_ -= size_of(entries_.at(path).sound);
        entries_.erase(path);
        tried_.erase(path);  // its next use decodes it again
    }
}

// What was decoded before plays from its file from now on.
void PcmCache::trim() {
    // tried_ keeps its paths, so twin does not queue these sounds again.
    discard(workers_, std::exchange(entries_, {}));
    bytes_ = 0;
}

}  // namespace kv
