#pragma once

#include "engine/audio/sound.h"

namespace kv {

// An Ogg Vorbis file; quality from 0 to 1.
Bytes encode_ogg(const Pcm& pcm, float quality = 0.4f);

}  // namespace kv
