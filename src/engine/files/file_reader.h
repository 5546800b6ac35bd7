#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/bytes.h"

namespace kv {

// An open file, the part of a pack that holds one, or the text that it is going to hold. Copies
// share it. Any thread.
class FileReader {
public:
    // None for what is missing, locked away or no ordinary file.
    static std::optional<FileReader> open(const std::filesystem::path& path);
    explicit FileReader(std::shared_ptr<const std::string> text)
        : text_(std::move(text)), size_(text_->size()) {}

    std::uint64_t size() const { return size_; }

    // Fills as much as there is from that place on, and answers how much.
    std::size_t read(std::uint64_t from, std::span<std::uint8_t> into) const;
    // None when there is more than the limit.
    std::optional<Bytes> read_all(std::size_t limit) const;

    std::optional<FileReader> part(std::uint64_t from, std::uint64_t size) const;

private:
    struct Handle;
    FileReader() = default;

    std::shared_ptr<const Handle> handle_;
    std::shared_ptr<const std::string> text_;  // else null
    std::uint64_t start_ = 0;
    std::uint64_t size_ = 0;
};

}  // namespace kv
