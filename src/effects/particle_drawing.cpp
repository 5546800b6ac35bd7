/*
 * Turns an emitter's living particles into instances for the renderer. write_instances() empties
 * the batches, brings the camera's axes into the space of the particles and gives each particle a
 * basis, a colour and a picture. Sprites get their axes from sprite_axes(), meshes from
 * mesh_basis(), and beams become a row of flat pieces in write_beam(). Curves are read at age /
 * life, so a particle's life must be above zero.
 */
#include <algorithm>
#include <numbers>

#include "effects/emitter.h"
#include "effects/fx.h"
#include "engine/scene/turns.h"

namespace kv {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;
constexpr float TINY = 1e-8f;  // the square of a length that has no direction

float square(Vec3 v) { return glm::dot(v, v); }

}  // namespace

void Emitter::hide() {
    // The batches stay and only lose their instances, so this also serves to begin each new
    // writing.
    for (BatchNode* batch : batches_) batch->instances.clear();
}

// Particles in the world stay behind, so their box follows the effect now and then.
void Emitter::recentre_bounds() {
    constexpr float FAR = 2, REACH = 8;
    const Vec3 centre = data_.world ? fx_.world_position() : Vec3(0);
    // Below this distance the old box stays. It then still reaches at least 8 - 2 = 6 beyond the
    // effect on each side.
    if (glm::distance(centre, bounds_centre_) < FAR) return;
    bounds_centre_ = centre;
    for (BatchNode* batch : batches_) batch->set_box({centre - REACH, centre + REACH});
}

void Emitter::write_instances(const Mat3& camera) {
    recentre_bounds();
    hide();
    // Particles that move with the effect are written in its own space, so the camera is turned
    // back into it. The transpose is the inverse of a pure turn.
    const Mat3 seen = data_.world ? camera : glm::transpose(fx_.world_turn()) * camera;
    const Axes axes{seen[0], seen[1], seen[2]};
    std::size_t batch = 0;
    // Only this count ends the loop, so alive_count_ must match the number of particles marked
    // alive.
    int left = alive_count_;
    for (std::size_t i = 0; left > 0; ++i) {
        const Particle& p = particles_[i];
        if (!p.alive) continue;
        --left;
        const Vec3 size = p.size * data_.size_scale.at(p.age / p.life).x;
        const Colour colour = colour_of(p);
        if (data_.type == EmitterData::beam) {
            // Each slot owns segments_ + 1 offsets, one for each corner. With 8 segments slot 2
            // begins at 18. Dead slots keep theirs, so the index is i and not the count of living
            // ones.
            write_beam(p, &beam_offsets_[i * (segments_ + 1)], size.x, colour, axes.back);
            continue;
        }
        Mat3 basis;
        if (data_.type == EmitterData::sprite) {
            const Axes own = sprite_axes(p, axes);
            basis = Mat3(own.right * size.x, own.up * (data_.uniform ? size.x : size.y), own.back);
        } else {
            basis = mesh_basis(p, size);
        }
        if (data_.meshes.size() > 1) show_frame(batch, p);
        batches_[batch]->instances.push_back(Instance::at({basis, p.pos}, colour, frame_of(p)));
        // With several batches each living particle takes the next one, since a batch shows one
        // mesh at a time and particles differ in age. There must be as many batches as living
        // particles.
        if (batches_.size() > 1) ++batch;
    }
}

Colour Emitter::colour_of(const Particle& p) const {
    const Vec4 scale = data_.color_scale.at(p.age / p.life);
    // Meshes ignore the alpha of the colour curve unless particle_color is set.
    const bool has_alpha = data_.type == EmitterData::sprite || data_.type == EmitterData::beam ||
                           data_.particle_color;
    float alpha = (has_alpha ? scale.w : 1) * data_.opacity * fx_.fade() * fx_.alpha;
    // With fade_in 0.5 and age 0.1 a fifth of the alpha is left. A fade_in of 0 doesn't get here,
    // so nothing is divided by it.
    if (p.age < data_.fade_in) alpha *= p.age / data_.fade_in;
    // A negative fade_out means none. With life 2 and fade_out 1.5, age 1.75 gives one half. The
    // minimum of 0.001 covers a fade_out at or after the end of life.
    if (data_.fade_out >= 0 && p.age > data_.fade_out)
        alpha *= std::clamp(
            1 - (p.age - data_.fade_out) / std::max(0.001f, p.life - data_.fade_out), 0.0f, 1.0f);
    return {std::min(p.colour.r * scale.x, 1.0f), std::min(p.colour.g * scale.y, 1.0f),
            std::min(p.colour.b * scale.z, 1.0f), alpha};
}

// --- turns ---

Emitter::Axes Emitter::sprite_axes(const Particle& p, const Axes& camera) const {
    Axes axes = camera;
    const auto turn_by = [&](Vec3 right, Vec3 up) { axes = {right, up, glm::cross(right, up)}; };
    const bool moves = square(p.vel) > TINY;
    const Vec3 way = moves ? glm::normalize(p.vel) : Vec3(0);
    // Close to zero when the particle rests or flies along the line of sight. No side can be told
    // then, and the axes of the camera stay.
    const Vec3 side = glm::cross(way, camera.back);
    switch (data_.dir_as) {
        case EmitterData::along:
        case EmitterData::along_too:
            if (square(side) > TINY) turn_by(-glm::normalize(side), way);
            break;
        case EmitterData::across:
            if (square(side) > TINY) turn_by(way, glm::normalize(glm::cross(camera.back, way)));
            break;
        case EmitterData::along_normal:
            if (const Vec3 right = glm::cross(way, data_.normal); square(right) > TINY)
                turn_by(glm::normalize(right), way);
            break;
        case EmitterData::normal_plane: {
            // The normal is used as an axis as it is, so it should have length 1. The helper
            // changes when the normal is nearly upright, as the cross product of parallel vectors
            // would vanish.
            const Vec3 n = data_.normal,
                       help = std::abs(n.y) > 0.9f ? Vec3(0, 0, -1) : Vec3(0, 1, 0);
            const Vec3 right = glm::normalize(glm::cross(n, help));
            axes = {right, glm::cross(n, right), n};
            break;
        }
        case EmitterData::camera:
            break;
    }
    // Turns within the plane of the sprite, on top of any mode above. A spin.x of 0.25 makes the
    // old up the new right.
    if (const float angle = p.spin.x * TURN; angle != 0) {
        const float c = std::cos(angle), s = std::sin(angle);
        axes = {axes.right * c + axes.up * s, axes.up * c - axes.right * s, axes.back};
    }
    return axes;
}

// Scaled along the axes of the emitter, after the turn.
Mat3 Emitter::mesh_basis(const Particle& p, Vec3 size) const {
    const Vec3 angle = p.spin * TURN;
    Mat3 basis = turned(-angle.x, angle.z, angle.y);
    // The product goes by component and so scales rows. Scaling each column by its own number
    // would stretch the mesh along its turned axes instead.
    for (int column = 0; column < 3; ++column) basis[column] *= size;
    return basis;
}

// --- pictures; the shader tells what the numbers mean ---

Vec4 Emitter::frame_of(const Particle& p) const {
    // Runs by the emitter's time, so all its particles show the same picture. At 10 a second with
    // 8 frames, 1.25 seconds give 12.5, which wraps to 4.5.
    if (data_.anim_frames > 0) {
        const auto count = static_cast<float>(data_.anim_frames);
        return {std::fmod(std::max(t_, 0.0f) * data_.anim_fps, count), count, 1, 0};
    }
    // A particle with a frame of its own keeps it for life.
    if (p.frame >= 0 || data_.frame_count() == 1) return {std::max(p.frame, 0.0f), 0, 0, 0};
    const auto first = static_cast<float>(data_.sub_start), end = static_cast<float>(data_.sub_end);
    const float share = p.age / p.life;
    // sub_end is exclusive. From 0 to 4 at half of the life, blending gives 1.5, between two
    // pictures, and the line below gives 2.
    if (data_.sub_blend) return {glm::mix(first, end - 1, share), 0, 1, 0};
    return {std::floor(glm::mix(first, end, share)), 0, 0, 0};
}

// A ribbon that turns its flat side to the camera.
void Emitter::write_beam(const Particle& p, const Vec3* offsets, float half_width, Colour colour,
                         Vec3 back) {
    const auto count = static_cast<float>(segments_);
    const auto corner = [&](int i) {
        return p.pos + p.beam_end * (static_cast<float>(i) / count) + offsets[i];
    };
    for (int i = 0; i < segments_; ++i) {
        const Vec3 from = corner(i), to = corner(i + 1), half = (to - from) * 0.5f;
        Vec3 side = glm::cross(half, back);
        // A piece that points at the camera has no side facing it, so any direction across it will
        // do. It is crossed with x when steep and with y otherwise, to avoid a parallel axis.
        if (square(side) < TINY * TINY) {
            const bool steep = std::abs(half.y) >= 0.9f * glm::length(half);
            side = glm::cross(half, steep ? Vec3(1, 0, 0) : Vec3(0, 1, 0));
        }
        if (square(side) == 0) continue;  // it has no length
        side = glm::normalize(side);
        const Vec3 normal = glm::normalize(glm::cross(half, side));
        const float start = static_cast<float>(i) / count, end = static_cast<float>(i + 1) / count;
        // The first axis is half the piece and the origin its middle, so x from -1 to 1 spans it.
        // With 4 segments and u_scale 2 the second piece runs from 0.5 to 1 along the picture.
        batches_.front()->instances.push_back(
            Instance::at({Mat3(half, side * half_width, normal), (from + to) * 0.5f}, colour,
                         {0, start * data_.u_scale, end * data_.u_scale, 1}));
    }
}

void Emitter::show_frame(std::size_t batch, const Particle& p) {
    const int last = static_cast<int>(data_.meshes.size()) - 1;
    // With 4 meshes a share of 0.6 gives 2.4, so frame 2. The clamp holds the last mesh at a share
    // of 1.
    const int frame =
        std::clamp(static_cast<int>(p.age / p.life * static_cast<float>(last + 1)), 0, last);
    // The mesh is set only when the frame has changed.
    if (std::exchange(shown_frames_[batch], frame) != frame)
        batches_[batch]->set_mesh(data_.meshes[frame]);
}

}  // namespace kv
