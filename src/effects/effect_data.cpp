/*
 * Reads effect records into emitters and moving meshes and refuses those it cannot use. The
 * overloads of `take` turn one value into one type and say whether it was usable, the larger ones
 * built from the smaller; `Keys` runs them over a record and gathers the verdict. Both `parse`
 * functions check that verdict before they derive anything from what was read, so their later
 * lines may rely on it. A separate test tells whether the textures of the loaded materials have
 * come.
 */
#include "effects/effect_data.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/render/material.h"

namespace kv {
namespace {

constexpr double MOST = 1e6;  // of any number that makes sense here

// A value that is no number becomes NaN, which fails the comparison and is refused along with what
// is too large. `to` is overwritten either way.
bool take(const Value& from, float& to) {
    const double number = from.as_real(NAN);
    to = static_cast<float>(number);
    return std::abs(number) <= MOST;
}
// Fractions are cut towards zero, so 2.9 gives 2.
bool take(const Value& from, int& to) {
    float number;
    const bool good = take(from, number);
    to = good ? static_cast<int>(number) : 0;
    return good;
}
bool take(const Value& from, bool& to) {
    to = from.as_bool();
    return true;
}
bool take(const Value& from, std::string& to) {
    to = from.text();
    return from.is_text();
}
bool take(const Value& from, Vec2& to) { return take(from[0], to.x) && take(from[1], to.y); }
bool take(const Value& from, Vec3& to) {
    return take(from[0], to.x) && take(from[1], to.y) && take(from[2], to.z);
}
bool take(const Value& from, Range& to) {
    const bool good = take(from[0], to.from) && take(from[1], to.to);
    if (to.from > to.to) std::swap(to.from, to.to);  // some are written backwards
    return good;
}
bool take(const Value& from, Range3& to) {
    return take(from[0], to.x) && take(from[1], to.y) && take(from[2], to.z);
}
// An age, then up to four parts of the value. Missing parts stay 1: [0.5, 1, 0, 0] gives 1, 0, 0,
// 1 at age 0.5. An age alone is refused.
bool take(const Value& from, LifeCurve::Point& to) {
    for (std::size_t i = 1; i < std::min<std::size_t>(from.list().size(), 5); ++i)
        if (!take(from[i], to.value[static_cast<int>(i) - 1])) return false;
    return from.list().size() > 1 && take(from[0], to.age);
}
bool take(const Value& from, EmitterData::EndPoint& to) {
    return take(from[0], to.at) && take(from[1], to.weight);
}
bool take(const Value& from, FxBlend& to) {
    to = fx_blend(from.text());
    return from.is_text();
}
// A number without a name passes, too, as long as it fits a byte. `FxBlend` has an overload of its
// own and is read by name.
template <class E>
requires std::is_enum_v<E>
bool take(const Value& from, E& to) {
    int number;
    const bool good = take(from, number) && number >= 0 && number < 256;
    to = static_cast<E>(number);
    return good;
}

template <class T>
bool take(const Value& from, std::optional<T>& to) {
    return take(from, to.emplace());
}
template <class T>
bool take(const Value& from, std::vector<T>& to) {
    return from.is_list() && std::ranges::all_of(from.list(), [&](const Value& item) {
               return take(item, to.emplace_back());
           });
}
// `LifeCurve::at` takes the first point at or past an age, so points out of order would give wrong
// values.
bool take(const Value& from, LifeCurve& to) {
    return take(from, to.points) &&
           std::ranges::is_sorted(to.points, {}, [](const auto& p) { return p.age; });
}

// Reads the entries of one record and remembers whether all were good.
class Keys {
public:
    explicit Keys(const Value& record) : record_(record) {}

    // An absent entry keeps the default in `to`, while one that is there but unusable spoils the
    // record. `take` stands before `good_` so that it runs even after a failure.
    template <class T>
    Keys& may(std::string_view key, T& to) {
        const Value& value = record_[key];
        if (!value.is_null()) good_ = take(value, to) && good_;
        return *this;
    }
    template <class T>
    Keys& must(std::string_view key, T& to) {
        good_ = take(record_[key], to) && good_;
        return *this;
    }
    bool good() const { return good_; }

private:
    const Value& record_;
    bool good_ = true;
};

// Whole numbers from 1 to 64 each way, so `frame_count` is at least 1 and the clamp of `sub_start`
// has a valid range.
bool is_grid(Vec2 grid) {
    constexpr float MOST_CELLS = 64;
    return grid == glm::floor(grid) && std::min(grid.x, grid.y) >= 1 &&
           std::max(grid.x, grid.y) <= MOST_CELLS;
}

std::optional<EmitterData::Type> type_of(const std::string& name) {
    constexpr std::array<std::string_view, 4> TYPES{"sprite", "mesh", "vmesh", "beam"};
    const auto found = std::ranges::find(TYPES, name);
    if (found == TYPES.end()) return std::nullopt;
    return static_cast<EmitterData::Type>(found - TYPES.begin());
}

}  // namespace

// The names stand in the order of the enum, as the place found is cast to it: `mul` is third in
// both and becomes 2.
FxBlend fx_blend(std::string_view name) {
    constexpr std::array<std::string_view, 6> NAMES{"add", "mix", "mul", "sub", "premul", "scr"};
    const auto found = std::ranges::find(NAMES, name);
    return found == NAMES.end() ? FxBlend::mix : static_cast<FxBlend>(found - NAMES.begin());
}

std::optional<EmitterData> EmitterData::parse(const Value& value) {
    EmitterData e;
    const auto type = type_of(value["type"].text());
    if (!type) return std::nullopt;
    e.type = *type;
    Keys keys(value);
    if (e.type == mesh) {
        keys.must("mesh", e.mesh_path).may("blend", e.blend);
    } else if (e.type == vmesh) {
        keys.must("vmesh", e.vmesh_path).may("blend", e.blend);
    } else {
        keys.must("tex", e.tex).must("blend", e.blend);
    }
    int coords = 1;
    Range3 vel_loss;
    Vec2 anim{0};
    // Not the default of 1: 0 marks an absent entry, which later becomes the full count of
    // pictures.
    e.sub_end = 0;
    keys.may("mesh_blend", e.mesh_blend).may("two_sided", e.two_sided).may("coords", coords);
    keys.may("sub", e.sub).may("sub_start", e.sub_start).may("sub_end", e.sub_end);
    keys.may("sub_rand", e.sub_rand).may("sub_blend", e.sub_blend).may("tex_anim", anim);
    keys.may("opacity", e.opacity).may("fade_in", e.fade_in).may("fade_out", e.fade_out);
    keys.must("color_mult", e.color_mult).may("color_scale", e.color_scale);
    keys.may("color_rep", e.color_scale.repeats).may("particle_color", e.particle_color);

    keys.may("max", e.max).may("src", e.src).may("delay", e.delay).must("life", e.life);
    keys.may("itime", e.itime).may("warm", e.warm).may("auto", e.auto_rate);
    keys.may("respawn", e.respawn).may("ipps", e.ipps).may("pps", e.pps);

    keys.must("loc_off", e.loc_off).must("loc_box", e.loc_box).may("shape", e.shape);
    // `shape` must be read by now, as it decides which entries are needed.
    if (e.shape == ball) keys.must("sphere", e.sphere);
    if (e.shape == polar_shape) keys.must("polar", e.polar);
    keys.may("add_loc_from", e.add_loc_from).may("add_vel_from", e.add_vel_from);

    keys.must("vel", e.vel).may("vel_dir", e.vel_dir).may("acc", e.acc).may("vel_loss", vel_loss);
    // An empty list means no limit; `may` would find it present and refuse the record.
    if (!value["max_vel"].list().empty()) keys.may("max_vel", e.max_vel);
    keys.may("vel_scale", e.vel_scale).may("vel_scale_rep", e.vel_scale.repeats);
    keys.may("rev", e.rev).may("rev_center", e.rev_center);
    keys.may("rev_scale", e.rev_scale).may("rev_scale_rep", e.rev_scale.repeats);

    keys.must("size", e.size).may("uniform", e.uniform);
    keys.may("size_scale", e.size_scale).may("size_rep", e.size_scale.repeats);
    keys.may("spin", e.spin).may("spin_ccw", e.spin_ccw);
    if (e.spin) keys.must("spin_start", e.spin_start).must("spin_rate", e.spin_rate);
    keys.may("dir_as", e.dir_as).may("normal", e.normal);

    keys.may("end_by", e.end_by).may("beam_dist", e.beam_dist).may("end_pts", e.end_pts);
    keys.may("lf_noise", e.lf_noise).may("lf_pts", e.lf_pts).may("hf_noise", e.hf_noise);
    keys.may("hf_pts", e.hf_pts).may("noise_end", e.noise_end).may("u_scale", e.u_scale);

    // Set after `sub` is read and before its own entry, so that an absent `tex_grid` follows
    // `sub`.
    e.tex_grid = e.sub;
    keys.may("tex_grid", e.tex_grid);
    if (!keys.good() || !is_grid(e.sub) || !is_grid(e.tex_grid)) return std::nullopt;

    e.world = coords == 0;
    e.max = std::clamp(e.max, 1, MOST_PARTICLES);
    e.anim_frames = std::max(0, static_cast<int>(anim.x));
    e.anim_fps = anim.y;
    // In a grid of 4 by 4 a start of 20 becomes 15, and an end at or before the start becomes 16.
    e.sub_start = std::clamp(e.sub_start, 0, e.frame_count() - 1);
    if (e.sub_end <= e.sub_start) e.sub_end = e.frame_count();
    // A loss from 1 to 3 becomes a fixed drag of 2.
    if (vel_loss.x.to != 0 || vel_loss.y.to != 0 || vel_loss.z.to != 0) e.drag = vel_loss.mean();
    e.lf_pts = std::clamp(e.lf_pts, 1, MOST_SEGMENTS);
    e.hf_pts = std::clamp(e.hf_pts, 1, MOST_SEGMENTS);
    return e;
}

// `hf_noise` wins when both are set; a beam with neither is one straight piece.
int EmitterData::segments() const {
    if (type != beam) return 1;
    return !hf_noise.is_zero() ? hf_pts : !lf_noise.is_zero() ? lf_pts : 1;
}

// A texture of size 0 has not arrived yet; null textures and values of other kinds hold nothing
// up.
bool EffectData::has_pictures() const {
    const auto complete = [](const MaterialPtr& material) {
        return !material || std::ranges::none_of(material->values(), [](const auto& value) {
            const auto* texture = std::get_if<TexturePtr>(&value);
            return texture && *texture && (*texture)->size() == Vec2(0);
        });
    };
    return std::ranges::all_of(emitters, [&](const EmitterData& emitter) {
        return emitter.material ? complete(emitter.material)
                                : std::ranges::all_of(emitter.meshes.front()->surfaces(), complete,
                                                      &Mesh::Surface::material);
    });
}

std::optional<VmeshData> VmeshData::parse(const Value& value) {
    constexpr int MOST_CORNERS = 65'536, MOST_FRAMES = 1024;
    int frames = 0, count = 0;
    std::vector<float> places, coordinates;
    Keys keys(value);
    keys.must("frames", frames).must("count", count).must("pos", places).must("uv", coordinates);
    // `pos` is one flat list: 2 frames of 4 corners need 24 numbers, and `uv`, shared by the
    // frames, needs 8. Surplus numbers are ignored.
    if (!keys.good() || frames < 1 || frames > MOST_FRAMES || count < 1 || count > MOST_CORNERS ||
        std::ssize(places) < std::int64_t{3} * frames * count ||
        std::ssize(coordinates) < 2 * count)
        return std::nullopt;
    VmeshData mesh;
    const float* place = places.data();
    for (int frame = 0; frame < frames; ++frame) {
        auto& corners = mesh.frames.emplace_back();
        for (int i = 0; i < count; ++i, place += 3)
            corners.push_back({place[0], place[1], place[2]});
    }
    for (int i = 0; i < count; ++i)
        mesh.coordinates.push_back({coordinates[2 * i], coordinates[2 * i + 1]});
    for (const Value& entry : value["surfaces"].list()) {
        Surface surface{entry["tex"].text(), fx_blend(entry["blend"].text()), {}};
        const auto& indices = entry["idx"].list();
        // An index that is no number becomes -1 and, unsigned, 4294967295, so the range check
        // below throws it out.
        for (const Value& index : indices)
            surface.indices.push_back(static_cast<std::uint32_t>(index.as_int(-1)));
        const bool good = indices.size() % 3 == 0 &&
                          std::ranges::all_of(surface.indices, [&](std::uint32_t index) {
                              return index < static_cast<std::uint32_t>(count);
                          });
        // A bad surface is left out and the others stay, so a mesh may come back with none.
        if (good && !indices.empty()) mesh.surfaces.push_back(std::move(surface));
    }
    return mesh;
}

}  // namespace kv
