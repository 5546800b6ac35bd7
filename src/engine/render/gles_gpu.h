#pragma once

#include <GLES3/gl3.h>

#include <array>
#include <unordered_map>
#include <vector>

#include "engine/render/gpu.h"

namespace kv {

// The real form. Needs a current OpenGL ES 3.0 context for as long as it lives; that header is the
// check that no newer call slips in.
class GlesGpu : public Gpu {
public:
    // Timed, it measures how long the card works on each frame: some drivers hang or fail at that.
    explicit GlesGpu(bool timed = false);
    ~GlesGpu() override;

    double last_frame_ms() const override { return frame_ms_; }
    void fill_mipmaps(const GpuTexture& texture) override;
    bool is_built(const GpuProgram& program) override;
    std::string finish(const GpuProgram& program, const ProgramText& text) override;
    Bytes stored_form(const GpuProgram& program) override;
    void begin_pass(const GpuTarget& target, const std::optional<Colour>& clear) override;
    void drop_depth() override;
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

    void activate(int unit);
    void edit_texture(GLuint name);
    void use_texture(int unit, GLuint name);
    void use_block(int place, const BufferPart& block);
    void use_state(const DrawState& state);
    void use_vertices(const DrawCall& call);
    void describe(const DrawCall& call);
    void drop_vertices(GLuint buffer);
    void point_at(const VertexStream& stream);

    static constexpr int UNITS = 32;  // of both stages together
    static constexpr int BLOCKS = 2;

    // What the driver knows of a mesh, so that only its instances are told for each draw.
    struct Vertices {
        GLuint name;
        std::size_t positions_at;  // in its buffer
        std::size_t per_instance;  // attributes
    };
    std::unordered_map<GLuint, std::vector<Vertices>> vertices_;  // by buffer
    GLuint no_vertices_ = 0;

    std::array<GLsync, FRAME_SLOTS> fences_{};
    std::array<GLuint, FRAME_SLOTS> timers_{};  // 0 unless frames are timed
    double frame_ms_ = 0;
    bool builds_in_background_ = false;
    bool is_software_ = false;
    int kept_back_ = 0;  // corners that the driver has taken in since it was last told to draw

    // What the context is set to, to spare calls. A deleted name may come back for another object.
    struct Block {
        GLuint buffer = 0;
        std::size_t offset = 0, size = 0;
        friend bool operator==(const Block&, const Block&) = default;
    };
    struct InUse {
        GLuint program = 0, vertices = 0, stream = 0;
        std::array<GLuint, UNITS> textures{};
        std::array<Block, BLOCKS> blocks{};
    } in_use_;
    int unit_ = -1;  // unknown: others may have had the context before
    DrawState state_;
};

}  // namespace kv
