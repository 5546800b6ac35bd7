#pragma once

#include <map>

#include "engine/base/workers.h"
#include "engine/files/files.h"
#include "engine/render/shader.h"

namespace kv {

// Builds programs for the graphics card, and keeps them in `user:/shader_cache/` for the next
// start. Main thread.
class Programs {
public:
    Programs(Gpu& gpu, Files& files, Workers& workers)
        : gpu_(gpu), files_(files), workers_(workers) {}

    // Waits until it is built. Empty, with a warning, when the text is wrong.
    GpuProgram build(const ProgramText& text);

    // The program of a surface, see surface_shader.h; null when its text is wrong, and while the
    // driver builds it in the background.
    const GpuProgram* find(const Shader& shader, int variant);
    // One that was asked for is still on its way.
    static bool is_building(const Shader& shader);

private:
    void begin(const Shader& shader, int variant);
    GpuProgram start(const std::string& file, const ProgramText& text);
    bool finish(const GpuProgram& program, const ProgramText& text);
    std::string file_of(const ProgramText& text) const;

    Gpu& gpu_;
    Files& files_;
    Workers& workers_;
    // By file, and kept: nothing is built twice.
    std::map<std::string, std::shared_ptr<SurfaceProgram>> surfaces_;
};

}  // namespace kv
