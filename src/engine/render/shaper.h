#pragma once

#include <array>
#include <filesystem>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/render/fonts.h"

struct hb_buffer_t;
struct hb_font_t;

namespace kv {

// The fonts of the application package: one for each `Face`, then those that serve the characters
// which the faces lack.
inline constexpr std::array FONT_FILES{"PTS55F.ttf",
                                       "PTS75F.ttf",
                                       "Vollkorn-Bold.ttf",
                                       "DejaVuSans.ttf",
                                       "DroidSansFallbackFull.ttf",
                                       "Symbola_hint.ttf"};

// Lengths are in units of the font size.
struct ShapedLetter {
    Vec2 at;              // its origin, from the start of the word's baseline
    std::uint16_t glyph;  // number in the font
    std::uint8_t font;    // place in FONT_FILES
    std::uint8_t byte;    // of the word, where its characters begin
};

struct ShapedWord {
    std::vector<ShapedLetter> letters;
    float width = 0;
};

struct FaceMetrics {
    float ascent = 0, descent = 0, line_height = 0;
};

// Finds the letters of a word and their places, once for all sizes.
class Shaper {
public:
    explicit Shaper(const std::filesystem::path& folder);
    ~Shaper();

    // Takes up to 255 bytes. Good until the next call.
    const ShapedWord& shape(std::string_view word, Face face);
    FaceMetrics metrics(Face face) const;

private:
    struct Release {
        void operator()(hb_font_t* font) const;
        void operator()(hb_buffer_t* buffer) const;
    };
    struct Font {
        std::unique_ptr<hb_font_t, Release> font;
        float unit;  // of its design, as a part of the font size
    };
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    using Words = std::unordered_map<std::string, ShapedWord, Hash, std::equal_to<>>;

    static constexpr std::size_t FACES = 3;  // the other fonts serve all of them

    ShapedWord shape_new(std::string_view word, std::size_t face);
    void append(ShapedWord& word, std::size_t font);
    std::size_t font_with(char32_t character, std::size_t face) const;

    std::vector<Font> fonts_;  // as in FONT_FILES
    std::unique_ptr<hb_buffer_t, Release> word_, part_;
    struct {
        Words recent, older;
    } known_[FACES];
};

}  // namespace kv
