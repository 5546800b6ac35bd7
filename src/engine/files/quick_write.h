#pragma once

#include <string>
#include <string_view>

#include "engine/files/files.h"

namespace kv {

// Replaces a small file without waiting for the disk. A crash of the program leaves the old
// contents or the new ones; only one of the whole device may cost both.
inline bool write_quickly(Files& files, const std::string& path, std::string_view text) {
    const std::string fresh = path + ".new";
    files.remove(fresh);
    return files.append(fresh, bytes_of(text)) && files.move(fresh, path);
}

}  // namespace kv
