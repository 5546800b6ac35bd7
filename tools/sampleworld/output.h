#pragma once

#include <filesystem>

#include "engine/base/bytes.h"
#include "engine/base/value.h"

namespace kv::sample {

// Makes the folders, too. The tool ends when it cannot write.
void write_file(const std::filesystem::path& path, ByteView contents);
void write_json(const std::filesystem::path& path, const Value& value);

}  // namespace kv::sample
