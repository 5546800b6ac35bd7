#pragma once

#include "engine/ui/image_button.h"

namespace kv {

// An open or a closed lock, in the look of the world's data when that has one.
ImageButton::Pictures lock_pictures(const Node& from, bool locked);

}  // namespace kv
