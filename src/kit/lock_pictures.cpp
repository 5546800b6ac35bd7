/*
 * Takes the three button pictures from the style by name, and draws a lock itself when the normal
 * one is missing.
 */
#include "kit/lock_pictures.h"

#include "core/drawn_texture.h"
#include "engine/base/tree.h"
#include "engine/engine.h"
#include "kit/menu_icons.h"
#include "kit/ui_style.h"

namespace kv {

ImageButton::Pictures lock_pictures(const Node& from, bool locked) {
    const std::string name =
        std::string("ZrUI_CH3.ShortcutWnd.joypad_") + (locked ? "lock" : "unlock");
    auto& style = from.service<UiStyle>();
    ImageButton::Pictures pictures{style.tex(name), style.tex(name + "_over"),
                                   style.tex(name + "_down")};
    // Just the normal picture has a drawn substitute; the other two may stay null.
    if (!pictures.normal)
        pictures.normal = drawn_texture(
            from.service<Engine>(),
            [locked] {
                // The shackle ends at 33,14, above the body. The closed lock adds the stroke from
                // there down to the body's top at 22.
                const std::string open = "M9 22 H39 V43 H9 Z M15 22 V14 a9 9 0 0 1 18 0 M24 30 V35";
                return MenuIcons::draw(locked ? open + " M33 14 V22" : open);
            },
            1, Sampling::mipmaps);
    return pictures;
}

}  // namespace kv
