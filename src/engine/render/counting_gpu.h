#pragma once

#include <algorithm>
#include <cstdlib>

#include "engine/render/gpu.h"

namespace kv {

// The form without a screen: everything runs, nothing is drawn, and the counts are real.
class CountingGpu : public Gpu {
public:
    // What this frame has drawn so far, in order.
    struct Call {
        int count, instances;
        DrawState state;
        std::uint32_t program, texture;  // names; the first texture or 0
    };
    std::vector<Call> calls;

    // --- for a test that plays another card ---

    using Gpu::facts_;
    bool builds = true;  // false: still in the background
    Bytes stored{1};     // any program; empty: the driver stores none
    bool dies = false;   // of a stored program, and the process with it
    int dropped_depths = 0;

    void fill_mipmaps(const GpuTexture&) override {}
    bool is_built(const GpuProgram&) override { return builds; }
    std::string finish(const GpuProgram&, const ProgramText&) override { return {}; }
    Bytes stored_form(const GpuProgram&) override { return stored; }
    void begin_pass(const GpuTarget&, const std::optional<Colour>&) override {}
    void drop_depth() override { ++dropped_depths; }
    void copy(const GpuTarget&, const GpuTarget&) override {}
    Bytes read(const GpuTarget& target) override {
        return Bytes(std::size_t{4} * target.size.x * target.size.y);
    }

private:
    std::uint32_t create(const TextureForm&) override { return ++names_; }
    std::uint32_t create_buffer(std::size_t) override { return ++names_; }
    std::uint32_t create_target(const GpuTexture*, const GpuTexture*) override { return ++names_; }
    std::uint32_t create_program(const ProgramText&) override { return ++names_; }
    std::uint32_t create_program(ByteView taken_back) override {
        if (dies) std::_Exit(1);
        return std::ranges::equal(taken_back, stored) ? ++names_ : 0;
    }
    void destroy(GpuObject::Kind, std::uint32_t) override {}
    void upload(const GpuTexture&, int, glm::ivec2, glm::ivec2, ByteView) override {}
    void upload(const GpuBuffer&, std::size_t, ByteView, bool) override {}
    void submit(const DrawCall& call) override {
        const GpuTexture* first = call.textures.empty() ? nullptr : call.textures[0];
        calls.push_back({call.count, call.instances, call.state, call.program->name(),
                         first ? first->name() : 0});
    }
    void turn(int, int) override { calls.clear(); }

    std::uint32_t names_ = 0;
};

}  // namespace kv
