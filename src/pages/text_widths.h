#pragma once

#include <string_view>
#include <unordered_map>

#include "engine/render/fonts.h"

namespace kv {

// Widths of text for a font size of 1. Where a page has very many letters each is measured alone:
// that is quick for any text, but knows no pairs that stand closer.
class TextWidths {
public:
    static constexpr std::size_t MOST_SHAPED = 16384;  // bytes

    TextWidths(Fonts& fonts, std::size_t length) : fonts_(fonts), shapes_(length <= MOST_SHAPED) {}

    float operator()(std::string_view text);
    float letter(char32_t letter);

private:
    Fonts& fonts_;
    const bool shapes_;
    std::unordered_map<char32_t, float> letters_;
};

}  // namespace kv
