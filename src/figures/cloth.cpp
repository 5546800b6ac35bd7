#include "figures/cloth.h"

#include <algorithm>
#include <cmath>

#include "engine/base/tree.h"
#include "engine/base/value.h"

namespace kv {
namespace {

// Lengths are in scene units, which are some three metres.
constexpr Vec3 GRAVITY{0, -3.4f, 0};
constexpr float DRAG = 2.5f;          // of the air, a second
constexpr float STIFFNESS = 12;       // towards the shape at rest, a second squared
constexpr float BREEZE = 0.8f;        // a second squared
constexpr float STEP = 1 / 60.0f;     // seconds; longer ones are divided
constexpr int MOST_STEPS = 3;         // a frame
constexpr int ROUNDS = 3;             // of pulling the threads tight, a step
constexpr float FROM_BODY = 0.015f;   // how far a knot may come forward of its place at rest
constexpr float EASE_SECONDS = 0.2f;  // between hanging and swinging
constexpr float JUMP = 1;             // farther at once is a new place, no movement

struct Limb {
    const char *from, *to;
    float radius;
};
constexpr Limb LIMBS[]{{"Bip01_Pelvis", "Bip01_Spine1", 0.058f},
                       {"Bip01_L_Thigh", "Bip01_L_Calf", 0.042f},
                       {"Bip01_R_Thigh", "Bip01_R_Calf", 0.042f},
                       {"Bip01_L_Calf", "Bip01_L_Foot", 0.045f},
                       {"Bip01_R_Calf", "Bip01_R_Foot", 0.045f}};

Vec3 nearest_on(Vec3 a, Vec3 b, Vec3 p) {
    const Vec3 way = b - a;
    const float square = glm::dot(way, way);
    return square > 0 ? a + way * std::clamp(glm::dot(p - a, way) / square, 0.0f, 1.0f) : a;
}

}  // namespace

std::optional<ClothShape> ClothShape::from(const Value& file, const Skeleton& skeleton) {
    ClothShape shape{.grid = file["kind"].text() != "chain", .strands = {}};
    for (const Value& strand : file["strands"].list()) {
        auto& bones = shape.strands.emplace_back();
        for (const Value& bone : strand.list()) bones.push_back(skeleton.find(bone.text()));
        if (std::ranges::find(bones, -1) != bones.end()) return {};
        if (shape.grid && bones.size() != shape.strands.front().size()) return {};
    }
    if (shape.strands.empty()) return {};
    return shape;
}

Cloth::Cloth(ClothShape shape) : shape_(std::move(shape)) {
    set_name(shape_.grid ? "CloakCloth" : "CapeCloth");
}

void Cloth::modify(Skeleton& skeleton, double dt) {
    const auto* body = dynamic_cast<const Skeleton*>(skeleton.parent());
    if (!body || !skeleton.shown()) {
        hangs_ = false;
        return;
    }
    if (places_.empty()) bind(skeleton, *body);
    follow(skeleton, *body);

    auto& cloths = service<Cloths>();
    const auto seconds = static_cast<float>(dt);
    const float change = seconds / EASE_SECONDS;
    share_ = std::clamp(share_ + (cloths.has_turn(*this) ? change : -change), 0.0f, 1.0f);
    if (share_ == 0) {
        hangs_ = false;
        show(skeleton);
        return;
    }
    Cloths::Stopwatch watch(cloths);
    swing(*body, seconds, watch);
    bend(body->world_place());
    watch.lap(Cloths::TURNS);
    show(skeleton);
    watch.lap(Cloths::PLACES);
}

void Cloth::bind(const Skeleton& skeleton, const Skeleton& body) {
    for (const Bone& bone : skeleton.bones()) body_bones_.push_back(body.find(bone.name));
    for (const auto& strand : shape_.strands)
        for (const int bone : strand) body_bones_[bone] = -1;
    places_.resize(body_bones_.size());
    follow(skeleton, body);
    const auto apart = [&](int a, int b) {
        return glm::distance(places_[knots_[a].bone].origin, places_[knots_[b].bone].origin);
    };
    for (const auto& strand : shape_.strands)
        for (std::size_t row = 0; row < strand.size(); ++row) {
            const int number = static_cast<int>(knots_.size());
            Knot& knot = knots_.emplace_back(Knot{.bone = strand[row]});
            if (row > 0) {
                knot.above = number - 1;
                knot.to_above = apart(number, knot.above);
                knots_[knot.above].below = number;
            }
            if (shape_.grid && &strand != &shape_.strands.front()) {
                knot.beside = number - static_cast<int>(strand.size());
                knot.to_beside = apart(number, knot.beside);
            }
        }
}

void Cloth::follow(const Skeleton& skeleton, const Skeleton& body) {
    for (std::size_t i = 0; i < places_.size(); ++i) {
        const Bone& bone = skeleton.bones()[i];
        if (const int own = body_bones_[i]; own >= 0) {
            places_[i] =
                body.bone_place(own) * JointPlace{.scale = body.bones()[own].build}.whole();
        } else {
            const Transform3 rest = bone.rest.whole();
            places_[i] = bone.parent < 0 ? rest : places_[bone.parent] * rest;
        }
    }
    for (Knot& knot : knots_) knot.still = body.world_place() * places_[knot.bone].origin;
}

// --- the swinging ---

void Cloth::swing(const Skeleton& body, float seconds, Cloths::Stopwatch& watch) {
    if (!hangs_ || glm::distance(knots_.front().still, knots_.front().at) > JUMP)
        for (Knot& knot : knots_) {
            knot.at = knot.still;
            knot.speed = Vec3(0);
        }
    hangs_ = true;
    if (seconds <= 0) return;
    const int steps = std::clamp(static_cast<int>(std::ceil(seconds / STEP - 0.1f)), 1, MOST_STEPS);
    const float step = std::min(seconds / static_cast<float>(steps), 2 * STEP);
    const float scale = glm::length(body.world_place().basis[1]);
    for (int i = 0; i < steps; ++i) {
        pull(step, 1 / static_cast<float>(steps - i));
        watch.lap(Cloths::FORCES);
        for (int round = 0; round < ROUNDS; ++round) tighten(scale);
        watch.lap(Cloths::CONSTRAINTS);
        keep_out(body);
        for (Knot& knot : knots_) knot.speed = (knot.at - knot.before) / step;
        watch.lap(Cloths::FORCES);
    }
}

// The top goes a part of its way, everything else falls.
void Cloth::pull(float seconds, float way) {
    const auto now = static_cast<float>(tree().clock().ms() % 1'000'000) / 1000;
    const float slowed = std::exp(-DRAG * seconds);
    for (Knot& knot : knots_) {
        knot.before = knot.at;
        if (knot.above < 0) {
            knot.at += (knot.still - knot.at) * way;
            continue;
        }
        const float gust = std::sin(now * 1.7f + knot.still.x * 3) * std::sin(now * 0.6f);
        const Vec3 force =
            GRAVITY + (knot.still - knot.at) * STIFFNESS + Vec3(gust, 0, gust * 0.6f) * BREEZE;
        knot.speed = (knot.speed + force * seconds) * slowed;
        knot.at += knot.speed * seconds;
    }
}

void Cloth::tighten(float scale) {
    const auto tie = [this](Knot& knot, int other, float length) {
        if (other < 0) return;
        Knot& held = knots_[other];
        const Vec3 way = knot.at - held.at;
        const float now = glm::length(way);
        if (now == 0) return;
        const Vec3 change = way * ((length - now) / now);
        const float a = knot.above < 0 ? 0 : 1, b = held.above < 0 ? 0 : 1;
        if (a + b == 0) return;
        knot.at += change * (a / (a + b));
        held.at -= change * (b / (a + b));
    };
    for (Knot& knot : knots_) {
        tie(knot, knot.above, knot.to_above * scale);
        tie(knot, knot.beside, knot.to_beside * scale);
    }
}

// A limb pushes what is near it backwards only: one that has swung through would else push the
// cloth the wrong way.
void Cloth::keep_out(const Skeleton& body) {
    constexpr float WIDE = 1.6f;  // as a share of the limb's radius, sideways
    const Transform3& world = body.world_place();
    const float scale = glm::length(world.basis[1]);
    const Vec3 ahead = world.basis[0] / scale;
    const auto keep_behind = [&](Knot& knot, Vec3 point, float distance) {
        const float too_far = glm::dot(knot.at - point, ahead) + distance;
        if (too_far > 0) knot.at -= ahead * too_far;
    };
    for (const Limb& limb : LIMBS) {
        const int from = body.find(limb.from), to = body.find(limb.to);
        if (from < 0 || to < 0) continue;
        const Vec3 a = world * body.bone_place(from).origin, b = world * body.bone_place(to).origin;
        const float radius = limb.radius * scale;
        for (Knot& knot : knots_) {
            const Vec3 near = nearest_on(a, b, knot.at), away = knot.at - near;
            const Vec3 sideways = away - ahead * glm::dot(away, ahead);
            if (knot.above >= 0 && glm::length(sideways) < radius * WIDE)
                keep_behind(knot, near, radius);
        }
    }
    for (Knot& knot : knots_)
        if (knot.above >= 0) keep_behind(knot, knot.still, -FROM_BODY * scale);
}

// Each bone turns as far as the way to the next knot has turned.
void Cloth::bend(const Transform3& world) {
    const Transform3 inwards = world.inverse();
    const auto shown = [&](const Knot& knot) {
        return inwards * glm::mix(knot.still, knot.at, share_);
    };
    Mat3 turn(1);
    for (const Knot& knot : knots_) {
        Transform3& place = places_[knot.bone];
        if (knot.above < 0) turn = Mat3(1);
        const Vec3 at = shown(knot);
        if (knot.below >= 0) {
            const Knot& next = knots_[knot.below];
            const Vec3 was = inwards.direction(next.still - knot.still), now = shown(next) - at;
            if (was != Vec3(0) && now != Vec3(0))
                turn = glm::mat3_cast(Turn(glm::normalize(was), glm::normalize(now)));
        }
        place = {turn * place.basis, at};
    }
}

void Cloth::show(Skeleton& skeleton) const {
    for (std::size_t i = 0; i < places_.size(); ++i) {
        const int parent = skeleton.bones()[i].parent;
        skeleton.set_pose(
            static_cast<int>(i),
            JointPlace::of(parent < 0 ? places_[i] : places_[parent].inverse() * places_[i]));
    }
}

}  // namespace kv
