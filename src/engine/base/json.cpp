/*
 * Reads JSON with simdjson's on-demand parser, which moves forward through the text and checks
 * values as they are reached, so an error can turn up after part of the work is done. One path
 * builds a whole Value tree by recursion and reports errors by exception, caught in one place. The
 * other lists the object members of one outer object, reports by error code, and hands out views
 * into the caller's text. Both drop a leading byte order mark and parse a padded copy, because
 * simdjson may read past the end of its input.
 */
#include "engine/base/json.h"

#include <simdjson.h>

#include "engine/base/log.h"
#include "engine/base/regex.h"

namespace kv {
namespace {

namespace ondemand = simdjson::ondemand;

// Bounds the recursion of value_of, and with it the use of the stack. The outermost value has
// depth 0, so a value within 257 nested lists is refused.
constexpr int DEEPEST = 256;  // lists and maps within each other

Value number_of(auto&& element) {
    using Type = ondemand::number_type;
    const Type type = element.get_number_type();
    // Whole numbers that fit 64 signed bits stay integers. Larger unsigned ones become doubles and
    // can lose their last digits: 18446744073709551615 turns into 18446744073709551616.
    if (type == Type::signed_integer) return std::int64_t(element.get_int64());
    if (type == Type::unsigned_integer)
        return static_cast<double>(std::uint64_t(element.get_uint64()));
    // Newer versions of the library have a type for what is too large, where older ones throw.
    if (type != Type::floating_point_number) throw simdjson::simdjson_error(simdjson::NUMBER_ERROR);
    return double(element.get_double());
}

// Of a document or a part of it. Throws what is wrong with the text.
Value value_of(auto&& element, int depth = 0) {
    using Type = ondemand::json_type;
    if (depth > DEEPEST) throw simdjson::simdjson_error(simdjson::DEPTH_ERROR);
    switch (element.type()) {
        case Type::array: {
            Value::List items;
            for (ondemand::value item : element.get_array())
                items.push_back(value_of(item, depth + 1));
            return items;
        }
        case Type::object: {
            Value::Map entries;
            for (ondemand::field field : element.get_object()) {
                // The key has to be read before the value, since the parser does not go back.
                const std::string_view key = field.unescaped_key();
                entries.set(key, value_of(field.value(), depth + 1));
            }
            return entries;
        }
        case Type::number:
            return number_of(element);
        case Type::string:
            return std::string_view(element.get_string());
        case Type::boolean:
            return bool(element.get_bool());
        case Type::null:
            break;
    }
    // The type is judged by the first character alone, so a misspelt word such as `nul` gets here
    // too; is_null() looks at the whole word.
    if (!element.is_null()) throw simdjson::simdjson_error(simdjson::N_ATOM_ERROR);
    return {};
}

std::string_view without_mark(std::string_view text) {
    constexpr std::string_view BYTE_ORDER_MARK = "\uFEFF";
    return text.substr(text.starts_with(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK.size() : 0);
}

// A text that was cut within a character ends with half of one, as "\\ud83d": it becomes U+FFFD.
simdjson::padded_string padded_text(std::string_view text) {
    static const Regex ESCAPE(
        R"(\\(?:u[dD][89abAB]..\\u[dD][c-fC-F]..|u[dD][89a-fA-F]..|.))");  // a pair, a half, others
    // A cheap test that spares most texts the regex. It may hit harmless escapes as well; the
    // pattern decides.
    if (text.find("\\ud") == text.npos && text.find("\\uD") == text.npos)
        return simdjson::padded_string(text);
    constexpr std::size_t HALF = 6;  // characters
    return simdjson::padded_string(ESCAPE.replace(text, [](const Regex::Groups& escape) {
        // The length tells which alternative matched: 12 for a pair, 6 for a half, 2 for others.
        return escape[0].size() == HALF ? "\\ufffd" : escape[0];
    }));
}

// The objects are parts of the padded text.
simdjson::error_code find_objects(const simdjson::padded_string& text,
                                  std::vector<JsonEntry>& found) {
    ondemand::parser parser;
    ondemand::document document;
    ondemand::object whole;
    if (const auto error = parser.iterate(text).get(document)) return error;
    if (const auto error = document.get_object().get(whole)) return error;
    for (auto field : whole) {
        std::string_view key, json;
        if (const auto error = field.unescaped_key().get(key)) return error;
        ondemand::object object;
        const auto error = field.value().get_object().get(object);
        // Members of other types are skipped, while any other error ends the search.
        if (error == simdjson::INCORRECT_TYPE) continue;
        if (error) return error;
        if (const auto unclosed = object.raw_json().get(json)) return unclosed;
        // The key is copied because its unescaped form lives in the parser, which ends with this
        // function. The object's view points into the padded text, which the caller holds.
        found.push_back({std::string(key), json});
    }
    return simdjson::SUCCESS;
}

}  // namespace

Value parse_json(std::string_view text, std::string_view source) try {
    const simdjson::padded_string padded = padded_text(without_mark(text));
    ondemand::parser parser;
    ondemand::document document = parser.iterate(padded);
    Value value = value_of(document);
    // The parser stops after the first value, so `{} x` would pass unnoticed. A location that can
    // still be read means that text is left over.
    if (!document.current_location().error())
        throw simdjson::simdjson_error(simdjson::TRAILING_CONTENT);
    return value;
} catch (const simdjson::simdjson_error& error) {
    log::warn("[json] {}: {}", source, error.what());
    return {};
}

std::vector<JsonEntry> json_objects(std::string_view text, std::string_view source) {
    // The parameter itself is cut, so that offsets in the padded copy also fit it below.
    text = without_mark(text);
    const simdjson::padded_string padded(text);
    std::vector<JsonEntry> found;
    if (const auto error = find_objects(padded, found)) {
        log::warn("[json] {}: {}", source, simdjson::error_message(error));
        return {};
    }
    // The views point into the padded copy, which dies on return. The same offsets move them to
    // the caller's text, which must outlive the entries.
    for (JsonEntry& entry : found)
        entry.object = {text.data() + (entry.object.data() - padded.data()), entry.object.size()};
    return found;
}

}  // namespace kv
