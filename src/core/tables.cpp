#include "core/tables.h"

#include "core/assets.h"
#include "core/device.h"
#include "engine/base/log.h"

namespace kv {

std::shared_ptr<const Value> Tables::whole(const std::string& path) {
    return whole_.get(path, [&] {
        const auto start = device_.cost_mark();
        Value table = assets_.json(path);
        if (!table.is_map()) {
            log::warn("gamedata: нет или битый {}", path);
            table = {};
        }
        device_.note_cost("таблица " + path, start);
        return std::make_shared<const Value>(std::move(table));
    });
}

std::shared_ptr<const PackedTable> Tables::packed(const std::string& path) {
    return packed_.get(path, [&] {
        const auto start = device_.cost_mark();
        auto table = std::make_shared<const PackedTable>(assets_.text(path), path);
        device_.note_cost(fmt::format("таблица {} (сжатая, записей {})", path, table->size()),
                          start);
        return table;
    });
}

void Tables::read_like(const std::string& other, const std::string& path) {
    if (whole_.has(other)) whole(path);
    if (packed_.has(other)) packed(path);
}

void Tables::forget(const std::string& path) {
    whole_.forget(path);
    packed_.forget(path);
}

}  // namespace kv
