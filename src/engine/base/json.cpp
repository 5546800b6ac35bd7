#include "engine/base/json.h"

#include <simdjson.h>

#include "engine/base/log.h"

namespace kv {
namespace {

constexpr std::size_t DEEPEST = 256;  // lists and maps within each other

Value value_of(simdjson::dom::element element) {
    using Type = simdjson::dom::element_type;
    switch (element.type()) {
        case Type::ARRAY: {
            const simdjson::dom::array array = element.get_array().value_unsafe();
            Value::List items;
            items.reserve(array.size());
            for (const auto item : array) items.push_back(value_of(item));
            return items;
        }
        case Type::OBJECT: {
            const simdjson::dom::object object = element.get_object().value_unsafe();
            Value::Map entries;
            for (const auto& [key, value] : object) entries.set(key, value_of(value));
            return entries;
        }
        case Type::INT64:
            return element.get_int64().value_unsafe();
        case Type::UINT64:
            return static_cast<double>(element.get_uint64().value_unsafe());
        case Type::DOUBLE:
            return element.get_double().value_unsafe();
        case Type::STRING:
            return element.get_string().value_unsafe();
        case Type::BOOL:
            return element.get_bool().value_unsafe();
        case Type::NULL_VALUE:
            break;
    }
    return {};
}

}  // namespace

Value parse_json(std::string_view text, std::string_view source) {
    constexpr std::string_view BYTE_ORDER_MARK = "\uFEFF";
    if (text.starts_with(BYTE_ORDER_MARK)) text.remove_prefix(BYTE_ORDER_MARK.size());

    simdjson::dom::parser parser;
    simdjson::dom::element root;
    auto error = parser.allocate(text.size(), DEEPEST);
    if (!error) error = parser.parse(text.data(), text.size()).get(root);
    if (!error) return value_of(root);
    log::warn("[json] {}: {}", source, simdjson::error_message(error));
    return {};
}

}  // namespace kv
