#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/workers.h"
#include "engine/files/attempt.h"
#include "engine/files/files.h"
#include "engine/render/shader.h"

namespace kv {

// Builds programs for the graphics card, and keeps them in `user:/shader_cache/` for the next
// start: unless the driver can't, or has died of it twice within a few starts. Main thread.
class Programs {
public:
    Programs(Gpu& gpu, Files& files, Workers& workers);

    bool keeps() const { return keeps_; }  // sure once something is drawn
    void frame_drawn();

    // Waits until it is built. Empty, with a warning, when the text is wrong.
    GpuProgram build(const ProgramText& text);

    // The program of a surface, see surface_shader.h; null when its text is wrong, and while the
    // driver builds it in the background.
    const GpuProgram* find(const Shader& shader, int variant);
    // One that was asked for is still on its way, or was until now. Also brings along what nobody
    // draws any more, such as shadows that the player has turned off.
    bool is_building(const Shader& shader);

private:
    void begin(const Shader& shader, int variant);
    GpuProgram start(const std::string& file, const ProgramText& text);
    bool finish(const GpuProgram& program, const ProgramText& text);
    std::string file_of(const ProgramText& text) const;
    template <class Action>
    auto risk(Action action);
    void store(const GpuProgram& program, const std::string& file);

    Gpu& gpu_;
    Files& files_;
    Workers& workers_;
    const std::string driver_;
    bool keeps_ = true;
    bool took_back_ = false;  // a stored program
    int frames_ = 0;
    std::optional<Attempt> risk_;
    // By file, and kept: nothing is built twice.
    std::map<std::string, std::shared_ptr<SurfaceProgram>> surfaces_;
};

}  // namespace kv
