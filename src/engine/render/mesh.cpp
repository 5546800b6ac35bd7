/*
 * Packs the arrays of a mesh into one run of bytes, with attributes that tell where each array
 * starts, and hands it to the card at the first `upload`. `make` and `rewrite` pack one set of
 * positions, `frames` packs many; all check the data before they change anything. `describe` notes
 * bounds and index ranges, in the same surface order as `pack` writes the indices. Meshes from
 * `frames` share one `Arrays` and differ in bounds and in where their positions start.
 */
#include "engine/render/mesh.h"

#include <algorithm>
#include <cstring>
#include <glm/gtc/packing.hpp>

#include "engine/render/surface_shader.h"

namespace kv {
namespace {

using namespace surface_shader;
using Type = VertexAttribute::Type;

// Joints and weights must also match each other: one without the other is refused.
bool is_sound(const MeshData& data) {
    const std::size_t count = data.positions.size();
    const auto fits = [count](const auto& array) { return array.empty() || array.size() == count; };
    return fits(data.normals) && fits(data.coordinates) && fits(data.colours) &&
           fits(data.joints) && data.joints.size() == data.weights.size() &&
           std::ranges::all_of(data.surfaces, [count](const MeshData::Surface& surface) {
               return std::ranges::all_of(surface.indices,
                                          [count](std::uint32_t i) { return i < count; });
           });
}

template <class T, class Pack>
void append(Bytes& out, std::span<const T> values, Pack pack) {
    using Packed = decltype(pack(values[0]));
    // The bytes grow once, then each value is copied to its place: three Vec3 add 36 bytes.
    std::size_t at = out.size();
    out.resize(at + values.size() * sizeof(Packed));
    for (const T& value : values) {
        const Packed packed = pack(value);
        std::memcpy(&out[at], &packed, sizeof packed);
        at += sizeof packed;
    }
}

}  // namespace

// Needs at least one frame. Only the first gets an attribute; the others lie right behind it, so a
// frame is reached by moving the start of the position stream.
std::shared_ptr<Mesh::Arrays> Mesh::pack(const MeshData& data,
                                         std::span<const std::vector<Vec3>> frames) {
    const auto arrays = std::make_shared<Arrays>();
    Bytes& out = arrays->waiting;
    const auto add = [&](Location location, std::uint8_t components, Type type, const auto& values,
                         auto pack) {
        if (values.empty()) return;
        // The offset is the present size, so this has to come before `append`.
        arrays->attributes.push_back({location, components, type, sizeof(pack(values[0])),
                                      static_cast<std::uint32_t>(out.size())});
        arrays->locations |= 1u << location;
        append(out, std::span(values), pack);
    };
    const auto same = [](const auto& value) { return value; };

    // Positions go first because `streams` splits off attribute 0 as the position.
    add(POSITION, 3, Type::floats, frames.front(), same);
    for (const auto& frame : frames.subspan(1)) append(out, std::span(frame), same);
    add(NORMAL, 4, Type::direction, data.normals,
        [](Vec3 v) { return glm::packSnorm3x10_1x2(Vec4(v, 0)); });
    add(COORDINATES, 2, Type::floats, data.coordinates, same);
    add(COLOUR, 4, Type::byte_shares, data.colours, same);
    add(JOINTS, 4, Type::bytes, data.joints, same);
    add(WEIGHTS, 4, Type::short_shares, data.weights, [](Vec4 v) { return glm::packUnorm4x16(v); });

    // Counted in indices from the start of the buffer, not in bytes: 3 corners with only positions
    // and normals take 36 + 12 = 48 bytes, so the indices start at 12.
    arrays->first_index = static_cast<int>(out.size() / sizeof(std::uint32_t));
    for (const auto& surface : data.surfaces) append(out, std::span(surface.indices), same);
    return arrays;
}

std::shared_ptr<Mesh> Mesh::make(MeshData data, Copy copy) {
    auto mesh = std::make_shared<Mesh>();
    // Before the move below, which empties `data`.
    if (!mesh->rewrite(data)) return nullptr;
    if (copy == Copy::always || !data.joints.empty())
        mesh->copy_ = std::make_shared<MeshData>(std::move(data));
    return mesh;
}

std::vector<std::shared_ptr<Mesh>> Mesh::frames(const MeshData& data,
                                                std::span<const std::vector<Vec3>> positions) {
    const auto fits = [&](const auto& set) { return set.size() == data.positions.size(); };
    if (positions.empty() || !is_sound(data) || !std::ranges::all_of(positions, fits)) return {};
    const auto arrays = pack(data, positions);
    std::vector<std::shared_ptr<Mesh>> frames;
    for (const auto& set : positions) {
        auto& frame = *frames.emplace_back(std::make_shared<Mesh>());
        frame.describe(data, set);
        frame.arrays_ = arrays;
        // The third frame of a mesh with 100 corners starts at 2 * 100 * 12 = 2400 bytes.
        frame.positions_at_ = (frames.size() - 1) * set.size() * sizeof(Vec3);
    }
    return frames;
}

bool Mesh::rewrite(const MeshData& data) {
    if (!is_sound(data)) return false;
    describe(data, data.positions);
    auto arrays = pack(data, {&data.positions, 1});
    // The old buffer is taken over only when no other mesh draws from it; `upload` then reuses it
    // if it is large enough.
    if (arrays_.use_count() == 1) arrays->buffer = std::move(arrays_->buffer);
    arrays_ = std::move(arrays);
    if (copy_) copy_ = std::make_shared<MeshData>(data);
    return true;
}

void Mesh::describe(const MeshData& data, std::span<const Vec3> positions) {
    bounds_ = {};
    for (const Vec3 point : positions) bounds_.add(point);
    surfaces_.clear();
    // Surfaces with 6 and 3 indices start at 0 and 6.
    int first = 0;
    for (const auto& surface : data.surfaces) {
        const int count = static_cast<int>(surface.indices.size());
        surfaces_.push_back({surface.name, surface.material, surface.primitive, first, count});
        first += count;
    }
}

void Mesh::upload(Gpu& gpu) const {
    Bytes& waiting = arrays_->waiting;
    // Empty bytes mean that the card has them, so of meshes that share their arrays only the first
    // one uploads.
    if (waiting.empty()) return;
    if (arrays_->buffer.size < waiting.size()) arrays_->buffer = gpu.make_buffer(waiting.size());
    gpu.write(arrays_->buffer, 0, waiting);
    waiting = {};
}

// Both streams read the same buffer. Only the positions are shifted to the frame; the other
// offsets already count from the start of the buffer.
std::array<VertexStream, 2> Mesh::streams() const {
    const std::span<const VertexAttribute> all = arrays_->attributes;
    return {{{&arrays_->buffer, positions_at_, false, all.first(1)},
             {&arrays_->buffer, 0, false, all.subspan(1)}}};
}

}  // namespace kv
