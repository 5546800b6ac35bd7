#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/base/result.h"
#include "engine/files/file_reader.h"

namespace kv {

// A folder with all below it in one file. Little-endian: "KVPACK01", the length of the index (u32),
// the index, then the files themselves. The index has for every file: where it starts, counted from
// the end of the index (u64), its size (u64), the length of its path (u16) and the path
// ("a/b.txt").
class Pack {
public:
    static Result<Pack> open(const FileReader& file);

    std::optional<FileReader> find(std::string_view path) const;

    const std::map<std::string, FileReader, std::less<>>& files() const { return files_; }

private:
    std::map<std::string, FileReader, std::less<>> files_;
};

}  // namespace kv
