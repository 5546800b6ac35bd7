/*
 * Spawns, ages and moves the particles of one emitter within a live effect. Time starts below zero
 * while a delay runs; after that step() asks how many particles are due, fills slots of a fixed
 * array, then retires or moves the living ones. Particles live in the world's space or in the
 * effect's, as the data says, and spawn() converts into that space. The counts in Particles are
 * shared by the emitters, so each birth, death and destruction here must keep them in balance.
 */
#include "effects/emitter.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "effects/fx.h"
#include "engine/scene/turns.h"

namespace kv {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;
constexpr float TINY = 1e-8f;  // the square of a length that has no direction

// Normalizing a vector of no length would divide by zero, so anything up to 0.0001 long gives the
// fallback instead.
Vec3 direction(Vec3 way, Vec3 otherwise) {
    return glm::dot(way, way) > TINY ? glm::normalize(way) : otherwise;
}

}  // namespace

Emitter::Emitter(Fx& fx, const EmitterData& data, Particles& all)
    : fx_(fx),
      data_(data),
      all_(all),
      segments_(data.segments()),
      particles_(data.max),
      t_(-data.delay.pick(all.chance)) {
    constexpr int PRE_STEPS = 4;
    constexpr float MOST_SECONDS = 2;
    // A beam of n segments has n + 1 corners, and each slot owns one such run of offsets.
    if (data.type == EmitterData::beam) beam_offsets_.resize(particles_.size() * (segments_ + 1));
    // A mesh with several frames needs a batch for each particle, as the particles may show
    // different frames at one moment; otherwise one batch serves them all.
    const bool moves = data.meshes.size() > 1 && data.max > 1;
    for (int i = 0; i < (moves ? data.max : 1); ++i) {
        auto& batch = fx.make<BatchNode>(data.meshes.front(), data.material);
        batch.set_own_space(data.world);
        batch.set_sight({.shadow = ShadowMode::off});
        batch.set_group(&fx.centre, static_cast<int>(fx.children().size()));
        batch.instances.reserve(moves ? 1 : particles_.size() * segments_);
        batches_.push_back(&batch);
    }
    shown_frames_.resize(batches_.size());
    bounds_centre_ = Vec3(std::numeric_limits<float>::max());
    recentre_bounds();
    // Runs the emitter ahead so that it appears already filled: a warm of 0.5 with a mean life of
    // 2 seconds gives 1 second, in four steps of 0.25. An emitter that still has a delay is not
    // run ahead.
    if (data.warm <= 0 || t_ < 0) return;
    const float before = std::min(data.warm * data.mean_life(), MOST_SECONDS);
    for (int i = 0; i < PRE_STEPS; ++i) step(before / PRE_STEPS);
}

Emitter::~Emitter() {
    // Gives back what the living particles took from the shared counts. The transient total is
    // counted anew in each frame and may not hold these particles, hence the floor at zero.
    all_.particle_count -= alive_count_;
    if (!fx_.persistent)
        all_.transient_particles = std::max(0, all_.transient_particles - alive_count_);
}

// --- how many ---

float Emitter::spawn_rate(bool loop) const {
    constexpr float SHORTEST = 0.05f;
    // The first max particles may come at a rate of their own, ipps; without respawn nothing
    // follows them.
    const bool first_ones = spawned_ < data_.max;
    if (first_ones && data_.ipps > 0) return data_.ipps;
    if (!first_ones && !data_.respawn) return 0;
    // Just enough to replace those that die: 20 particles with a mean life of 0.5 seconds need 40
    // a second.
    if (data_.auto_rate)
        return static_cast<float>(data_.max) / std::max(SHORTEST, data_.mean_life());
    return data_.respawn && loop && data_.pps <= 0 ? data_.ipps : data_.pps;
}

Emitter::Particle* Emitter::free_slot() {
    // Until max particles have been spawned, spawned_ is also the index of the next unused slot;
    // dead slots are searched for only after that.
    if (spawned_ < data_.max) return &particles_[spawned_];
    if (!data_.respawn) return nullptr;
    const auto free = std::ranges::find(particles_, false, &Particle::alive);
    return free == particles_.end() ? nullptr : &*free;
}

void Emitter::emit(float add, bool loop) {
    // Carries fractions over between steps. At 30 a second and steps of 0.016 seconds each adds
    // 0.48, so the third reaches 1.44, spawns one particle and keeps 0.44.
    owed_ += add;
    while (owed_ >= 1) {
        Particle* slot = free_slot();
        if (!slot) {
            // With no slot free the debt is cut, or it would burst out later. A loop keeps exactly
            // one, which step() uses when a particle dies.
            owed_ = loop ? 1 : 0;
            return;
        }
        --owed_;
        ++spawned_;
        spawn(*slot);
    }
}

bool Emitter::may_spawn() const {
    // Small emitters of persistent effects pass the overall limit; the budget for transient
    // particles binds only effects that are neither persistent nor prio.
    const bool small = fx_.persistent && data_.max <= 2;
    if (all_.particle_count >= FxBudget::MAX_PARTICLES && !small) return false;
    return fx_.persistent || fx_.prio || all_.transient_particles < all_.budget.particle_budget();
}

void Emitter::let_start_late() {
    constexpr float LONGEST = 3.5f;
    late_ = t_ < 0 && -t_ <= LONGEST;
}

bool Emitter::done() const {
    // A running effect is finished once its delay is over and its rate is zero. A stopped one is
    // finished at once, unless let_start_late() allowed it to wait; then it lasts until all are
    // spawned, the window closes or the rate is zero.
    if (alive_count_ > 0) return false;
    if (!fx_.stopped()) return t_ >= 0 && spawn_rate(fx_.persistent) <= 0;
    if (!late_) return true;
    return t_ >= 0 && (spawned_ >= data_.max || t_ > SPAWN_WINDOW || spawn_rate(false) <= 0);
}

// --- a new one ---

Mat3 Emitter::turn() const { return data_.world ? fx_.world_turn() : Mat3(1); }

Vec3 Emitter::first_place() {
    Chance& chance = all_.chance;
    Vec3 place = data_.loc_off + data_.loc_box.pick(chance);
    if (data_.shape == EmitterData::ball) {
        const Vec3 way = Range3{{-1, 1}, {-1, 1}, {-1, 1}}.pick(chance);
        place += direction(way, Vec3(0)) * data_.sphere.pick(chance);
    } else if (data_.shape == EmitterData::polar_shape) {
        // x is the angle around the up axis, y the angle away from it, and z the distance in
        // hundredths: (0, 90, 100) gives one unit along x, before the effect's scale.
        const Vec3 polar = data_.polar.pick(chance);
        const float a = glm::radians(polar.x), b = glm::radians(polar.y);
        place += 0.01f * polar.z *
                 Vec3(std::cos(a) * std::sin(b), std::cos(b), std::sin(a) * std::sin(b));
    }
    return place * fx_.scale;
}

void Emitter::spawn(Particle& p) {
    Chance& chance = all_.chance;
    const Mat3 turn = this->turn();
    const Vec3 origin = data_.world ? fx_.world_position() : Vec3(0);
    Vec3 pos = first_place(), vel = data_.vel.pick(chance) * fx_.scale;
    // 1 sends particles outward and 2 inward, axis by axis. This must come before the origin is
    // added, while pos is still relative to the emitter; a particle at the very centre counts as
    // lying straight up.
    if (data_.vel_dir == 1 || data_.vel_dir == 2)
        vel *= direction(pos, {0, 1, 0}) * (data_.vel_dir == 1 ? 1.0f : -1.0f);
    pos = origin + turn * pos;
    vel = turn * vel;
    follow_sources(pos, vel);
    // The beam needs the final start and velocity, so it comes after follow_sources(), and it may
    // use up the velocity for its end.
    if (data_.type == EmitterData::beam) vel = init_beam(&p - particles_.data(), pos, vel);
    if (data_.rev) {
        p.rev_pivot = origin + turn * (data_.rev_center.pick(chance) * fx_.scale);
        p.rev = data_.rev->pick(chance);
    }
    p.pos = pos;
    p.vel = vel;

    const bool is_mesh = data_.type == EmitterData::mesh || data_.type == EmitterData::vmesh;
    p.size = data_.size.pick(chance) * fx_.scale * (is_mesh ? fx_.msh : fx_.sprite_scale);
    if (data_.uniform) p.size = Vec3(p.size.x);
    const Vec3 colour = data_.color_mult.pick(chance);
    p.colour = {colour.x, colour.y, colour.z};

    constexpr float SHORTEST = 0.02f, OLDEST = 0.9f;
    p.life = std::max(SHORTEST, data_.life.pick(chance));
    // A particle may start partly aged, but at most at 0.9 of its life, so it is not born dead.
    p.age = std::clamp(data_.itime.pick(chance), 0.0f, OLDEST * p.life);
    p.spin = p.spin_rate = Vec3(0);
    if (data_.spin) {
        p.spin = data_.spin_start.pick(chance);
        p.spin_rate = data_.spin_rate.pick(chance);
        // spin_ccw is a chance for each axis: at 0 the rate is always reversed, at 0.5 about half
        // the time.
        for (int axis = 0; axis < 3; ++axis)
            if (chance.real(0, 1) >= data_.spin_ccw[axis]) p.spin_rate[axis] *= -1;
    }
    p.frame = 0;
    if (data_.type == EmitterData::sprite)
        p.frame = data_.sub_rand && data_.frame_count() > 1
                      ? static_cast<float>(chance.whole(data_.sub_start, data_.sub_end - 1))
                      : -1;
    p.alive = true;
    ++alive_count_;
    ++all_.particle_count;
    if (!fx_.persistent) ++all_.transient_particles;
}

const Emitter::Particle* Emitter::any_particle() const {
    // Draws the number of a living particle and counts down to it, without building a list. At
    // least one must be alive, which follow_sources() checks first.
    auto left = all_.chance.whole(0, alive_count_ - 1);
    for (const Particle& p : particles_)
        if (p.alive && left-- == 0) return &p;
    return nullptr;
}

// Particles may begin at those of another emitter, or as fast.
void Emitter::follow_sources(Vec3& pos, Vec3& vel) const {
    const int place = data_.add_loc_from, speed = data_.add_vel_from;
    if (place < 0 && speed < 0) return;
    for (const Emitter& source : fx_.emitters) {
        const int number = source.data_.src;
        if (&source == this || number < 0 || (number != place && number != speed) ||
            source.alive_count_ == 0)
            continue;
        const Particle& from = *source.any_particle();
        const bool foreign = source.data_.world && !data_.world;
        if (number == place) pos += from.pos - (foreign ? fx_.world_position() : Vec3(0));
        if (number == speed) vel += from.vel;
    }
}

// --- beams ---

Vec3 Emitter::beam_end(Vec3 pos, Vec3& vel) {
    // The velocity becomes the vector to the end and is then zeroed, so the beam does not also
    // drift with it.
    if (data_.end_by == EmitterData::velocity) return std::exchange(vel, Vec3(0));
    if (data_.end_by == EmitterData::distance)
        return direction(std::exchange(vel, Vec3(0)), {0, 1, 0}) *
               data_.beam_dist.pick(all_.chance) * fx_.scale;
    if (const Actor* target = present(fx_.target); target && data_.end_by == EmitterData::target) {
        if (data_.world) return target->centre() - pos;
        // The transpose of a pure rotation is its inverse, so this brings the world offset back
        // into the effect's space.
        return glm::transpose(fx_.world_turn()) * (target->centre() - fx_.world_place() * pos);
    }
    if (data_.end_pts.empty()) return Vec3(0);
    float sum = 0;
    for (const auto& end : data_.end_pts) sum += std::max(end.weight, 0.0f);
    const EmitterData::EndPoint* chosen = &data_.end_pts.front();
    // Draws by weight: with weights 1 and 3, a draw of 0.5 leaves 2, the first takes it to 1, the
    // second below zero and is chosen. Without positive weights the first point stays.
    auto left = static_cast<float>(all_.chance.real(0, 1)) * sum;
    for (const auto& end : data_.end_pts) {
        if (sum <= 0 || (left -= std::max(end.weight, 0.0f)) > 0) continue;
        chosen = &end;
        break;
    }
    return turn() * (chosen->at.pick(all_.chance) * fx_.scale);
}

// Bends it at a few points, and shakes every corner.
Vec3 Emitter::init_beam(std::size_t slot, Vec3 pos, Vec3 vel) {
    particles_[slot].beam_end = beam_end(pos, vel);
    std::array<Vec3, EmitterData::MOST_SEGMENTS + 1> bends;
    // The arrays need lf_pts to lie between 1 and MOST_SEGMENTS.
    for (int i = 0; i <= data_.lf_pts; ++i) bends[i] = data_.lf_noise.pick(all_.chance);
    const Mat3 turn = this->turn();
    Vec3* corner = &beam_offsets_[slot * (segments_ + 1)];
    for (int i = 0; i <= segments_; ++i) {
        // Spreads the bends evenly over the corners: with 2 bends and 8 segments, corner 3 lies at
        // 0.75, three quarters of the way from bend 0 to bend 1. The minimum below keeps the last
        // corner from reading past the final bend.
        const float at = static_cast<float>(i * data_.lf_pts) / static_cast<float>(segments_);
        const int bend = std::min(static_cast<int>(at), data_.lf_pts - 1);
        const Vec3 bent = glm::mix(bends[bend], bends[bend + 1], at - static_cast<float>(bend));
        const bool fixed = i == 0 || (i == segments_ && !data_.noise_end);
        *corner++ = fixed ? Vec3(0) : turn * (bent + data_.hf_noise.pick(all_.chance)) * fx_.scale;
    }
    return vel;
}

// --- time ---

void Emitter::step(float dt) {
    // The step that ends the delay spawns nothing; the first particles come in the next one.
    const bool waits = t_ < 0;
    t_ += dt;
    if (waits) return;
    const bool open = !fx_.stopped() || (late_ && spawned_ < data_.max && t_ <= SPAWN_WINDOW);
    const bool loop = fx_.persistent && open, room = may_spawn();
    if (open && room)
        if (const float rate = spawn_rate(loop) * fx_.density; rate > 0) emit(rate * dt, loop);
    if (alive_count_ == 0) return;

    const Vec3 acc = turn() * data_.acc * fx_.scale;
    bool died = false;
    int left = alive_count_;
    for (auto p = particles_.begin(); left > 0; ++p) {
        if (!p->alive) continue;
        --left;
        // Death is tested before moving, so move() sees a share of life below 1.
        if (p->age + dt >= p->life) {
            p->alive = false;
            died = true;
            --alive_count_;
            --all_.particle_count;
        } else {
            move(*p, dt, acc);
        }
    }
    // Fills a place freed in this very step, from the one particle that emit() left owed when the
    // slots were full.
    if (loop && died && room) emit(0, loop);
}

void Emitter::move(Particle& p, float dt, Vec3 acc) const {
    p.age += dt;
    p.vel += acc * dt;
    // A speed of 10 with a drag of 2 and a step of 0.1 seconds falls to 8.
    p.vel -= p.vel * data_.drag * dt;
    if (data_.max_vel) p.vel = glm::clamp(p.vel, -*data_.max_vel, *data_.max_vel);
    const float share = p.age / p.life;
    // The scale acts on a copy; applied to p.vel it would compound with every step.
    Vec3 vel = p.vel;
    if (!data_.vel_scale.empty()) vel *= Vec3(data_.vel_scale.at(share));
    p.pos += vel * dt;
    if (data_.rev) {
        const Vec3 r = p.rev * Vec3(data_.rev_scale.at(share)) * TURN * dt;
        p.pos = p.rev_pivot + turned(r.y, r.x, r.z) * (p.pos - p.rev_pivot);
    }
    p.spin += p.spin_rate * dt;
}

}  // namespace kv
