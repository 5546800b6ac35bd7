#pragma once

#include <string>
#include <string_view>

#include "engine/base/bytes.h"
#include "engine/base/value.h"
#include "engine/files/block_image.h"

namespace kv {

class Files;

// Reads content files, which may be plain, packed or sealed. Any thread.
//
//     packed: "ZrZ1", the plain file compressed with zstd, zlib or gzip
//     sealed: "ZrZ2", 16 random bytes, 32 bytes that prove the rest, then a plain or packed file,
//             encrypted and padded with 1 to 16 bytes that tell their number
class Assets {
public:
    // The key of sealed files has 32 bytes; with any other they stay closed.
    Assets(const Files& files, Bytes key) : files_(files), key_(std::move(key)) {}

    bool exists(std::string_view path) const;
    Bytes bytes(std::string_view path) const;       // empty when there are none
    std::string text(std::string_view path) const;  // likewise
    Value json(std::string_view path) const;        // null when there is none, or it is damaged

    // Made smaller where its longer edge is above the limit. A file with the same name but ending
    // in ".zrt" comes first, which may hold blocks. Empty when neither can be read.
    Image image(std::string_view path, int most_edge) const;
    TextureImage texture_image(std::string_view path, int most_edge) const;  // blocks stay blocks

private:
    Bytes unsealed(ByteView file, std::string_view path) const;

    const Files& files_;
    const Bytes key_;
};

}  // namespace kv
