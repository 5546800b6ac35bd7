#include "engine/files/attempt.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <utility>

namespace kv {
namespace {

// The system gives the lock back when a program ends, however it does. -1: it is taken, or there is
// no file.
int open_locked(const std::filesystem::path& path, int flags) {
    const int file = ::open(path.c_str(), flags | O_CLOEXEC, 0644);
    if (file < 0 || ::flock(file, LOCK_EX | LOCK_NB) == 0) return file;
    ::close(file);
    return -1;
}

}  // namespace

Attempt::Attempt(std::filesystem::path file, std::string_view what)
    : path_(std::move(file)), file_(open_locked(path_, O_RDWR | O_CREAT)) {
    if (file_ < 0) return;
    if (::ftruncate(file_, 0) < 0 || ::write(file_, what.data(), what.size()) < 0)
        ::unlink(path_.c_str());
}

Attempt::~Attempt() {
    if (file_ < 0) return;
    ::unlink(path_.c_str());
    ::close(file_);
}

std::string Attempt::fatal(const std::filesystem::path& path) {
    const int file = open_locked(path, O_RDONLY);
    if (file < 0) return {};
    std::array<char, 1024> text;
    const auto size = ::read(file, text.data(), text.size());
    struct stat facts {};
    const bool there = ::fstat(file, &facts) == 0 && facts.st_nlink > 0;  // else just survived
    ::close(file);
    return {text.data(), size > 0 && there ? static_cast<std::size_t>(size) : 0};
}

}  // namespace kv
