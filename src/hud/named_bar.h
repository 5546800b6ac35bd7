#pragma once

#include "kit/stat_bar.h"

namespace kv {

// In a line of its own, behind its caption.
StatBar& make_named_bar(Node& lines, const char* caption, Colour colour);

}  // namespace kv
