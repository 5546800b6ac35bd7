#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace kv {

// Something that the program may die of. A file says what it was as long as it lasts, so that the
// next start finds it if the program has not come through. Of several programs that share the file
// the first one writes.
class Attempt {
public:
    Attempt(std::filesystem::path file, std::string_view what);
    ~Attempt();
    Attempt(const Attempt&) = delete;
    Attempt& operator=(const Attempt&) = delete;

    // What a program died of; "" when none did. One that still runs has not.
    static std::string fatal(const std::filesystem::path& file);

private:
    const std::filesystem::path path_;
    int file_;  // locked; -1: another program has it
};

}  // namespace kv
