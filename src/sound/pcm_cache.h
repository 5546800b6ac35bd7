#pragma once

#include <deque>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/audio/sound.h"
#include "engine/base/errand.h"

namespace kv {

// Short sounds as samples, so that they need no decoding while they play. Decoded on a worker after
// their first use. Main thread.
class PcmCache {
public:
    explicit PcmCache(Workers& workers) : workers_(workers), decoding_(workers) {}
    ~PcmCache() { trim(); }

    // The decoded twin of a sound that is about to play, or the sound itself as long as there is
    // none.
    SoundPtr twin(const std::string& path, const SoundPtr& sound);

    void collect();  // in each frame
    void trim();

    std::int64_t bytes() const { return bytes_; }

    bool memory_low = false;

private:
    using Sounds = std::vector<std::pair<std::string, SoundPtr>>;
    struct Entry {
        SoundPtr sound;
        std::int64_t used;  // a number that grows with each use
    };

    void start_batch();
    void drop_oldest(std::int64_t budget);

    Workers& workers_;
    std::unordered_map<std::string, Entry> entries_;
    std::int64_t uses_ = 0;
    std::int64_t bytes_ = 0;
    std::unordered_set<std::string> tried_;
    std::deque<std::pair<std::string, SoundPtr>> queue_;
    Errand<Sounds> decoding_;
};

}  // namespace kv
