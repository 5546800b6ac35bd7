#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "core/packed_table.h"
#include "engine/base/value.h"

namespace kv {

class Assets;
class Device;

// The JSON files of the content. Each is read once, however many threads ask for it, and kept. Any
// thread.
class Tables {
public:
    Tables(const Assets& assets, Device& device) : assets_(assets), device_(device) {}

    // Holds a map, or null when it is missing or damaged.
    std::shared_ptr<const Value> whole(const std::string& path);
    std::shared_ptr<const PackedTable> packed(const std::string& path);  // for the largest

    void read_like(const std::string& other, const std::string& path);  // in the same forms
    bool is_read(const std::string& path) const { return whole_.has(path) || packed_.has(path); }
    void forget(const std::string& path);  // whoever holds the table keeps it

private:
    // Held while a large table is being built.
    std::unique_lock<std::mutex> take_turn();

    template <class T>
    class Once {
    public:
        using Ptr = std::shared_ptr<const T>;

        Ptr get(const std::string& path, const std::function<Ptr()>& read) {
            const auto slot = this->slot(path);
            std::call_once(slot->once, [&] {
                slot->table = read();
                slot->done = true;
            });
            return slot->table;
        }
        bool has(const std::string& path) const {
            std::lock_guard lock(mutex_);
            const auto found = slots_.find(path);
            return found != slots_.end() && found->second->done;
        }
        void forget(const std::string& path) {
            std::lock_guard lock(mutex_);
            slots_.erase(path);
        }

    private:
        struct Slot {
            std::once_flag once;
            Ptr table;
            std::atomic<bool> done = false;
        };
        std::shared_ptr<Slot> slot(const std::string& path) {
            std::lock_guard lock(mutex_);
            auto& slot = slots_[path];
            if (!slot) slot = std::make_shared<Slot>();
            return slot;
        }

        mutable std::mutex mutex_;
        std::map<std::string, std::shared_ptr<Slot>> slots_;
    };

    const Assets& assets_;
    Device& device_;
    Once<Value> whole_;
    Once<PackedTable> packed_;
    std::mutex building_;
    std::atomic<bool> main_waits_ = false;
};

}  // namespace kv
