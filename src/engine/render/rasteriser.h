#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/files/image.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct FT_StrokerRec_;

namespace kv {

struct LetterForm {
    std::uint16_t glyph;    // number in the font
    std::uint8_t font;      // place in FONT_FILES
    std::uint8_t halves;    // half pixels that it is shifted to the right
    std::uint16_t size;     // of the font, in 1/64 pixel
    std::uint16_t outline;  // width of the line along its edges, in 1/64 pixel; 0 for the letter

    friend bool operator==(const LetterForm&, const LetterForm&) = default;
};

struct DrawnLetter {
    Image image;       // white, its alpha is the letter; empty for a blank
    Vec2 start{0, 0};  // of the image, from the letter's origin
};

// Turns the outlines of letters into pixels.
class Rasteriser {
public:
    explicit Rasteriser(const std::filesystem::path& folder);
    ~Rasteriser();

    DrawnLetter draw(const LetterForm& form);

private:
    struct Release {
        void operator()(FT_LibraryRec_* library) const;
        void operator()(FT_FaceRec_* font) const;
        void operator()(FT_StrokerRec_* stroker) const;
    };
    std::unique_ptr<FT_LibraryRec_, Release> library_;
    std::unique_ptr<FT_StrokerRec_, Release> stroker_;
    std::vector<std::unique_ptr<FT_FaceRec_, Release>> fonts_;  // as in FONT_FILES
};

}  // namespace kv
