// Content packs come over the network.

#include <fmt/format.h>
#include <sys/mman.h>
#include <unistd.h>

#include "engine/files/pack.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    // One file in memory serves all inputs. It is cut to nothing first, so that no tail of a
    // longer input remains behind a shorter one.
    static const int memory = memfd_create("pack", 0);
    if (ftruncate(memory, 0) != 0 ||
        pwrite(memory, data, size, 0) != std::ssize(ByteView(data, size)))
        __builtin_trap();
    const auto pack = Pack::open(*FileReader::open(fmt::format("/proc/self/fd/{}", memory)));
    if (!pack) return 0;
    // The limit is the size of the whole input.
    for (const auto& [path, file] : pack->files())
        if (file.read_all(size)->size() != file.size()) __builtin_trap();
    return 0;
}
