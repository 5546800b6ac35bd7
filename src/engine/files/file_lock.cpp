/*
 * Takes an exclusive `flock` on a file or folder that it opens for this, tries again until the
 * patience runs out, and gives the lock back by closing the handle.
 */
#include "engine/files/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace kv {

FileLock::FileLock(const std::filesystem::path& file_or_folder, std::chrono::milliseconds patience)
    : handle_(::open(file_or_folder.c_str(), O_RDONLY | O_CLOEXEC)) {
    constexpr std::chrono::milliseconds PAUSE(5);
    const auto take = [this] {
        return ::flock(handle_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    };
    // A patience of 12 ms gives three pauses and up to four tries, one of zero a single try.
    for (held_ = take(); !held_ && patience.count() > 0; patience -= PAUSE, held_ = take())
        std::this_thread::sleep_for(PAUSE);
}

FileLock::~FileLock() {
    if (handle_ >= 0) ::close(handle_);
}

}  // namespace kv
