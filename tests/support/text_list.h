/*
 * A canvas that draws nothing and notes each single line of text with its baseline, in the order
 * of drawing. Real fonts still do the measuring, so a line that is too wide is cut as its width
 * demands.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/render/canvas.h"

namespace kv {

// Keeps the texts only, as far as they show.
struct TextList : Canvas {
    // Only refers to the fonts, which must outlive this object.
    explicit TextList(Fonts& fonts) : fonts_(fonts) {}

    std::vector<std::pair<std::string, Vec2>> texts;

    void text(Vec2 baseline, std::string_view text, const TextStyle& style, float width,
              Align) override {
        // A width of 0 or less means no limit, and the text is kept whole. Otherwise `fit` tells
        // how much of the front remains.
        if (width > 0) text = text.substr(0, fonts_.fit(text, style.size, width, style.face));
        texts.emplace_back(text, baseline);
    }
    Fonts& fonts() override { return fonts_; }

    // Dropped like the shapes below: a text drawn as a block does not turn up in `texts`.
    void text_block(const Rect&, std::string_view, const TextStyle&, int, Align) override {}
    void box(const Rect&, const BoxShape&) override {}
    void dashed_frame(const Rect&, Colour, float, float) override {}
    void line(std::span<const Vec2>, Colour, float, bool) override {}
    void disc(Vec2, float, Colour) override {}
    void arc(Vec2, float, float, float, Colour, float, int) override {}
    void polygon(std::span<const Vec2>, Colour) override {}
    void texture(const TexturePtr&, const Rect&, Colour) override {}
    void light(const TexturePtr&, const Rect&, Colour) override {}
    void texture_part(const TexturePtr&, const Rect&, const Rect&, Colour) override {}
    void nine_patch(const TexturePtr&, const Sides&, const Rect&, Colour) override {}
    void textured_polygon(const TexturePtr&, std::span<const Vec2>, std::span<const Vec2>,
                          Colour) override {}

private:
    Fonts& fonts_;
};

}  // namespace kv
