#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/ordered_map.h"

namespace kv {

// What configuration files, JSON and data tables hold. Copies are deep and `==` is exact: a whole
// number never equals a real one.
class Value {
public:
    using List = std::vector<Value>;
    using Map = OrderedMap<std::string, Value>;

    Value(std::nullptr_t = nullptr) {}
    Value(std::same_as<bool> auto flag) : data_(flag) {}
    template <std::integral T>
    requires(!std::same_as<T, bool>) Value(T number) : data_(static_cast<std::int64_t>(number)) {}
    Value(std::floating_point auto number) : data_(static_cast<double>(number)) {}
    Value(const char* text) : data_(std::string(text)) {}
    Value(std::string_view text) : data_(std::string(text)) {}
    Value(std::string text) : data_(std::move(text)) {}
    Value(Vec2 point) : data_(point) {}
    Value(List items) : data_(std::move(items)) {}
    Value(Map entries) : data_(std::move(entries)) {}

    bool is_null() const { return is<std::monostate>(); }
    bool is_bool() const { return is<bool>(); }
    bool is_int() const { return is<std::int64_t>(); }
    bool is_real() const { return is<double>(); }
    bool is_text() const { return is<std::string>(); }
    bool is_point() const { return is<Vec2>(); }
    bool is_list() const { return is<List>(); }
    bool is_map() const { return is<Map>(); }

    // Convert between flags, numbers and text; `otherwise` answers for what can't be converted.
    bool as_bool(bool otherwise = false) const;
    std::int64_t as_int(std::int64_t otherwise = 0) const;  // fractions are cut
    double as_real(double otherwise = 0) const;
    std::string as_text(std::string_view otherwise = {}) const;
    Vec2 as_point(Vec2 otherwise = {0, 0}) const;

    // The contents in place; empty when this is no text, list or map.
    const std::string& text() const { return held<std::string>(); }
    const List& list() const { return held<List>(); }
    const Map& map() const { return held<Map>(); }

    // An entry of the map or an item of the list; null when there is none.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](std::size_t index) const;

    friend bool operator==(const Value&, const Value&) = default;

private:
    template <class T>
    bool is() const {
        return std::holds_alternative<T>(data_);
    }
    template <class T>
    const T& held() const {
        static const T NONE;
        const T* found = std::get_if<T>(&data_);
        return found ? *found : NONE;
    }

    std::variant<std::monostate, bool, std::int64_t, double, std::string, Vec2, List, Map> data_;
};

enum class Notation {
    log,    // text as it is, a point as (1.0, 2.0)
    json,   // a point as [1.0, 2.0]
    config  // JSON with points as point(1.0, 2.0)
};
// Real numbers in their shortest exact form and never without a point or an exponent. Files get 0.0
// for what is not finite.
std::string to_text(const Value& value, Notation notation = Notation::log);

}  // namespace kv
