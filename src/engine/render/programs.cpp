#include "engine/render/programs.h"

#include <algorithm>
#include <utility>

#include "engine/base/crypto.h"
#include "engine/base/log.h"
#include "engine/render/surface_shader.h"

namespace kv {
namespace {

constexpr const char* FOLDER = "user:/shader_cache";
constexpr std::size_t MOST_BYTES = 16 << 20;  // of a stored program

}  // namespace

// Another driver, or another version of it, needs programs of its own.
std::string Programs::file_of(const ProgramText& text) const {
    crypto::Sha256 hash;
    for (const std::string* part :
         {&gpu_.facts().adapter, &gpu_.facts().version, &text.vertex, &text.fragment})
        hash.add(bytes_of(*part));
    return FOLDER + ("/" + crypto::hex(hash.finish()));
}

GpuProgram Programs::start(const std::string& file, const ProgramText& text) {
    if (const auto stored = files_.read(file, MOST_BYTES)) {
        if (GpuProgram program = gpu_.load_program(*stored)) return program;
        files_.remove(file);  // damaged, or of another build of the driver: `finish` stores it anew
    }
    return gpu_.start_program(text);
}

bool Programs::finish(const GpuProgram& program, const ProgramText& text) {
    if (const auto fault = gpu_.finish(program, text); !fault.empty()) {
        log::warn("[render] a shader does not compile: {}", fault);
        return false;
    }
    const std::string file = file_of(text);
    if (!files_.exists(file))
        workers_.run("store a program", Priority::low,
                     [&files = files_, file, stored = gpu_.stored_form(program)](StopFlag) {
                         files.make_folders(FOLDER);
                         files.write_whole(file, stored);
                     });
    return true;
}

GpuProgram Programs::build(const ProgramText& text) {
    GpuProgram program = start(file_of(text), text);
    return finish(program, text) ? std::move(program) : GpuProgram{};
}

void Programs::begin(const Shader& shader, int variant) {
    auto& program = shader.programs_[variant];
    if (program) return;
    const ProgramText text = surface_shader::program(shader, variant);
    const std::string file = file_of(text);
    auto& known = surfaces_[file];
    if (!known)
        known = std::make_shared<SurfaceProgram>(SurfaceProgram{.program = start(file, text)});
    program = known;
}

const GpuProgram* Programs::find(const Shader& shader, int variant) {
    using State = SurfaceProgram::State;
    begin(shader, variant);
    auto& [state, program] = *shader.programs_[variant];
    if (state == State::building) {
        if (!gpu_.is_built(program)) return nullptr;
        state = finish(program, surface_shader::program(shader, variant)) ? State::ready
                                                                          : State::broken;
    }
    return state == State::ready ? &program : nullptr;
}

bool Programs::is_building(const Shader& shader) {
    return std::ranges::any_of(shader.programs_, [](const auto& program) {
        return program && program->state == SurfaceProgram::State::building;
    });
}

}  // namespace kv
