#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The variables and arguments that the program was started with, read once before any thread
// starts. Empty in tests, which write into it.
struct Environment {
    std::map<std::string, std::string, std::less<>> variables;
    std::vector<std::string> arguments;  // without the program's name

    Environment() = default;
    Environment(int argc, char** argv);

    // "" when it is not set, which is the same as set to nothing.
    std::string variable(std::string_view name) const;
    // What follows "--shot=", for example, in the last such argument.
    std::optional<std::string> arg(std::string_view start) const;

    // Removes all variables whose names start so, from the process too. Before any thread starts.
    void drop_env(std::string_view start);

    // Puts a new run of the program, with the same arguments, in the place of this one.
    [[noreturn]] void start_again() const;
};

}  // namespace kv
