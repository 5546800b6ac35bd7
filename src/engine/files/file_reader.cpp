/*
 * Reads ranges of an open file, or of a text in memory, through a window of `start_` and `size_`:
 * `read` clips to it and `part` narrows it. Copies and parts share one descriptor, which closes
 * with the last of them.
 */
#include "engine/files/file_reader.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

namespace kv {

struct FileReader::Handle {
    explicit Handle(int n) : number(n) {}
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    ~Handle() { ::close(number); }

    const int number;
};

std::optional<FileReader> FileReader::open(const std::filesystem::path& path) {
    // Without "non-block" a pipe that nobody writes to would hold the caller for ever.
    const int number = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (number < 0) return {};
    FileReader reader;
    // Owned from here on, so that the early return below closes it.
    reader.handle_ = std::make_shared<const Handle>(number);
    struct stat facts;
    if (::fstat(number, &facts) != 0 || !S_ISREG(facts.st_mode)) return {};
    reader.size_ = static_cast<std::uint64_t>(facts.st_size);
    return reader;
}

std::size_t FileReader::read(std::uint64_t from, std::span<std::uint8_t> into) const {
    // With `from` clipped first, the subtraction cannot wrap: of 10 bytes, a read of 8 from 7
    // gives 3.
    from = std::min(from, size_);
    into = into.first(std::min<std::uint64_t>(into.size(), size_ - from));
    if (text_) return text_->copy(reinterpret_cast<char*>(into.data()), into.size(), start_ + from);
    std::size_t done = 0;
    while (done < into.size()) {
        // `pread` leaves the shared file position alone, so copies can read at the same time.
        const auto got = ::pread(handle_->number, into.data() + done, into.size() - done,
                                 static_cast<off_t>(start_ + from + done));
        if (got <= 0) break;
        done += static_cast<std::size_t>(got);
    }
    return done;
}

std::optional<Bytes> FileReader::read_all(std::size_t limit) const {
    if (size_ > limit) return {};
    Bytes bytes(size_);
    if (read(0, bytes) != size_) return {};
    return bytes;
}

std::optional<FileReader> FileReader::part(std::uint64_t from, std::uint64_t size) const {
    // Compared by subtraction, since `from + size` could overflow.
    if (from > size_ || size > size_ - from) return {};
    FileReader reader = *this;
    reader.start_ += from;
    reader.size_ = size;
    return reader;
}

}  // namespace kv
