#pragma once

#include <string>

#include "engine/base/workers.h"
#include "engine/files/files.h"
#include "engine/render/canvas_renderer.h"

namespace kv {

// Everything that is drawn. Each frame is composed in a picture of its own, which the window gets a
// copy of: what a window shows cannot be read back. Main thread.
class Graphics {
public:
    Graphics(Gpu& gpu, Glyphs& glyphs, const Clock& clock, Workers& workers, Files& files);

    Textures textures;
    CanvasRenderer canvas;

    // Takes waiting pictures to the card. From then on views draw into targets of their own.
    void begin_frame(Vec2 pixels);
    void begin_screen();  // from then on everything draws on the screen
    void end_frame();     // hands the copy to the window

    const GpuTarget& screen() const { return screen_; }

    // The last frame, in pixels of the window. Empty before the first.
    Image shot() const;
    // Writes the last frame as PNG, or as JPEG by the name of the file. A failure is logged;
    // leaving the program waits for the file.
    Job save_picture(std::string path, float quality = 0.9f) const;

private:
    Gpu& gpu_;
    Workers& workers_;
    Files& files_;
    GpuTexture picture_;
    GpuTarget screen_;
};

}  // namespace kv
