/*
 * Builds its boxes as flat shapes from the few colours and numbers of one scheme, with no
 * textures. `box` picks the `make` for the recipe's kind, which derives fill and edge mainly from
 * `ground`, `raised` and `accent` and passes the shape to `flat_box`. `adapted` and `adapted_text`
 * work on what others have chosen: they take a finished shape or colour and shift it into the
 * scheme.
 */
#include "kit/colour_look.h"

#include <algorithm>

#include "kit/palette.h"

namespace kv {
namespace {

// Values follow the order of the fields in `ColourScheme`. Radius, border, glow and skew are all
// floats, so a swap would still compile. What is left out at the end is 0; `crimson` spells out a
// glow of 0 to reach its skew.
constexpr ColourScheme SCHEMES[]{
    {"obsidian", GOLD, Colour::hex(0x121216), Colour::hex(0x1f1f26), 6, 1},
    {"azure", Colour::hex(0x72c8ff), Colour::hex(0x0a1322), Colour::hex(0x13243d), 10, 1, 6},
    {"crimson", Colour::hex(0xff6b5c), Colour::hex(0x140808), Colour::hex(0x2a1011), 2, 2, 0,
     0.15f},
    {"emerald", Colour::hex(0x7fe0a2), Colour::hex(0x07140e), Colour::hex(0x10281c), 14, 1, 4},
    {"amethyst", Colour::hex(0xc59cff), Colour::hex(0x110b1b), Colour::hex(0x221637), 8, 1, 8},
};

BoxShape shape(Colour fill, Colour border, const Sides& width, float radius) {
    return {.fill = fill,
            .border = border,
            .border_width = width,
            .radius = {radius, radius, radius, radius}};
}

}  // namespace

// The table lasts as long as the program, which lets a `ColourLook` keep a reference to an entry.
std::span<const ColourScheme> ColourLook::schemes() { return SCHEMES; }

StyleBoxPtr ColourLook::box(const Recipe& recipe) {
    return std::visit([this](const auto& box) { return make(box); }, recipe);
}

StyleBoxPtr ColourLook::make(const WindowBox& box) const {
    const auto& [id, accent, ground, raised, radius, border, glow, skew] = scheme_;
    // An alpha of 0.5 becomes 0.85: windows are not made clearer than that here.
    BoxShape made = shape(ground.with_alpha(std::max(box.alpha, 0.85f)), accent.with_alpha(0.55f),
                          border, radius);
    // `azure` with its glow of 6 gets a faint halo in its accent; `obsidian` without one gets a
    // black shadow of size 6.
    made.shadow = glow > 0 ? accent.with_alpha(0.18f) : BLACK.with_alpha(0.5f);
    made.shadow_size = glow > 0 ? glow : 6;
    return flat_box(made, box.margin);
}

StyleBoxPtr ColourLook::make(const ButtonBox& box) const {
    const auto& [id, accent, ground, raised, radius, border, glow, skew] = scheme_;
    // States without a case below, `selected` among them, keep these two.
    Colour fill = raised, edge = accent.with_alpha(0.65f);
    switch (box.state) {
        case BoxState::hover:
            fill = raised.mixed(accent, 0.12f), edge = accent;
            break;
        case BoxState::pressed:
        case BoxState::hover_pressed:
            fill = raised.mixed(accent, 0.35f), edge = accent.lightened(0.2f);
            break;
        case BoxState::disabled:
            fill = raised.darkened(0.3f), edge = {0.4f, 0.4f, 0.42f, 0.6f};
            break;
        default:
            break;
    }
    BoxShape made = shape(fill.with_alpha(0.95f), edge, border, radius);
    made.skew = skew;
    return flat_box(made, {10, 4, 10, 4});
}

StyleBoxPtr ColourLook::make(const TabBox& box) const {
    const auto& [id, accent, ground, raised, radius, border, glow, skew] = scheme_;
    // The active tab is marked by a lower edge of 3, whatever the scheme's border.
    BoxShape made = shape((box.active ? raised : ground).with_alpha(0.95f),
                          accent.with_alpha(box.active ? 0.9f : 0.3f),
                          {border, border, border, box.active ? 3 : border}, radius);
    made.skew = skew;
    return flat_box(made, {12, 6, 12, 6});
}

StyleBoxPtr ColourLook::make(const SlotBox& box) const {
    const Colour accent = scheme_.accent;
    const bool selected = box.state == BoxState::selected;
    // Corners are capped at 6: `emerald` with its 14 gets 6, `crimson` keeps its 2.
    BoxShape made = shape(scheme_.ground.with_alpha(0.92f), accent.with_alpha(selected ? 1 : 0.28f),
                          selected ? 2.0f : 1.0f, std::min(scheme_.radius, 6.0f));
    // `glow` only decides whether there is a halo; its size here is 4 in any scheme that has one.
    if (selected && scheme_.glow > 0) made.shadow = accent.with_alpha(0.35f), made.shadow_size = 4;
    if (box.state == BoxState::pressed) {
        made.fill = scheme_.raised.mixed(accent, 0.3f).with_alpha(0.95f);
        made.border = accent.lightened(0.2f);
    }
    return flat_box(made, box.margin);
}

// The height in the recipe goes unused, since no picture has to be drawn to fit it.
StyleBoxPtr ColourLook::make(const TitleBox&) const {
    return flat_box(shape(scheme_.raised.with_alpha(0.95f), scheme_.accent, {5, 0, 0, 2},
                          std::min(scheme_.radius, 6.0f)),
                    {16, 0, 4, 0});
}

StyleBoxPtr ColourLook::make(const CloseBox& box) const {
    const bool down = box.state == BoxState::pressed || box.state == BoxState::hover_pressed;
    // The fill turns red on hover and press in every scheme; only at rest does it follow the
    // scheme.
    const Colour fill = down                           ? Colour::hex(0x7a1e1e)
                        : box.state == BoxState::hover ? Colour::hex(0x5a1818)
                                                       : scheme_.raised;
    return flat_box(shape(fill.with_alpha(0.95f), scheme_.accent.with_alpha(0.8f), scheme_.border,
                          std::min(scheme_.radius, 8.0f)));
}

StyleBoxPtr ColourLook::make(const EditBox& box) const {
    return flat_box(
        shape(scheme_.ground.with_alpha(0.95f), scheme_.accent.with_alpha(box.focus ? 1 : 0.45f), 1,
              std::min(scheme_.radius, 8.0f)),
        8);
}

StyleBoxPtr ColourLook::make(const ScrollBox& box) const {
    const Colour accent = scheme_.accent;
    switch (box.part) {
        case ScrollBox::track:
            return flat_box(shape(scheme_.ground.with_alpha(0.7f), accent.with_alpha(0.15f), 1, 4),
                            {5, 0, 5, 0});
        case ScrollBox::grabber:
            return flat_box(shape(accent.with_alpha(0.55f), accent.with_alpha(0.9f), 1, 4),
                            {5, 0, 5, 0});
        // Handled after the switch, so that the function ends in a return for any value of `part`.
        case ScrollBox::highlight:
            break;
    }
    return flat_box(shape(accent.with_alpha(0.8f), accent.lightened(0.3f), 1, 4));
}

// Gold turns into the accent, and what is near to gold comes near to the accent.
Colour ColourLook::adapted_text(Colour text) const {
    if (!is_golden(text)) return text;
    const Hsv c = text.hsv(), accent = scheme_.accent.hsv();
    static const Hsv gold = GOLD.hsv();
    // Saturation and value keep their ratio to those of GOLD. GOLD itself becomes the accent, and
    // a golden text half as saturated gets half the accent's saturation. A ratio can pass 1, hence
    // the caps.
    return Colour::of(
        {accent.hue, std::min(c.saturation / gold.saturation * accent.saturation, 1.0f),
         std::min(c.value / gold.value * accent.value, 1.0f)},
        text.a);
}

BoxShape ColourLook::adapted(const BoxShape& own) const {
    const auto tinted = [this](Colour colour) {
        const Hsv c = colour.hsv(), accent = scheme_.accent.hsv();
        if (is_golden(colour)) return adapted_text(colour);
        if (c.value < 0.45f || c.saturation >= 0.2f || c.value >= 0.8f)
            return on_ground(colour, scheme_.raised.hsv());
        // Left are the middling greys, with a value from 0.45 to 0.8 and little saturation. They
        // keep their value and take about a third of the accent's saturation: for `azure`, 0.35 *
        // 0.55 = 0.19.
        return Colour::of({accent.hue, 0.35f * accent.saturation, c.value}, colour.a);
    };
    BoxShape made = own;
    made.fill = tinted(own.fill), made.border = tinted(own.border);
    const float radius = std::ranges::max(own.radius);
    // The largest corner decides for all four: 6, 6, 0, 0 under `emerald` becomes 14 all round.
    // Square boxes, and those rounder than 10, keep their own corners.
    if (radius >= 1 && radius <= 10) made.radius.fill(scheme_.radius);
    return made;
}

}  // namespace kv
