/*
 * Reads a variant value leniently and writes it as text in one of three notations. The `as_`
 * methods return the held kind directly, convert some others and else hand back the caller's
 * default. The index operators return a shared null instead of failing, so lookups can be chained
 * through absent entries. `to_text` passes a value to a Writer, which recurses into lists and maps
 * and gathers everything in one string.
 */
#include "engine/base/value.h"

#include <charconv>
#include <cmath>

#include "engine/base/numbers.h"

namespace kv {
namespace {

const Value MISSING;

class Writer {
public:
    explicit Writer(Notation notation) : notation_(notation) {}

    void write(const Value& value) {
        if (value.is_null()) out += "null";
        if (value.is_bool()) out += value.as_bool() ? "true" : "false";
        if (value.is_int()) write_number(value.as_int());
        if (value.is_real()) write_real(value.as_real());
        if (value.is_text()) write_quoted(value.text());
        if (value.is_point()) write_point(value.as_point());
        if (value.is_list()) write_list(value.list());
        if (value.is_map()) write_map(value.map());
    }

    std::string out;

private:
    void write_number(auto number) {
        // Long enough for a 64-bit integer (20 characters) and for a double in its shortest form
        // (24), so the error code needs no check.
        char digits[32];
        out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
    }

    void write_real(std::floating_point auto number) {
        if (!std::isfinite(number) && notation_ != Notation::log) number = 0;
        const std::size_t start = out.size();
        write_number(number);
        // Looks only from `start`, or the point of an earlier number would count. 3 becomes "3.0";
        // the "e" spares exponents such as 1e+30, and the "n" spares inf and nan in the log.
        if (out.find_first_of(".en", start) == std::string::npos) out += ".0";
    }

    void write_quoted(std::string_view text) {
        out += '"';
        for (const char c : text) {
            if (c == '"' || c == '\\') {
                out += '\\';
                out += c;
            } else if (c == '\n') {
                out += "\\n";
            } else if (static_cast<unsigned char>(c) < ' ' || c == 0x7F) {
                constexpr char HEX[] = "0123456789abcdef";
                out += "\\u00";
                out += HEX[c >> 4];
                out += HEX[c & 15];
            } else {
                out += c;
            }
        }
        out += '"';
    }

    void write_point(Vec2 point) {
        // In the order of Notation, whose value is the index.
        constexpr const char* STARTS[] = {"(", "[", "point("};
        out += STARTS[static_cast<int>(notation_)];
        write_real(point.x);
        out += ", ";
        write_real(point.y);
        out += notation_ == Notation::json ? ']' : ')';
    }

    void write_list(const Value::List& items) {
        const char* before = "[";
        for (const Value& item : items) {
            // The opening bracket goes out with the first item and a comma with each later one; an
            // empty list gets both brackets after the loop.
            out += std::exchange(before, ", ");
            write(item);
        }
        out += items.empty() ? "[]" : "]";
    }

    void write_map(const Value::Map& entries) {
        const char* before = "{";
        for (const auto& [key, value] : entries) {
            out += std::exchange(before, ", ");
            write_quoted(key);
            out += ": ";
            write(value);
        }
        out += entries.empty() ? "{}" : "}";
    }

    const Notation notation_;
};

}  // namespace

bool Value::as_bool(bool otherwise) const {
    if (const bool* flag = std::get_if<bool>(&data_)) return *flag;
    return is_int() || is_real() ? as_real() != 0 : otherwise;
}

std::int64_t Value::as_int(std::int64_t otherwise) const {
    if (const auto* whole = std::get_if<std::int64_t>(&data_)) return *whole;
    if (const auto* real = std::get_if<double>(&data_))
        return std::isnan(*real) ? otherwise : saturated<std::int64_t>(*real);
    if (const auto* flag = std::get_if<bool>(&data_)) return *flag;
    return strict_int(text()).value_or(otherwise);
}

double Value::as_real(double otherwise) const {
    if (const auto* real = std::get_if<double>(&data_)) return *real;
    if (is_int() || is_bool()) return static_cast<double>(as_int());
    return strict_real(text()).value_or(otherwise);
}

std::string Value::as_text(std::string_view otherwise) const {
    if (is_text()) return text();
    // Null, points, lists and maps give `otherwise`, though `to_text` could write them.
    return is_bool() || is_int() || is_real() ? to_text(*this) : std::string(otherwise);
}

Vec2 Value::as_point(Vec2 otherwise) const {
    const Vec2* point = std::get_if<Vec2>(&data_);
    return point ? *point : otherwise;
}

const Value& Value::operator[](std::string_view key) const {
    const Value* found = map().find(key);
    return found ? *found : MISSING;
}

const Value& Value::operator[](std::size_t index) const {
    return index < list().size() ? list()[index] : MISSING;
}

std::string to_text(const Value& value, Notation notation) {
    // Only the outermost text goes bare; inside a list or map it is quoted in the log too.
    if (value.is_text() && notation == Notation::log) return value.text();
    Writer writer(notation);
    writer.write(value);
    return std::move(writer.out);
}

}  // namespace kv
