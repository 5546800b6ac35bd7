#pragma once

#include "engine/base/bytes.h"
#include "engine/base/value.h"

namespace kv {

// A compact form for values that wait in memory: large data tables keep their records this way. It
// never leaves the process, so `from_binary` trusts what it reads. Any thread.
Bytes to_binary(const Value& value);
Value from_binary(ByteView data);

}  // namespace kv
