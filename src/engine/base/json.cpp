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

std::string_view without_mark(std::string_view text) {
    constexpr std::string_view BYTE_ORDER_MARK = "\uFEFF";
    return text.substr(text.starts_with(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK.size() : 0);
}

// The objects are parts of the padded text.
simdjson::error_code find_objects(const simdjson::padded_string& text,
                                  std::vector<JsonEntry>& found) {
    simdjson::ondemand::parser parser;
    simdjson::ondemand::document document;
    simdjson::ondemand::object whole;
    if (const auto error = parser.iterate(text).get(document)) return error;
    if (const auto error = document.get_object().get(whole)) return error;
    for (auto field : whole) {
        std::string_view key, json;
        if (const auto error = field.unescaped_key().get(key)) return error;
        simdjson::ondemand::object object;
        const auto error = field.value().get_object().get(object);
        if (error == simdjson::INCORRECT_TYPE) continue;
        if (error) return error;
        if (const auto unclosed = object.raw_json().get(json)) return unclosed;
        found.push_back({std::string(key), json});
    }
    return simdjson::SUCCESS;
}

}  // namespace

Value parse_json(std::string_view text, std::string_view source) {
    text = without_mark(text);

    simdjson::dom::parser parser;
    simdjson::dom::element root;
    auto error = parser.allocate(text.size(), DEEPEST);
    if (!error) error = parser.parse(text.data(), text.size()).get(root);
    if (!error) return value_of(root);
    log::warn("[json] {}: {}", source, simdjson::error_message(error));
    return {};
}

std::vector<JsonEntry> json_objects(std::string_view text, std::string_view source) {
    text = without_mark(text);
    const simdjson::padded_string padded(text);
    std::vector<JsonEntry> found;
    if (const auto error = find_objects(padded, found)) {
        log::warn("[json] {}: {}", source, simdjson::error_message(error));
        return {};
    }
    for (JsonEntry& entry : found)
        entry.object = {text.data() + (entry.object.data() - padded.data()), entry.object.size()};
    return found;
}

}  // namespace kv
