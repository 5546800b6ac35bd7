#pragma once

#include <filesystem>

#include "engine/base/bytes.h"

namespace kv::sample {

// Makes the folders, too. The tool ends when it cannot write.
void write_file(const std::filesystem::path& path, ByteView contents);

}  // namespace kv::sample
