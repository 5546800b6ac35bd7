/*
 * Reads game tables through two caches, one for whole values and one for packed tables, and shares
 * them as read-only pointers. On devices with little memory, packed tables are built in turns,
 * which take_turn() hands out.
 */
#include "core/tables.h"

#include "core/assets.h"
#include "core/device.h"
#include "engine/base/log.h"
#include "engine/base/workers.h"

namespace kv {

std::shared_ptr<const Value> Tables::whole(const std::string& path) {
    return whole_.get(path, [&] {
        const auto start = device_.cost_mark();
        Value table = assets_.json(path);
        if (!table.is_map()) {
            log::warn("gamedata: нет или битый {}", path);
            // Callers get an empty value for such a table, not a null pointer.
            table = {};
        }
        device_.note_cost("таблица " + path, start);
        return std::make_shared<const Value>(std::move(table));
    });
}

std::shared_ptr<const PackedTable> Tables::packed(const std::string& path) {
    return packed_.get(path, [&] {
        // Held until the table is built. Taken before cost_mark(), so that waiting isn't counted
        // as cost.
        const auto turn = take_turn();
        const auto start = device_.cost_mark();
        auto table = std::make_shared<const PackedTable>(assets_.text(path), path);
        device_.note_cost(fmt::format("таблица {} (сжатая, записей {})", path, table->size()),
                          start);
        return table;
    });
}

// Where memory is little, one after the other, and the main thread before workers.
std::unique_lock<std::mutex> Tables::take_turn() {
    if (!device_.low_memory_device()) return {};
    const bool main = is_main_thread();
    if (main)
        main_waits_ = true;
    else
        main_waits_.wait(true);
    std::unique_lock turn(building_);
    if (main) {
        // Cleared with the mutex already held: workers that wake now still queue behind the main
        // thread.
        main_waits_ = false;
        main_waits_.notify_all();
    }
    return turn;
}

// Reads `path` into whichever of the two caches has `other`, and does nothing when neither has it.
void Tables::read_like(const std::string& other, const std::string& path) {
    if (whole_.has(other)) whole(path);
    if (packed_.has(other)) packed(path);
}

void Tables::forget(const std::string& path) {
    whole_.forget(path);
    packed_.forget(path);
}

}  // namespace kv
