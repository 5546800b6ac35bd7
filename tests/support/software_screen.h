#pragma once

#include <SDL_hints.h>

#include "engine/platform/window.h"
#include "engine/render/gles_gpu.h"

namespace kv {

// OpenGL ES drawn by the processor, without a display: for tests that look at pixels.
struct SoftwareScreen {
    std::unique_ptr<Window> window = [] {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        return std::move(*open_window("test", {64, 64}));
    }();

    GlesGpu gpu;
};

}  // namespace kv
