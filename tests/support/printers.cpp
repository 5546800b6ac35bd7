/*
 * Shows a `Value` in test failures by its `to_text` form.
 */
#include "support/printers.h"

#include <ostream>

#include "engine/base/value.h"

namespace kv {

void PrintTo(const Value& value, std::ostream* out) { *out << to_text(value); }

}  // namespace kv
