#include "hud/height_buttons.h"

#include <algorithm>

#include "engine/ui/ui.h"
#include "kit/hud_element.h"
#include "kit/widgets.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

Button& make_button(HeightButtons& column, const char* text) {
    auto& button = column.make<PushButton>(text, nullptr, Vec2(104, 56));
    button.down.connect(button, [&button] { button.tint = {1.35f, 1.25f, 1}; });
    button.up.connect(button, [&button] { button.tint = WHITE; });
    return button;
}

}  // namespace

HeightButtons::HeightButtons()
    : Column(10), up_(make_button(*this, "Вверх")), down_(make_button(*this, "Вниз")) {
    set_visible(false);
}

void HeightButtons::ready() {
    mark_hud(*this, {.id = "height", .title = "Вверх / Вниз (полёт, вода)"});
}

int HeightButtons::step() const { return up_.held() - down_.held(); }

void HeightButtons::follow(const World& world, const Control& stick) {
    constexpr float GAP = 96, BELT_GAP = 12;
    set_visible(stick.visible() && world.walker.is_free_height());
    if (!visible()) return;
    const Rect beside = stick.screen_rect();
    const Vec2 size = measure();
    const Rect barrier = hud_rect(*this, "belt").value_or(beside);
    float x;
    if (beside.centre().x < ui().size().x / 2)
        x = std::max(beside.end().x + GAP, barrier.end().x + BELT_GAP);
    else
        x = std::min(beside.at.x - GAP, barrier.at.x - BELT_GAP) - size.x;
    set_position({x, beside.end().y - size.y});
}

}  // namespace kv
