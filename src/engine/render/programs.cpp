/*
 * Builds programs for the card and keeps the driver's stored form of them in files, so that a
 * later run can load instead of compile. `build` gives a finished program at once, while `begin`
 * only starts one and `find` asks after it with each call; both ways go through `start` and
 * `finish`. A mark stands on disk while the driver handles stored programs. If the constructor
 * finds one left by the same driver, nothing is kept in this run.
 */
#include "engine/render/programs.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/base/crypto.h"
#include "engine/base/log.h"
#include "engine/render/surface_shader.h"

namespace kv {
namespace {

constexpr const char* FOLDER = "user:/shader_cache";
constexpr std::size_t MOST_BYTES = 16 << 20;  // of a stored program
// Stands while the driver stores a program or takes one back, which some die of. After the first
// ones, also until it has drawn a few frames with them.
constexpr const char* RISK = "risk";
// What stood when a program ended for the first time: perhaps it was the player or a power cut.
constexpr const char* ONCE = "died_once";
constexpr int RISKY_FRAMES = 10;
// After some minutes with stored programs that death was an accident.
constexpr int TRUSTED_FRAMES = 10'000;

// These are known for it.
bool dies_of_stored_programs(const std::string& adapter) {
    // Found anywhere in the name, so the first also matches "Adreno (TM) 330".
    constexpr std::array NAMES{"Adreno (TM) 3", "Adreno (TM) 4", "Adreno (TM) 5"};
    return std::ranges::any_of(
        NAMES, [&](const char* name) { return adapter.find(name) != std::string::npos; });
}

}  // namespace

Programs::Programs(Gpu& gpu, Files& files, Workers& workers)
    : gpu_(gpu),
      files_(files),
      workers_(workers),
      driver_(gpu.facts().adapter + ", " + gpu.facts().version) {
    files.make_folders(FOLDER);
    // The mark names adapter and version, so one left by another driver does not count.
    const bool died = Attempt::fatal(files.system_path(FOLDER) / RISK) == driver_;
    keeps_ = !died && !dies_of_stored_programs(gpu.facts().adapter);
    if (!died) return;
    const std::string folder = std::string(FOLDER) + '/';
    const bool again = files.read_text(folder + ONCE, 1000) == driver_;
    log::warn("[render] the driver has died of a stored program, so none is kept {}",
              again ? "for it" : "in this run");
    // The stored programs go, but both marks are spared, as they are needed to tell a first death
    // from a second.
    for (const auto& [name, is_folder] : files.list(FOLDER))
        if (name != RISK && name != ONCE) files.remove(folder + name);
    // After a first death the mark is only renamed, so the next run keeps programs again. After a
    // second it stays where it is.
    if (!again) files.move(folder + RISK, folder + ONCE);
}

void Programs::frame_drawn() {
    if (++frames_ == RISKY_FRAMES) risk_.reset();
    // Equality makes this happen once in a run, and only if a stored program was really loaded;
    // otherwise the frames prove nothing.
    if (frames_ == TRUSTED_FRAMES && took_back_)
        workers_.run("forget a death", Priority::low, [&files = files_](StopFlag) {
            files.remove(std::string(FOLDER) + '/' + ONCE);
        });
}

template <class Action>
auto Programs::risk(Action action) {
    // The mark has to be on disk before the driver is called, or a death in `action` would leave
    // no trace. In the first frames it stays up after the call, until `frame_drawn` takes it down.
    if (!risk_) risk_.emplace(files_.system_path(FOLDER) / RISK, driver_);
    auto result = action();
    if (frames_ >= RISKY_FRAMES) risk_.reset();
    return result;
}

// Another driver, or another version of it, needs programs of its own.
std::string Programs::file_of(const ProgramText& text) const {
    crypto::Sha256 hash;
    for (const std::string* part :
         {&gpu_.facts().adapter, &gpu_.facts().version, &text.vertex, &text.fragment})
        hash.add(bytes_of(*part));
    return FOLDER + ("/" + crypto::hex(hash.finish()));
}

GpuProgram Programs::start(const std::string& file, const ProgramText& text) {
    if (const auto stored = keeps_ ? files_.read(file, MOST_BYTES) : std::nullopt) {
        if (GpuProgram program = risk([&] { return gpu_.load_program(*stored); })) {
            took_back_ = true;
            return program;
        }
        // It has to go, because `store` leaves an existing file alone.
        files_.remove(file);  // damaged, or of another build of the driver: `finish` stores it anew
    }
    return gpu_.start_program(text);
}

bool Programs::finish(const GpuProgram& program, const ProgramText& text) {
    if (const auto fault = gpu_.finish(program, text); !fault.empty()) {
        log::error("[render] a shader does not compile: {}", fault);
        return false;
    }
    if (keeps_) store(program, file_of(text));
    return true;
}

// Loaded programs come through here as well and stop at the existing file. An empty form means the
// driver gives none, which ends all keeping for this run.
void Programs::store(const GpuProgram& program, const std::string& file) {
    if (files_.exists(file)) return;
    Bytes stored = risk([&] { return gpu_.stored_form(program); });
    keeps_ = !stored.empty();
    if (!keeps_) return;
    workers_.run("store a program", Priority::low,
                 [&files = files_, file, stored = std::move(stored)](StopFlag) {
                     files.write_whole(file, stored);
                 });
}

// Answers an empty program when it does not compile.
GpuProgram Programs::build(const ProgramText& text) {
    GpuProgram program = start(file_of(text), text);
    return finish(program, text) ? std::move(program) : GpuProgram{};
}

void Programs::begin(const Shader& shader, int variant) {
    auto& program = shader.programs_[variant];
    if (program) return;
    const ProgramText text = surface_shader::program(shader, variant);
    const std::string file = file_of(text);
    // Keyed by file name, so shaders with the same text share one program and its state.
    auto& known = surfaces_[file];
    if (!known)
        known = std::make_shared<SurfaceProgram>(SurfaceProgram{.program = start(file, text)});
    program = known;
}

// Null both while the program is being built and when it is broken. The state is shared, so a
// fault is logged once, not at each call.
const GpuProgram* Programs::find(const Shader& shader, int variant) {
    using State = SurfaceProgram::State;
    begin(shader, variant);
    auto& [state, program] = *shader.programs_[variant];
    if (state == State::building) {
        if (!gpu_.is_built(program)) return nullptr;
        // The text is not kept from `begin` and is made again here, for the fault and the file
        // name.
        state = finish(program, surface_shader::program(shader, variant)) ? State::ready
                                                                          : State::broken;
    }
    return state == State::ready ? &program : nullptr;
}

// Looks only at variants already begun, and `find` moves them on. One that gets done in this call
// still counts as building, so the answer turns false at the next call.
bool Programs::is_building(const Shader& shader) {
    bool building = false;
    for (int variant = 0; variant < std::ssize(shader.programs_); ++variant) {
        const auto& program = shader.programs_[variant];
        if (!program || program->state != SurfaceProgram::State::building) continue;
        building = true;
        find(shader, variant);
    }
    return building;
}

}  // namespace kv
