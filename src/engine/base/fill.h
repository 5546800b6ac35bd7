#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace kv {

class Value;

// One value for a pattern. Refers to its text or `Value`, so it lives within one call.
class FillArgument {
public:
    FillArgument(std::same_as<bool> auto flag) : data(flag) {}
    template <std::integral T>
    requires(!std::same_as<T, bool>) FillArgument(T number)
        : data(static_cast<std::int64_t>(number)) {}
    FillArgument(std::floating_point auto number) : data(static_cast<double>(number)) {}
    FillArgument(const char* text) : data(std::string_view(text)) {}
    FillArgument(std::string_view text) : data(text) {}
    FillArgument(const std::string& text) : data(std::string_view(text)) {}
    FillArgument(const Value& value) : data(&value) {}

    const std::variant<bool, std::int64_t, double, std::string_view, const Value*> data;
};

std::string fill_from(std::string_view pattern, std::span<const FillArgument> arguments);

// The only way to fill a translated pattern, which is data and must never reach printf or fmt.
// Verbs are %s %d %f %x %X, also with "+", "0", a width and a precision as in %+d %02d %.1f; %% is
// a percent sign. A verb without its argument stays as it is, surplus arguments are ignored, others
// converted.
template <class... A>
std::string fill(std::string_view pattern, const A&... arguments) {
    const std::initializer_list<FillArgument> all{FillArgument(arguments)...};
    return fill_from(pattern, {all.begin(), all.size()});
}

}  // namespace kv
