/*
 * Runs a frame from start to end: begin_frame uploads waiting textures and draws the views,
 * begin_screen puts the main view or black on the screen picture, and end_frame copies that
 * picture to the window and gathers the statistics. The picture outlasts the frame, so shot and
 * save_picture can read it later. A small known pattern, placed among the textures at the start,
 * lets remembers test whether the card has kept its contents.
 */
#include "engine/render/graphics.h"

#include <cmath>
#include <cstring>

#include "engine/base/log.h"
#include "engine/files/image_codec.h"
#include "engine/render/software_driver.h"

namespace kv {
namespace {

// Nothing that memory holds by chance.
Image probe() {
    Image image(16, 16);
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x)
            image.row(y)[x] = {static_cast<std::uint8_t>(x * 17), static_cast<std::uint8_t>(y * 17),
                               static_cast<std::uint8_t>(x * y), 255};
    return image;
}

}  // namespace

Graphics::Graphics(Gpu& gpu, Glyphs& glyphs, const Clock& clock, Workers& workers, Files& files)
    : textures(gpu, clock),
      programs(gpu, files, workers),
      canvas(gpu, textures, programs, glyphs),
      gpu_(gpu),
      clock_(clock),
      workers_(workers),
      files_(files),
      view_renderer_(gpu, textures, programs),
      probe_(Texture::make(probe())) {
    textures.find(*probe_);
    // Added first, it stays last in the list, because add inserts at the front.
    add(main_view);
    main_view.form.on_screen = true;
}

void Graphics::begin_frame(Vec2 pixels) {
    gpu_.begin_frame();
    textures.serve_queue();
    // At least one pixel each way, as a window may report a size of zero.
    const glm::ivec2 size = glm::max(pixels, Vec2(1));
    if (size != screen_.size) {
        // The old picture and target go to the bin and are deleted by the next begin_frame.
        picture_ = gpu_.make_texture({.size = size});
        screen_ = gpu_.make_target(&picture_, nullptr);
    }
    main_view.form.size = glm::max(Vec2(size) * scale_3d, Vec2(1));
    const bool smooth = smooth_edges && main_view.eye.far_blur.amount <= 0 &&
                        !is_software_driver(gpu_.facts().adapter);
    main_view.form.samples = smooth ? 4 : 1;
    // Starts again from 0 after an hour, so whatever is animated by it may jump there.
    seconds_ = std::fmod(seconds_ + clock_.dt(), 3600.0);
    view_renderer_.draw(views_, seconds_);
}

void Graphics::begin_screen() {
    if (main_view.world && main_view.shown)
        view_renderer_.show(main_view, screen_);
    else
        gpu_.begin_pass(screen_, BLACK);
}

void Graphics::end_frame() {
    // A target without a name stands for the window; it gets the screen's size so that the copy
    // doesn't scale.
    GpuTarget window;
    window.size = screen_.size;
    gpu_.copy(screen_, window);
    programs.frame_drawn();
    // Read before the next begin_frame, which resets these counts.
    const GpuCounts& counts = gpu_.counts();
    statistics_ = {.draws = counts.draws,
                   .objects = view_renderer_.objects(),
                   .triangles = counts.triangles,
                   .programs = gpu_.programs(),
                   .memory = gpu_.memory()};
}

// Whoever loads something still waits for its textures, and what went leaves the card.
void Graphics::skip_frame() {
    gpu_.begin_frame();
    textures.serve_queue();
}

bool Graphics::remembers() {
    if (gpu_.facts().adapter.empty()) return true;  // nothing is drawn
    const TexturePlace place = *textures.find(*probe_);
    const Bytes page = gpu_.read(gpu_.make_target(place.page, nullptr));
    // The place is held in shares of the page; rounding brings back the exact pixel.
    const glm::ivec2 size = place.page->form.size, at = glm::round(place.part.at * Vec2(size));
    const Image wanted = probe();
    for (int y = 0; y < wanted.height(); ++y)
        if (std::memcmp(&page[4 * ((at.y + y) * size.x + at.x)], wanted.row(y).data(),
                        wanted.row(y).size_bytes()) != 0)
            return false;
    return true;
}

Image Graphics::shot() const {
    if (!screen_) return {};
    Image image(screen_.size.x, screen_.size.y);
    const Bytes pixels = gpu_.read(screen_);
    const std::size_t row = image.row(0).size_bytes();
    // The card gives the bottom row first: of 1080 rows, row 0 goes to row 1079.
    for (int y = 0; y < image.height(); ++y)
        std::memcpy(image.row(image.height() - 1 - y).data(), &pixels[row * y], row);
    return image;
}

Job Graphics::save_picture(std::string path, std::string lead) const {
    constexpr float QUALITY = 0.9f;
    return workers_.run("picture " + path, Priority::normal,
                        [&files = files_, image = shot(), path, lead](StopFlag) {
                            const bool saved = path.ends_with(".jpg")
                                                   ? save_jpeg(files, path, image, QUALITY)
                                                   : save_png(files, path, image, 1);
                            log::print("{}{}{}", lead, saved ? "" : "не записан: ", path);
                        });
}

}  // namespace kv
