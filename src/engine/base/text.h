#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/bytes.h"

// Text is valid UTF-8: what comes from outside passes `repaired` once. Lengths and positions count
// characters (code points), never bytes. Results are copies, so temporaries may be passed in.
namespace kv::text {

std::string repaired(std::string_view raw);  // each invalid sequence becomes U+FFFD

std::size_t length(std::string_view text);
std::string cut(std::string_view text, std::size_t most);  // the first `most` characters
std::string part(std::string_view text, std::size_t from, std::size_t count = std::string::npos);
std::optional<std::size_t> find(std::string_view text, std::string_view what, std::size_t from = 0);

std::string replace(std::string_view text, std::string_view what, std::string_view by);
std::string trim(std::string_view text);  // codes up to 32 at both ends; a no-break space stays

enum class Empty { keep, drop };
std::vector<std::string> split(std::string_view text, std::string_view by,
                               Empty empty = Empty::keep);

// Latin, Greek and Cyrillic, in any locale. The number of characters never changes, so a position
// found in folded text is good for the original.
std::string lower(std::string_view text);
std::string upper(std::string_view text);
std::string fold(std::string_view text);  // for comparing without regard to case

// UTF-16LE as files and peers use it; a lone surrogate becomes U+FFFD.
std::string from_utf16(ByteView units);
Bytes to_utf16(std::string_view text);

std::u32string characters(std::string_view text);
constexpr bool continues(char byte) { return (byte & 0xC0) == 0x80; }  // within a character
char32_t next(std::string_view& rest);  // takes the first character off a text that is not empty
void append(std::string& text, char32_t character);

}  // namespace kv::text
