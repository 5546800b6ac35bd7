/*
 * Draws the title strip and the close button from colours and proportions, with no picture files.
 * `TitleStrip` fixes its sizes when built; `draw` then fills a ramp of rows and lays the two ends
 * over it, leaving a plain middle that can be stretched. Most measures are shares of the height or
 * size with a least width, so that lines do not vanish in small pictures. Later shapes cover
 * earlier ones, so the order of the calls is part of the picture.
 */
#include "kit/classic_picture.h"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

constexpr Colour LIGHT_GOLD = Colour::hex(0xefdbb5), GOLD = Colour::hex(0xd2b98c),
                 MID_GOLD = Colour::hex(0xa08a5c), DARK_GOLD = Colour::hex(0x5a4630),
                 SHADOW = Colour::hex(0x141414), GREY = Colour::hex(0x9a9488),
                 BAR = Colour::hex(0xc6aa73), BAR_EDGE = Colour::hex(0xe7d39c),
                 BAR_FOOT = Colour::hex(0x786536);

// From the top of a title strip to its bottom.
constexpr std::uint32_t RAMP[]{0x313431, 0x848684, 0x4c4f4c, 0x1b1a1b, 0x1a191a,
                               0x1e1d1e, 0x212221, 0x212221, 0x211f21, 0x232023,
                               0x292829, 0x313031, 0x3e3c3e, 0x3e3c3e, 0x5a555a};

// Three rows as they are, the last as it is, and between them the rest of the ramp, stretched.
Colour ramp(int row, int height) {
    if (row < 3) return Colour::hex(RAMP[row]);
    if (row == height - 1) return Colour::hex(RAMP[14]);
    // Height 20, row 11: 8 / 16 * 11 = 5.5, so halfway between RAMP[8] and RAMP[9]. The last row
    // has returned by now, which keeps `place` below 11 and `3 + step` at 13 or less; `min` keeps
    // RAMP[14] for that last row alone.
    const float place = static_cast<float>(row - 3) / static_cast<float>(height - 4) * 11;
    const int step = static_cast<int>(place);
    return Colour::hex(RAMP[3 + step])
        .mixed(Colour::hex(RAMP[std::min(4 + step, 13)]), place - static_cast<float>(step));
}

// At a height of 20, `left` is 16: the bar and the lines are 2 thick, the arrow's tip comes to x =
// 10.2 and the grey chevron's point to 12.6, still within the end that is not stretched.
void draw_left_end(UiDraw& on, float h, float left) {
    const float bar = std::max(2.0f, 0.09f * h), line = std::max(2.0f, 0.06f * h);
    const float length = 0.48f * left;
    on.fill_rect_aa({{0, 0}, {1, h}}, DARK_GOLD);
    on.fill_rect_aa({{1, 0}, {bar, h}}, GOLD);
    on.fill_rect_aa({{1, 0}, {std::max(1.0f, 0.45f * bar), h}}, LIGHT_GOLD);
    on.fill_rect_aa({{1 + bar, 0}, {1, h}}, DARK_GOLD);
    on.fill_rect_aa({{0, 0}, {length, line}}, GOLD);
    on.fill_rect_aa({{0, 0}, {length, std::max(1.0f, line / 2)}}, LIGHT_GOLD);
    on.fill_rect_aa({{0, line}, {length, 1}}, DARK_GOLD);
    on.fill_rect_aa({{0, h - line}, {length, line}}, MID_GOLD);
    on.fill_rect_aa({{0, h - line - 1}, {length, 1}}, DARK_GOLD);

    const float arrow = 0.22f * h, middle = h / 2, x = 2 + bar + 0.08f * h;
    const Vec2 tip{x + 1.05f * arrow, middle}, inner_tip = tip - Vec2(1.6f, 0);
    const Vec2 top{x + 0.8f, middle - arrow + 1.4f}, bottom{x + 0.8f, middle + arrow - 1.4f};
    // The dark triangle goes first and stays visible as an outline around the smaller gold one.
    // The third covers only the upper half, as a shine.
    on.fill_polygon({{x, middle - arrow}, tip, {x, middle + arrow}}, DARK_GOLD);
    on.fill_polygon({top, inner_tip, bottom}, GOLD);
    on.fill_polygon({top, inner_tip, {top.x, middle}}, LIGHT_GOLD.with_alpha(0.55f));

    const float from = x + 0.55f * arrow, width = std::max(1.2f, 0.045f * h);
    const Vec2 point{from + 1.05f * arrow, middle};
    on.make_line({from, middle - arrow}, point, width, GREY);
    on.make_line(point, {from, middle + arrow}, width, GREY);
}

void draw_right_end(UiDraw& on, float h, float right) {
    // Laid out from the right edge inwards: 2 of dark gold, the bar, 1 of shadow. With the
    // thinnest bar that makes 5, the least that `right` can be.
    const float width = on.size().x, bar = std::max(2.0f, 0.07f * h), x = width - bar - 2;
    const float line = std::max(1.5f, 0.05f * h);
    on.fill_rect_aa({{x - 1, 0}, {1, h}}, SHADOW);
    on.fill_rect_aa({{x, 0}, {bar, h}}, BAR);
    on.fill_rect_aa({{x, 0}, {std::max(1.0f, 0.4f * bar), h}}, BAR_EDGE);
    on.fill_rect_aa({{x + bar, 0}, {2, h}}, DARK_GOLD);
    on.fill_rect_aa({{width - right, 0}, {right, line}}, BAR_EDGE);
    on.fill_rect_aa({{width - right, h - line}, {right, line}}, BAR_FOOT);
}

}  // namespace

// `left` and `right` are reckoned from `height`, so it must stay declared before them. Asked for
// 30, the ends are 23 and 5; anything under 16 counts as 16.
TitleStrip::TitleStrip(float asked)
    : height(std::max(std::round(asked), 16.0f)),
      left(std::round(0.78f * height)),
      right(std::max(5.0f, std::round(0.16f * height))) {}

Image TitleStrip::draw() const {
    UiDraw on({left + right + 16, height});
    for (int row = 0; row < on.image.height(); ++row)
        on.image.fill({0, row, on.image.width(), 1}, ramp(row, on.image.height()));
    draw_left_end(on, height, left);
    draw_right_end(on, height, right);
    // `image` is a member of `on`, so without the move it would be copied.
    return std::move(on.image);
}

Image classic_close(float size, BoxState state) {
    const bool pressed = state == BoxState::pressed || state == BoxState::hover_pressed;
    const bool hover = state == BoxState::hover;
    UiDraw on{Vec2(size)};
    // At size 24, `pad` is 3, `edge` is 1 and the frame is 18 wide.
    const float pad = std::round(0.14f * size), edge = std::max(1.0f, std::round(0.035f * size));
    const Rect all{Vec2(pad), Vec2(size - 2 * pad)}, face = all.shrunk(2 * edge);
    const Colour dark = Colour::hex(0x8c7d4a), light = Colour::hex(0xe7dbc6);
    const Colour ground = Colour::hex(pressed ? 0x120f10 : hover ? 0x3a1d1a : 0x1e1b1e);
    // The second rectangle stops short of the right and bottom edges, where the first stays
    // visible: a raised frame. Pressed swaps the two colours, and the frame looks sunk.
    on.fill_rect_aa(all, pressed ? light : dark);
    on.fill_rect_aa({all.at, all.size - edge}, pressed ? dark : light);
    on.fill_rect_aa(all.shrunk(edge), BLACK);
    on.fill_rect_aa(face, ground);
    on.fill_rect_aa({face.at, {face.size.x, std::max(1.0f, 0.1f * face.size.y)}},
                    ground.lightened(0.12f));

    // Pressed, the cross moves by 1 to the right and down.
    const Vec2 centre = Vec2(size / 2) + (pressed ? 1.0f : 0.0f);
    const float reach = 0.27f * face.size.x, width = std::max(1.6f, 0.075f * size);
    const auto cross = [&](float line, Colour colour) {
        for (const Vec2 way : {Vec2(reach, reach), Vec2(reach, -reach)})
            on.make_line(centre - way, centre + way, line, colour);
    };
    // The wider dark cross must come first: it leaves an outline of 0.8 on each side of the bright
    // one.
    cross(width + 1.6f, BLACK.with_alpha(0.7f));
    cross(width, hover ? WHITE : Colour::hex(0xdedfde));
    return std::move(on.image);
}

}  // namespace kv
