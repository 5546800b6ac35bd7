#pragma once

#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/audio/sound.h"
#include "engine/base/signal.h"
#include "engine/base/value.h"
#include "engine/base/workers.h"
#include "engine/files/files.h"

namespace kv {

// The content's sounds by their path below the audio folder: loaded ahead on workers, kept while
// they are in use. Main thread.
class SoundCache {
public:
    SoundCache(const Files& files, Workers& workers, std::string folder);
    ~SoundCache();

    static std::string path_of(std::string_view ref);

    // Hands it over at once when it is cached, else before all others that are to be loaded. Never
    // when there is no such sound.
    using Use = std::function<void(const SoundPtr&)>;
    void fetch(std::string_view ref, Use use);

    // Loads the refs in a text, a list or the values of a map, however deep. Pinned sounds stay.
    enum class Pin { no, yes };
    void prefetch(const Value& refs, Pin pin = Pin::no);
    int pending() const { return static_cast<int>(queued_.size()); }

    void collect();  // takes what the workers have loaded; in each frame
    void trim();     // gives the memory of music back

    // --- by path, for those who load by themselves ---

    std::optional<SoundPtr> find(const std::string& path);  // null inside: known to be missing
    SoundPtr load(const std::string& path) const;           // any thread
    void store(const std::string& path, const SoundPtr& sound);
    bool exists(const std::string& path) const { return files_.exists(folder_ + path); }

    // Every stored sound, null for a missing one, even when memory is too low to keep it.
    Signal<const std::string&, const SoundPtr&> stored;

    SoundPtr music;           // what plays now; it stays
    bool memory_low = false;  // then music is not kept
    bool debug = false;       // set before the first sound is loaded

private:
    struct Entry {
        SoundPtr sound;         // null: known to be missing
        std::int64_t used = 0;  // a number that grows with each use; 0: never dropped
    };

    void add(const Value& refs, Pin pin);
    void start_batch();
    void drop_oldest();

    const Files& files_;
    Workers& workers_;
    const std::string folder_;

    std::unordered_map<std::string, Entry> entries_;
    std::int64_t uses_ = 0;
    int droppable_ = 0;
    std::unordered_set<std::string> pinned_;

    std::deque<std::string> queue_;
    std::unordered_set<std::string> queued_;  // those of the running batch, too
    std::multimap<std::string, Use> waiting_;
    std::optional<Job> batch_;
    std::mutex mutex_;  // guards finished_
    std::vector<std::pair<std::string, SoundPtr>> finished_;
};

}  // namespace kv
