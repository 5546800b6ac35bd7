#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "engine/base/clock.h"

namespace kv {

// Keeps what was made from files for as long as somebody uses it, and a while longer. Any thread.
template <class T>
class Shelf {
public:
    explicit Shelf(const Clock& clock) : clock_(clock) {}

    std::shared_ptr<T> find(const std::string& name) {
        std::lock_guard lock(mutex_);
        const auto found = all_.find(name);
        if (found == all_.end()) return nullptr;
        found->second.used_ms = clock_.ms();
        return found->second.thing;
    }
    // Answers the one that was there first.
    std::shared_ptr<T> put(const std::string& name, std::shared_ptr<T> thing) {
        std::lock_guard lock(mutex_);
        return all_.try_emplace(name, Kept{std::move(thing), clock_.ms()}).first->second.thing;
    }
    // Drops what nobody else holds and nobody has asked for since. Answers how many.
    int sweep(std::int64_t idle_ms) {
        std::lock_guard lock(mutex_);
        return static_cast<int>(std::erase_if(all_, [&](const auto& entry) {
            const Kept& kept = entry.second;
            return kept.thing.use_count() <= 1 && clock_.ms() - kept.used_ms >= idle_ms;
        }));
    }

private:
    struct Kept {
        std::shared_ptr<T> thing;  // null: there is none
        std::int64_t used_ms;
    };

    const Clock& clock_;
    std::mutex mutex_;
    std::map<std::string, Kept> all_;
};

}  // namespace kv
