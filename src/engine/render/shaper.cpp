/*
 * Shapes words with HarfBuzz into glyph numbers and places that hold for any font size. A word is
 * first looked up among those known for its face. A new one is cut into stretches that a single
 * font can serve, and these are shaped one after the other and strung together. All fonts stay
 * open in the order of FONT_FILES, since letters refer to them by that index.
 */
#include "engine/render/shaper.h"

#include <hb.h>

#include <cassert>
#include <utility>

#include "engine/base/log.h"

namespace kv {
namespace {

constexpr std::size_t MOST_KNOWN = 8192;  // words of a face, before the older half is forgotten

// Asks for digits of even height across the whole text, where a font has them.
constexpr hb_feature_t LINING_DIGITS{HB_TAG('l', 'n', 'u', 'm'), 1, HB_FEATURE_GLOBAL_START,
                                     HB_FEATURE_GLOBAL_END};

// Accents, joiners and the like stay with the letter before them.
bool joins_previous(char32_t character) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
        case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
        case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
            return true;
        default:
            return false;
    }
}

}  // namespace

void Shaper::Release::operator()(hb_font_t* font) const { hb_font_destroy(font); }
void Shaper::Release::operator()(hb_buffer_t* buffer) const { hb_buffer_destroy(buffer); }

Shaper::Shaper(const std::filesystem::path& folder)
    : word_(hb_buffer_create()), part_(hb_buffer_create()) {
    for (const char* file : FONT_FILES) {
        // A missing file gives an empty blob, not null, and from it a font without glyphs. It is
        // added all the same, to keep the indices in step with FONT_FILES.
        hb_blob_t* data = hb_blob_create_from_file((folder / file).c_str());
        if (hb_blob_get_length(data) == 0) log::error("No font {}", (folder / file).string());
        hb_face_t* face = hb_face_create(data, 0);
        // A new HarfBuzz font is scaled to its design units, so `unit` turns its numbers into
        // shares of the font size: at 1000 units per em, an advance of 500 becomes 0.5.
        fonts_.push_back({decltype(Font::font)(hb_font_create(face)),
                          1 / static_cast<float>(hb_face_get_upem(face))});
        // These give up our own references; the font holds on to its face, and the face to the
        // data.
        hb_face_destroy(face);
        hb_blob_destroy(data);
    }
}

Shaper::~Shaper() = default;

FaceMetrics Shaper::metrics(Face face) const {
    const Font& font = fonts_[static_cast<std::size_t>(face)];
    hb_font_extents_t extents{};
    hb_font_get_h_extents(font.font.get(), &extents);
    const float ascent = static_cast<float>(extents.ascender) * font.unit;
    // The descender is negative below the baseline; turned round, it can be added to the ascent.
    const float descent = static_cast<float>(-extents.descender) * font.unit;
    return {ascent, descent, ascent + descent + static_cast<float>(extents.line_gap) * font.unit};
}

const ShapedWord& Shaper::shape(std::string_view word, Face face) {
    // `ShapedLetter::byte` has eight bits for a place in the word.
    assert(word.size() < 256);
    auto& [recent, older] = known_[static_cast<std::size_t>(face)];
    if (const auto found = recent.find(word); found != recent.end()) return found->second;

    // When `recent` is full it becomes `older`, and what was there is dropped. Words still in use
    // move back on their next call without being shaped again, so about the least used are
    // forgotten. Swapping before the insertion keeps `recent` within MOST_KNOWN.
    if (recent.size() == MOST_KNOWN) older = std::exchange(recent, {});
    if (const auto found = older.find(word); found != older.end())
        return recent.insert(older.extract(found)).position->second;
    return recent.emplace(word, shape_new(word, static_cast<std::size_t>(face))).first->second;
}

ShapedWord Shaper::shape_new(std::string_view word, std::size_t face) {
    hb_buffer_clear_contents(word_.get());
    // Each character's cluster is its byte offset in the word. It survives the copying into parts
    // and ends up in `ShapedLetter::byte`.
    hb_buffer_add_utf8(word_.get(), word.data(), static_cast<int>(word.size()), 0, -1);
    unsigned count = 0;
    hb_glyph_info_t* characters = hb_buffer_get_glyph_infos(word_.get(), &count);
    for (unsigned i = 0; i < count; ++i)  // tabs and line ends
        if (characters[i].codepoint < ' ') characters[i].codepoint = ' ';

    ShapedWord shaped;
    // A Latin letter, a Chinese one and another Latin letter make three parts if the face lacks
    // the middle one. Marks and joiners stay in the part of their letter even if another font
    // would be chosen for them, as they can only be placed together with it.
    for (unsigned start = 0, end = 0; start < count; start = end) {
        const std::size_t font = font_with(characters[start].codepoint, face);
        const auto belongs = [&](char32_t c) {
            return font_with(c, face) == font || joins_previous(c);
        };
        for (end = start + 1; end < count && belongs(characters[end].codepoint);) ++end;

        hb_buffer_clear_contents(part_.get());
        hb_buffer_append(part_.get(), word_.get(), start, end);
        append(shaped, font);
    }
    return shaped;
}

void Shaper::append(ShapedWord& word, std::size_t font) {
    // Script and direction are guessed anew for each part, because clearing the buffer resets
    // them.
    hb_buffer_guess_segment_properties(part_.get());
    hb_shape(fonts_[font].font.get(), part_.get(), &LINING_DIGITS, 1);

    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(part_.get(), &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(part_.get(), &count);
    const float unit = fonts_[font].unit;
    word.letters.reserve(word.letters.size() + count);
    for (unsigned i = 0; i < count; ++i) {
        // HarfBuzz counts upwards, `at` downwards.
        const Vec2 offset(places[i].x_offset, -places[i].y_offset);
        // After shaping, `codepoint` holds the number of a glyph, no longer a character.
        word.letters.push_back(
            {Vec2(word.width, 0) + offset * unit, static_cast<std::uint16_t>(glyphs[i].codepoint),
             static_cast<std::uint8_t>(font), static_cast<std::uint8_t>(glyphs[i].cluster)});
        word.width += static_cast<float>(places[i].x_advance) * unit;
    }
}

std::size_t Shaper::font_with(char32_t character, std::size_t face) const {
    hb_codepoint_t glyph = 0;
    const auto has = [&](std::size_t font) {
        return hb_font_get_nominal_glyph(fonts_[font].font.get(), character, &glyph);
    };
    // The face itself comes first, then the fonts after the faces in their order; another face is
    // never borrowed from. If none has the character, the face is returned and draws its sign for
    // a missing glyph.
    if (has(face)) return face;
    for (std::size_t font = FACES; font < fonts_.size(); ++font)
        if (has(font)) return font;
    return face;
}

}  // namespace kv
