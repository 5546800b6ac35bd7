#pragma once

#include <span>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/colour.h"

namespace kv {

// A part of a picture, in pixels.
struct PixelArea {
    int x, y, width, height;
    friend bool operator==(const PixelArea&, const PixelArea&) = default;
};

enum class Filter { nearest, average, bilinear, lanczos };

// A picture in memory: 8 bit RGBA, straight alpha, the top row first. A value; any thread.
class Image {
public:
    Image() = default;
    Image(int width, int height, Colour fill = CLEAR);

    int width() const { return width_; }
    int height() const { return height_; }
    bool empty() const { return pixels_.empty(); }
    PixelArea area() const { return {0, 0, width_, height_}; }

    // Every write rounds the colour to what a pixel can hold.
    Colour at(int x, int y) const { return Colour::of(pixels_[index(x, y)]); }
    void set(int x, int y, Colour colour) { pixels_[index(x, y)] = colour.pixel(); }
    void blend(int x, int y, Colour above);

    // What lies outside of a picture is left out.
    void fill(const PixelArea& area, Colour colour);
    void copy(const Image& from, const PixelArea& area, int x, int y);
    void blend(const Image& from, const PixelArea& area, int x, int y);
    Image cut(const PixelArea& area) const;

    // Each channel by itself: alpha is not always transparency.
    Image resized(int width, int height, Filter filter) const;
    Image limited(int longer_edge) const;  // made smaller only when it has to be
    std::vector<Image> mipmaps() const;    // each half the size, down to one pixel

    std::span<Pixel> row(int y) { return {&pixels_[index(0, y)], row_size()}; }
    std::span<const Pixel> row(int y) const { return {&pixels_[index(0, y)], row_size()}; }
    std::span<const Pixel> pixels() const { return pixels_; }

    friend bool operator==(const Image&, const Image&) = default;

private:
    std::size_t row_size() const { return static_cast<std::size_t>(width_); }
    std::size_t index(int x, int y) const;

    int width_ = 0, height_ = 0;
    std::vector<Pixel> pixels_;
};

}  // namespace kv
