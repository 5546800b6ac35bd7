#include "trade/store_banner.h"

#include <algorithm>
#include <cmath>

#include "engine/base/tree.h"
#include "engine/render/glyphs.h"
#include "engine/render/texture.h"
#include "engine/scene/label3d.h"
#include "kit/name_plate.h"
#include "kit/speech_bubble.h"
#include "world/actor.h"

namespace kv {
namespace {

constexpr float FONT_SIZE = 22;
constexpr Vec2 PADDING{8, 3};  // in pixels of the text
constexpr float USUAL = 2;     // metres: it is always as large as from there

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
                    .depth_test = false,
                    .priority = 2,
                    .outline_priority = 1});
    size_ =
        Vec2(fonts.width(text_.text(), FONT_SIZE), fonts.line_height(FONT_SIZE)) + PADDING * 2.0f;
    content_changed();
}

void StoreBanner::stand_on(const Actor& owner, float chest_top) {
    constexpr float GAP = 0.15f, ABOVE_NAME = 4;
    const auto* plate = owner.body->child<NamePlate>();
    Vec3 place =
        owner.chest || !plate
            ? Vec3(0, (owner.chest ? chest_top : owner.height) + GAP, 0)
            : plate->position() + Vec3(0, (plate->top() + ABOVE_NAME) * NamePlate::PIXEL, 0);
    if (const auto* said = owner.body->child<SpeechBubble>())
        place.y = std::max(place.y, said->position().y + said->room().end().y);
    set_position(place);
}

Vec2 StoreBanner::seen_size() const { return size_ * NamePlate::PIXEL / USUAL; }

// The world shrinks with the distance, so it grows with it. Its lower edge keeps its place.
void StoreBanner::rise(float away, float lift, double dt) {
    constexpr float SPEED = 7;
    lift_ = std::lerp(lift_, lift, std::min(static_cast<float>(dt) * SPEED, 1.0f));
    set_basis(Mat3(away / USUAL));
    set_offset({0, (seen_size().y / 2 + lift_) * away});
}

bool StoreBanner::draw(std::vector<Part>& parts) {
    parts.push_back(
        {ground_, {size_ * -NamePlate::PIXEL / 2.0f, size_ * NamePlate::PIXEL}, WHITE, 0});
    return false;  // nothing stands before it, or half of the words would be missing
}

}  // namespace kv
