/*
 * Keeps a copy of the arguments and variables, from which all look-ups are answered. `drop_env`
 * changes the copy and the process alike, so a program begun by `start_again` doesn't inherit what
 * was dropped.
 */
#include "engine/platform/environment.h"

#include <unistd.h>

#include <cstdlib>

#include "engine/base/log.h"

namespace kv {

Environment::Environment(int argc, char** argv) : arguments(argv + 1, argv + argc) {
    for (char** entry = environ; *entry; ++entry) {
        const std::string_view text = *entry;
        const auto end = text.find('=');
        // The first `=` splits: `A=b=c` gives `A` the value `b=c`.
        if (end != text.npos) variables.emplace(text.substr(0, end), text.substr(end + 1));
    }
}

std::string Environment::variable(std::string_view name) const {
    const auto found = variables.find(name);
    return found == variables.end() ? "" : found->second;
}

std::optional<std::string> Environment::arg(std::string_view start) const {
    std::optional<std::string> value;
    for (const auto& argument : arguments)
        if (argument.starts_with(start)) value = argument.substr(start.size());
    return value;
}

void Environment::drop_env(std::string_view start) {
    // The map is sorted, so names with the same start lie together.
    auto entry = variables.lower_bound(start);
    while (entry != variables.end() && entry->first.starts_with(start)) {
        // Must come before `erase`, which destroys the name.
        unsetenv(entry->first.c_str());
        entry = variables.erase(entry);
    }
}

void Environment::start_again() const {
    std::vector<char*> argv{program_invocation_name};
    for (const auto& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);
    // Returns only when it fails.
    execv("/proc/self/exe", argv.data());
    log::error("[engine] the program does not start again");
    std::_Exit(EXIT_FAILURE);
}

}  // namespace kv
