/*
 * Describes the boxes of the royal look and draws them from layers of flat and shaded shapes. A
 * recipe is matched by its type to a description with a key, borders, margins and a function that
 * draws; nothing is drawn until that function is called. RoyalLook calls it when it has no picture
 * for the key, neither in memory nor in a file. So whatever alters the pixels has to be part of
 * the key, and a drawing that is changed here needs a new VERSION in royal_look.cpp, or stored
 * files go on showing the old one. Drawing may happen long after the description was made, so the
 * functions hold values or refer to constants.
 */
#include "kit/royal_picture.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "kit/palette.h"

namespace kv {
namespace {

// From light to dark. The shapes below get their bevel from putting the light ones over the dark
// ones.
constexpr Colour LIGHT_GOLD = Colour::hex(0xf7e3a6), MID_GOLD = Colour::hex(0xc49a52),
                 DARK_GOLD = Colour::hex(0x6e5427), INK = Colour::hex(0x050507),
                 OUTLINE = Colour::hex(0x2a1f0c);

// Takes units, not pixels: a sheet of 96 by 96 units becomes a picture of 192 by 192.
UiDraw sheet(Vec2 size) { return UiDraw(size, ROYAL_DENSITY); }

// The radius runs from the centre to a tip, so the whole is twice as wide and as high.
void diamond(UiDraw& on, Vec2 centre, float radius, Colour colour) {
    on.fill_polygon({centre - Vec2(0, radius), centre + Vec2(radius, 0), centre + Vec2(0, radius),
                     centre - Vec2(radius, 0)},
                    colour);
}

// --- windows ---

// `at` turns a point near the top left corner into one near another corner.
template <class At>
void corner_ornament(UiDraw& on, At at) {
    // Two strokes that start at the same point and run along the two edges, an L around the
    // corner.
    const auto angle = [&](float from, float to, float width, Colour colour) {
        on.make_line(at(from, from), at(to, from), width, colour);
        on.make_line(at(from, from), at(from, to), width, colour);
    };
    // The order counts, as later strokes cover earlier ones. The first two share a path, and
    // widths of 4.2 and 2.2 leave one unit of dark outline on either side of the gold.
    angle(2.5f, 24, 4.2f, OUTLINE);
    angle(2.5f, 24, 2.2f, GOLD);
    angle(1.8f, 22, 1, LIGHT_GOLD);

    // Only the centre goes through `at`. The diamond is symmetrical, and the light quarter is
    // meant in the picture's own directions, so it lies at the upper right in all four corners.
    const Vec2 centre = at(9.5f, 9.5f);
    diamond(on, centre, 5.2f, OUTLINE);
    diamond(on, centre, 3.6f, GOLD);
    on.fill_polygon({centre - Vec2(0, 3.6f), centre + Vec2(3.6f, 0), centre},
                    LIGHT_GOLD.with_alpha(0.8f));
    on.make_line(at(13, 9.5f), at(20, 9.5f), 1.2f, MID_GOLD.with_alpha(0.9f));
    on.make_line(at(9.5f, 13), at(9.5f, 20), 1.2f, MID_GOLD.with_alpha(0.9f));
}

// Each fill is smaller than the one before and leaves a rim of it: dark outline, two steps of
// gold, a dark band of three units, a thin gold line, and the face. In another order the large
// ones would cover the rest.
Image window(float alpha) {
    constexpr float SIDE = 96;
    UiDraw on = sheet(Vec2(SIDE));
    const Rect all{{0, 0}, Vec2(SIDE)};
    on.fill_round_rect(all, 6, INK.with_alpha(alpha));
    on.fill_round_rect(all.shrunk(1), 5, {MID_GOLD, DARK_GOLD});
    on.fill_round_rect(all.shrunk(2), 4.5f, {0xb08a46, 0x4d3a1a});
    on.fill_round_rect(all.shrunk(3), 4, {0x0d0d11, 0x08080b, alpha});
    on.fill_round_rect(all.shrunk(6), 2.5f, {0x6e5427, 0x3c2e16, 0.9f});
    on.fill_round_rect(all.shrunk(7), 2, {0x17181e, 0x0a0b0f, alpha});
    const Colour sheen{1, 0.9f, 0.7f, 0.05f};
    // Ends 17 units from the top, inside the border of 30, so it keeps its height however tall the
    // window is.
    on.fill_rect_aa({{7, 7}, {SIDE - 14, 10}}, {sheen, sheen.with_alpha(0)});
    for (const bool right : {false, true})
        for (const bool bottom : {false, true})
            corner_ornament(on, [=](float x, float y) {
                return Vec2(right ? SIDE - x : x, bottom ? SIDE - y : y);
            });
    // A member of a local is not moved by itself on return; without std::move the whole picture
    // would be copied.
    return std::move(on.image);
}

// The border of 30 has to hold the ornaments, whose arms reach to 24 units. If it were smaller,
// they would be stretched with the middle. The margin is counted from the inner gold line, hence
// the 6.
RoyalPicture picture(const WindowBox& box) {
    // Steps of 0.05 from 0.9 to 1 leave three pictures at most, instead of one for any alpha. The
    // default of 0.92 gives 18.4, rounded to 18, and so 0.9.
    const float alpha = std::round(std::clamp(box.alpha, 0.9f, 1.0f) * 20) / 20;
    return {.key = fmt::format("window{:.2f}", alpha),
            .draw = [alpha] { return window(alpha); },
            .patch = 30,
            .margins = box.margin + 6};
}

// --- buttons and tabs ---

struct Face {
    // Becomes part of the key, so no two faces may share one.
    const char* name;
    Shade frame, face;
    // The alpha of the light over the upper part of the face.
    float sheen;
    // How far the glow reaches beyond the button, in units; 0 for none.
    float glow = 0;
    bool edge = false;  // a light line along its top
};

constexpr Face DARK{"dark", {0xc39b55, 0x5e4720}, {0x2a251b, 0x121110}, 0.06f};
constexpr Face HOVER{"hover", {0xf7e3a6, 0x8a6a33}, {0x3b3222, 0x1a1712}, 0.06f};
constexpr Face GOLDEN{"gold", {0xfff0bf, 0xb48a3e}, {0x94712e, 0x4a3512}, 0.16f, 7, true};
constexpr Face OFF{"off", {0x4d4840, 0x2c2a27}, {0x1d1d1f, 0x131315}, 0.06f};
constexpr Face CTA{"cta", {0xfff3c8, 0xb48a3e}, {0xecca7a, 0xa37b2d}, 0.22f, 7};
constexpr Face TAB{"tab", {0x8f7243, 0x4a391c}, {0x1d1d22, 0x0f1013}, 0.06f};

// Both pressed states share one face, so moving the pointer changes nothing while a button is
// down. A normal button and the state for slots fall to the default.
const Face& button_face(BoxState state) {
    switch (state) {
        case BoxState::hover:
            return HOVER;
        case BoxState::pressed:
        case BoxState::hover_pressed:
            return GOLDEN;
        case BoxState::disabled:
            return OFF;
        case BoxState::cta:
            return CTA;
        default:
            return DARK;
    }
}

Image button(const Face& face) {
    // Moved in by the glow, which needs room on all sides: with a glow of 7 the button starts at
    // (7, 7) and the sheet measures 62 by 54.
    const Rect area{Vec2(face.glow), {48, 40}};
    UiDraw on = sheet(area.size + 2 * face.glow);
    if (face.glow > 0) on.glow(area, 5, face.glow, GOLD.with_alpha(0.55f));
    on.fill_round_rect(area, 5, INK.with_alpha(0.95f));
    on.fill_round_rect(area.shrunk(1), 4, face.frame);
    on.fill_round_rect(area.shrunk(3), 2.5f, INK.with_alpha(0.85f));
    on.fill_round_rect(area.shrunk(4), 2, face.face);
    const Colour sheen{1, 0.95f, 0.8f, face.sheen};
    const Rect inner = area.shrunk(4);
    // Covers 0.45 of 32 units, 14.4, and so reaches into the part that is stretched: it grows with
    // the height of the button.
    on.fill_rect_aa({inner.at, inner.size * Vec2(1, 0.45f)}, {sheen, sheen.with_alpha(0)});
    // Two units shorter at either end, to keep clear of the round corners.
    if (face.edge)
        on.fill_rect_aa({inner.at + Vec2(2, 0), {inner.size.x - 4, 1}},
                        LIGHT_GOLD.with_alpha(0.6f));
    return std::move(on.image);
}

// The face is held by reference and read when the picture is drawn, so it has to be one of the
// constants above and not a temporary. The border leaves out the glow, which RoyalLook adds: 10 +
// 7 = 17 for the golden face. It takes the left border for all sides there, so a picture with a
// glow needs four equal ones.
RoyalPicture button_picture(const Face& face, Sides margins) {
    return {.key = fmt::format("btn_{}", face.name),
            .draw = [&face] { return button(face); },
            .patch = 10,
            .margins = margins,
            .glow = face.glow};
}

RoyalPicture picture(const ButtonBox& box) {
    return button_picture(button_face(box.state), {12, 4, 12, 4});
}

// An active tab and a pressed button have the same key and share one picture. That works because
// margins are not drawn; they are given to the box on each call.
RoyalPicture picture(const TabBox& box) {
    return button_picture(box.active ? GOLDEN : TAB, {14, 6, 14, 6});
}

// --- slots and fields ---

// A sunken square.
struct Hollow {
    // The whole key, without a prefix, so it must differ from the keys of all other pictures.
    const char* name;
    Shade frame, face;
    float width;  // of the frame with its outline
    float glow = 0, glow_alpha = 0;
};

constexpr Hollow SLOT{"slot_normal", {0x6d5732, 0x3b2e17}, {0x0b0c10, 0x1a1b21}, 2};
constexpr Hollow SELECTED{"slot_selected", {0xf7e3a6, 0xc49a52}, {0x0b0c10, 0x1a1b21}, 3, 6, 0.6f};
constexpr Hollow PRESSED{"slot_pressed", {0xe8c77a, 0x8a6a33}, {0x2a2418, 0x3a311f}, 2};
constexpr Hollow FIELD{"editfalse", {0x5e4a28, 0x3a2d16}, {0x07080a, 0x111216}, 1};
constexpr Hollow FOCUSED{"edittrue", {0xe8c77a, 0xc49a52}, {0x07080a, 0x111216}, 1, 5, 0.4f};

// Drawn from the outside in, with the glow first so that the square covers its middle.
Image hollow(const Hollow& look) {
    const Rect area{Vec2(look.glow), Vec2(36)};
    UiDraw on = sheet(area.size + 2 * look.glow);
    if (look.glow > 0) on.glow(area, 4, look.glow, GOLD.with_alpha(look.glow_alpha));
    // A width of 1 is all frame. From 2 on the outer unit is a dark outline: the selected slot,
    // with 3, has one unit of outline and two of gold.
    const bool outlined = look.width > 1;
    if (outlined) on.fill_round_rect(area, 4, INK.with_alpha(0.95f));
    on.fill_round_rect(outlined ? area.shrunk(1) : area, outlined ? 3.5f : 4, look.frame);
    on.fill_round_rect(area.shrunk(look.width), outlined ? 2.5f : 3, look.face);
    return std::move(on.image);
}

RoyalPicture hollow_picture(const Hollow& look, Sides margins) {
    return {.key = look.name,
            .draw = [&look] { return hollow(look); },
            .patch = 10,
            .margins = margins,
            .glow = look.glow};
}

// Hover and the other states look like a normal slot.
RoyalPicture picture(const SlotBox& box) {
    return hollow_picture(box.state == BoxState::selected  ? SELECTED
                          : box.state == BoxState::pressed ? PRESSED
                                                           : SLOT,
                          box.margin);
}

RoyalPicture picture(const EditBox& box) {
    return hollow_picture(box.focus ? FOCUSED : FIELD, {10, 6, 10, 6});
}

// --- title strips and what belongs to windows ---

Image title(float height) {
    constexpr float WIDTH = 120, FADE = 40;
    UiDraw on = sheet({WIDTH, height});
    on.fill_rect_aa({{0, 0}, {WIDTH, height}}, {0x1e1c18, 0x0e0d0c, 0.92f});
    // Goes in columns of one pixel, half a unit. The strength rises over the first 40 units and
    // falls over the last 40: a quarter at x = 10, full from 40 to 80, a quarter again at 110.
    for (float x = 0; x < WIDTH; x += 1 / ROYAL_DENSITY) {  // gold lines that fade out
        const float seen = std::min({x / FADE, (WIDTH - x) / FADE, 1.0f});
        const auto dot = [&](float y, Colour colour, float alpha) {
            on.fill_rect_aa({{x, y}, {1 / ROYAL_DENSITY, 1}}, colour.with_alpha(alpha * seen));
        };
        dot(0, DARK_GOLD, 0.8f);
        dot(height - 2, MID_GOLD, 1);
        dot(height - 1, DARK_GOLD, 1);
    }
    const Vec2 centre{14, height / 2};
    // A strip of 56 gets 8.96; below a height of about 31 the 5 holds, so that the diamond stays
    // visible.
    const float radius = std::max(5.0f, 0.16f * height);
    const Vec2 up{0, -radius}, right{radius, 0};
    diamond(on, centre, radius + 1.5f, OUTLINE);
    diamond(on, centre, radius, MID_GOLD);
    // As `up` is subtracted for the lowest point, this is the right half. The next one lightens
    // the upper quarter of it, which gives the diamond its facets.
    on.fill_polygon({centre + up, centre + right, centre - up}, GOLD);
    on.fill_polygon({centre + up, centre + right, centre}, LIGHT_GOLD.with_alpha(0.7f));
    on.make_line(centre + right + Vec2(3, 0), centre + right + Vec2(10, 0), 1.4f,
                 MID_GOLD.with_alpha(0.8f));
    return std::move(on.image);
}

// The side borders of 48 hold the fading ends of 40 units and the ornament, so just the even
// middle is stretched. The height is in the key because it moves the ornament and the lower lines;
// each height in use has a picture of its own.
RoyalPicture picture(const TitleBox& box) {
    const float height = std::max(box.height, 24.0f);
    return {.key = fmt::format("title{}", height),
            .draw = [height] { return title(height); },
            .patch = {48, 4, 48, 4},
            .margins = {30, 0, 4, 0}};
}

struct CloseFace {
    const char* name;
    Shade frame, face;
};
constexpr CloseFace CLOSE{"normal", {0xc49a52, 0x6e5427}, {0x24211b, 0x111013}};
constexpr CloseFace CLOSE_HOVER{"hover", {0xf7e3a6, 0x6e5427}, {0x4a1d1a, 0x261010}};
constexpr CloseFace CLOSE_DOWN{"down", {0xf7e3a6, 0x6e5427}, {0x6e1f1c, 0x3a1210}};

const CloseFace& close_face(BoxState state) {
    switch (state) {
        case BoxState::hover:
            return CLOSE_HOVER;
        case BoxState::pressed:
        case BoxState::hover_pressed:
            return CLOSE_DOWN;
        default:
            return CLOSE;
    }
}

// The face is 32 units wide on a sheet of 40. The empty 4 around it are not a glow, so they lie
// inside the control and count in the border: 4 + 8 = 12.
RoyalPicture picture(const CloseBox& box) {
    const CloseFace& face = close_face(box.state);
    return {.key = fmt::format("close_{}", face.name),
            .draw =
                [&face] {
                    UiDraw on = sheet(Vec2(40));
                    const Rect area{Vec2(4), Vec2(32)};
                    on.fill_round_rect(area, 4, INK.with_alpha(0.95f));
                    on.fill_round_rect(area.shrunk(1), 3.5f, face.frame);
                    on.fill_round_rect(area.shrunk(3), 2, face.face);
                    return std::move(on.image);
                },
            .patch = 12};
}

RoyalPicture picture(const ScrollBox& box) {
    struct Bar {
        const char* name;
        Shade edge, face;
        Sides margins;
    };
    // In the order of ScrollBox::Part, which is used as the index. Static, because the function
    // that draws refers to an entry after this call has returned.
    static const Bar BARS[]{
        {"back", {0x3a3020, 0x292216}, {0x0b0b0e, 0x0b0b0e}, {5, 0, 5, 0}},
        {"grab", {0xe8c77a, 0xa28b55}, {0xc49a52, 0x6e5427}, {5, 0, 5, 0}},
        {"hi", {0xf7e3a6, 0xad9f74}, {0xf7e3a6, 0xc49a52}, 0},
    };
    const Bar& bar = BARS[box.part];
    return {.key = fmt::format("scroll_{}", bar.name),
            .draw =
                [&bar] {
                    UiDraw on = sheet({12, 24});
                    const Rect area{{0, 0}, {12, 24}};
                    on.fill_round_rect(area, 5, bar.edge);
                    on.fill_round_rect(area.shrunk(1), 4, bar.face);
                    return std::move(on.image);
                },
            .patch = 5,
            .margins = bar.margins};
}

}  // namespace

// The type held by the recipe picks the overload, so a new kind of box does not compile until it
// has one here.
RoyalPicture royal_picture(const Recipe& recipe) {
    return std::visit([](const auto& box) { return picture(box); }, recipe);
}

}  // namespace kv
