#include "core/tables.h"

#include "core/device.h"
#include "engine/base/log.h"

namespace kv {

std::string Tables::read(const std::string& path) const {
    constexpr std::size_t LARGEST = 256 << 20;  // bytes of a file
    return files_.read_text(path, LARGEST);
}

std::shared_ptr<const Value::Map> Tables::whole(const std::string& path) {
    return whole_.get(path, [&] {
        const auto start = device_.cost_mark();
        const std::string text = read(path);
        const auto table =
            std::make_shared<const Value>(text.empty() ? Value() : parse_json(text, path));
        if (!table->is_map()) log::warn("gamedata: нет или битый {}", path);
        device_.note_cost("таблица " + path, start);
        return std::shared_ptr<const Value::Map>(table, &table->map());
    });
}

std::shared_ptr<const PackedTable> Tables::packed(const std::string& path) {
    return packed_.get(path, [&] {
        const auto start = device_.cost_mark();
        auto table = std::make_shared<const PackedTable>(read(path), path);
        device_.note_cost(fmt::format("таблица {} (сжатая, записей {})", path, table->size()),
                          start);
        return table;
    });
}

void Tables::forget(const std::string& path) {
    whole_.forget(path);
    packed_.forget(path);
}

}  // namespace kv
