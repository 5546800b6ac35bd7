#pragma once

#include <vector>

#include "effects/effect_data.h"
#include "effects/fx_budget.h"
#include "engine/scene/mesh_node.h"

namespace kv {

struct Fx;

constexpr float SPAWN_WINDOW = 2.5f;  // seconds in which an effect without an end begins particles

// What all particles of the world share.
struct Particles {
    Chance& chance;
    FxBudget budget;
    int particle_count = 0;
    int transient_particles = 0;  // of effects that end by themselves; counted anew in each frame
};

// A source of particles of a live effect. Nothing is allocated while they move.
class Emitter {
public:
    Emitter(Fx& fx, const EmitterData& data, Particles& all);
    ~Emitter();
    Emitter(const Emitter&) = delete;
    Emitter& operator=(const Emitter&) = delete;

    void step(float dt);
    void write_instances(const Mat3& camera);  // its turn
    void hide();
    bool done() const;  // no particle lives, and none will come

    // Those that still wait when the effect ends may begin later, unless that takes too long.
    void let_start_late();

    int alive_count() const { return alive_count_; }

private:
    struct Particle {
        bool alive = false;
        float age = 0, life = 0;
        Vec3 pos, vel;  // in the effect's space, or in the world
        Vec3 size;
        Vec3 spin, spin_rate;  // turns, and turns a second
        Colour colour;
        float frame = 0;  // -1: by its age
        Vec3 rev, rev_pivot;
        Vec3 beam_end;
    };
    struct Axes {
        Vec3 right, up, back;
    };

    // --- spawning ---

    float spawn_rate(bool loop) const;
    void emit(float add, bool loop);
    Particle* free_slot();
    void spawn(Particle& p);
    Vec3 first_place();
    void follow_sources(Vec3& pos, Vec3& vel) const;
    const Particle* any_particle() const;
    Vec3 init_beam(std::size_t slot, Vec3 pos, Vec3 vel);  // answers what is left of the velocity
    Vec3 beam_end(Vec3 pos, Vec3& vel);
    bool may_spawn() const;

    void move(Particle& p, float dt, Vec3 acc) const;
    Mat3 turn() const;  // from where particles begin to where they live

    // --- drawing ---

    void recentre_bounds();
    Axes sprite_axes(const Particle& p, const Axes& camera) const;
    Mat3 mesh_basis(const Particle& p, Vec3 size) const;
    Colour colour_of(const Particle& p) const;
    Vec4 frame_of(const Particle& p) const;
    void write_beam(const Particle& p, const Vec3* offsets, float half_width, Colour colour,
                    Vec3 back);
    void show_frame(std::size_t batch, const Particle& p);

    Fx& fx_;
    const EmitterData& data_;
    Particles& all_;
    const int segments_;
    std::vector<Particle> particles_;
    std::vector<Vec3> beam_offsets_;  // of the corners of each beam
    int alive_count_ = 0, spawned_ = 0;
    float t_ = 0;     // seconds; negative while it waits
    float owed_ = 0;  // particles
    bool late_ = false;

    // One, or of a mesh that moves one for each particle, with the frame that it shows.
    std::vector<BatchNode*> batches_;
    std::vector<int> shown_frames_;
    Vec3 bounds_centre_{0};
};

}  // namespace kv
