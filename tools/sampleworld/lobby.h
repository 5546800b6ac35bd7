#pragma once

#include <filesystem>

namespace kv::sample {

// Where characters are chosen and made: a spot for each people, with a view of its own.
void write_lobby(const std::filesystem::path& folder);

}  // namespace kv::sample
