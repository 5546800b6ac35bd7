/*
 * Lets an address through to the platform's `browse` only with a web scheme and without any byte
 * up to the space.
 */
#include "engine/platform/process.h"

#include <algorithm>

#include "engine/base/text.h"

namespace kv {

bool Process::open_link(const std::string& address) {
    const std::string folded = text::lower(address.substr(0, 8));
    const bool web = folded.starts_with("http://") || folded.starts_with("https://");
    const bool plain = std::ranges::all_of(address, [](unsigned char c) { return c > ' '; });
    return web && plain && browse(address);
}

}  // namespace kv
