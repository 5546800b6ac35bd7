#pragma once

#include <SDL_hints.h>

#include <cassert>

#include "engine/platform/window.h"
#include "engine/render/gles_gpu.h"

namespace kv {

// A window without a display, drawn by the processor.
inline std::unique_ptr<Window> open_off_screen(Vec2 size) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // The first one is never closed, or leak checks would take what an unloaded driver still held
    // for lost.
    [[maybe_unused]] static const auto* first = new auto(open_window("first", Vec2(1)));
    auto window = open_window("test", size);
    if (!window) return nullptr;
    glActiveTexture(GL_TEXTURE3);  // as whoever had the context before may leave it
    return std::move(*window);
}

// For tests that look at pixels.
struct SoftwareScreen {
    std::unique_ptr<Window> window = open_off_screen({64, 64});
    GlesGpu gpu;
    ~SoftwareScreen() { assert(glGetError() == GL_NO_ERROR); }
};

}  // namespace kv
