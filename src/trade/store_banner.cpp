#include "trade/store_banner.h"

#include "engine/base/tree.h"
#include "engine/render/glyphs.h"
#include "engine/render/texture.h"
#include "engine/scene/label3d.h"
#include "kit/name_plate.h"
#include "world/actor.h"

namespace kv {
namespace {

constexpr float FONT_SIZE = 22;
constexpr Vec2 PADDING{8, 3};  // in pixels of the text
constexpr Billboard::Sight SIGHT{.end = 25, .margin = 1};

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
    constexpr float GAP = 0.15f;
    const auto* plate = owner.body->child<NamePlate>();
    if (owner.chest || !plate) {
        set_position({0, (owner.chest ? chest_top : owner.height) + GAP, 0});
        return set_offset({0, 0});
    }
    constexpr float ABOVE_NAME = 4;
    set_position(plate->position());
    set_offset({0, (plate->top() + ABOVE_NAME + size_.y / 2) * NamePlate::PIXEL});
}

bool StoreBanner::draw(std::vector<Part>& parts) {
    parts.push_back(
        {ground_, {size_ * -NamePlate::PIXEL / 2.0f, size_ * NamePlate::PIXEL}, WHITE, 0});
    return true;
}

}  // namespace kv
