/*
 * Hangs a cloth skeleton on the body skeleton that is its parent and lets it swing. A frame first
 * lays the bones out stiffly in the body's space, then derives from that where the knots rest, in
 * world space. While the cloth has its turn, forces, threads and limits move the knots on from
 * where the last frame left them. The bones are then turned along the knots and become poses
 * relative to their parents. Knots are stored strand by strand, top first, and the passes that
 * work down a strand depend on that order.
 */
#include "figures/cloth.h"

#include <algorithm>
#include <cmath>

#include "engine/base/tree.h"
#include "engine/base/value.h"
#include "faces/figure.h"

namespace kv {
namespace {

// Lengths are in scene units, which are some three metres.
constexpr Vec3 GRAVITY{0, -3.4f, 0};
constexpr float DRAG = 1.2f;         // of the air, a second
constexpr float FRICTION = 2;        // of the threads, a second: it soon moves as its wearer does
// A knot 0.1 away from its rest is drawn back with 1.2, about a third of gravity.
constexpr float STIFFNESS = 12;      // towards the shape at rest, a second squared
constexpr float BREEZE = 0.8f;       // a second squared
constexpr float STEP = 1 / 60.0f;    // seconds; longer ones are divided
constexpr int MOST_STEPS = 3;        // a frame
constexpr int ROUNDS = 3;            // of pulling the threads tight, a step
constexpr float FROM_BODY = 0.003f;  // how far a knot may come forward of its place at rest
constexpr float ABOVE_FLOOR = 0.016f;
constexpr float EASE_SECONDS = 0.2f;  // between hanging and swinging
constexpr float JUMP = 1;             // farther at once is a new place, no movement

constexpr struct {
    const char *from, *to;
    float radius;
} LIMBS[]{{"Bip01_Pelvis", "Bip01_Neck", 0.058f},
          {"Bip01_L_Thigh", "Bip01_L_Calf", 0.06f},
          {"Bip01_R_Thigh", "Bip01_R_Calf", 0.06f},
          {"Bip01_L_Calf", "Bip01_L_Foot", 0.045f},
          {"Bip01_R_Calf", "Bip01_R_Foot", 0.045f}};

// The share along the limb is clamped, so a point beyond an end gets that end. A limb without
// length answers its start instead of dividing by zero.
Vec3 nearest_on(Vec3 a, Vec3 b, Vec3 p) {
    const Vec3 way = b - a;
    const float square = glm::dot(way, way);
    return square > 0 ? a + way * std::clamp(glm::dot(p - a, way) / square, 0.0f, 1.0f) : a;
}

// Climbs to the root, putting each parent's turn in front, which gives the bone's turn in the
// space of its skeleton. A bone of -1 gives no turn.
Mat3 turned_at_rest(const Skeleton& skeleton, int bone) {
    Mat3 turn(1);
    for (; bone >= 0; bone = skeleton.bones()[bone].parent)
        turn = glm::mat3_cast(skeleton.bones()[bone].rest.turn) * turn;
    return turn;
}

}  // namespace

std::optional<ClothShape> ClothShape::from(const Value& file, const Skeleton& skeleton) {
    ClothShape shape{.grid = file["kind"].text() != "chain", .strands = {}};
    for (const Value& strand : file["strands"].list()) {
        auto& bones = shape.strands.emplace_back();
        for (const Value& bone : strand.list()) bones.push_back(skeleton.find(bone.text()));
        // The skeleton answers -1 for a name it lacks. One such bone rejects the whole shape,
        // since the numbers later index arrays unchecked.
        if (std::ranges::find(bones, -1) != bones.end()) return {};
        // Strands of a grid must be equally long because a knot finds its neighbour by stepping
        // back one strand's length.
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
        // Makes the next swing start from the resting places, not from where the knots were before
        // the pause.
        hangs_ = false;
        return;
    }
    // Done once, as the places stay filled afterwards. Bone numbers and lengths are kept from then
    // on, so both skeletons must keep their bones.
    if (places_.empty()) bind(skeleton, *body);
    follow(skeleton, *body);

    auto& cloths = service<Cloths>();
    const auto seconds = static_cast<float>(dt);
    const float change = seconds / EASE_SECONDS;
    // Without a turn the cloth goes on swinging while its share runs down. At 60 frames a second
    // each frame changes it by about 0.083, so easing takes some 12 frames.
    share_ = std::clamp(share_ + (cloths.has_turn(*this) ? change : -change), 0.0f, 1.0f);
    if (share_ == 0) {
        hangs_ = false;
        bend(body->world_place());
        show(skeleton);
        return;
    }
    Cloths::Stopwatch watch(cloths);
    swing(body->world_place(), seconds, watch);
    bend(body->world_place());
    watch.lap(Cloths::TURNS);
    show(skeleton);
    watch.lap(Cloths::PLACES);
}

void Cloth::bind(const Skeleton& skeleton, const Skeleton& body) {
    for (const Bone& bone : skeleton.bones()) body_bones_.push_back(body.find(bone.name));
    // Bones of the strands are cut loose from any namesake in the body, so that they are placed by
    // their own rest instead.
    for (const auto& strand : shape_.strands)
        for (const int bone : strand) body_bones_[bone] = -1;
    places_.resize(body_bones_.size());
    // The transposed turn is the inverse one: it expresses the body's backward direction, -x, in
    // the limb's own axes. Multiplied by the limb's current basis, it gives where its back points
    // now.
    for (const auto& [from, to, radius] : LIMBS)
        if (const int a = body.find(from), b = body.find(to); a >= 0 && b >= 0)
            limbs_.push_back({a, b, glm::transpose(turned_at_rest(body, a)) * Vec3(-1, 0, 0),
                              radius * body.bones()[a].build.x});
    up_ = glm::transpose(turned_at_rest(skeleton, shape_.strands.front().front())) * Vec3(0, 1, 0);
    for (const Node* node = &body; node; node = node->parent())
        if (const auto* figure = node->extra<Figure>()) {
            floor_ = figure->feet + ABOVE_FLOOR;
            break;
        }
    // Needed before the knots are made, because the thread lengths are measured between these
    // stiff places.
    stand(skeleton, body);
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
                // With strands of 4, knot 5 is the second of the second strand, and its neighbour
                // is knot 5 - 4 = 1.
                knot.beside = number - static_cast<int>(strand.size());
                knot.to_beside = apart(number, knot.beside);
            }
        }
}

void Cloth::follow(const Skeleton& skeleton, const Skeleton& body) {
    stand(skeleton, body);
    hang(body);
}

// As stiff as a board.
void Cloth::stand(const Skeleton& skeleton, const Skeleton& body) {
    for (std::size_t i = 0; i < places_.size(); ++i) {
        const Bone& bone = skeleton.bones()[i];
        if (const int own = body_bones_[i]; own >= 0) {
            places_[i] =
                body.bone_place(own) * JointPlace{.scale = body.bones()[own].build}.whole();
        } else {
            const Transform3 rest = bone.rest.whole();
            // Reads the parent's finished place, so a parent has to come before its children in
            // the skeleton.
            places_[i] = bone.parent < 0 ? rest : places_[bone.parent] * rest;
        }
    }
}

// Straight down from whoever leans, over his back and his legs, and what is too long lies on the
// ground. Below somebody who lies, all of it does.
void Cloth::hang(const Skeleton& body) {
    const Vec3 up = glm::normalize(places_[knots_.front().bone].basis * up_), upright(0, 1, 0);
    // From up.y = 0.5, a lean of 60 degrees, the cloth is turned fully upright. Below that the
    // correction fades, and at 0 or less the cloth keeps its stiff direction.
    const Turn turn(up, glm::normalize(glm::mix(up, upright, std::clamp(2 * up.y, 0.0f, 1.0f))));
    for (Knot& knot : knots_) {
        const Vec3 stiff = places_[knot.bone].origin;
        if (knot.above < 0) {
            knot.still = stiff;
            continue;
        }
        const Vec3 from = knots_[knot.above].still,
                   way = turn * (stiff - places_[knots_[knot.above].bone].origin);
        const float length = glm::length(way);
        knot.still = from + way;
        if (length == 0) continue;
        keep_out(knot.still, body);
        // The push has changed the distance to the knot above, so the thread's length is restored
        // along the new direction.
        knot.still = from + glm::normalize(knot.still - from) * length;
        if (knot.still.y >= floor_) continue;
        // What does not fit above the floor is laid flat. A thread of 0.10 from 0.06 above the
        // floor drops 0.06 and runs 0.08 aside.
        const float drop = std::clamp(from.y - floor_, 0.0f, length);
        // The small backward shift gives a thread that falls straight down a direction to lie in.
        const Vec3 aside = glm::normalize(Vec3(way.x - 1e-4f, 0, way.z));
        knot.still = Vec3(from.x, floor_, from.z) +
                     aside * std::sqrt(std::max(length * length - drop * drop, 0.0f));
        keep_out(knot.still, body);
        knot.still.y = std::max(knot.still.y, floor_);
    }
    // Only now, since each knot above was worked out from its upper neighbour in the body's space.
    for (Knot& knot : knots_) knot.still = body.world_place() * knot.still;
}

// A limb pushes what is near it backwards only: one that has swung through would else push the
// cloth the wrong way.
void Cloth::keep_out(Vec3& at, const Skeleton& body) const {
    constexpr float WIDE = 1.6f;    // as a share of the limb's radius, sideways
    constexpr float RAISED = 0.3f;  // the thigh of who sits has its back in front
    for (const Limb& limb : limbs_) {
        const Transform3& place = body.bone_place(limb.from);
        const Vec3 back = glm::normalize(place.basis * limb.back);
        if (back.x > RAISED) continue;
        const Vec3 away = at - nearest_on(place.origin, body.bone_place(limb.to).origin, at);
        // The limb's section is half an ellipse. With a radius of 0.06 it reaches 0.096 sideways;
        // at 0.0576 aside, a share of 0.6, the point must be 0.8 of the radius, 0.048, behind the
        // axis.
        const float behind = glm::dot(away, back),
                    aside = glm::length(away - back * behind) / (limb.radius * WIDE);
        if (aside < 1)
            at += back * std::max(limb.radius * std::sqrt(1 - aside * aside) - behind, 0.0f);
    }
}

// --- the swinging ---

void Cloth::swing(const Transform3& world, float seconds, Cloths::Stopwatch& watch) {
    if (!hangs_ || glm::distance(knots_.front().still, knots_.front().at) > JUMP) {
        for (Knot& knot : knots_) {
            knot.at = knot.still;
            knot.speed = Vec3(0);
        }
        last_place_ = world.origin;
    }
    hangs_ = true;
    if (seconds <= 0) return;
    const Vec3 speed = (world.origin - last_place_) / seconds;
    last_place_ = world.origin;
    // The 0.1 keeps a frame slightly over 1/60 second at one step. A frame of 1/30 takes two.
    const int steps = std::clamp(static_cast<int>(std::ceil(seconds / STEP - 0.1f)), 1, MOST_STEPS);
    // Three steps of at most 1/30 cover 0.1 second; the rest of a longer frame is dropped, which
    // keeps the forces from overshooting.
    const float step = std::min(seconds / static_cast<float>(steps), 2 * STEP);
    for (int i = 0; i < steps; ++i) {
        // With three steps the shares are 1/3, 1/2 and 1 of what remains, so the top moves evenly
        // and ends exactly on its place.
        pull(step, 1 / static_cast<float>(steps - i), speed);
        watch.lap(Cloths::FORCES);
        for (int round = 0; round < ROUNDS; ++round) tighten(glm::length(world.basis[1]));
        watch.lap(Cloths::CONSTRAINTS);
        keep_behind(world);
        // Speed is taken from the way really gone, so whatever the threads and limits took away
        // does not return in the next step.
        for (Knot& knot : knots_) knot.speed = (knot.at - knot.before) / step;
        watch.lap(Cloths::FORCES);
    }
}

// The top goes a part of its way, everything else falls.
void Cloth::pull(float seconds, float way, Vec3 body_speed) {
    // Wrapping at 1000 seconds keeps the float fine enough for smooth sines.
    const auto now = static_cast<float>(tree().clock().ms() % 1'000'000) / 1000;
    // Exponentials make the loss over a second independent of how it is divided into steps.
    const float slowed = std::exp(-DRAG * seconds), carried = 1 - std::exp(-FRICTION * seconds);
    for (Knot& knot : knots_) {
        knot.before = knot.at;
        if (knot.above < 0) {
            knot.at += (knot.still - knot.at) * way;
            continue;
        }
        const float gust = std::sin(now * 1.7f + knot.still.x * 3) * std::sin(now * 0.6f);
        const Vec3 force =
            GRAVITY + (knot.still - knot.at) * STIFFNESS + Vec3(gust, 0, gust * 0.6f) * BREEZE;
        knot.speed = glm::mix(knot.speed, body_speed, carried);
        knot.speed = (knot.speed + force * seconds) * slowed;
        knot.at += knot.speed * seconds;
    }
}

// Mends each thread by moving its ends, in world lengths. If one of 0.10 has become 0.12, two free
// knots move 0.01 each, while beside a fixed top the other moves the full 0.02. Mending one thread
// disturbs its neighbours, hence the repeated rounds.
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

// Behind the places at rest, which the legs have pushed, and above the ground.
void Cloth::keep_behind(const Transform3& world) {
    const float scale = glm::length(world.basis[1]), floor = (world * Vec3(0, floor_, 0)).y;
    const Vec3 ahead = world.basis[0] / scale;
    for (Knot& knot : knots_) {
        if (knot.above < 0) continue;
        const float too_far = glm::dot(knot.at - knot.still, ahead) - FROM_BODY * scale;
        if (too_far > 0) knot.at -= ahead * too_far;
        knot.at.y = std::max(knot.at.y, floor);
    }
}

// Each bone turns as far as the way to the next knot has turned.
void Cloth::bend(const Transform3& world) {
    // Knots live in the world but the bones' places in the body's space, so the blend of rest and
    // swing is brought back first.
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
            // The next bone still has its stiff place here because knots run downwards. The last
            // knot of a strand has no next one and keeps the turn of the one above.
            const Vec3 was = places_[next.bone].origin - place.origin, now = shown(next) - at;
            if (was != Vec3(0) && now != Vec3(0))
                turn = glm::mat3_cast(Turn(glm::normalize(was), glm::normalize(now)));
        }
        place = {turn * place.basis, at};
    }
}

// Must come after bending, since a pose is the bone's final place seen from its parent's final
// place.
void Cloth::show(Skeleton& skeleton) const {
    for (std::size_t i = 0; i < places_.size(); ++i) {
        const int parent = skeleton.bones()[i].parent;
        skeleton.set_pose(
            static_cast<int>(i),
            JointPlace::of(parent < 0 ? places_[i] : places_[parent].inverse() * places_[i]));
    }
}

}  // namespace kv
