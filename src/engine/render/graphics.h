#pragma once

#include <string>

#include "engine/base/workers.h"
#include "engine/files/files.h"
#include "engine/render/canvas_renderer.h"
#include "engine/render/view_renderer.h"

namespace kv {

// Everything that is drawn. Each frame is composed in a picture of its own, which the window gets a
// copy of: what a window shows cannot be read back. Main thread.
class Graphics {
public:
    Graphics(Gpu& gpu, Glyphs& glyphs, const Clock& clock, Workers& workers, Files& files);

    Textures textures;
    Programs programs;
    CanvasRenderer canvas;

    // The world behind the interface: whoever has the camera sets `world` and `eye`.
    View main_view;
    float scale_3d = 1;        // of its pixels to those of the screen
    bool smooth_edges = true;  // by four samples a pixel

    // Other looks into worlds, drawn before the main one. They are taken out before they end.
    void add(View& view) { views_.insert(views_.begin(), &view); }
    void remove(View& view) { std::erase(views_, &view); }

    // --- a frame: uploads and views; then the interface draws on the screen; then the window ---

    void begin_frame(Vec2 pixels);
    void begin_screen();
    void end_frame();
    void skip_frame();  // in place of these while nobody sees it

    bool remembers();  // the card still holds the pictures that it was given

    // Of the last whole frame.
    struct Statistics {
        int draws = 0, objects = 0;
        std::int64_t triangles = 0;
        int programs = 0;        // built since the start
        std::size_t memory = 0;  // of the graphics card, in bytes
    };
    const Statistics& statistics() const { return statistics_; }

    // The last frame, in pixels of the window. Empty before the first.
    Image shot() const;
    // Writes the last frame as PNG, or as JPEG by the name of the file, and logs that, or that it
    // failed, after the same lead. Leaving the program waits for the file.
    Job save_picture(std::string path, std::string lead = "[shot] ") const;

private:
    Gpu& gpu_;
    const Clock& clock_;
    Workers& workers_;
    Files& files_;
    ViewRenderer view_renderer_;
    std::vector<View*> views_;  // the main one last
    GpuTexture picture_;
    GpuTarget screen_;
    const TexturePtr probe_;  // stands for all pictures
    double seconds_ = 0;      // game time
    Statistics statistics_;
};

}  // namespace kv
