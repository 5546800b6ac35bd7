#pragma once

#include <string_view>

#include "engine/base/value.h"

namespace kv {

// Null and one warning, which names the source, when the text is no valid JSON. The last of equal
// keys wins, in the place of the first. To write JSON: `to_text(value, Notation::json)`. Any
// thread.
Value parse_json(std::string_view text, std::string_view source);

}  // namespace kv
