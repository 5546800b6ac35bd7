#include "trade/store_banner.h"

#include <algorithm>

#include "engine/base/tree.h"
#include "engine/render/glyphs.h"
#include "engine/render/texture.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "kit/name_plate.h"
#include "world/actor.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float FONT_SIZE = 22;
constexpr Vec2 PADDING{8, 3};  // in pixels of the text
constexpr Billboard::Sight SIGHT{.end = 25, .margin = 1};
constexpr float USUAL = 2;  // metres: from wherever one looks, it is as large as from there

TexturePtr ground() {  // of all banners there are
    static std::weak_ptr<const Texture> shared;
    auto known = shared.lock();
    if (!known) shared = known = Texture::make(Image(4, 4, BLACK.with_alpha(0.5f)));
    return known;
}

}  // namespace

StoreBanner::StoreBanner() : text_(make<Label3D>()) {
    set_sight(SIGHT);
    text_.set_sight(SIGHT);
    set_updating(true);
}

void StoreBanner::set_text(const std::string& text, Colour colour) {
    auto& fonts = service<Glyphs>();
    ground_ = ground();
    text_.set_text(text);
    text_.set_look({.text = {.size = FONT_SIZE, .colour = colour},
                    .pixel = NamePlate::PIXEL,
                    .priority = 2,
                    .outline_priority = 1});
    size_ = Vec2(fonts.width(text, FONT_SIZE), fonts.line_height(FONT_SIZE)) + PADDING * 2.0f;
    content_changed();
}

void StoreBanner::stand_on(const Actor& owner, float chest_top) {
    constexpr float GAP = 0.15f, ABOVE_NAME = 4;
    const auto* plate = owner.body->child<NamePlate>();
    if (owner.chest || !plate)
        return set_position({0, (owner.chest ? chest_top : owner.height) + GAP, 0});
    set_position(plate->position() + Vec3(0, (plate->top() + ABOVE_NAME) * NamePlate::PIXEL, 0));
}

// The world shrinks with the distance, so it grows with it. Its lower edge keeps its place.
void StoreBanner::update(double /*dt*/) {
    constexpr float NEAREST = 0.1f;
    const Eye eye = service<World>().camera().eye();
    const float away = glm::dot(world_position() - eye.at(), eye.ahead());
    const float growth = std::max(away, NEAREST) / USUAL;
    set_basis(Mat3(growth));
    set_offset({0, size_.y / 2 * NamePlate::PIXEL * growth});
}

bool StoreBanner::draw(std::vector<Part>& parts) {
    parts.push_back(
        {ground_, {size_ * -NamePlate::PIXEL / 2.0f, size_ * NamePlate::PIXEL}, WHITE, 0});
    return true;
}

}  // namespace kv
