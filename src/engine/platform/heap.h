#pragma once

namespace kv {

// For the whole process, before its first thread.
void set_up_heap();

}  // namespace kv
