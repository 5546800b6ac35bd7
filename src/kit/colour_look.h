/*
 * Describes a colour scheme and the look that makes its boxes from one such scheme, without
 * pictures. A `ColourLook` can be built from any entry of `schemes()`; it then answers `box` for
 * recipes and recolours the shapes and texts given to it.
 */
#pragma once

#include <span>
#include <string_view>

#include "kit/look.h"

namespace kv {

// Flat boxes in one accent on a dark ground.
struct ColourScheme {
    std::string_view id;
    Colour accent, ground, raised;
    float radius, border;
    float glow = 0;  // around windows
    float skew = 0;  // of buttons
};

class ColourLook : public Look {
public:
    explicit ColourLook(const ColourScheme& scheme) : scheme_(scheme) {}

    static std::span<const ColourScheme> schemes();

    StyleBoxPtr box(const Recipe& recipe) override;
    BoxShape adapted(const BoxShape& own) const override;
    Colour adapted_text(Colour text) const override;
    bool has_bar_textures() const override { return false; }

private:
    StyleBoxPtr make(const WindowBox& box) const;
    StyleBoxPtr make(const ButtonBox& box) const;
    StyleBoxPtr make(const TabBox& box) const;
    StyleBoxPtr make(const SlotBox& box) const;
    StyleBoxPtr make(const TitleBox& box) const;
    StyleBoxPtr make(const CloseBox& box) const;
    StyleBoxPtr make(const EditBox& box) const;
    StyleBoxPtr make(const ScrollBox& box) const;

    // Held by reference: the scheme must outlive the look, as the entries of `schemes()` do.
    const ColourScheme& scheme_;
};

}  // namespace kv
