/*
 * Shows a float bobbing on the water and the line from it to its angler's rod. It starts hidden
 * and appears with a splash when the time of its flight is over. Each update moves it, keeps the
 * angler in the wanted pose and, once the float is visible, rebuilds the line. A fight brings
 * quicker shaking, a tauter line and splashes at random intervals; the end frees the float after a
 * short delay.
 */
#include "activities/bobber.h"

#include <cmath>

#include "engine/base/chance.h"
#include "engine/base/tree.h"
#include "engine/render/shapes.h"
#include "engine/scene/skeleton.h"
#include "faces/effects.h"
#include "kit/module.h"
#include "world/combat.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float TOP = 0.045f;  // of the stick

void add_part(Node3D& bobber, const MeshPtr& shape, const MaterialPtr& material, Vec3 size,
              float height) {
    auto& part = bobber.make<MeshNode>(shape);
    part.set_material(material);
    part.set_place({Mat3(size.x, 0, 0, 0, size.y, 0, 0, 0, size.z), {0, height, 0}});
}

// The sag follows half a sine wave, so the ends stay in place and the middle, at share 0.5, hangs
// lower by the whole of `sag`. Thirteen points make twelve segments.
MeshData line_between(Vec3 from, Vec3 to, float sag) {
    constexpr int PARTS = 12;
    MeshData line;
    line.surfaces.push_back({.primitive = Primitive::lines});
    for (std::uint32_t i = 0; i <= PARTS; ++i) {
        const float share = static_cast<float>(i) / PARTS;
        const float lower = std::sin(share * std::numbers::pi_v<float>) * sag;
        line.positions.push_back(glm::mix(from, to, share) - Vec3(0, lower, 0));
        if (i > 0) line.surfaces[0].indices.insert(line.surfaces[0].indices.end(), {i - 1, i});
    }
    return line;
}

// The far end of what the hand holds.
std::optional<Vec3> end_of_rod(const Skeleton& skeleton, int hand) {
    const Vec3 grip = skeleton.world_bone_place(hand).origin;
    for (const auto& child : skeleton.children()) {
        const auto* attachment = dynamic_cast<const Attachment*>(child.get());
        const auto* rod =
            attachment && attachment->bone() == hand ? attachment->find_below<MeshNode>() : nullptr;
        if (!rod) continue;
        // The longest side of the box is taken for the rod's direction: halves of 0.02, 0.9 and
        // 0.03 give (0, 0.9, 0). Comparing floats for equality works here, as `length` is a copy
        // of one of the three.
        const Vec3 half = rod->box().half();
        const float length = std::max({half.x, half.y, half.z});
        const Vec3 along = length == half.x   ? Vec3(length, 0, 0)
                           : length == half.y ? Vec3(0, length, 0)
                                              : Vec3(0, 0, length);
        const Vec3 ends[]{rod->world_place() * (rod->box().centre() + along),
                          rod->world_place() * (rod->box().centre() - along)};
        // The mesh may point either way, so the end farther from the hand is the tip.
        return glm::distance(ends[0], grip) > glm::distance(ends[1], grip) ? ends[0] : ends[1];
    }
    return {};
}

// Falls back in steps: the far end of a held mesh, else a point near the hand bone, else one near
// the actor's origin. The last two are moved 0.3 along his yaw and 0.22 up.
Vec3 rod_tip(const Actor& angler) {
    const auto* skeleton = angler.node ? angler.node->find_below<Skeleton>() : nullptr;
    const int hand = skeleton ? skeleton->find("Bip01_R_Hand") : -1;
    // A missing skeleton also gives a hand of -1, so the skeleton is dereferenced only where there
    // is one.
    if (const auto end = hand < 0 ? std::nullopt : end_of_rod(*skeleton, hand)) return *end;
    const float yaw = angler.body->yaw();
    return (hand < 0 ? angler.origin() + Vec3(0, 0.1f, 0)
                     : skeleton->world_bone_place(hand).origin) +
           Vec3(std::cos(yaw) * 0.3f, 0.22f, -std::sin(yaw) * 0.3f);
}

}  // namespace

Bobber::Bobber(std::int32_t angler, Vec3 at, const Anglers::Tackle& tackle)
    : Node3D(Transform3{Mat3(1), at}),
      angler_(angler),
      at_(at),
      line_(Mesh::make(line_between(at, at, 0))),
      line_node_(make<MeshNode>(line_)) {
    add_part(*this, shapes::sphere(), tackle.red, Vec3(0.044f), 0.008f);
    add_part(*this, shapes::cylinder(), tackle.white, {0.008f, 0.03f, 0.008f}, 0.03f);
    line_node_.set_material(tackle.line);
    // The points of the line are world coordinates, so the node must not move along with the
    // float.
    line_node_.set_own_space(true);
    set_visible(false);
}

void Bobber::ready() {
    constexpr double FLIGHT_S = 0.7;
    time_ = service<Chance>().real(0, 10);
    set_updating(true);
    after(FLIGHT_S, [this] {
        // Comes before the splash, which does nothing while the float is hidden.
        set_visible(true);
        splash(1.2f);
    });
}

void Bobber::splash(float scale) const {
    if (auto* effects = module<EffectsFace>(*this); effects && visible())
        effects->play_at(world_position(), "etc_fish_gura_skill", scale);
}

void Bobber::begin_fight() {
    fights_ = true;
    splash(1.3f);
}

void Bobber::end(bool caught) {
    constexpr double LEFT_S = 0.9;
    set_pose("");
    splash(caught ? 1.4f : 0.8f);
    after(LEFT_S, [this] { free(); });
}

void Bobber::set_pose(std::string clip) {
    pose_ = std::move(clip);
    // Forgetting the clip found before makes pose() look for the new one.
    posed_.clear();
}

void Bobber::update(double dt) {
    time_ += dt;
    const auto wave = [this](double speed, double height) {
        return static_cast<float>(std::sin(time_ * speed) * height);
    };
    if (fights_) {
        // The constant 0.012 is more than the wave's 0.01, so during a fight the float stays below
        // its resting height, by 0.002 to 0.022.
        set_position(at_ + Vec3(wave(7, 0.006), wave(11, 0.01) - 0.012f, wave(5, 0.006)));
        splash_in_ -= dt;
        if (splash_in_ <= 0) {
            splash_in_ = service<Chance>().real(1, 2.2);
            splash(0.7f);
        }
    } else {
        set_position(at_ + Vec3(0, wave(2.4, 0.005), 0));
    }
    // Looked up anew on each update, since the actor may be gone while the float remains; then the
    // line is hidden.
    Actor* angler = service<World>().entities.actor(angler_);
    line_node_.set_visible(angler != nullptr);
    if (!angler) return;
    pose(*angler);
    draw_line(*angler);
}

void Bobber::pose(Actor& angler) {
    if (pose_.empty() || angler.dead || angler.until || angler.moving || !angler.player) return;
    const Clip* now = angler.player->clip();
    if (now && now->name == posed_) return;
    posed_ = find_clip(angler, {pose_});
    // Clearing the wish keeps the search from being repeated on every update.
    if (posed_.empty()) return pose_.clear();  // his model has none
    play(angler, posed_);
}

void Bobber::draw_line(const Actor& angler) {
    constexpr float SLACK = 0.06f, TAUT = 0.01f;
    if (!visible()) return;
    line_->rewrite(
        line_between(rod_tip(angler), world_position() + Vec3(0, TOP, 0), fights_ ? TAUT : SLACK));
    line_node_.set_mesh(line_);
}

}  // namespace kv
