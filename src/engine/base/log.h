#pragma once

#include <fmt/format.h>

#include <functional>
#include <source_location>
#include <string>
#include <string_view>

// The program's log: one call is one line, flushed at once. The one service that is reached without
// the tree, since even the smallest helper may have to warn. Any thread.
namespace kv::log {

enum class Kind { print, warning, error };

struct Entry {
    Kind kind;
    std::string text;
    std::source_location where;
};

void write(Kind kind, std::string text, std::source_location where);

// Where the lines go; without a function to the terminal. For tests, before any other thread runs.
void set_output(std::function<void(Kind, const std::string& line)> output);

// A format text that remembers the line it stands in.
template <class... A>
struct Format {
    fmt::format_string<A...> text;
    std::source_location where;

    template <class Text>
    consteval Format(const Text& t, std::source_location w = std::source_location::current())
        : text(t), where(w) {}
};

template <class... A>
void print(Format<std::type_identity_t<A>...> f, A&&... args) {
    write(Kind::print, fmt::format(f.text, std::forward<A>(args)...), f.where);
}
template <class... A>
void warn(Format<std::type_identity_t<A>...> f, A&&... args) {
    write(Kind::warning, fmt::format(f.text, std::forward<A>(args)...), f.where);
}
template <class... A>
void error(Format<std::type_identity_t<A>...> f, A&&... args) {
    write(Kind::error, fmt::format(f.text, std::forward<A>(args)...), f.where);
}

// Receives every entry while it lives, on the thread that logs. What a catcher logs itself reaches
// no catcher.
class Catcher {
public:
    explicit Catcher(std::function<void(const Entry&)> receive);
    ~Catcher();
    Catcher(const Catcher&) = delete;
    Catcher& operator=(const Catcher&) = delete;
};

}  // namespace kv::log
