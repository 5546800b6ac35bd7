/*
 * Fills the percent verbs of a pattern with arguments, without printf. fill_from() copies the
 * plain text and lets read_verb() take each verb apart; the append() overloads then convert the
 * argument to what the verb asks for, and the innermost one pads it. What cannot be read as a
 * verb, or has no argument left, is copied as written, so a bad pattern never fails.
 */
#include "engine/base/fill.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

#include "engine/base/text.h"
#include "engine/base/value.h"

namespace kv {
namespace {

struct Verb {
    bool plus = false, zeros = false;
    std::size_t width = 0;
    int precision = 6;
    char kind = 0;  // 0: this is no verb
    // Characters after the percent sign, so that the caller can step over the verb or copy it
    // whole.
    std::size_t size = 0;
};

// Reads what follows a percent sign.
Verb read_verb(std::string_view text) {
    Verb verb;
    const char* at = text.data();
    const char* const end = at + text.size();
    // Steps on only if the sign is there; the advanced pointer is not null and so counts as true.
    const auto take = [&](char sign) { return at != end && *at == sign && ++at; };
    const auto take_digit = [&](auto& number) {
        if (at != end && *at >= '0' && *at <= '9') number = number * 10 + (*at++ - '0');
    };
    verb.plus = take('+');
    // Before the width, so that "%05d" means zeros and a width of 5.
    verb.zeros = take('0');
    // Two digits at most, which keeps the padding below 100 characters. In "%123d" the 3 is no
    // kind, so this is no verb.
    take_digit(verb.width);
    take_digit(verb.width);
    // The point alone replaces the usual 6 by 0, and one digit may follow: "%.1f" gives 1, "%.f"
    // gives 0.
    if (take('.')) take_digit(verb.precision = 0);
    if (at != end && std::string_view("sdfxX%").find(*at) != std::string_view::npos)
        verb.kind = *at++;
    verb.size = at - text.data();
    return verb;
}

void append(std::string& out, const Verb& verb, std::string_view sign, std::string_view text) {
    const std::size_t size = sign.size() + text::length(text);
    const std::size_t missing = verb.width > size ? verb.width - size : 0;
    // Spaces go before the sign and zeros after it: -42 in a width of 5 is "  -42" or "-0042".
    if (!verb.zeros) out.append(missing, ' ');
    out += sign;
    if (verb.zeros) out.append(missing, '0');
    out += text;
}

template <class Number, class... Form>
void append_number(std::string& out, const Verb& verb, bool negative, Number size, Form... form) {
    // With the point and at most nine decimals that makes 319 characters, so to_chars has room
    // enough.
    char digits[400];  // the largest real has 309 before its point
    char* const end = std::to_chars(digits, std::end(digits), size, form...).ptr;
    // to_chars writes hex digits in lower case only.
    if (verb.kind == 'X')
        std::transform(digits, end, digits, [](char c) { return c < 'a' ? c : c - 'a' + 'A'; });
    append(out, verb, negative ? "-" : verb.plus ? "+" : "", {digits, end});
}

void append(std::string& out, const Verb& verb, const Value& value) {
    if (verb.kind == 's') {
        append(out, verb, "", to_text(value));
    } else if (verb.kind == 'f') {
        const double number = value.as_real();
        // The sign is split off so that zeros can go between it and the digits. signbit also sees
        // the minus of -0.0.
        append_number(out, verb, std::signbit(number), std::abs(number), std::chars_format::fixed,
                      verb.precision);
    } else {
        const std::int64_t number = value.as_int();
        const auto size = static_cast<std::uint64_t>(number);
        // Negated as unsigned, since the magnitude of the smallest int64 does not fit its own
        // type. Hex keeps the sign too: -255 is "-ff".
        append_number(out, verb, number < 0, number < 0 ? 0 - size : size,
                      verb.kind == 'd' ? 10 : 16);
    }
}

void append(std::string& out, const Verb& verb, const FillArgument& argument) {
    const auto* text = std::get_if<std::string_view>(&argument.data);
    // Text for %s needs no conversion and skips the detour through a Value.
    if (text && verb.kind == 's') return append(out, verb, "", *text);
    const auto add = [&](const auto& data) {
        // A Value is held by pointer and must be followed; other data is wrapped in a temporary
        // one, so that the overload above converts it.
        if constexpr (std::is_pointer_v<std::decay_t<decltype(data)>>) {
            append(out, verb, *data);
        } else {
            append(out, verb, Value(data));
        }
    };
    std::visit(add, argument.data);
}

}  // namespace

std::string fill_from(std::string_view pattern, std::span<const FillArgument> arguments) {
    std::string result;
    std::size_t room = pattern.size();
    for (const FillArgument& argument : arguments) {
        const auto* text = std::get_if<std::string_view>(&argument.data);
        // Only a guess for numbers; the result still grows if it must.
        room += text ? text->size() : 20;
    }
    result.reserve(room);

    auto next = arguments.begin();
    // Only the pattern is searched, never the result, so a percent sign within an argument is not
    // taken for a verb.
    for (std::size_t at; (at = pattern.find('%')) != std::string_view::npos;) {
        result += pattern.substr(0, at);
        pattern.remove_prefix(at);
        const Verb verb = read_verb(pattern.substr(1));
        const std::string_view written = pattern.substr(0, 1 + verb.size);
        pattern.remove_prefix(written.size());
        // Takes no argument, so the next verb still gets its own.
        if (verb.kind == '%') {
            result += '%';
        } else if (verb.kind && next != arguments.end()) {
            append(result, verb, *next++);
        } else {
            // In "100% sure" the verb has no kind and size 0, so just the percent sign is copied
            // and the rest follows as text.
            result += written;
        }
    }
    result += pattern;
    return result;
}

}  // namespace kv
