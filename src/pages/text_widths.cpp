/*
 * Measures text either as a whole or, for long pages, as the sum of its letters, whose widths are
 * kept once measured.
 */
#include "pages/text_widths.h"

#include "engine/base/text.h"

namespace kv {

float TextWidths::operator()(std::string_view text) {
    if (shapes_) return fonts_.width(text, 1);
    float width = 0;
    while (!text.empty()) width += letter(text::next(text));
    return width;
}

float TextWidths::letter(char32_t letter) {
    constexpr std::size_t MOST_KNOWN = 4096;  // no page that anybody reads has more
    if (const auto known = letters_.find(letter); known != letters_.end()) return known->second;
    // When the table is full, further letters count as wide as the font size.
    if (letters_.size() == MOST_KNOWN) return 1;
    std::string text;
    text::append(text, letter);
    return letters_[letter] = fonts_.width(text, 1);
}

}  // namespace kv
