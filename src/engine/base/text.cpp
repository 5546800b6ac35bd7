/*
 * Handles UTF-8 strings by character and carries them to and from UTF-16. Decoding and encoding
 * rest on one pair, `next` and `append`: conversions and case mapping take a character off the
 * front of a view with the first and write results with the second. Positions arrive as character
 * counts, become byte offsets in `offset` and go back out through `length`. The search in between
 * is by bytes, which is enough because valid UTF-8 never has one character's bytes begin inside
 * another.
 */
#include "engine/base/text.h"

#include <simdjson.h>

#include <algorithm>
#include <array>
#include <cassert>

namespace kv::text {
namespace {

constexpr char32_t REPLACEMENT = 0xFFFD;
constexpr char32_t LAST = 0x10FFFF;

constexpr bool is_surrogate(char32_t c) { return c >= 0xD800 && c < 0xE000; }

// Where the character of this index starts, in bytes; the text's end when it has fewer.
std::size_t offset(std::string_view text, std::size_t index) {
    std::size_t at = 0;
    // Only bytes that start a character count `index` down. For "éa" and index 1, byte 0 lowers it
    // to 0, byte 1 is passed over and byte 2 ends the loop.
    for (; at < text.size(); ++at)
        if (!continues(text[at]) && index-- == 0) break;
    return at;
}

// Upper-case letters from `first` to `last`, each `step` after the one before; the lower-case form
// stands `shift` further on.
struct CaseRange {
    int first, last, step, shift;
};
// With a step of 2, capitals and small letters alternate, so a range must begin on a capital. They
// are even up to 0x0136 but odd from 0x0139, so those two ranges can't be joined. 0x0178 - 121
// gives 0x00FF.
constexpr CaseRange CASE_RANGES[] = {
    {'A', 'Z', 1, 32},       {0x00C0, 0x00D6, 1, 32},  // Latin
    {0x00D8, 0x00DE, 1, 32}, {0x0100, 0x012E, 2, 1},  {0x0132, 0x0136, 2, 1},
    {0x0139, 0x0147, 2, 1},  {0x014A, 0x0176, 2, 1},  {0x0178, 0x0178, 1, -121},
    {0x0179, 0x017D, 2, 1},  {0x01A0, 0x01A4, 2, 1},  {0x01AF, 0x01AF, 1, 1},
    {0x01CD, 0x01DB, 2, 1},  {0x01DE, 0x01EE, 2, 1},  {0x01F8, 0x021E, 2, 1},
    {0x0222, 0x0232, 2, 1},  {0x0386, 0x0386, 1, 38},  // Greek
    {0x0388, 0x038A, 1, 37}, {0x038C, 0x038C, 1, 64}, {0x038E, 0x038F, 1, 63},
    {0x0391, 0x03A1, 1, 32}, {0x03A3, 0x03AB, 1, 32}, {0x03D8, 0x03EE, 2, 1},
    {0x0400, 0x040F, 1, 80},  // Cyrillic
    {0x0410, 0x042F, 1, 32}, {0x0460, 0x0480, 2, 1},  {0x048A, 0x04BE, 2, 1},
    {0x04C0, 0x04C0, 1, 15}, {0x04C1, 0x04CD, 2, 1},  {0x04D0, 0x052E, 2, 1},
    {0x1E00, 0x1E94, 2, 1},  // Latin with several marks
    {0x1EA0, 0x1EFE, 2, 1},
};
constexpr char16_t FINAL_SIGMA = 0x03C2, SIGMA = 0x03C3, CAPITAL_SIGMA = 0x03A3;

using CaseTable = std::array<char16_t, 0x1F00>;

// Codes that no range names must map to themselves. The table's size just covers the largest
// target, 0x1EFE + 1 = 0x1EFF.
constexpr CaseTable unchanged() {
    CaseTable table{};
    for (std::size_t c = 0; c < table.size(); ++c) table[c] = static_cast<char16_t>(c);
    return table;
}

constexpr CaseTable LOWER = [] {
    CaseTable table = unchanged();
    for (const auto& [first, last, step, shift] : CASE_RANGES)
        for (int c = first; c <= last; c += step) table[c] = static_cast<char16_t>(c + shift);
    return table;
}();

constexpr CaseTable UPPER = [] {
    CaseTable table = unchanged();
    for (const auto& [first, last, step, shift] : CASE_RANGES)
        for (int c = first; c <= last; c += step) table[c + shift] = static_cast<char16_t>(c);
    // No range leads to the final sigma, so without this line it would stay small in upper-case
    // text.
    table[FINAL_SIGMA] = CAPITAL_SIGMA;
    return table;
}();

constexpr CaseTable FOLDED = [] {
    CaseTable table = LOWER;
    // LOWER has turned the capital into SIGMA already; the final form must follow for all three to
    // compare equal.
    table[FINAL_SIGMA] = SIGMA;
    return table;
}();

std::string mapped(std::string_view text, const CaseTable& table) {
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const char32_t c = next(text);
        append(result, c < table.size() ? table[c] : c);
    }
    return result;
}

}  // namespace

// Tables of some megabytes come through here: what is sound is taken over in long pieces.
std::string repaired(std::string_view raw) {
    if (simdjson::validate_utf8(raw)) return std::string(raw);
    std::string result;
    result.reserve(raw.size());
    const char* sound = raw.data();  // up to where the loop is
    while (!raw.empty()) {
        const char* at = raw.data();
        const bool ascii = static_cast<unsigned char>(*at) < 0x80;
        if (ascii) {
            raw.remove_prefix(1);
        } else if (next(raw) == REPLACEMENT) {
            // `at` marks where the bad sequence began, so only what precedes it is copied. A
            // genuine U+FFFD comes here too and is written back unchanged.
            result.append(sound, at);
            append(result, REPLACEMENT);
            sound = raw.data();
        }
    }
    return result.append(sound, raw.data());
}

std::size_t length(std::string_view text) {
    return text.size() - std::ranges::count_if(text, continues);
}

std::string cut(std::string_view text, std::size_t most) { return part(text, 0, most); }

std::string part(std::string_view text, std::size_t from, std::size_t count) {
    text.remove_prefix(offset(text, from));
    return std::string(text.substr(0, offset(text, count)));
}

std::optional<std::size_t> find(std::string_view text, std::string_view what, std::size_t from) {
    const std::size_t at = text.find(what, offset(text, from));
    if (at == std::string_view::npos) return std::nullopt;
    return length(text.substr(0, at));
}

std::string replace(std::string_view text, std::string_view what, std::string_view by) {
    // An empty `what` would match at `from` forever.
    assert(!what.empty());
    std::string result;
    std::size_t from = 0;
    // The search goes on behind each match in the source, so inserted text is not searched: "aaaa"
    // with "aa" replaced by "a" gives "aa".
    for (std::size_t at; (at = text.find(what, from)) != std::string_view::npos;
         from = at + what.size())
        result.append(text, from, at - from).append(by);
    result.append(text, from);
    return result;
}

std::string trim(std::string_view text) {
    // Where char is signed, bytes from 0x80 up are negative; without the cast they would count as
    // blank and characters would be torn.
    const auto blank = [](char c) { return static_cast<unsigned char>(c) <= ' '; };
    while (!text.empty() && blank(text.front())) text.remove_prefix(1);
    while (!text.empty() && blank(text.back())) text.remove_suffix(1);
    return std::string(text);
}

std::vector<std::string> split(std::string_view text, std::string_view by, Empty empty) {
    assert(!by.empty());
    std::vector<std::string> parts;
    // `end` is npos for the last piece, which is still added: "a,,b" gives "a", "", "b", and an
    // empty text gives one empty part under Empty::keep.
    for (std::size_t end = 0; end != std::string_view::npos;) {
        end = text.find(by);
        const std::string_view piece = text.substr(0, end);
        if (empty == Empty::keep || !piece.empty()) parts.emplace_back(piece);
        if (end != std::string_view::npos) text.remove_prefix(end + by.size());
    }
    return parts;
}

std::string lower(std::string_view text) { return mapped(text, LOWER); }
std::string upper(std::string_view text) { return mapped(text, UPPER); }
std::string fold(std::string_view text) { return mapped(text, FOLDED); }

std::string from_utf16(ByteView units) {
    std::string result;
    for (std::size_t at = 0; at + 1 < units.size(); at += 2) {
        char32_t c = load<char16_t>(&units[at]);
        // A high half joins the next unit only if that is a low half: D83D DE00 gives 0x10000 +
        // (0x3D << 10) + 0x200 = 0x1F600. Otherwise it goes to `append` alone and the next unit is
        // read afresh.
        if (c >= 0xD800 && c < 0xDC00 && at + 3 < units.size()) {
            const char32_t second = load<char16_t>(&units[at + 2]);
            if (second >= 0xDC00 && second < 0xE000) {
                c = 0x10000 + ((c - 0xD800) << 10) + (second - 0xDC00);
                at += 2;
            }
        }
        append(result, c);
    }
    return result;
}

Bytes to_utf16(std::string_view text) {
    Bytes result;
    result.reserve(text.size() * 2);
    const auto add = [&](char32_t unit) {
        result.push_back(static_cast<std::uint8_t>(unit));
        result.push_back(static_cast<std::uint8_t>(unit >> 8));
    };
    while (!text.empty()) {
        const char32_t c = next(text);
        if (c < 0x10000) {
            add(c);
        } else {
            add(0xD800 + ((c - 0x10000) >> 10));
            // 0x10000 has none of the lowest ten bits set, so they can be taken from `c` without
            // subtracting it.
            add(0xDC00 + (c & 0x3FF));
        }
    }
    return result;
}

std::u32string characters(std::string_view text) {
    std::u32string result;
    result.reserve(text.size());
    while (!text.empty()) result += next(text);
    return result;
}

// A broken sequence loses its lead and the continuation bytes that fitted, but the byte that did
// not fit stays, as it may start a sound character: E2 82 41 gives U+FFFD, then "A". At least one
// byte goes each time, so loops over it end.
char32_t next(std::string_view& rest) {
    assert(!rest.empty());
    const auto take = [&] {
        const auto byte = static_cast<unsigned char>(rest.front());
        rest.remove_prefix(1);
        return byte;
    };
    char32_t c = take();
    if (c < 0x80) return c;
    if (c < 0xC0 || c >= 0xF8) return REPLACEMENT;

    const int more = c < 0xE0 ? 1 : c < 0xF0 ? 2 : 3;
    // Keeps the lead byte's own share of the code: 5, 4 or 3 bits for 1, 2 or 3 further bytes.
    c &= 0x3F >> more;
    for (int i = 0; i < more; ++i) {
        if (rest.empty() || !continues(rest.front())) return REPLACEMENT;
        c = c << 6 | (take() & 0x3F);
    }
    constexpr char32_t LEAST[] = {0, 0x80, 0x800, 0x10000};  // a longer form than needed is invalid
    return c < LEAST[more] || c > LAST || is_surrogate(c) ? REPLACEMENT : c;
}

void append(std::string& text, char32_t c) {
    if (c > LAST || is_surrogate(c)) c = REPLACEMENT;
    if (c < 0x80) {
        text += static_cast<char>(c);
        return;
    }
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    constexpr int LEADS[] = {0, 0xC0, 0xE0, 0xF0};
    // For U+20AC `more` is 2: the lead is E0 | 2 = E2, then follow 80 | 2 = 82 and 80 | 2C = AC.
    text += static_cast<char>(LEADS[more] | c >> 6 * more);
    for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

}  // namespace kv::text
