#pragma once

#include <filesystem>

namespace kv {

// What `Pack` reads. Throws when a file cannot be read or written.
void write_pack(const std::filesystem::path& folder, const std::filesystem::path& target);

}  // namespace kv
