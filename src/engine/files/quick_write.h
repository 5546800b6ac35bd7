#pragma once

#include <string>
#include <string_view>

namespace kv {

class Files;

// Replaces the text of a small file in place, which never waits for the disk, however busy it is.
// When the program dies, even in the next instant, the new text is there; when it does so
// meanwhile, up to 4 KB are all old or all new. Only an end of the whole device may cost both.
bool write_quickly(const Files& files, std::string_view path, std::string text);

}  // namespace kv
