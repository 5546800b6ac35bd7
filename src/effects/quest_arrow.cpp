/*
 * Shows a small 3D arrow that points from the player's character to the quest's target, with the
 * distance below. take_radar() sets or clears target_, check_arrival() clears it once the
 * character is near, and both report through quest_changed. update() has the models read when the
 * arrow is first wanted, builds the nodes once and then places and turns them each frame. box_ is
 * null until build() has run, and the other nodes are made along with it.
 */
#include "effects/quest_arrow.h"

#include <array>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <numbers>

#include "core/assets.h"
#include "core/config.h"
#include "engine/base/fill.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/render/graphics.h"
#include "engine/render/material.h"
#include "engine/render/textures.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/turns.h"
#include "engine/ui/label.h"
#include "engine/ui/world_picture.h"
#include "faces/coordinates.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// The last one glows and spins around the axis of the arrow, which lies aside of its middle.
constexpr std::array MESHES{"etc.etc_questguide02.glb", "etc.etc_questguide00.glb",
                            "etc.etc_questguide01.glb"};
// An index into MESHES, so it has to change along with their order.
constexpr std::size_t SPINNING = 2;
constexpr Vec3 AXIS{0.436f, 0, 0};

constexpr Vec2 PICTURE{220, 165};
constexpr float LABEL_HEIGHT = 26;  // below the picture

void note(const Node& from, const std::string& text) {
    // Written only while this hook has a value.
    if (!from.service<Config>().hook("TYV_ENGFX_LOG").empty())
        log::print("engfx: стрелка квеста {}", text);
}

}  // namespace

QuestArrow::QuestArrow(World& world, QuestPointer& pointer)
    : world_(world),
      pointer_(pointer),
      files_(world.service<Assets>(), world.service<Textures>()),
      reading_(world.service<Workers>()) {
    fill_parent();
    set_updating(true);
}

void QuestArrow::ready() {
    constexpr double EVERY = 0.2;
    service<Net>().on(*this, &QuestArrow::take_radar);
    every(EVERY, [this] { check_arrival(); });
}

void QuestArrow::take_radar(const RadarControl& radar) {
    constexpr int QUEST = 1;
    // Anything but ADD takes the arrow away, whatever type it carries. An ADD of another type or
    // without a place leaves the present target alone.
    if (radar.show != RadarControl::ADD) return clear();
    if (radar.type != QUEST || !radar.pos) return;
    clear();
    target_ = server_to_scene(*radar.pos);
    note(*this, fill("-> (%d, %d, %d)", radar.pos->x, radar.pos->y, radar.pos->z));
    pointer_.quest_changed.emit();
}

void QuestArrow::clear() {
    // Without a target nothing happens, so quest_changed isn't sent for a clear that changes
    // nothing.
    if (!std::exchange(target_, std::nullopt)) return;
    if (box_) box_->set_visible(false);
    pointer_.quest_changed.emit();
}

void QuestArrow::check_arrival() {
    constexpr float ARRIVE_DIST = 1.28f;
    // There must be an avatar before the character's place is asked for.
    if (!target_ || !world_.avatar() || world_.walker.looks_on()) return;
    const float way = glm::length(level(*target_ - world_.entities.own.at()));
    // In scene units; the label would show 128 here.
    if (way >= ARRIVE_DIST) return;
    note(*this, fmt::format("- пришли ({:.2f})", way));
    clear();
}

void QuestArrow::update(double dt) {
    constexpr float SPIN = 0.25f;                     // turns a second
    constexpr float NEAR = 3, FAR = 8, FAINT = 0.3f;  // it hides nobody whom it leads to
    const bool on = target_ && world_.avatar() && !world_.walker.looks_on() &&
                    service<SettingsUi>().value("quest_arrow").as_bool();
    // Checked in each frame, so a change of the setting or the loss of the avatar shows at once.
    if (box_) box_->set_visible(on);
    if (!on) return;
    if (!box_) {
        // The frames until the models are there end here, and the arrow appears in a later one.
        if (!reading_.running()) reading_.start("quest arrow", [this](StopFlag) { return read(); });
        const auto models = reading_.take();
        if (!models) return;
        build(*models);
    }
    place();
    const Vec3 way = level(*target_ - world_.entities.own.at());
    const Mat3 camera = world_.camera().world_turn();
    Vec3 ahead = level(-camera[2]);
    // A camera that looks straight down has no level direction ahead, and normalizing it would
    // divide by zero. Its upward axis points ahead on the screen then.
    if (glm::dot(ahead, ahead) < 1e-6f) ahead = level(camera[1]);
    ahead = glm::normalize(ahead);
    const Vec3 right(-ahead.z, 0, ahead.x);
    // The yaw is 0 for a target to the right of the view and a quarter turn for one straight
    // ahead, so it is relative to the camera and not to the world.
    pivot_->set_yaw(std::atan2(glm::dot(way, ahead), glm::dot(way, right)));
    // One turn takes four seconds. The wrap keeps the number small, so that it doesn't lose
    // precision over a long session.
    turns_ = std::fmod(turns_ + static_cast<float>(dt) * SPIN, 1.0f);
    spin_->set_basis(turned(0, turns_ * TURN));
    label_->set_text(as_is(std::to_string(static_cast<std::int64_t>(glm::length(way) * 100))));
    // Opacity is 0.3 up to a distance of 3, 0.65 at 5.5 and full from 8 on.
    box_->tint.a = glm::mix(FAINT, 1.0f, glm::smoothstep(NEAR, FAR, glm::length(way)));
}

// Between the target and the name of the player's character, where a large interface leaves it less
// room.
void QuestArrow::place() {
    constexpr float TOP = 86, NAME = 0.44f, TITLE = 26, HEIGHT = PICTURE.y + LABEL_HEIGHT;
    box_->set_offsets({-PICTURE.x / 2, TOP, PICTURE.x / 2, TOP + HEIGHT});
    // Shrinks towards the middle of its upper edge, so the top stays where it is.
    box_->pivot = {PICTURE.x / 2, 0};
    // At a height of 600 there are 264 - 26 - 86 = 152 for the 191 needed, a scale of about 0.8.
    // From about 690 on it has its full size.
    box_->scale = Vec2(std::min(1.0f, (NAME * size().y - TITLE - TOP) / HEIGHT));
}

QuestArrow::Models QuestArrow::read() const {
    Models models;
    // Runs as the work of reading_, so it makes no nodes and leaves that to build(). The order of
    // MESHES is kept, as build() goes by index.
    for (const char* mesh : MESHES)
        models.push_back(
            files_.model(fmt::format("world:/effects/meshes/zirivuzoderizivavazivededa/{}", mesh)));
    return models;
}

void QuestArrow::build(const Models& models) {
    constexpr float PITCH = 0.9f, DISTANCE = 1.6f;
    box_ = &make<Control>();
    box_->set_anchors({0.5f, 0, 0.5f, 0});

    auto& picture = box_->make<WorldPicture>(WorldPicture::Kind{
        .transparent = true, .samples = service<Graphics>().smooth_edges ? 4 : 1, .density = 1.5f});
    picture.set_size(PICTURE);
    World3D& scene = picture.world;
    scene.surroundings().ambient = {0.5f, 0.47f, 0.42f};
    scene.surroundings().lights = {{{0.26f, 0.84f, 0.47f}, {0.7f, 0.7f, 0.7f}}};
    auto& camera = scene.make<Camera>();
    camera.lens.field = glm::radians(34.0f);
    // Sine and cosine make a direction of length 1, so the camera is 1.6 from the middle and about
    // 52 degrees above the level.
    camera.set_position(Vec3(0, std::sin(PITCH), std::cos(PITCH)) * DISTANCE);
    camera.look_at({0, 0, 0});
    camera.make_current();

    pivot_ = &scene.make<Node3D>();
    // The outer node holds the shift to the axis and the inner one only turns, so update() can
    // replace its basis without touching the place.
    spin_ = &pivot_->make<Node3D>(Transform3::moved(AXIS)).make<Node3D>();
    for (std::size_t i = 0; i < models.size(); ++i) {
        const auto* part = models[i] ? models[i]->find_below<MeshNode>() : nullptr;
        // A part that is missing is left out, and the others are still shown.
        if (!part || !part->mesh()) continue;
        const auto& own = part->mesh()->surfaces().front().material;
        StandardLook look{.roughness = 0.45f, .metallic = 0.25f};
        // Only the colour picture of the model's own material is kept; the rest of the look is set
        // here.
        if (own && own->look()) look.textures[StandardLook::ALBEDO] = own->look()->textures[0];
        look.rules.two_sided = true;
        if (i == SPINNING) {
            look.emission = {0.35f, 0.55f, 1};
            look.emission_energy = 0.8f;
        }
        auto& shown = (i == SPINNING ? spin_ : pivot_)->make<MeshNode>(part->mesh());
        shown.set_material(std::make_shared<Material>(look));
        // Cancels the shift of the outer node: the part lies where it was modelled but turns
        // around AXIS.
        if (i == SPINNING) shown.set_position(-AXIS);
    }

    label_ = &box_->make<Label>("", 20, GOLD);
    label_->set_style(Measure::outline, 6.0f);
    label_->set_style(Tone::outline, BLACK);
    label_->set_align(Align::centre);
    // Begins 8 above the lower edge of the picture and ends at 187, within the box's height of
    // 191.
    label_->set_position({0, PICTURE.y - 8});
    label_->set_size({PICTURE.x, 30});
}

}  // namespace kv
