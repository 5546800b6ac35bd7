/*
 * Moves short-lived pictures along paths that are computed, not summed up: a particle keeps its
 * start, velocity and age, and `draw` derives its place from them. `update` ages, removes and then
 * adds, so one long step, as in `prerun`, fills the control as many short ones would.
 */
#include "engine/ui/particles.h"

#include <algorithm>

namespace kv {

Particles::Particles(Form form, std::uint64_t seed) : form_(std::move(form)) { chance_.seed(seed); }

void Particles::update(double dt) {
    for (Particle& p : particles_) p.age += static_cast<float>(dt);
    std::erase_if(particles_, [](const Particle& p) { return p.age >= p.life; });
    // `next_` counts from the start of this step. At a rate of 10, from 0 and with a `dt` of 0.25,
    // particles appear at 0, 0.1 and 0.2, already 0.25, 0.15 and 0.05 old; 0.3 - 0.25 = 0.05 is
    // left for the next step.
    for (; next_ < dt; next_ += 1 / form_.rate) appear(static_cast<float>(dt - next_));
    next_ -= dt;
    redraw();
}

void Particles::appear(float age) {
    const auto between = [this](float from, float to) {
        return from + (to - from) * static_cast<float>(chance_.real(0, 1));
    };
    const auto point = [&](Vec2 from, Vec2 to) {
        const float x = between(from.x, to.x);
        return Vec2(x, between(from.y, to.y));
    };
    const Particle particle{.start = point(form_.source.at, form_.source.end()),
                            .velocity = point(form_.velocity.from, form_.velocity.to),
                            .size = between(form_.size.from, form_.size.to),
                            .life = between(form_.life.from, form_.life.to),
                            .age = age};
    // In a long step one may have appeared and expired already.
    if (age < particle.life) particles_.push_back(particle);
}

Colour Particles::colour(float share) const {
    // With three colours a share of 0.75 gives place 1.5, halfway from the second to the third.
    // The ramp needs at least one colour.
    const float place = share * static_cast<float>(form_.ramp.size() - 1);
    const auto first = static_cast<std::size_t>(place);
    const Colour& next = form_.ramp[std::min(first + 1, form_.ramp.size() - 1)];
    return form_.ramp[first].mixed(next, place - static_cast<float>(first));
}

void Particles::draw(Canvas& canvas) {
    for (const Particle& p : particles_) {
        const Vec2 centre = p.start + p.velocity * p.age + form_.acceleration * (p.age * p.age / 2);
        const Rect area{centre - p.size / 2, Vec2(p.size)};
        if (form_.adds)
            canvas.light(form_.texture, area, colour(p.age / p.life));
        else
            canvas.texture(form_.texture, area, colour(p.age / p.life));
    }
}

}  // namespace kv
