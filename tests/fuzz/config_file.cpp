// What can be read is written in a form that reads as the same again.

#include "engine/files/config_file.h"

#include <cstdlib>

#include "engine/base/text.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    ConfigFile file, again;
    file.parse(text::repaired(text_of({data, size})));
    if (!again.parse(file.text()) || again.text() != file.text()) std::abort();
    return 0;
}
