#pragma once

#include <filesystem>

#include "engine/base/bytes.h"
#include "engine/base/value.h"

namespace kv::sample {

// Makes the folders, too. The tool ends when it cannot write. Large files that the asset reader
// opens may be `packed`.
enum class Form { plain, packed };
void write_file(const std::filesystem::path& path, ByteView contents, Form form = Form::plain);
void write_json(const std::filesystem::path& path, const Value& value, Form form = Form::plain);

}  // namespace kv::sample
