/*
 * Two buttons, held to rise or sink, that appear while the stick is visible and the character may
 * move freely in height. follow() gathers the sides and places of the stick, the belt and other
 * HUD parts into a Stage and calls place() only when it differs from the last one, so an unchanged
 * screen costs no new layout. step() reads the buttons directly.
 */
#include "hud/height_buttons.h"

#include <algorithm>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "kit/hud_element.h"
#include "kit/widgets.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float BETWEEN = 10;

Button& make_button(HeightButtons& column, const char* text) {
    auto& button = column.make<PushButton>(text, nullptr, Vec2(104, 56));
    button.second_tap = SecondTap::same;
    button.down.connect(button, [&button] { button.tint = {1.35f, 1.25f, 1}; });
    button.up.connect(button, [&button] { button.tint = WHITE; });
    return button;
}

}  // namespace

// Members are made in the order of their declaration, so up_ is the first child and stands on top.
HeightButtons::HeightButtons()
    : Grid(1, Vec2(BETWEEN)), up_(make_button(*this, "Вверх")), down_(make_button(*this, "Вниз")) {
    set_visible(false);
}

void HeightButtons::ready() {
    mark_hud(*this, {.id = "height", .title = "Вверх / Вниз (полёт, вода)"});
}

// Both held at once cancel out to 0.
int HeightButtons::step() const { return up_.held() - down_.held(); }

// Beside the stick, or close to that where other parts of the HUD leave room.
void HeightButtons::follow(const World& world, const Control& stick) {
    constexpr float GAP = 96, BELT_GAP = 12;
    set_visible(stick.visible() && world.walker.is_free_height());
    if (!visible()) return;
    const Rect room = service<Platform>().safe_rect(), beside = stick.screen_rect();
    const auto is_left = [&](const Rect& rect) { return rect.centre().x < room.centre().x; };
    Rect barrier = hud_rect(*this, "belt").value_or(beside);
    // A belt on the other half of the screen is no barrier; the stick stands in for it, and GAP
    // decides.
    if (is_left(barrier) != is_left(beside)) barrier = beside;
    Stage now{.on_left = is_left(beside)};
    // With a stick on the left that ends at 250 and a belt that ends at 400, x is the larger of
    // 346 and 412.
    now.corner = {now.on_left ? std::max(beside.end().x + GAP, barrier.end().x + BELT_GAP)
                              : std::min(beside.at.x - GAP, barrier.at.x - BELT_GAP),
                  beside.end().y};
    now.taken = places_of(other_parts(*this, "pet"));  // whose panel makes way
    if (now == stage_) return;
    stage_ = std::move(now);
    place();
}

// One above the other, or else side by side.
void HeightButtons::place() {
    const auto usual = [this](Vec2 size) {
        const Vec2 corner = stage_.corner;
        return Vec2(stage_.on_left ? corner.x : corner.x - size.x, corner.y - size.y);
    };
    const Rect room = service<Platform>().safe_rect();
    const Vec2 one = glm::max(up_.measure(), down_.measure());
    // Buttons of 104 by 56 need 104 by 122 in one column, or 218 by 56 in two.
    for (const int columns : {1, 2}) {
        const Vec2 size =
            columns == 1 ? Vec2(one.x, 2 * one.y + BETWEEN) : Vec2(2 * one.x + BETWEEN, one.y);
        set_columns(columns);
        const Rect wanted{usual(size), size};
        if (const auto free = free_place(room, wanted, stage_.on_left, stage_.taken))
            return set_position(*free);
    }
    // Neither fits: back to one column, since the loop has left two, at the usual place even if
    // that covers something.
    set_columns(1);
    set_position(usual(measure()));
}

}  // namespace kv
