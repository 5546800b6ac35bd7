/*
 * Shows a glowing mark on the ground that fades in, waits until the followed node arrives or time
 * runs out, and fades out. ready builds the material that the other methods write to, so it must
 * run first. show_at starts the updates, update calls dismiss, and the end of the fade stops them
 * again. elapsed_ serves both phases: it counts from the showing, then anew from the dismissal.
 */
#include "world/dest_marker.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/hang_watch.h"
#include "engine/base/tree.h"
#include "engine/render/material.h"

namespace kv {
namespace {

constexpr double FADE_S = 0.25, MOST_S = 20;
constexpr float EDGE = 0.6f, ARRIVED = 0.3f;  // scene units

// Two rings with aiming strokes between them, a dot, and a halo that breathes.
constexpr const char* LOOK = R"(
void fragment(Frag f, inout Surface s) {
    vec2 p = f.uv * 2.0 - 1.0;
    float r = length(p);
    float pulse = 0.5 + 0.5 * sin(seconds * 5.0);
    float away = (r - 0.62) / (0.20 + 0.05 * pulse);
    float glow = exp(-away * away) * 0.55;
    float ring = smoothstep(0.07, 0.0, abs(r - 0.62));
    float inner = smoothstep(0.035, 0.0, abs(r - 0.38)) * 0.7;
    vec2 q = abs(p);
    float ticks = float((q.x <= 0.035 && q.y >= 0.40 && q.y <= 0.58) ||
                        (q.y <= 0.035 && q.x >= 0.40 && q.x <= 0.58));
    float dot_ = smoothstep(0.12, 0.04, r);
    float core = clamp(ring + inner + ticks + dot_, 0.0, 1.0);
    const vec3 BLUE = vec3(0.25, 0.55, 1.0), PALE = vec3(0.85, 0.95, 1.0);
    vec3 colour = BLUE * glow * (0.8 + 0.4 * pulse) + mix(BLUE, PALE, 0.6) * core;
    s.colour = colour * strength * smoothstep(1.0, 0.85, r);
    s.alpha = 1.0;
}
)";

MeshPtr square(const MaterialPtr& material) {
    constexpr float HALF = EDGE / 2;
    MeshData mesh;
    mesh.positions = {{-HALF, 0, -HALF}, {HALF, 0, -HALF}, {-HALF, 0, HALF}, {HALF, 0, HALF}};
    // The shader stretches these to -1..1 around the middle and darkens everything to black at
    // radius 1, so the corners of the square never show.
    mesh.coordinates = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    mesh.surfaces = {{.indices = {0, 2, 1, 1, 2, 3}, .material = material}};
    return Mesh::make(std::move(mesh));
}

}  // namespace

void DestMarker::ready() {
    set_name("DestMarker");
    // With additive blending black leaves the ground as it is, so scaling the colour is enough to
    // fade the mark.
    const SurfaceRules rules{.blend = Blend::add,
                             .lit = false,
                             .fog = false,
                             .depth_write = false,
                             .two_sided = true,
                             .casts_shadow = false};
    material_ = std::make_shared<Material>(std::make_shared<Shader>(
        "", LOOK, std::vector<Shader::Parameter>{{"strength", 1.0f}}, rules));
    make<MeshNode>(square(material_));
    set_visible(false);
}

void DestMarker::set_alpha(float alpha) { material_->set("strength", alpha); }

// Has the marker drawn ahead of its first use, at strength 0, where it adds no light.
void DestMarker::warm(Vec3 at) {
    if (visible()) return;
    warming_ = true;
    set_position(at);
    set_alpha(0);
    set_visible(true);
    next_frame([this] {
        next_frame([this] {
            // show_at clears the flag, so a marker that was really shown in the meantime is not
            // hidden here.
            if (std::exchange(warming_, false)) set_visible(false);
        });
    });
}

void DestMarker::show_at(Vec3 at, Vec3 normal) {
    constexpr float ABOVE_GROUND = 0.03f, STEEPEST = 0.3f;
    // A missing normal or a steep one, beyond about 72 degrees from upright for a unit normal,
    // lays the mark flat.
    const Vec3 up =
        glm::length(normal) < 0.5f || normal.y < STEEPEST ? Vec3(0, 1, 0) : glm::normalize(normal);
    Vec3 side = glm::cross(up, Vec3(0, 0, -1));
    // The first product vanishes when up runs along z, and normalizing it would then give no
    // usable axis.
    if (glm::length(side) < 0.01f) side = glm::cross(up, Vec3(1, 0, 0));
    side = glm::normalize(side);
    // Lifted along the normal, because in the same plane as the ground the two would flicker.
    set_place({Mat3(side, up, glm::cross(side, up)), at + up * ABOVE_GROUND});
    elapsed_ = 0;
    fading_ = warming_ = false;
    set_alpha(0);
    set_visible(true);
    set_updating(true);
}

void DestMarker::dismiss() {
    // Starting a running fade again would throw the brightness back to full.
    if (!visible() || warming_ || fading_) return;
    fading_ = true;
    elapsed_ = 0;
}

void DestMarker::update(double dt) {
    service<HangWatch>().at(HangWatch::PHASE_DEST_MARKER);
    elapsed_ += dt;
    const auto share = static_cast<float>(std::min(elapsed_ / FADE_S, 1.0));
    // After 0.1 seconds the share is 0.4: strength 0.4 on the way in, 0.6 on the way out.
    set_alpha(fading_ ? 1 - share : share);
    if (fading_ && share >= 1) {
        set_visible(false);
        set_updating(false);
        elapsed_ = 0;
        fading_ = false;
        return;
    }
    const Vec3 way = follow ? follow->world_position() - world_position() : Vec3(EDGE);
    if (elapsed_ > MOST_S || glm::length(Vec2(way.x, way.z)) < ARRIVED) dismiss();
}

}  // namespace kv
