/*
 * Opens a pack by reading its index into a map from each path to a reader for that part of the
 * file, without reading the contents. Every entry is checked while opening, so one bad entry
 * refuses the whole pack and find is a plain search.
 */
#include "engine/files/pack.h"

#include <algorithm>

namespace kv {
namespace {

constexpr std::string_view MAGIC = "KVPACK01";
constexpr std::size_t HEAD = 12, ENTRY_HEAD = 18;

}  // namespace

Result<Pack> Pack::open(const FileReader& file) {
    std::uint8_t head[HEAD];
    if (file.read(0, head) != HEAD || !std::equal(MAGIC.begin(), MAGIC.end(), head))
        return Failure{"not a pack"};
    const auto index_size = load<std::uint32_t>(head + MAGIC.size());
    const auto index_part = file.part(HEAD, index_size);
    const auto index = index_part ? index_part->read_all(index_size) : std::nullopt;
    if (!index) return Failure{"its index is cut off"};
    const std::uint64_t start = HEAD + index_size;
    // The index was read in full, so start is not beyond the end of the file and this part exists.
    const FileReader contents = *file.part(start, file.size() - start);

    Pack pack;
    for (ByteView rest = *index; !rest.empty();) {
        if (rest.size() < ENTRY_HEAD) return Failure{"its index is damaged"};
        const auto stored =
            contents.part(load<std::uint64_t>(&rest[0]), load<std::uint64_t>(&rest[8]));
        const auto length = load<std::uint16_t>(&rest[16]);
        rest = rest.subspan(ENTRY_HEAD);
        if (!stored || rest.size() < length) return Failure{"its index is damaged"};
        // When a path comes twice, the first entry stays.
        pack.files_.emplace(std::string(rest.begin(), rest.begin() + length), *stored);
        rest = rest.subspan(length);
    }
    return pack;
}

std::optional<FileReader> Pack::find(std::string_view path) const {
    const auto found = files_.find(path);
    if (found == files_.end()) return {};
    return found->second;
}

}  // namespace kv
