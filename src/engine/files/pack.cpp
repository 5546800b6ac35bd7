#include "engine/files/pack.h"

#include <algorithm>
#include <fstream>

namespace kv {
namespace {

constexpr std::string_view MAGIC = "KVPACK01";
constexpr std::size_t HEAD = 12, ENTRY_HEAD = 18;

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
    std::uint64_t start = 0;
    for (const auto& [path, size] : files) {
        std::uint8_t head[ENTRY_HEAD];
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

Result<Pack> Pack::open(const FileReader& file) {
    std::uint8_t head[HEAD];
    if (file.read(0, head) != HEAD || !std::equal(MAGIC.begin(), MAGIC.end(), head))
        return Failure{"not a pack"};
    const auto index_size = load<std::uint32_t>(head + MAGIC.size());
    const auto index_part = file.part(HEAD, index_size);
    const auto index = index_part ? index_part->read_all(index_size) : std::nullopt;
    if (!index) return Failure{"its index is cut off"};
    const std::uint64_t start = HEAD + index_size;
    const FileReader contents = *file.part(start, file.size() - start);

    Pack pack;
    for (ByteView rest = *index; !rest.empty();) {
        if (rest.size() < ENTRY_HEAD) return Failure{"its index is damaged"};
        const auto stored =
            contents.part(load<std::uint64_t>(&rest[0]), load<std::uint64_t>(&rest[8]));
        const auto length = load<std::uint16_t>(&rest[16]);
        rest = rest.subspan(ENTRY_HEAD);
        if (!stored || rest.size() < length) return Failure{"its index is damaged"};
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

void Pack::write(const std::filesystem::path& folder, const std::filesystem::path& target) {
    const auto files = files_below(folder);
    const Bytes index = index_of(files);
    std::uint8_t head[HEAD];
    std::ranges::copy(MAGIC, head);
    store(head + MAGIC.size(), static_cast<std::uint32_t>(index.size()));

    std::ofstream out;
    out.exceptions(std::ios::failbit | std::ios::badbit);
    out.open(target, std::ios::binary);
    out.write(reinterpret_cast<const char*>(head), HEAD);
    out.write(reinterpret_cast<const char*>(index.data()), std::ssize(index));
    for (const auto& [path, size] : files)
        if (size > 0) out << std::ifstream(folder / path, std::ios::binary).rdbuf();
}

}  // namespace kv
