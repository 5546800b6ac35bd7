#pragma once

#include <SDL_hints.h>

#include "engine/platform/window.h"
#include "engine/render/gles_gpu.h"

namespace kv {

// OpenGL ES drawn by the processor, without a display: for tests that look at pixels.
class SoftwareScreen {
    std::unique_ptr<Window> window_ = [] {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        return std::move(*open_window("test", {64, 64}));
    }();

public:
    GlesGpu gpu;
};

}  // namespace kv
