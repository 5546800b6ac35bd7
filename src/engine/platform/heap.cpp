#include "engine/platform/heap.h"

#include <malloc.h>

namespace kv {

void set_up_heap() {
    // One heap for all threads. With one for each, every place that the player leaves costs memory:
    // its pieces lie scattered in all of them.
    mallopt(M_ARENA_MAX, 1);

    // What is freed stays with the program. Memory that went back to the system comes again page by
    // page, which makes a large texture a matter of 10 ms in the midst of a frame.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
}

}  // namespace kv
