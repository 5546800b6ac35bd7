// What can be read survives writing.

#include "engine/base/json.h"

#include <cstdlib>

#include "engine/base/bytes.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    const Value value = parse_json(text_of({data, size}), "fuzz");
    // Values are compared and not texts, as spacing may differ.
    if (parse_json(to_text(value, Notation::json), "fuzz") != value) std::abort();
    // Must merely cope with the text; its result is not used.
    json_objects(text_of({data, size}), "fuzz");
    return 0;
}
