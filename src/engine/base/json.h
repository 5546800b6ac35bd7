#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/value.h"

namespace kv {

// Null and one warning, which names the source, when the text is no valid JSON. The last of equal
// keys wins, in the place of the first. To write JSON: `to_text(value, Notation::json)`. Any
// thread.
Value parse_json(std::string_view text, std::string_view source);

struct JsonEntry {
    std::string key;
    std::string_view object;  // its own JSON, a part of the whole text
};
// The objects within one large object, found without reading into them. Empty and one warning when
// the text is none. Any thread.
std::vector<JsonEntry> json_objects(std::string_view text, std::string_view source);

}  // namespace kv
