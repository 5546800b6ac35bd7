#include "world/wear_stage.h"

#include <algorithm>
#include <glm/trigonometric.hpp>

#include "core/device.h"
#include "core/game_data.h"
#include "engine/base/tree.h"
#include "engine/render/shapes.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/ui/label.h"
#include "figures/appearance.h"
#include "kit/palette.h"
#include "world/own_character.h"
#include "world/stage_figure.h"

namespace kv {
namespace {

// Places of `UserInfo::paperdoll` that an item takes, and the one that it covers.
struct Wear {
    std::uint32_t body;
    int place, second = -1, covered = -1;
};
constexpr Wear WEARS[]{{0x1, 0},
                       {0x40, 6},
                       {0x80, 7, -1, 14},
                       {0x100, 8, -1, 14},
                       {0x200, 9},
                       {0x400, 10},
                       {0x800, 11},
                       {0x1000, 12},
                       {0x2000, 13},
                       {0x4000, 7, 14, 8},
                       {0x8000, 10, -1, 11},
                       {0x10000, 15},
                       {0x20000, 10, -1, 11},
                       {0x40000, 16},
                       {0x80000, 15, 16}};

// What the tables say of things for the hair.
constexpr std::pair<int, std::uint32_t> HAIR_SLOTS[]{{18, 0x10000}, {17, 0x40000}, {19, 0x80000}};

const Wear* wear_of(const Node& from, const OfferedItem& item) {
    std::uint32_t body = item.body;
    if (body == 0) {
        const int slot = from.service<GameData>().item(item.id).slot;
        for (const auto& [hair_slot, hair] : HAIR_SLOTS)
            if (slot == hair_slot) body = hair;
    }
    const Wear* found = std::ranges::find(WEARS, body, &Wear::body);
    return found == std::end(WEARS) ? nullptr : found;
}

WorldPicture::Kind picture_for(const Device& device) {
    const bool weak = device.lean() || device.tier() == Tier::WEAK;
    return {.transparent = true, .samples = weak ? 1 : 4, .density = weak ? 1.0f : 2.0f};
}

}  // namespace

WearStage::WearStage(const Node& from)
    : WorldPicture(picture_for(from.service<Device>())),
      look_(from.service<Appearance>()),
      figure_(world.make<StageFigure>(from)),
      camera_(world.make<Camera>()),
      loading_(make<Label>("Загрузка...", 16, DIM)) {
    constexpr double PATIENCE = 6;  // seconds
    catches = Catch::stop;
    clips = true;
    figure_.patience = PATIENCE;
    figure_.base_yaw = -std::numbers::pi_v<float> / 2;
    figure_.built.connect(*this, [this] {
        loading_.set_visible(false);
        frame_figure();
    });
    loading_.dock({0.5f, 1}, {0, 8});
    loading_.set_visible(false);
    visibility_changed.connect(*this, [this] { figure_.set_updating(shown()); });
    resized.connect(*this, &WearStage::frame_figure);
    camera_.lens.field = glm::radians(24.0f);
    camera_.lens.near = 0.02f;
    camera_.lens.far = 20;
    camera_.make_current();
    make_light();
    make_floor();
}

void WearStage::make_light() {
    constexpr Colour AMBIENT{0.56f, 0.58f, 0.68f}, WARM{1, 0.9f, 0.76f}, COOL{0.55f, 0.65f, 1};
    const auto with_energy = [](Colour colour, float energy) {
        return Colour{colour.r * energy, colour.g * energy, colour.b * energy};
    };
    auto& around = world.surroundings();
    around.background = CLEAR;
    around.ambient = with_energy(AMBIENT, 0.8f);
    around.contrast = 1.06f;
    around.saturation = 1.1f;
    around.lights = {{{0.43f, 0.5f, 0.75f}, with_energy(WARM, 1.1f)},  // from ahead and above
                     {{-0.62f, 0.26f, -0.74f}, with_energy(COOL, 0.45f)}};
}

void WearStage::make_floor() {
    constexpr float RADIUS = 0.2f;
    auto& floor = world.make<MeshNode>(shapes::disc());
    floor.set_place({Mat3(RADIUS), {0, -0.002f, 0}});
    floor.set_material(std::make_shared<Material>(
        StandardLook{.albedo = {0.85f, 0.68f, 0.32f, 0.16f},
                     .rules = {.blend = Blend::mix, .lit = false, .depth_write = false}}));
}

// --- what he wears ---

std::string WearStage::model() const {
    const UserInfo& me = service<OwnCharacter>().info;
    return look_.player_model(me.race, me.sex, me.base_class);
}

bool WearStage::can_try_on(Offer items) const {
    return std::ranges::any_of(items, [&, body = model()](const OfferedItem& item) {
        return look_.can_wear(body, item.id) && wear_of(*this, item);
    });
}

void WearStage::try_on(Offer items) {
    const UserInfo& me = service<OwnCharacter>().info;
    auto worn = me.paperdoll;
    const std::string body = model();
    for (const OfferedItem& item : items) {
        const Wear* wear = look_.can_wear(body, item.id) ? wear_of(*this, item) : nullptr;
        if (!wear) continue;
        worn[wear->place] = item.id;
        if (wear->second >= 0) worn[wear->second] = item.id;
        if (wear->covered >= 0) worn[wear->covered] = 0;
    }
    const PlayerLook look{.model = body,
                          .items = paperdoll_slots(worn),
                          .hair_style = me.hair_style,
                          .hair_color = me.hair_color,
                          .face = me.face};
    figure_.show(look, look.key());
    loading_.set_visible(figure_.waits());
}

void WearStage::clear() {
    figure_.clear();
    loading_.set_visible(false);
}

// --- how he is seen ---

// The whole of him, also in a narrow picture.
void WearStage::frame_figure() {
    constexpr float USUAL = 0.62f, LEAST = 0.35f, MOST = 1.2f;  // heights
    constexpr float NARROW = 0.42f;
    const Box3 bounds = figure_.body() ? figure_.body()->family_box() : Box3{};
    const float height = bounds.empty() ? USUAL : std::clamp(bounds.most.y, LEAST, MOST);
    const float shape = size().x / std::max(size().y, 1.0f);
    float away = 0.56f * height / std::tan(camera_.lens.field / 2);
    if (shape > 0 && shape < NARROW) away *= NARROW / shape;
    camera_.set_position({0, 0.52f * height, away});
    camera_.look_at({0, 0.48f * height, 0});
}

void WearStage::draw(Canvas& canvas) {
    constexpr Colour GLOW{0.42f, 0.33f, 0.18f, 0.55f};
    const Vec2 middle = size() * Vec2(0.5f, 0.55f);
    canvas.box({middle, {1, 1}}, {.shadow = GLOW, .shadow_size = 0.8f * middle.y});
    WorldPicture::draw(canvas);
}

void WearStage::on_pointer(PointerEvent& event) {
    constexpr float TURN = 0.012f;  // radians for a unit
    if (event.kind != PointerEvent::Kind::move || !event.presses()) return;
    figure_.turn += event.relative.x * TURN;
    event.taken = true;
}

}  // namespace kv
