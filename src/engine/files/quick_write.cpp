#include "engine/files/quick_write.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <utility>

#include "engine/files/files.h"

namespace kv {

bool write_quickly(const Files& files, std::string_view path, std::string text) {
    const int file = ::open(files.system_path(path).c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
    if (file < 0) return false;
    const std::size_t length = text.size();
    struct stat old {};
    // Blanks cover the rest of a longer text, until the file ends where it should.
    if (::fstat(file, &old) == 0 && std::cmp_greater(old.st_size, length))
        text.resize(static_cast<std::size_t>(old.st_size), '\n');
    const bool written = std::cmp_equal(::pwrite(file, text.data(), text.size(), 0), text.size());
    const bool ended = text.size() == length || ::ftruncate(file, static_cast<off_t>(length)) == 0;
    return ::close(file) == 0 && written && ended;
}

}  // namespace kv
