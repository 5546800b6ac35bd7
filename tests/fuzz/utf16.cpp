// Any bytes become valid text, which then keeps its characters through every conversion.

#include <simdjson.h>

#include <cstdlib>

#include "engine/base/text.h"

namespace kv {
namespace {

// Conversions that go there and back must return the same bytes, while a change of letter case
// need only keep the number of characters. The cut at half the length, 2 for five characters, must
// lose nothing between its two parts.
void check(const std::string& valid) {
    const std::size_t length = text::length(valid);
    const bool good = simdjson::validate_utf8(valid) && text::repaired(valid) == valid &&
                      text::from_utf16(text::to_utf16(valid)) == valid &&
                      text::characters(valid).size() == length &&
                      text::length(text::fold(valid)) == length &&
                      text::length(text::upper(valid)) == length &&
                      text::cut(valid, length / 2) + text::part(valid, length / 2) == valid;
    if (!good) std::abort();
}

}  // namespace
}  // namespace kv

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    check(text::from_utf16({data, size}));
    // The same bytes are tried again as possibly broken UTF-8.
    check(text::repaired(text_of({data, size})));
    return 0;
}
