#pragma once

#include <cstdint>

#include "engine/files/image_codec.h"

// Pictures of crests: from what the server sends, and from any picture to what it takes. Any
// thread. `image_size` tells beforehand how large a picture in a file is.
namespace kv {

enum class CrestOf : std::uint8_t { clan, alliance };

constexpr PixelSize crest_size(CrestOf whose) { return {whose == CrestOf::clan ? 16 : 8, 12}; }

// What the server sends, DDS or BMP. Of a larger picture the lower left corner is kept: the rows
// above a crest are padding. Empty when it is none.
Image decode_crest(ByteView data, PixelSize most);

// A file that the player has picked, of any kind that we know; else empty.
Image load_image(ByteView file);

// Cut to the crest's proportions, made as small, and laid over black.
Image fit_crest_image(Image picture, CrestOf whose);

// For the upload: a DDS file. Slow enough to belong to a worker.
Bytes encode_crest_dds(const Image& crest, CrestOf whose);

}  // namespace kv
