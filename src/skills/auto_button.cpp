/*
 * Draws a slot with the icon of the item for SUPPLIES[3], a caption and, while anything is on, a
 * moving glow. A change redraws it once, and a timer does so thirty times a second only while it
 * glows and is shown.
 */
#include "skills/auto_button.h"

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "kit/palette.h"
#include "kit/ui_root.h"
#include "skills/auto_glow.h"
#include "skills/auto_use.h"

namespace kv {

AutoButton::AutoButton(AutoUse& use)
    : SlotButton({}, [this] { service<UiRoot>().open_window("autouse"); }), use_(use) {}

void AutoButton::ready() {
    constexpr double STEP = 1.0 / 30;
    use_.changed.connect(*this, [this] { redraw(); });
    every(STEP, [this] {
        if (use_.any_on() && shown()) redraw();
    });
}

void AutoButton::draw(Canvas& canvas) {
    constexpr Vec2 MARGIN{9, 4};
    constexpr float TEXT_HEIGHT = 18, FONT = 14;
    SlotButton::draw(canvas);
    // A slot of 50 by 50 leaves 32 by 28, as the text band of 18 takes the place of the lower
    // margin of 4.
    const Vec2 room = size() - 2.0f * MARGIN - Vec2(0, TEXT_HEIGHT - MARGIN.y);
    if (const auto icon = service<GameData>().item_icon(use_.item(SUPPLIES[3])))
        canvas.texture(icon, {MARGIN, room});
    canvas.text({0, size().y - 5}, translated("Авто"), {.size = FONT, .colour = GOLD, .outline = 4},
                size().x, Align::centre);
    if (use_.any_on())
        draw_auto_glow(canvas, area(), static_cast<double>(tree().clock().ms()) / 1000);
}

}  // namespace kv
