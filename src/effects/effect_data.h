#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "effects/curves.h"
#include "engine/base/value.h"
#include "engine/render/mesh.h"

namespace kv {

// How particles mix with what is behind them.
enum class FxBlend : std::uint8_t { add, mix, mul, sub, premul, scr };
FxBlend fx_blend(std::string_view name);  // unknown ones are `mix`

// What an effect file says of one source of particles. In scene units, seconds and turns. Moves,
// sizes and places grow with the scale of the effect.
struct EmitterData {
    enum Type : std::uint8_t { sprite, mesh, vmesh, beam } type = sprite;

    // --- looks ---

    std::string tex, mesh_path, vmesh_path;  // below the folder of effects
    std::optional<FxBlend> blend;
    bool mesh_blend = true;  // of a vmesh: its surfaces have their own
    bool two_sided = true;
    Vec2 sub{1, 1}, tex_grid{1, 1};  // columns and rows of pictures; the second for the shader
    int sub_start = 0, sub_end = 1;  // the pictures that are shown, without the last
    bool sub_rand = false, sub_blend = false;
    int anim_frames = 0;  // above 0: all particles show the same, by the time
    float anim_fps = 0;
    float opacity = 1, fade_in = -1, fade_out = -1;  // ages
    Range3 color_mult;
    LifeCurve color_scale;
    bool particle_color = false;  // of meshes: the curve's alpha counts

    // What it is drawn with, once its files are read. A vmesh has a mesh for each frame.
    std::vector<MeshPtr> meshes;
    MaterialPtr material;  // null: the surfaces of the meshes have their own

    // --- how many, and when ---

    bool world = false;  // they stay behind when the effect moves
    int max = 10;
    int src = -1;  // its number for others
    Range delay, life, itime;
    float warm = 0;  // lives that it has gone on for already
    bool auto_rate = true, respawn = true;
    float ipps = 0, pps = 0;  // a second: of the first ones, and then

    // --- where ---

    Vec3 loc_off{0};
    Range3 loc_box;
    enum Shape : std::uint8_t { box, ball, polar_shape } shape = box;
    Range sphere;
    Range3 polar;
    int add_loc_from = -1, add_vel_from = -1;

    // --- movement ---

    Range3 vel;
    int vel_dir = 0;  // 1: outwards, 2: inwards
    Vec3 acc{0}, drag{0};
    std::optional<Vec3> max_vel;
    LifeCurve vel_scale;
    std::optional<Range3> rev;  // turns a second around `rev_center`
    Range3 rev_center;
    LifeCurve rev_scale;

    // --- size and turn ---

    Range3 size;
    bool uniform = false;
    LifeCurve size_scale;
    bool spin = false;
    Range3 spin_start, spin_rate;
    Vec3 spin_ccw{0.5f};  // chances that a rate keeps its sign
    // What a sprite faces.
    enum Facing : std::uint8_t { camera, along, across, along_too, normal_plane, along_normal };
    Facing dir_as = camera;
    Vec3 normal{0, 1, 0};

    // --- beams ---

    enum EndBy : std::uint8_t { velocity, distance, point, target };
    EndBy end_by = velocity;
    Range beam_dist;
    struct EndPoint {
        Range3 at;
        float weight = 0;
    };
    std::vector<EndPoint> end_pts;
    Range3 lf_noise, hf_noise;
    int lf_pts = 3, hf_pts = 10;
    bool noise_end = false;
    float u_scale = 1;

    static constexpr int MOST_PARTICLES = 200, MOST_SEGMENTS = 16;
    int segments() const;  // of a beam; others have one
    int frame_count() const { return static_cast<int>(sub.x * sub.y); }
    float mean_life() const { return life.mean(); }

    // Nothing when something is missing or cannot be used.
    static std::optional<EmitterData> parse(const Value& value);
};

struct EffectData {
    std::vector<EmitterData> emitters;  // drawn in this order
    bool prepivot = false;              // stands on the ground unless it is told otherwise
    float speed = 0, acc = 0;           // of a shot that flies

    bool has_pictures() const;  // all have come
};

// A mesh whose corners move, as its file has it.
struct VmeshData {
    struct Surface {
        std::string tex;
        FxBlend blend;
        std::vector<std::uint32_t> indices;
    };
    std::vector<std::vector<Vec3>> frames;
    std::vector<Vec2> coordinates;
    std::vector<Surface> surfaces;

    static std::optional<VmeshData> parse(const Value& value);
};

}  // namespace kv
