#pragma once

#include <array>
#include <cstdint>
#include <glm/vec2.hpp>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/colour.h"

namespace kv {

// An object on the graphics card. It may be dropped on any thread, even after the Gpu has gone: the
// card forgets it at the start of the next frame.
class GpuObject {
public:
    enum class Kind : std::uint8_t { texture, render_buffer, buffer, program, target };

    GpuObject() = default;
    GpuObject(GpuObject&& other) noexcept { swap(other); }
    GpuObject& operator=(GpuObject&& other) noexcept {
        GpuObject(std::move(other)).swap(*this);
        return *this;
    }
    ~GpuObject();

    std::uint32_t name() const { return name_; }
    explicit operator bool() const { return bin_ != nullptr; }

private:
    friend class Gpu;
    struct Dropped {
        Kind kind;
        std::uint32_t name;
        std::size_t bytes;
    };
    struct Bin {
        std::mutex mutex;
        std::vector<Dropped> objects;
    };
    void swap(GpuObject& other) {
        std::swap(bin_, other.bin_);
        std::swap(kind_, other.kind_);
        std::swap(name_, other.name_);
        std::swap(bytes_, other.bytes_);
    }

    std::shared_ptr<Bin> bin_;
    Kind kind_ = Kind::texture;
    std::uint32_t name_ = 0;
    std::size_t bytes_ = 0;
};

enum class PixelFormat : std::uint8_t {
    rgba8,
    blocks,   // of 4 x 4 pixels, see BlockImage; where the card reads them
    numbers,  // four 32-bit whole numbers, for tables that shaders read
    depth,
    shadow,  // depth that is compared when it is read
};

enum class Sampling : std::uint8_t {
    linear,   // clamped at its edges
    nearest,  // clamped at its edges
    mipmaps,  // repeats; for surfaces, and for pictures that are drawn much smaller than they are
};

struct TextureForm {
    glm::ivec2 size{0, 0};
    PixelFormat format = PixelFormat::rgba8;
    Sampling sampling = Sampling::nearest;
    int samples = 1;  // above 1 it can only be drawn into and copied
};

struct GpuTexture : GpuObject {
    TextureForm form;
};
struct GpuBuffer : GpuObject {
    std::size_t size = 0;
};
struct GpuTarget : GpuObject {  // the empty one is the window
    glm::ivec2 size{0, 0};
};
struct GpuProgram : GpuObject {};

// GLSL ES 3.00 without its version line. Textures and uniform blocks are bound in this order.
struct ProgramText {
    std::string vertex, fragment;
    std::vector<std::string> textures, blocks;
};

struct VertexAttribute {
    // Shares are numbers from 0 to 1; a direction has three parts from -1 to 1, and a sign.
    enum class Type : std::uint8_t { floats, bytes, byte_shares, short_shares, direction };

    std::uint8_t location, components;
    Type type;
    std::uint8_t stride;   // from one corner or instance to the next, in bytes
    std::uint32_t offset;  // in its stream
};

struct VertexStream {
    const GpuBuffer* buffer;
    std::size_t offset;
    bool per_instance;
    std::span<const VertexAttribute> attributes;
};

struct BufferPart {
    const GpuBuffer* buffer;
    std::size_t offset, size;
};

enum class Primitive : std::uint8_t { triangles, lines, points };

// Colour of the picture = source * what is drawn + destination * what is there.
enum class Blend : std::uint8_t {
    off,
    mix,       // source alpha, one minus source alpha
    premul,    // one, one minus source alpha
    add,       // one, one
    multiply,  // destination colour, source colour: doubles, so 0.5 changes nothing
};

struct DrawState {
    Blend blend = Blend::off;
    bool depth_test = false, depth_write = false;
    bool colour_write = true;
    bool one_sided = false;  // only faces with their corners counter-clockwise
    bool mirrored = false;   // or clockwise

    friend bool operator==(const DrawState&, const DrawState&) = default;
};

struct DrawCall {
    const GpuProgram* program;
    std::span<const VertexStream> streams;
    const GpuBuffer* indices = nullptr;  // 32-bit
    Primitive primitive = Primitive::triangles;
    int first = 0, count = 0;
    int instances = 1;
    std::span<const GpuTexture* const> textures;
    std::span<const BufferPart> blocks;
    DrawState state;
};

// What drawing one frame took.
struct GpuCounts {
    int draws = 0, uploads = 0;
    std::int64_t triangles = 0, uploaded_bytes = 0;
};

struct GpuFacts {
    std::string adapter, version;
    int most_texture_edge = 2048;
    int block_alignment = 256;  // of uniform blocks in a buffer
    bool reads_blocks = false;  // PixelFormat::blocks
};

// The thin layer over the graphics card: OpenGL ES 3.0, or a form that only counts. Main thread.
class Gpu {
public:
    virtual ~Gpu() = default;

    const GpuFacts& facts() const { return facts_; }

    GpuTexture make_texture(const TextureForm& form);
    GpuBuffer make_buffer(std::size_t size);
    GpuTarget make_target(const GpuTexture* colour, const GpuTexture* depth);  // either may be null

    // Tightly packed rows in the texture's format. Blocks go up whole, but at the lower edges.
    void write(const GpuTexture& texture, glm::ivec2 at, glm::ivec2 size, const void* pixels,
               int mipmap = 0);
    void write(const GpuBuffer& buffer, std::size_t offset, ByteView data);
    // Never waits for the card: no unfinished frame may use this part of the buffer.
    void write_unused(const GpuBuffer& buffer, std::size_t offset, ByteView data);
    virtual void fill_mipmaps(const GpuTexture& texture) = 0;

    // Built in the background where the driver can. `finish` waits for it and answers what is wrong
    // with the text, or nothing.
    GpuProgram start_program(const ProgramText& text);
    // As the driver stored it in an earlier run; empty when it doesn't take it back.
    GpuProgram load_program(ByteView stored);
    virtual Bytes stored_form(const GpuProgram& program) = 0;
    virtual bool is_built(const GpuProgram& program) = 0;
    virtual std::string finish(const GpuProgram& program, const ProgramText& text) = 0;

    // --- a frame: passes with draws ---

    // Deletes what was dropped, and waits while more than two frames are unfinished.
    void begin_frame();
    static constexpr int FRAME_SLOTS = 3;
    int frame_slot() const { return slot_; }  // 0, 1, 2 in turn

    // Clears colour and depth, or leaves them undefined without a colour. Later draws go here.
    virtual void begin_pass(const GpuTarget& target, const std::optional<Colour>& clear) = 0;
    // Nobody reads the depth of this pass any more: the card need not write it to its memory.
    virtual void drop_depth() = 0;
    void draw(const DrawCall& call);
    // The whole picture, scaled smoothly; between equal sizes also from one with several samples.
    virtual void copy(const GpuTarget& from, const GpuTarget& to) = 0;
    virtual Bytes read(const GpuTarget& target) = 0;  // RGBA8, rows from the bottom to the top

    const GpuCounts& counts() const { return counts_; }            // of this frame so far
    const GpuCounts& last_counts() const { return last_counts_; }  // of the last whole frame
    virtual double last_frame_ms() const { return 0; }  // by the card's clock, if it has one
    int programs() const { return programs_; }          // since the start
    int programs_from_text() const { return programs_from_text_; }
    std::size_t memory() const { return memory_; }  // bytes of textures and buffers

protected:
    GpuFacts facts_;

private:
    virtual std::uint32_t create(const TextureForm& form) = 0;
    virtual std::uint32_t create_buffer(std::size_t size) = 0;
    virtual std::uint32_t create_target(const GpuTexture* colour, const GpuTexture* depth) = 0;
    virtual std::uint32_t create_program(const ProgramText& text) = 0;
    virtual std::uint32_t create_program(ByteView stored) = 0;  // or 0
    virtual void destroy(GpuObject::Kind kind, std::uint32_t name) = 0;
    virtual void upload(const GpuTexture& texture, int mipmap, glm::ivec2 at, glm::ivec2 size,
                        ByteView pixels) = 0;
    virtual void upload(const GpuBuffer& buffer, std::size_t offset, ByteView data,
                        bool unused) = 0;
    virtual void submit(const DrawCall& call) = 0;
    // All work of the frame in one slot has been handed over; waits for the card in the other.
    virtual void turn(int handed_over, int next) = 0;

    template <class T>
    T own(T object, GpuObject::Kind kind, std::uint32_t name, std::size_t bytes = 0);
    void count_upload(std::size_t bytes);

    std::shared_ptr<GpuObject::Bin> bin_ = std::make_shared<GpuObject::Bin>();
    GpuCounts counts_, last_counts_;
    int slot_ = 0;
    int programs_ = 0, programs_from_text_ = 0;
    std::size_t memory_ = 0;
};

}  // namespace kv
