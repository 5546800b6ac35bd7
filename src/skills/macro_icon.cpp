/*
 * Draws a macro's icon in layers: the slot box, the picture inside its frame, and the acronym on
 * top. The picture and the acronym have functions of their own, so they can be drawn without the
 * control.
 */
#include "skills/macro_icon.h"

#include <algorithm>

#include "engine/base/fill.h"
#include "kit/fitting_text.h"
#include "kit/ui_style.h"

namespace kv {

TexturePtr macro_picture(const Node& from, int icon) {
    // Choices count from 0, textures from 1: 0 gives Macro_Icon1, 139 and all above it
    // Macro_Icon140, and a negative one Macro_Icon1.
    const int number = std::clamp(icon, 0, MACRO_ICONS - 1) + 1;
    return from.service<UiStyle>().tex(fill("ZrUI.MacroWnd.Macro_Icon%d", number));
}

void draw_acronym(Canvas& canvas, std::string_view acronym, const Rect& area, float size) {
    constexpr float LEAST = 10, MARGIN = 4, ABOVE_MIDDLE = 0.36f;
    // The letters get the width less a margin on both sides, 68 of 76, and the given size is where
    // the fitting starts.
    size = fitting_size(canvas.fonts(), acronym, area.size.x - 2 * MARGIN, size, LEAST);
    canvas.text({area.at.x, area.centre().y + ABOVE_MIDDLE * size}, acronym,
                {.size = size, .colour = WHITE, .outline = 5}, area.size.x, Align::centre);
}

MacroIcon::MacroIcon(float edge) {
    set_min_size(Vec2(edge));
    set_sizing({Fill::start, Fill::centre});
    catches = Catch::ignore;
}

void MacroIcon::show(int icon, std::string acronym) {
    icon_ = icon;
    acronym_ = std::move(acronym);
    redraw();
}

void MacroIcon::draw(Canvas& canvas) {
    constexpr float FRAME = 3, LETTERS = 0.3f;
    if (const auto box = service<UiStyle>().slot_box_cached()) box->draw(canvas, area());
    if (const auto picture = macro_picture(*this, icon_))
        canvas.texture(picture, area().shrunk(FRAME));
    // An icon of 76 by 76 starts with letters of size 22, which is 22.8 rounded down.
    draw_acronym(canvas, acronym_, area(), std::floor(LETTERS * std::min(size().x, size().y)));
}

}  // namespace kv
