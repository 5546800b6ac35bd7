#pragma once

#include <optional>

#include "engine/base/bytes.h"

namespace kv {

enum class Packing { zlib, gzip, zstd };

Bytes compress(ByteView data, Packing packing, int level);

// Of any of these kinds, told apart by the first bytes. None when the data is damaged or holds more
// than `limit` bytes, so that no small file can fill the memory. Any thread.
std::optional<Bytes> decompress(ByteView packed, std::size_t limit);

}  // namespace kv
