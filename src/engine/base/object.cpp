#include "engine/base/object.h"

#include <array>
#include <atomic>
#include <cassert>
#include <memory>
#include <mutex>
#include <vector>

namespace kv {
namespace {

// An id is a slot of this table in the low half and the slot's generation in the high half. Blocks
// never move, so a look-up needs no lock.
struct Slot {
    std::atomic<std::uint32_t> generation = 1;
    std::atomic<Object*> object = nullptr;
};

constexpr std::uint32_t BLOCK = 4096;
constexpr std::uint32_t BLOCKS = 4096;

struct Table {
    std::array<std::atomic<Slot*>, BLOCKS> blocks{};
    std::mutex mutex;
    std::vector<std::unique_ptr<Slot[]>> storage;
    std::vector<std::uint32_t> unused;

    Slot& slot(std::uint32_t index) {
        return blocks[index / BLOCK].load(std::memory_order_acquire)[index % BLOCK];
    }

    Id take(Object* object) {
        std::lock_guard lock(mutex);
        if (unused.empty()) grow();
        const auto index = unused.back();
        unused.pop_back();
        Slot& s = slot(index);
        s.object.store(object, std::memory_order_release);
        return (Id{s.generation} << 32) | index;
    }

    void give_back(Id id) {
        std::lock_guard lock(mutex);
        const auto index = static_cast<std::uint32_t>(id);
        Slot& s = slot(index);
        s.object.store(nullptr, std::memory_order_release);
        // A slot whose generations are used up is never taken again.
        if (++s.generation != 0) unused.push_back(index);
    }

    void grow() {
        const auto first = static_cast<std::uint32_t>(storage.size()) * BLOCK;
        assert(storage.size() < BLOCKS);
        storage.push_back(std::make_unique<Slot[]>(BLOCK));
        blocks[storage.size() - 1].store(storage.back().get(), std::memory_order_release);
        for (auto i = BLOCK; i-- > 0;) unused.push_back(first + i);
    }
};

// Lives for the whole process: objects may outlast every static.
Table& table() {
    static Table* all = new Table;
    return *all;
}

}  // namespace

Object::Object() : id_(table().take(this)) {}

Object::~Object() { table().give_back(id_); }

Object* Object::find(Id id) {
    if (id == 0) return nullptr;
    Slot& s = table().slot(static_cast<std::uint32_t>(id));
    if (s.generation.load(std::memory_order_relaxed) != id >> 32) return nullptr;
    return s.object.load(std::memory_order_acquire);
}

}  // namespace kv
