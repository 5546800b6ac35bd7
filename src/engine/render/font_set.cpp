#include "engine/render/font_set.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/base/text.h"

namespace kv {
namespace {

constexpr float ROUNDING = 1e-4f;           // a text fits into its own width
constexpr std::size_t MOST_LETTERS = 8192;  // with their pictures; then all are forgotten

std::uint16_t in_64ths(float pixels) {
    return static_cast<std::uint16_t>(std::clamp(std::round(pixels * 64), 0.0f, 65535.0f));
}

bool is_blank(char c) { return static_cast<unsigned char>(c) <= ' '; }

// Takes the next word or the blanks before it off the text. What is very long comes in parts, so
// that a text of one endless word costs no more than any other.
std::string_view take_word(std::string_view& rest) {
    constexpr std::size_t LONGEST = 64;
    const bool blank = is_blank(rest.front());
    std::size_t end = 1;
    while (end < std::min(rest.size(), LONGEST) && is_blank(rest[end]) == blank) ++end;
    while (end > 1 && end < rest.size() && text::continues(rest[end])) --end;
    const auto word = rest.substr(0, end);
    rest.remove_prefix(end);
    return word;
}

}  // namespace

float FontSet::width(std::string_view text, float size, Face face) {
    float width = 0;
    while (!text.empty()) width += shaper_.shape(take_word(text), face).width;
    return width * size;
}

float FontSet::ascent(float size, Face face) const { return shaper_.metrics(face).ascent * size; }
float FontSet::descent(float size, Face face) const { return shaper_.metrics(face).descent * size; }
float FontSet::line_height(float size, Face face) const {
    return std::round(shaper_.metrics(face).line_height * size);  // lines stay evenly spaced
}

std::size_t FontSet::fit(std::string_view text, float size, float width, Face face) {
    float room = width / size + ROUNDING;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t before = text.size() - rest.size();
        const std::string_view word = take_word(rest);
        const float needed = shaper_.shape(word, face).width;
        if (needed > room) return before + fit_letters(word, room, face);
        room -= needed;
    }
    return text.size();
}

// How many bytes of a word that is wider than the room fit into it.
std::size_t FontSet::fit_letters(std::string_view word, float room, Face face) {
    std::size_t end = 0;
    for (const auto& letter : shaper_.shape(word, face).letters)
        if (letter.at.x <= room) end = std::max<std::size_t>(end, letter.byte);
    // The last letter may be wider where no other follows.
    for (; end > 0; --end)
        if (!text::continues(word[end]) && shaper_.shape(word.substr(0, end), face).width <= room)
            break;
    return end;
}

// Letters are kept by their size in pixels, so they serve again when a screen comes back.
void FontSet::set_pixel_scale(float scale) { scale_ = scale; }

void FontSet::place(Vec2 baseline, std::string_view text, float size, Face face, float outline,
                    std::vector<Glyph>& out) {
    const float pixels = size * scale_;
    LetterForm form{.size = in_64ths(pixels), .outline = in_64ths(outline * scale_)};
    Vec2 start = baseline * scale_;
    while (!text.empty()) {
        const ShapedWord& word = shaper_.shape(take_word(text), face);
        for (const ShapedLetter& shaped : word.letters) {
            const Vec2 at = start + shaped.at * pixels;
            const float halves = std::round(at.x * 2);
            const Vec2 pixel(std::floor(halves / 2), std::round(at.y));
            form.glyph = shaped.glyph;
            form.font = shaped.font;
            form.halves = static_cast<std::uint8_t>(halves - pixel.x * 2);
            const Letter& drawn = letter(form);
            if (drawn.picture)
                out.push_back({drawn.picture,
                               {(pixel + drawn.start) / scale_, drawn.picture->size() / scale_}});
        }
        start.x += word.width * pixels;
    }
}

const FontSet::Letter& FontSet::letter(const LetterForm& form) {
    if (letters_.size() == MOST_LETTERS) letters_.clear();
    const auto [found, is_new] = letters_.try_emplace(form);
    if (is_new) {
        DrawnLetter drawn = rasteriser_.draw(form);
        if (!drawn.image.empty())
            found->second = {Texture::make(std::move(drawn.image)), drawn.start};
    }
    return found->second;
}

std::size_t FontSet::Hash::operator()(const LetterForm& form) const {
    return std::hash<std::uint64_t>()(std::bit_cast<std::uint64_t>(form));
}

}  // namespace kv
