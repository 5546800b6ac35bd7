// What can be read survives writing, as text and in its compact form.

#include "engine/base/json.h"

#include <cstdlib>

#include "engine/base/binary.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    const Value value = parse_json(text_of({data, size}), "fuzz");
    if (parse_json(to_text(value, Notation::json), "fuzz") != value) std::abort();
    if (from_binary(to_binary(value)) != value) std::abort();
    return 0;
}
