#pragma once

#include <GLES3/gl3.h>

#include <array>

#include "engine/render/gpu.h"

namespace kv {

// The real form. Needs a current OpenGL ES 3.0 context for as long as it lives; that header is the
// check that no newer call slips in.
class GlesGpu : public Gpu {
public:
    GlesGpu();
    ~GlesGpu() override;

    double last_frame_ms() const override { return frame_ms_; }
    void fill_mipmaps(const GpuTexture& texture) override;
    bool is_built(const GpuProgram& program) override;
    std::string finish(const GpuProgram& program, const ProgramText& text) override;
    Bytes stored_form(const GpuProgram& program) override;
    void begin_pass(const GpuTarget& target, const std::optional<Colour>& clear) override;
    void copy(const GpuTarget& from, const GpuTarget& to) override;
    Bytes read(const GpuTarget& target) override;

private:
    std::uint32_t create(const TextureForm& form) override;
    std::uint32_t create_buffer(std::size_t size) override;
    std::uint32_t create_target(const GpuTexture* colour, const GpuTexture* depth) override;
    std::uint32_t create_program(const ProgramText& text) override;
    std::uint32_t create_program(ByteView stored) override;
    void destroy(GpuObject::Kind kind, std::uint32_t name) override;
    void upload(const GpuTexture& texture, int mipmap, glm::ivec2 at, glm::ivec2 size,
                ByteView pixels) override;
    void upload(const GpuBuffer& buffer, std::size_t offset, ByteView data, bool unused) override;
    void submit(const DrawCall& call) override;
    void turn(int handed_over, int next) override;

    void edit_texture(GLuint name);
    void use_texture(int unit, GLuint name);
    void use_state(const DrawState& state);
    void use_streams(std::span<const VertexStream> streams);

    static constexpr int UNITS = 32;  // of both stages together

    GLuint vertex_array_ = 0;
    std::array<GLsync, FRAME_SLOTS> fences_{};
    std::array<GLuint, FRAME_SLOTS> timers_{};  // 0 without the extension
    double frame_ms_ = 0;
    bool builds_in_background_ = false;
    bool is_software_ = false;
    int kept_back_ = 0;  // corners that the driver has taken in since it was last told to draw

    // What the context is set to, to spare calls.
    GLuint program_ = 0;
    std::array<GLuint, UNITS> textures_{};
    DrawState state_;
    unsigned attributes_ = 0;  // a bit for each location in use
};

}  // namespace kv
