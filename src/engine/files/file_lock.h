#pragma once

#include <chrono>
#include <filesystem>

namespace kv {

// One of all programs holds it at a time, and of all objects within a program. It ends with this
// object or the program, however that ends. Only who asks for the lock is kept away.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file_or_folder,  // which exists
                      std::chrono::milliseconds patience = {});
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

    // False: somebody else has it. Where the system knows no locks, everybody has.
    bool held() const { return held_; }

private:
    const int handle_;
    bool held_;
};

}  // namespace kv
