/*
 * Packs a folder into one file. The paths and sizes are gathered first, the index is built from
 * them, and then the header, the index and the contents are written in that order. Index and
 * contents walk the same sorted list, so the offsets are right only as long as both keep to its
 * order.
 */
#include "support/pack_writer.h"

#include <algorithm>
#include <fstream>
#include <vector>

#include "engine/base/bytes.h"

namespace kv {
namespace {

struct Stored {
    std::string path;
    std::uint64_t size;
};

std::vector<Stored> files_below(const std::filesystem::path& folder) {
    std::vector<Stored> found;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            found.push_back(
                {entry.path().lexically_relative(folder).generic_string(), entry.file_size()});
    std::ranges::sort(found, {}, &Stored::path);
    return found;
}

Bytes index_of(const std::vector<Stored>& files) {
    Bytes index;
    // Counts from the first byte of contents, not of the pack: files of 5 and 3 bytes start at 0
    // and 5.
    std::uint64_t start = 0;
    for (const auto& [path, size] : files) {
        std::uint8_t head[18];
        store(head, start);
        store(head + 8, size);
        store(head + 16, static_cast<std::uint16_t>(path.size()));
        index.insert(index.end(), std::begin(head), std::end(head));
        index.insert(index.end(), path.begin(), path.end());
        start += size;
    }
    return index;
}

}  // namespace

void write_pack(const std::filesystem::path& folder, const std::filesystem::path& target) {
    const auto files = files_below(folder);
    const Bytes index = index_of(files);
    std::uint8_t index_size[4];
    store(index_size, static_cast<std::uint32_t>(index.size()));

    std::ofstream out;
    out.exceptions(std::ios::failbit | std::ios::badbit);
    out.open(target, std::ios::binary);
    out << "KVPACK01";
    out.write(reinterpret_cast<const char*>(index_size), std::ssize(index_size));
    out.write(reinterpret_cast<const char*>(index.data()), std::ssize(index));
    // Inserting a stream buffer that yields no characters sets failbit, which would throw here, so
    // empty files are left out.
    for (const auto& [path, size] : files)
        if (size > 0) out << std::ifstream(folder / path, std::ios::binary).rdbuf();
}

}  // namespace kv
