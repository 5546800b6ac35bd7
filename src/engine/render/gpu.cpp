/*
 * Keeps the books around the driver calls that a subclass makes: it wraps new names in owning
 * objects, adds up their memory and counts draws and uploads. A destroyed object just puts its
 * name in a bin that it shares with the Gpu; begin_frame empties the bin through destroy and takes
 * the same bytes off the total. Until begin_frame runs, dropped objects stay on the card.
 */
#include "engine/render/gpu.h"

namespace kv {
namespace {

std::size_t bytes_of(const TextureForm& form) {
    const auto area = [](glm::ivec2 size) { return std::size_t{1} * size.x * size.y; };
    // A block takes 8 bytes and sizes round up to whole blocks: 5 x 5 pixels need 2 x 2 blocks, 32
    // bytes.
    const std::size_t plain = form.format == PixelFormat::blocks    ? 8 * area((form.size + 3) / 4)
                              : form.format == PixelFormat::numbers ? 16 * area(form.size)
                                                                    : 4 * area(form.size);
    // The smaller levels add about a third: 256 x 256 in rgba8 counts as 349525 bytes, not 262144.
    return form.sampling == Sampling::mipmaps ? plain * 4 / 3 : plain * form.samples;
}

}  // namespace

GpuObject::~GpuObject() {
    // Empty and moved-from objects have no bin, so a name is dropped once.
    if (!bin_) return;
    std::lock_guard lock(bin_->mutex);
    bin_->objects.push_back({kind_, name_, bytes_});
}

template <class T>
T Gpu::own(T object, GpuObject::Kind kind, std::uint32_t name, std::size_t bytes) {
    object.bin_ = bin_;
    object.kind_ = kind;
    object.name_ = name;
    object.bytes_ = bytes;
    memory_ += bytes;
    return object;
}

GpuTexture Gpu::make_texture(const TextureForm& form) {
    const auto kind = form.samples > 1 ? GpuObject::Kind::render_buffer : GpuObject::Kind::texture;
    return own(GpuTexture{{}, form}, kind, create(form), bytes_of(form));
}

GpuBuffer Gpu::make_buffer(std::size_t size) {
    return own(GpuBuffer{{}, size}, GpuObject::Kind::buffer, create_buffer(size), size);
}

GpuTarget Gpu::make_target(const GpuTexture* colour, const GpuTexture* depth) {
    return own(GpuTarget{{}, (colour ? colour : depth)->form.size}, GpuObject::Kind::target,
               create_target(colour, depth));
}

GpuProgram Gpu::start_program(const ProgramText& text) {
    ++programs_;
    ++programs_from_text_;
    return own(GpuProgram{}, GpuObject::Kind::program, create_program(text));
}

GpuProgram Gpu::load_program(ByteView stored) {
    const std::uint32_t name = stored.empty() ? 0 : create_program(stored);
    // A refused form gives an empty program, which tests as false and isn't counted.
    if (name == 0) return {};
    ++programs_;
    return own(GpuProgram{}, GpuObject::Kind::program, name);
}

void Gpu::count_upload(std::size_t bytes) {
    ++counts_.uploads;
    counts_.uploaded_bytes += static_cast<std::int64_t>(bytes);
}

void Gpu::write(const GpuTexture& texture, glm::ivec2 at, glm::ivec2 size, const void* pixels,
                int mipmap) {
    // This form has neither mipmaps nor extra samples, so the result is the exact size of the part
    // being written.
    const std::size_t bytes = bytes_of({size, texture.form.format});
    count_upload(bytes);
    upload(texture, mipmap, at, size, {static_cast<const std::uint8_t*>(pixels), bytes});
}

void Gpu::write(const GpuBuffer& buffer, std::size_t offset, ByteView data) {
    count_upload(data.size());
    upload(buffer, offset, data, false);
}

void Gpu::write_unused(const GpuBuffer& buffer, std::size_t offset, ByteView data) {
    count_upload(data.size());
    upload(buffer, offset, data, true);
}

void Gpu::begin_frame() {
    last_counts_ = std::exchange(counts_, {});
    const int next = (slot_ + 1) % FRAME_SLOTS;
    turn(slot_, next);
    slot_ = next;

    std::vector<GpuObject::Dropped> dropped;
    {
        // The list is taken under the lock but destroyed outside it, so threads that drop objects
        // don't wait for the driver.
        std::lock_guard lock(bin_->mutex);
        dropped.swap(bin_->objects);
    }
    for (const auto& object : dropped) {
        destroy(object.kind, object.name);
        memory_ -= object.bytes;
    }
}

void Gpu::draw(const DrawCall& call) {
    ++counts_.draws;
    // 100 corners in 2 instances count as 33 * 2 = 66 triangles.
    if (call.primitive == Primitive::triangles)
        counts_.triangles += static_cast<std::int64_t>(call.count) / 3 * call.instances;
    submit(call);
}

}  // namespace kv
