#pragma once

#include <string_view>

#include "engine/base/result.h"
#include "engine/files/files.h"
#include "engine/files/image.h"

// Pictures in files: PNG, JPEG, WebP and BMP, told apart by their first bytes. Any thread.
namespace kv {

struct PixelSize {
    int width = 0, height = 0;
    friend bool operator==(const PixelSize&, const PixelSize&) = default;
};

// From the header alone, each side cut to 2^24; 0 by 0 when it is none that we know.
PixelSize image_size(ByteView file);

// Refuses what claims to have more pixels than 8192 by 8192, before it takes any memory.
Result<Image> decode_image(ByteView file);

// The same for content, where a file that cannot be read counts as missing: the log has the reason.
PixelSize image_size(const Files& files, std::string_view path);
Image read_image(ByteView file, std::string_view name);  // of the file, for the log
Image read_image(const Files& files, std::string_view path);

// An SVG document at a multiple of its own size. Ends of gradients are written in percent.
Result<Image> draw_svg(std::string_view document, float scale);

Bytes encode_png(const Image& image, int level);       // 1 is quick, 6 is small
Bytes encode_jpeg(const Image& image, float quality);  // from 0 to 1

// True once the whole file is on the disk.
bool save_png(Files& files, std::string_view path, const Image& image, int level = 6);
bool save_jpeg(Files& files, std::string_view path, const Image& image, float quality);

}  // namespace kv
