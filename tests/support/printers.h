#pragma once

#include <iosfwd>

// How a failed expectation shows what has no `<<`. All tests see these.
namespace kv {

class Value;
void PrintTo(const Value& value, std::ostream* out);

}  // namespace kv
