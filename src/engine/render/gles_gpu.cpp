/*
 * Makes textures, buffers, targets and programs on OpenGL ES 3, fills them and draws with them.
 * `in_use_`, `unit_` and `state_` record what was last bound or set, so that repeated driver calls
 * are skipped; code that changes a recorded binding must update or reset its record. `submit`
 * draws into the target that was bound by `begin_pass`, and `turn` closes a frame and waits for
 * the slot that comes next. Vertex arrays are kept by the index buffer of their mesh and dropped
 * when that buffer is written or destroyed.
 */
#include "engine/render/gles_gpu.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "engine/base/log.h"
#include "engine/render/software_driver.h"

namespace kv {
namespace {

constexpr GLenum COMPLETION_STATUS = 0x91B1;  // of KHR_parallel_shader_compile
constexpr GLenum TIME_ELAPSED = 0x88BF;       // of EXT_disjoint_timer_query
constexpr GLenum DXT1 = 0x83F1;               // of EXT_texture_compression_s3tc

struct PixelKind {
    GLenum internal, format, type;
};
PixelKind kind_of(PixelFormat format) {
    switch (format) {
        case PixelFormat::rgba8:
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
        case PixelFormat::blocks:
            // The type stays 0, since blocks go through the compressed upload, which takes none.
            return {DXT1, DXT1, 0};
        case PixelFormat::numbers:
            return {GL_RGBA32UI, GL_RGBA_INTEGER, GL_UNSIGNED_INT};
        default:
            return {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
    }
}

struct AttributeKind {
    GLenum type;
    // Whether integers are scaled to their full range: an unsigned byte of 255 then reads as 1.0,
    // otherwise as 255.0.
    bool shares;
};
AttributeKind kind_of(VertexAttribute::Type type) {
    switch (type) {
        case VertexAttribute::Type::bytes:
            return {GL_UNSIGNED_BYTE, false};
        case VertexAttribute::Type::byte_shares:
            return {GL_UNSIGNED_BYTE, true};
        case VertexAttribute::Type::short_shares:
            return {GL_UNSIGNED_SHORT, true};
        case VertexAttribute::Type::direction:
            return {GL_INT_2_10_10_10_REV, true};
        default:
            return {GL_FLOAT, false};
    }
}

GLenum mode_of(Primitive primitive) {
    switch (primitive) {
        case Primitive::lines:
            return GL_LINES;
        case Primitive::points:
            return GL_POINTS;
        default:
            return GL_TRIANGLES;
    }
}

std::string text_of(GLenum name) {
    // The result is null when the call fails, and no string may be built from that.
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

int number_of(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

void set_switch(GLenum name, bool on) { on ? glEnable(name) : glDisable(name); }

// Does not ask whether compiling worked, since the answer would make this thread wait. Errors come
// to light in `finish`.
GLuint compile(GLenum stage, const std::string& text) {
    const GLuint shader = glCreateShader(stage);
    constexpr std::string_view START =
        "#version 300 es\n"
        "precision highp float; precision highp int; precision highp sampler2D;\n"
        "precision highp usampler2D; precision highp sampler2DShadow;\n"
        "#line 1\n";
    const char* parts[]{START.data(), text.data()};
    const GLint lengths[]{static_cast<GLint>(START.size()), static_cast<GLint>(text.size())};
    glShaderSource(shader, 2, parts, lengths);
    glCompileShader(shader);
    return shader;
}

// What the driver says about the stages that it refused, else about linking them.
std::string complaint_about(GLuint program) {
    // Filled with zeros, so a log that was not written reads as empty.
    std::array<char, 2048> text{};
    GLuint stages[2];
    GLsizei count = 0;
    glGetAttachedShaders(program, 2, &count, stages);
    for (GLsizei i = 0; i < count; ++i) {
        GLint good = 0;
        glGetShaderiv(stages[i], GL_COMPILE_STATUS, &good);
        if (good) continue;
        glGetShaderInfoLog(stages[i], text.size(), nullptr, text.data());
        return text.data();
    }
    glGetProgramInfoLog(program, text.size(), nullptr, text.data());
    return text[0] ? text.data() : "unknown error";
}

}  // namespace

// Needs a current context, as does the destructor.
GlesGpu::GlesGpu(bool timed) {
    facts_.adapter = text_of(GL_RENDERER);
    facts_.version = text_of(GL_VERSION);
    facts_.most_texture_edge = number_of(GL_MAX_TEXTURE_SIZE);
    facts_.block_alignment = number_of(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT);
    const auto offers = [extensions = text_of(GL_EXTENSIONS)](const char* name) {
        return extensions.find(name) != std::string::npos;
    };
    is_software_ = is_software_driver(facts_.adapter);
    // Software unpacks a block again for every pixel that reads from it.
    facts_.reads_blocks = offers("GL_EXT_texture_compression_s3tc") && !is_software_;
    builds_in_background_ = offers("GL_KHR_parallel_shader_compile");
    if (timed && offers("GL_EXT_disjoint_timer_query")) {
        glGenQueries(FRAME_SLOTS, timers_.data());
        // Starts the first measurement here, since `turn` begins by ending a running one. A first
        // timer other than 0 is its sign that frames are timed.
        glBeginQuery(TIME_ELAPSED, timers_[frame_slot()]);
    }
    // For draws that take no corners from buffers; no attribute array is enabled in it.
    glGenVertexArrays(1, &no_vertices_);
    // What a mesh lacks reads as 1.
    for (int location = 0; location < number_of(GL_MAX_VERTEX_ATTRIBS); ++location)
        glVertexAttrib4f(static_cast<GLuint>(location), 1, 1, 1, 1);
    // Rows follow each other without gaps. The default of 4 would have each begin at a multiple of
    // four bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

GlesGpu::~GlesGpu() {
    while (!vertices_.empty()) drop_vertices(vertices_.begin()->first);
    glDeleteVertexArrays(1, &no_vertices_);
    // Names that are 0 are ignored.
    glDeleteQueries(FRAME_SLOTS, timers_.data());
}

// --- objects ---

std::uint32_t GlesGpu::create(const TextureForm& form) {
    const PixelKind kind = kind_of(form.format);
    GLuint name = 0;
    // No program can sample a render buffer; its pixels reach a texture by a blit such as the one
    // in `copy`.
    if (form.samples > 1) {
        glGenRenderbuffers(1, &name);
        glBindRenderbuffer(GL_RENDERBUFFER, name);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, form.samples, kind.internal, form.size.x,
                                         form.size.y);
        return name;
    }
    glGenTextures(1, &name);
    edit_texture(name);
    const bool mipmaps = form.sampling == Sampling::mipmaps;
    const auto edge = static_cast<unsigned>(std::max(form.size.x, form.size.y));
    // The storage is fixed from here on, including the whole chain of mipmaps: an edge of 1024 has
    // a bit width of 11, for the levels from 1024 down to 1.
    glTexStorage2D(GL_TEXTURE_2D, mipmaps ? std::bit_width(edge) : 1, kind.internal, form.size.x,
                   form.size.y);
    const GLint smooth = form.sampling == Sampling::nearest ? GL_NEAREST : GL_LINEAR;
    // Clamping keeps smooth sampling at a border from mixing in the opposite edge.
    const GLint edges = mipmaps ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    mipmaps ? GL_LINEAR_MIPMAP_LINEAR : smooth);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edges);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edges);
    // Reading then compares a reference with the stored depth and gives a result from 0 to 1, as
    // `sampler2DShadow` expects.
    if (form.format == PixelFormat::shadow)
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    return name;
}

std::uint32_t GlesGpu::create_buffer(std::size_t size) {
    GLuint name = 0;
    glGenBuffers(1, &name);
    // No draw uses this binding point, so neither the recorded stream nor the index buffer of the
    // bound vertex array is disturbed.
    glBindBuffer(GL_COPY_WRITE_BUFFER, name);
    glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(size), nullptr, GL_DYNAMIC_DRAW);
    return name;
}

std::uint32_t GlesGpu::create_target(const GpuTexture* colour, const GpuTexture* depth) {
    GLuint name = 0;
    glGenFramebuffers(1, &name);
    glBindFramebuffer(GL_FRAMEBUFFER, name);
    const auto attach = [](GLenum place, const GpuTexture* texture) {
        if (!texture) return;
        if (texture->form.samples > 1)
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, texture->name());
        else
            glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, texture->name(), 0);
    };
    attach(GL_COLOR_ATTACHMENT0, colour);
    attach(GL_DEPTH_ATTACHMENT, depth);
    // With depth alone there is no colour to write or read. The framebuffer itself keeps this
    // setting, so once is enough.
    if (!colour) {
        constexpr GLenum NOTHING = GL_NONE;
        glDrawBuffers(1, &NOTHING);
        glReadBuffer(GL_NONE);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        log::error("[render] the driver refuses a target of {} x {}",
                   (colour ? colour : depth)->form.size.x, (colour ? colour : depth)->form.size.y);
    return name;
}

// Only starts the build. `is_built` tells whether it is done, and `finish` has to connect textures
// and blocks before the first draw.
std::uint32_t GlesGpu::create_program(const ProgramText& text) {
    const GLuint program = glCreateProgram();
    for (const GLuint stage :
         {compile(GL_VERTEX_SHADER, text.vertex), compile(GL_FRAGMENT_SHADER, text.fragment)}) {
        glAttachShader(program, stage);
        glDeleteShader(stage);  // with the program
    }
    // Has to be set before linking, so that `stored_form` can fetch the result.
    glProgramParameteri(program, GL_PROGRAM_BINARY_RETRIEVABLE_HINT, GL_TRUE);
    glLinkProgram(program);
    return program;
}

// The stored form begins with the number of its format.
std::uint32_t GlesGpu::create_program(ByteView stored) {
    GLenum format = 0;
    if (stored.size() <= sizeof format) return 0;
    std::memcpy(&format, stored.data(), sizeof format);
    const ByteView code = stored.subspan(sizeof format);
    const GLuint program = glCreateProgram();
    glProgramBinary(program, format, code.data(), static_cast<GLsizei>(code.size()));
    GLint good = 0;
    // A driver may refuse a binary that another version of it made, so failure is ordinary here
    // and gives 0, as does a form that is too short.
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    if (good) return program;
    glDeleteProgram(program);
    return 0;
}

Bytes GlesGpu::stored_form(const GpuProgram& program) {
    GLint size = 0;
    glGetProgramiv(program.name(), GL_PROGRAM_BINARY_LENGTH, &size);
    if (size <= 0) return {};
    GLenum format = 0;
    Bytes stored(sizeof format + size);
    // The code goes behind the four bytes of the format, where `create_program` looks for it.
    glGetProgramBinary(program.name(), size, nullptr, &format, &stored[sizeof format]);
    std::memcpy(stored.data(), &format, sizeof format);
    return stored;
}

bool GlesGpu::is_built(const GpuProgram& program) {
    // Without the extension there is no way to ask without waiting, so the wait falls to `finish`.
    if (!builds_in_background_) return true;
    GLint done = 0;
    glGetProgramiv(program.name(), COMPLETION_STATUS, &done);
    return done != 0;
}

// Returns an empty string on success, else the driver's complaint. Asking for the link status
// waits for a build that is still running.
std::string GlesGpu::finish(const GpuProgram& program, const ProgramText& text) {
    GLint good = 0;
    glGetProgramiv(program.name(), GL_LINK_STATUS, &good);
    if (!good) return complaint_about(program.name());
    // glUniform1i writes to the program in use, so this one becomes current, and the record has to
    // say so for the next `submit`.
    const GLuint name = in_use_.program = program.name();
    glUseProgram(name);
    // A name's position in the list is its texture unit, matching the order in `DrawCall`. A name
    // that the linker dropped has location -1, which is ignored.
    for (std::size_t unit = 0; unit < text.textures.size(); ++unit)
        glUniform1i(glGetUniformLocation(name, text.textures[unit].c_str()),
                    static_cast<GLint>(unit));
    for (std::size_t i = 0; i < text.blocks.size(); ++i) {
        const GLuint block = glGetUniformBlockIndex(name, text.blocks[i].c_str());
        if (block != GL_INVALID_INDEX) glUniformBlockBinding(name, block, static_cast<GLuint>(i));
    }
    return {};
}

void GlesGpu::destroy(GpuObject::Kind kind, std::uint32_t name) {
    switch (kind) {
        case GpuObject::Kind::texture:
            glDeleteTextures(1, &name);
            break;
        case GpuObject::Kind::render_buffer:
            glDeleteRenderbuffers(1, &name);
            break;
        case GpuObject::Kind::buffer:
            // The driver may give the name to a new buffer, which would otherwise find the vertex
            // arrays of the old one.
            drop_vertices(name);
            glDeleteBuffers(1, &name);
            break;
        case GpuObject::Kind::target:
            glDeleteFramebuffers(1, &name);
            break;
        case GpuObject::Kind::program:
            glDeleteProgram(name);
            break;
    }
    // A freed name can come back for a new object. With an old record, that object would pass for
    // bound already.
    in_use_ = {};
}

// --- uploads ---

void GlesGpu::upload(const GpuTexture& texture, int mipmap, glm::ivec2 at, glm::ivec2 size,
                     ByteView pixels) {
    const PixelKind kind = kind_of(texture.form.format);
    edit_texture(texture.name());
    if (texture.form.format == PixelFormat::blocks)
        glCompressedTexSubImage2D(GL_TEXTURE_2D, mipmap, at.x, at.y, size.x, size.y, kind.format,
                                  static_cast<GLsizei>(pixels.size()), pixels.data());
    else
        glTexSubImage2D(GL_TEXTURE_2D, mipmap, at.x, at.y, size.x, size.y, kind.format, kind.type,
                        pixels.data());
}

void GlesGpu::fill_mipmaps(const GpuTexture& texture) {
    edit_texture(texture.name());
    glGenerateMipmap(GL_TEXTURE_2D);
}

void GlesGpu::upload(const GpuBuffer& buffer, std::size_t offset, ByteView data, bool unused) {
    const auto start = static_cast<GLintptr>(offset);
    const auto size = static_cast<GLsizeiptr>(data.size());
    drop_vertices(buffer.name());  // a mesh that is written anew may have another form
    glBindBuffer(GL_COPY_WRITE_BUFFER, buffer.name());
    // `unused` is a promise that the card no longer reads this range: the driver neither waits nor
    // keeps the old bytes.
    void* place = unused ? glMapBufferRange(GL_COPY_WRITE_BUFFER, start, size,
                                            GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT |
                                                GL_MAP_UNSYNCHRONIZED_BIT)
                         : nullptr;
    if (place) {
        std::memcpy(place, data.data(), data.size());
        // Unmapping returns false if the contents were lost meanwhile. The plain upload below then
        // writes them again, as it does when mapping failed.
        if (glUnmapBuffer(GL_COPY_WRITE_BUFFER)) return;
    }
    glBufferSubData(GL_COPY_WRITE_BUFFER, start, size, data.data());
}

// --- drawing ---

void GlesGpu::turn(int handed_over, int next) {
    if (timers_[0]) glEndQuery(TIME_ELAPSED);  // before the fence: its result is there with that
    // Passes once the card has done everything asked of it so far; only then may this slot's data
    // be overwritten.
    fences_[handed_over] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // There is no fence yet when a slot is used for the first time.
    if (GLsync& fence = fences_[next]) {
        constexpr GLuint64 MOST_WAIT = 1'000'000'000;  // ns; a lost device must not hang the client
        glClientWaitSync(fence, GL_SYNC_FLUSH_COMMANDS_BIT, MOST_WAIT);
        glDeleteSync(fence);
        fence = nullptr;
        GLuint ns = 0;
        if (timers_[0]) glGetQueryObjectuiv(timers_[next], GL_QUERY_RESULT, &ns);
        // 16'700'000 ns become 16.7 ms; 32 bits reach to about 4.29 seconds. Without timers the
        // value is 0.
        if (ns != ~0u) frame_ms_ = ns / 1e6;  // that one is too long to be told
    }
    if (timers_[0]) glBeginQuery(TIME_ELAPSED, timers_[next]);
}

void GlesGpu::begin_pass(const GpuTarget& target, const std::optional<Colour>& clear) {
    glBindFramebuffer(GL_FRAMEBUFFER, target.name());
    glViewport(0, 0, target.size.x, target.size.y);
    // Without a clear colour the old contents, depth included, become undefined, which spares
    // tiled cards loading them. The pass then has to draw every pixel that counts.
    if (!clear) {
        constexpr std::array<GLenum, 2> PARTS{GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
        glInvalidateFramebuffer(GL_FRAMEBUFFER, PARTS.size(), PARTS.data());
        return;
    }
    // glClear obeys the write masks, so depth writing must be on. Going through `use_state` keeps
    // the record true.
    use_state({.depth_write = true});
    glClearColor(clear->r, clear->g, clear->b, clear->a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

// Spares tiled cards storing the depth. The target must still be bound, and no later draw may test
// against that depth.
void GlesGpu::drop_depth() {
    constexpr GLenum PART = GL_DEPTH_ATTACHMENT;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &PART);
}

void GlesGpu::copy(const GpuTarget& from, const GpuTarget& to) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.name());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.name());
    // A multisampled source is resolved here, for which OpenGL ES demands equal sizes; a plain one
    // may be stretched.
    glBlitFramebuffer(0, 0, from.size.x, from.size.y, 0, 0, to.size.x, to.size.y,
                      GL_COLOR_BUFFER_BIT, from.size == to.size ? GL_NEAREST : GL_LINEAR);
}

Bytes GlesGpu::read(const GpuTarget& target) {
    // Starting with size_t keeps the product from being computed as int. 1920 x 1080 pixels take
    // 8'294'400 bytes.
    Bytes pixels(std::size_t{4} * target.size.x * target.size.y);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, target.name());
    glReadPixels(0, 0, target.size.x, target.size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

void GlesGpu::submit(const DrawCall& call) {
    if (std::exchange(in_use_.program, call.program->name()) != call.program->name())
        glUseProgram(call.program->name());
    use_state(call.state);
    for (std::size_t unit = 0; unit < call.textures.size(); ++unit)
        if (call.textures[unit]) use_texture(static_cast<int>(unit), call.textures[unit]->name());
    for (std::size_t i = 0; i < call.blocks.size(); ++i)
        use_block(static_cast<int>(i), call.blocks[i]);
    use_vertices(call);

    const GLenum mode = mode_of(call.primitive);
    if (call.indices) {
        // With an index buffer bound this is no address but an offset in bytes: index 300 lies at
        // 1200.
        const auto* start = reinterpret_cast<const void*>(sizeof(std::uint32_t) * call.first);
        glDrawElementsInstanced(mode, call.count, GL_UNSIGNED_INT, start, call.instances);
    } else {
        glDrawArraysInstanced(mode, call.first, call.count, call.instances);
    }
    // Software works on the corners in this thread and on the pixels beside it, but begins with
    // these only when a picture is complete or somebody asks.
    constexpr int PORTION = 60'000;
    // 36 indices in 2000 instances count as 72'000, so that one call is already enough for a
    // flush.
    if (is_software_ && (kept_back_ += call.count * call.instances) > PORTION) {
        glFlush();
        kept_back_ = 0;
    }
}

void GlesGpu::activate(int unit) {
    if (std::exchange(unit_, unit) != unit) glActiveTexture(GL_TEXTURE0 + unit);
}

// Edits go to the texture of the active unit. `use_texture` returns early for one that is bound
// already, without activating its unit, so that has to happen first.
void GlesGpu::edit_texture(GLuint name) {
    activate(0);
    use_texture(0, name);
}

void GlesGpu::use_texture(int unit, GLuint name) {
    if (std::exchange(in_use_.textures[unit], name) == name) return;
    activate(unit);
    glBindTexture(GL_TEXTURE_2D, name);
}

void GlesGpu::use_block(int place, const BufferPart& block) {
    // Offset and size count as well, since blocks in the same buffer differ only there.
    const Block wanted{block.buffer->name(), block.offset, block.size};
    if (std::exchange(in_use_.blocks[place], wanted) == wanted) return;
    glBindBufferRange(GL_UNIFORM_BUFFER, static_cast<GLuint>(place), wanted.buffer,
                      static_cast<GLintptr>(block.offset), static_cast<GLsizeiptr>(block.size));
}

void GlesGpu::use_state(const DrawState& state) {
    if (state == state_) return;
    state_ = state;
    set_switch(GL_BLEND, state.blend != Blend::off);
    switch (state.blend) {
        case Blend::off:
            break;
        case Blend::mix:
            // Colour is weighted by the source's alpha, but alpha itself is not: 0.5 over 0.5
            // gives 0.5 + 0.5 * 0.5 = 0.75, where the colour's factors would give 0.5.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                                GL_ONE_MINUS_SRC_ALPHA);
            break;
        case Blend::premul:
            // The colour has been multiplied by its alpha already.
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case Blend::add:
            // The factors 0 and 1 leave the target's alpha as it is, also for `multiply`.
            glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
            break;
        case Blend::multiply:
            // Adds up to twice the product of both colours: 0.5 leaves the target unchanged, 1
            // doubles it.
            glBlendFuncSeparate(GL_DST_COLOR, GL_SRC_COLOR, GL_ZERO, GL_ONE);
            break;
    }
    // OpenGL writes no depth while the test is off, so writing alone needs it too, with a
    // comparison that lets everything pass.
    set_switch(GL_DEPTH_TEST, state.depth_test || state.depth_write);
    glDepthFunc(state.depth_test ? GL_LEQUAL : GL_ALWAYS);
    glDepthMask(state.depth_write);
    const GLboolean colour = state.colour_write;
    glColorMask(colour, colour, colour, colour);
    set_switch(GL_CULL_FACE, state.one_sided);
    // Mirroring reverses the order in which corners appear, so front faces then run clockwise.
    glFrontFace(state.mirrored ? GL_CW : GL_CCW);
}

// The last stream is that of the instances; the others are one mesh, in the buffer of its indices.
void GlesGpu::use_vertices(const DrawCall& call) {
    const auto use = [this](GLuint name) {
        if (std::exchange(in_use_.vertices, name) != name) glBindVertexArray(name);
    };
    if (call.streams.empty()) {
        use(no_vertices_);
        // The index buffer belongs to the vertex array, and this one is shared by all such draws,
        // so it is bound anew each time.
        if (call.indices) glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, call.indices->name());
        return;
    }
    const VertexStream& instances = call.streams.back();
    auto& known = vertices_[call.indices->name()];
    // One index buffer may need several arrays: positions can start elsewhere, or the instances
    // can have another number of attributes.
    const auto found = std::ranges::find_if(known, [&](const Vertices& vertices) {
        return vertices.positions_at == call.streams[0].offset &&
               vertices.per_instance == instances.attributes.size();
    });
    if (found != known.end()) {
        use(found->name);
    } else {
        GLuint name = 0;
        glGenVertexArrays(1, &name);
        use(name);
        known.push_back({name, call.streams[0].offset, instances.attributes.size()});
        describe(call);
    }
    // Instances may lie elsewhere at each draw, so their pointers are set even in a known array;
    // those of the mesh stay as described.
    point_at(instances);
}

// Fills the vertex array that was bound just before. It stores all of this, so later draws only
// bind it.
void GlesGpu::describe(const DrawCall& call) {
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, call.indices->name());
    for (const VertexStream& stream : call.streams) {
        point_at(stream);
        for (const VertexAttribute& attribute : stream.attributes) {
            glEnableVertexAttribArray(attribute.location);
            // 1 moves on once per instance, 0 once per corner.
            glVertexAttribDivisor(attribute.location, stream.per_instance ? 1 : 0);
        }
    }
}

void GlesGpu::drop_vertices(GLuint buffer) {
    const auto found = vertices_.find(buffer);
    if (found == vertices_.end()) return;
    for (const Vertices& vertices : found->second) glDeleteVertexArrays(1, &vertices.name);
    vertices_.erase(found);
    // Deleting the bound array leaves 0 bound. If another one was bound, this costs just one more
    // bind, as `use` is never asked for 0.
    in_use_.vertices = 0;
}

void GlesGpu::point_at(const VertexStream& stream) {
    const GLuint buffer = stream.buffer->name();
    // Each pointer takes the buffer bound at the time of its call. This binding is not part of the
    // vertex array, so its record stays valid when the array changes.
    if (std::exchange(in_use_.stream, buffer) != buffer) glBindBuffer(GL_ARRAY_BUFFER, buffer);
    for (const VertexAttribute& attribute : stream.attributes) {
        const AttributeKind kind = kind_of(attribute.type);
        const auto* start = reinterpret_cast<const void*>(stream.offset + attribute.offset);
        glVertexAttribPointer(attribute.location, attribute.components, kind.type, kind.shares,
                              attribute.stride, start);
    }
}

}  // namespace kv
